#pragma once
#include "server/Call.h"

// Decisions that the developers make for all players while the server runs, in assets/server/settings.json:
//   maintenanceStarts     Unix seconds; 0: never
//   hideChallengeGhosts   1: challenges run without ghosts
//   withdrawnCars         cars that leave the game, with the minimum refund in cash for each, such as {"civic": 1000}
namespace server {

const Value& Announcements();  // the contents of this file

// Removes withdrawn cars from the player's garage, and notes the compensation: a legendary case and a cash refund. The refund is
// 150 % of the price of the car's upgrades, but at least the minimum.
//   minRefunds   has the format of "withdrawnCars"
void WithdrawCars(Call& call, const Value& minRefunds);
// Gives the compensation when the game asks for it: a case with the refund. Opening this case brings the legendary case.
void GiveWithdrawalCase(Call& call);

}  // namespace server
