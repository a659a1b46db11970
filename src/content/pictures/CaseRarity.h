#pragma once
#include <string_view>

namespace content {

// Returns the rarity in whose colour a case is painted, by the last word of a name: "case_Racer" is "performance".
std::string_view CaseRarity(std::string_view name);

}  // namespace content
