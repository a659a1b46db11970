#pragma once
#include <string>
#include "server/Call.h"

// Versus leagues: each race gives points for the finishing position, and points lead to higher leagues.
namespace server {

bool IsVersusMode(const std::string& id);
void ClaimLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase);  // refuses if no such prize is waiting

}  // namespace server
