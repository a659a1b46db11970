// The names by which the garage and lists of cars refer to their icons.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::garageicons {
namespace {

const SpriteAlias aliases[] = {
    // Pictures call the first three rarities "stock", "performance" and "custom".
    {"Garage/card_rarityBadge_common", "badge/stock"},
    {"Garage/card_rarityBadge_uncommon", "badge/performance"},
    {"Garage/card_rarityBadge_rare", "badge/custom"},
    {"Garage/card_rarityBadge_epic", "badge/epic"},
    {"Garage/card_rarityBadge_legendary", "badge/legendary"},

    {"Garage/common_carType_classic", "icon/classic"},
    {"Garage/common_carType_muscle", "icon/muscle"},
    {"Garage/common_carType_street", "icon/street"},
    {"Garage/common_carType_sport", "icon/sport"},
    {"Garage/common_carType_super", "icon/super"},
    {"Garage/common_carType_hyper", "icon/hyper"},
};

// Returns the flag or logo in a name: "flag/de" for "Garage/flag_de".
Sprite FlagOrLogo(std::string_view name, float /*number*/, Color /*color*/) {
  static constexpr std::pair<std::string_view, const char*> families[] = {
      {"flag_", "flag/"},
      {"customizeLogo_", "brand/"},
      {"manufacturerLogo_", "maker/"},
  };
  for (const auto& [prefix, family] : families) {
    if (!name.starts_with(prefix)) continue;
    const Sprite* sprite = Sprites::Find(family + std::string(name.substr(prefix.size())));
    return sprite ? *sprite : Sprite{};
  }
  return {};
}

const SpriteFamily garageFamily("Garage", &FlagOrLogo);

}  // namespace
}  // namespace content::garageicons
