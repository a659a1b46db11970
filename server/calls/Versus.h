#pragma once
#include "server/Call.h"

// Versus leagues: points for each place in a race lead from league to league.
namespace server {

bool IsVersusMode(const std::string& id);
void TakeLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase);  // refuses when none waits

}  // namespace server
