#pragma once
#include <cstdint>
#include "server/Call.h"

// The prizes of chain events. Each race of a run earns cash, and the sum of its results leads to prize tiers with upgrade cards.
// The player gets both in a case. See ChainRuns.cpp for the members of a run.
namespace server {

// Returns the sum of the results of all races in a run. result: "current" or "best"
int64_t ChainScore(const Value& run, const char* result);

// Returns true if the run has earned cash or prizes that the player hasn't got yet.
bool HasEarnedChainCase(const Value& run);
// Gives the player a case with this cash and these prizes, if there are any.
void GiveChainCase(Call& call, Value& run);
bool HasAllChainPrizes(const Value& run);

}  // namespace server
