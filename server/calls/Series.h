#pragma once
#include <string>
#include "server/Call.h"

namespace server {

bool IsSeriesPrize(const std::string& caseId);                 // true for the case that a round of any series brings
void ClaimSeriesPrize(Call& call, const std::string& caseId);  // refuses if no such case is waiting

}  // namespace server
