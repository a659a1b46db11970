#pragma once
#include <string>
#include "server/Call.h"

// Versus leagues: each race gives points for the finishing position, and points lead to higher leagues.
namespace server {

bool IsVersusMode(const std::string& id);  // true for "Versus_4p", for example
// Uses up the prize that is waiting in a versus mode. Refuses the call if there is none, or if another prize is waiting. prizeCase:
// the prize
void ClaimLeaguePrize(Call& call, const std::string& versus, const std::string& prizeCase);

}  // namespace server
