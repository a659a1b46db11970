#include "content/pictures/SpriteTexture.h"
#include "engine/core/Text.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"

using namespace engine;

namespace content {

Owned<Texture> SpriteTexture(const std::string& sprite, int width, int height) {
  if (!Sprites::Find(sprite)) return nullptr;
  Owned<Texture> texture = MakeLater(width, height, [=] { return SpriteTextureNow(sprite, width, height); });
  texture->name = sprite;
  return texture;
}

Owned<Texture> SpriteTextureNow(const std::string& sprite, int width, int height) {
  const Sprite* found = Sprites::Find(sprite);
  if (!found) return nullptr;
  return found->Rasterise(width, height, found->kind == Sprite::Icon ? float(width) / found->size.x : float(height) / 256);
}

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
  const std::string lower = ToLower(name);
  for (auto& [ending, rarity] : rarities)
    if (lower.ends_with(ending)) return rarity;
  return "stock";
}

}  // namespace content
