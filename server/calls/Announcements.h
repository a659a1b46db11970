#pragma once
#include "server/Call.h"

// Decisions that the developers make for all players while the server runs, in assets/server/settings.json:
//   maintenanceStarts     Unix seconds; 0: never
//   hideChallengeGhosts   1: challenges run without ghosts
//   withdrawnCars         cars that leave the game, with the minimum refund in cash for each, such as {"civic": 1000}
namespace server {

const Value& Announcements();

// Takes cars from the player, who is owed a refund in cash and a legendary case. The refund is one and a half times what the player
// spent on the car's upgrades, or the minimum if that is more. minRefunds: see withdrawnCars
void WithdrawCars(Call& call, const Value& minRefunds);
// Adds the case with the refund when the game asks for it. The legendary case follows when the player opens it.
void GiveWithdrawalCase(Call& call);

}  // namespace server
