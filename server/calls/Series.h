#pragma once
#include "server/Call.h"

namespace server {

// The case for a round of a series, fetched by its id; false: none such waits.
bool TakeSeriesPrize(Call& call, const std::string& caseId);
bool IsSeriesPrize(const std::string& caseId);

}  // namespace server
