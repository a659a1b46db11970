// The names by which the garage and lists of cars refer to their icons.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::garageicons {
namespace {

// Pictures call the first three rarities "stock", "performance" and "custom".
constexpr std::pair<const char*, const char*> names[] = {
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

// Returns the sprite that the rest of a name stands for: "flag/de" for "Garage/flag_de".
Sprite NamedSprite(std::string_view kind, float, Color) {
  static constexpr std::pair<std::string_view, const char*> families[] = {
      {"flag_", "flag/"}, {"customizeLogo_", "brand/"}, {"manufacturerLogo_", "maker/"}};
  for (auto& [start, family] : families)
    if (kind.starts_with(start))
      if (const Sprite* sprite = Sprites::Find(family + std::string(kind.substr(start.size())))) return *sprite;
  return {};
}

const SpriteFamily garageFamily("Garage", &NamedSprite);

struct Aliases {
  Aliases() {
    for (auto& [name, sprite] : names) Sprites::AddAlias(name, sprite);
  }
};
const Aliases aliases;

}  // namespace
}  // namespace content::garageicons
