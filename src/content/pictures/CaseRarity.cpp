#include "content/pictures/CaseRarity.h"
#include <string>
#include <utility>
#include "engine/core/Text.h"

namespace content {

std::string_view CaseRarity(std::string_view name) {
  static constexpr std::pair<std::string_view, std::string_view> rarities[] = {
      {"uncommon", "performance"},
      {"racer", "performance"},
      {"rare", "custom"},
      {"escort", "custom"},
      {"vorlan", "custom"},
      {"dresk", "custom"},
      {"epic", "epic"},
      {"legendary", "legendary"},
      {"bonus", "legendary"},
  };
  const std::string lower = engine::ToLower(name);
  for (auto& [ending, rarity] : rarities)
    if (lower.ends_with(ending)) return rarity;
  return "stock";
}

}  // namespace content
