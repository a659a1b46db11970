#pragma once
#include "server/Call.h"

// What the makers decide for all players while the server runs, from assets/server/settings.json: when maintenance starts (Unix
// seconds; 0: none), whether challenges go without ghosts, and which cars are withdrawn, with the least cash that is paid for each.
// Whoever has spent much on its upgrades gets all that, and half as much on top.
namespace server {

const Value& Announcements();
void WithdrawCars(Call& call, const Value& prices);  // takes them from the player, who is owed the cash and a legendary case
void GiveWithdrawalCase(Call& call);                 // the cash, when the game asks; the legendary one follows it

}  // namespace server
