#include "content/pictures/CaseRarity.h"
#include <string>
#include <utility>
#include "engine/core/Text.h"

namespace content {

std::string_view CaseRarity(std::string_view name) {
  // The ends of cases' names, each with the word that pictures use for its rarity.
  static constexpr std::pair<std::string_view, std::string_view> rarities[] = {
      {"uncommon", "performance"},
      {"rare", "custom"},
      {"epic", "epic"},
      {"legendary", "legendary"},
      // cases of events and offers
      {"racer", "performance"},
      {"escort", "custom"},
      {"vorlan", "custom"},
      {"dresk", "custom"},
      {"bonus", "legendary"},
  };
  const std::string lower = engine::ToLower(name);
  for (const auto& [ending, rarity] : rarities)
    if (lower.ends_with(ending)) return rarity;
  return "stock";
}

}  // namespace content
