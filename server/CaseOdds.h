#pragma once
#include <array>
#include <string_view>

namespace server {

constexpr std::array rarities{"Common", "Uncommon", "Rare", "Epic", "Legendary"};
using CaseOdds = std::array<double, rarities.size()>;

// Returns for each rarity the probability that a case contains cards of a car of this rarity. It applies to players of this garage
// level who own no cars of events. CaseRewardGenerator in the game draws the contents. caseID: row of the sheet SlotCases
CaseOdds CalculateCaseOdds(std::string_view caseID, int garageLevel);

}  // namespace server
