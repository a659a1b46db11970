// The names by which the garage and lists of cars ask for their signs.
#include "engine/interface/Sprites.h"

namespace content {
namespace {

constexpr std::pair<const char*, const char*> names[] = {
    {"Garage/card_rarityBadge_common", "badge/stock"}, {"Garage/card_rarityBadge_uncommon", "badge/performance"},
    {"Garage/card_rarityBadge_rare", "badge/custom"},  {"Garage/card_rarityBadge_epic", "badge/epic"},
    {"Garage/card_rarityBadge_legendary", "badge/legendary"},
    {"Garage/common_carType_classic", "icon/classic"}, {"Garage/common_carType_muscle", "icon/muscle"}, {"Garage/common_carType_street", "icon/street"},
    {"Garage/common_carType_sport", "icon/sport"},     {"Garage/common_carType_super", "icon/super"},   {"Garage/common_carType_hyper", "icon/hyper"}};

[[maybe_unused]] const bool added = [] {
  for (auto& [name, sprite] : names) engine::Sprites::AddName(name, sprite);
  return true;
}();

}  // namespace
}  // namespace content
