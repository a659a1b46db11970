#pragma once
#include <string>
#include "server/Call.h"

// Which cases players can have earned, and how much they contain. See Earnings.h for the other rewards.
namespace server {

// Takes a case that the player has won in a race, pays with stars, or gets for returning. Refuses others. id: row of the case
void TakeEarnedCase(Call& call, const std::string& id);

// Gives the contents of a case that the game reports, up to the most that such a case contains. If no row has this id, the first
// row of this type decides.
void GiveCaseContents(Call& call, const std::string& id, const std::string& type);

}  // namespace server
