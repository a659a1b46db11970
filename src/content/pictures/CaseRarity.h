#pragma once
#include <string_view>

namespace content {

// Returns the rarity in whose colour a case is painted, as one of the words in Rarities.cpp: "performance" for "case_Uncommon".
// name: any name or path that ends with the kind of the case
std::string_view CaseRarity(std::string_view name);

}  // namespace content
