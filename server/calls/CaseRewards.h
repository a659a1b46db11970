#pragma once
#include <string>
#include "server/Call.h"

// Which cases players can have earned, and how much they contain. See Earnings.h for the other rewards.
namespace server {

// Refuses the call unless the player may have this case: after a race, for its price in stars, or as a gift for returning. Each
// race and each return count once. id: row in the sheet SlotCases or InstantCases
void TakeEarnedCase(Call& call, const std::string& id);

// Gives the contents of a case that the game reports, up to the most that such a case contains. If no row has this id, the first
// row of this type decides.
void GiveCaseContents(Call& call, const std::string& id, const std::string& type);

}  // namespace server
