#pragma once
#include "server/Call.h"

// Decisions that the developers make for all players while the server runs, in assets/server/settings.json: when maintenance starts
// (Unix seconds; 0: never), whether challenges run without ghosts, and which cars are withdrawn, with the minimum refund in cash
// for each. A player who spent much on the car's upgrades gets one and a half times that amount instead.
namespace server {

const Value& Announcements();
void WithdrawCars(Call& call, const Value& prices);  // takes the cars; the player is owed the cash and a legendary case
void GiveWithdrawalCase(Call& call);                 // gives the cash when the game asks for it; the legendary case follows

}  // namespace server
