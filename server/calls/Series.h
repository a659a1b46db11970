#pragma once
#include <string>
#include "server/Call.h"

namespace server {

// Claims the case for a round of a series; false if no such case is waiting.
bool ClaimSeriesPrize(Call& call, const std::string& caseId);
bool IsSeriesPrize(const std::string& caseId);

}  // namespace server
