#pragma once
#include <string_view>

namespace content {

// Returns the rarity in whose colour a case is painted, by the last word of a name or path: "case_Racer" is "performance", as
// pictures call uncommon cases. Rarities.cpp lists these words.
std::string_view CaseRarity(std::string_view name);

}  // namespace content
