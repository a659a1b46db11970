#pragma once
#include <array>
#include <string_view>

namespace server {

constexpr std::array rarities{"Common", "Uncommon", "Rare", "Epic", "Legendary"};
using CaseOdds = std::array<double, rarities.size()>;  // probabilities from 0 to 1, in the order of this list

// Returns for each rarity the probability that a case contains cards of a car of this rarity, for players of this garage level. The
// cars of events aren't included, since only players who own them can find cards for them. CaseRewardGenerator in the game draws
// the contents. caseID: row of the sheet SlotCases
CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel);

}  // namespace server
