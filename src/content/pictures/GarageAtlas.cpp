// The names by which the garage and lists of cars ask for their signs.
#include "engine/interface/Sprites.h"

namespace content {
namespace {

constexpr std::pair<const char*, const char*> names[] = {
    {"Garage/card_rarityBadge_common", "badge/stock"}, {"Garage/card_rarityBadge_uncommon", "badge/performance"},
    {"Garage/card_rarityBadge_rare", "badge/custom"},  {"Garage/card_rarityBadge_epic", "badge/epic"},
    {"Garage/card_rarityBadge_legendary", "badge/legendary"}};

[[maybe_unused]] const bool added = [] {
  for (auto& [name, sprite] : names) engine::Sprites::AddName(name, sprite);
  return true;
}();

}  // namespace
}  // namespace content
