#pragma once
#include <string>
#include "server/Call.h"

// Series: rounds of races with a lent car, which the player keeps after winning all of them.
namespace server {

bool IsSeriesPrize(const std::string& caseId);                 // true for the case that a round of any series brings
void ClaimSeriesPrize(Call& call, const std::string& caseId);  // uses up the prize; refuses the call if no such case is waiting

}  // namespace server
