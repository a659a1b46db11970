#include "content/pictures/CaseRarity.h"
#include <string>
#include "engine/core/Text.h"

namespace content {

std::string_view CaseRarity(std::string_view name) {
  struct CaseKind {
    std::string_view ending;  // of the name, in small letters
    std::string_view rarity;
  };
  static constexpr CaseKind kinds[] = {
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
  for (const CaseKind& kind : kinds)
    if (lower.ends_with(kind.ending)) return kind.rarity;
  return "stock";  // common cases
}

}  // namespace content
