#pragma once
#include "server/Call.h"

// Versus leagues: points for each place in a race lead from league to league.
namespace server {

bool IsVersusRace(const Value& race);
void EndVersusRace(Call& call, const Value& race, int64_t place);      // 0: didn't finish
bool IsVersusMode(const std::string& id);
void TakeLeaguePrize(Call& call, const std::string& versus);           // refuses when none waits

}  // namespace server
