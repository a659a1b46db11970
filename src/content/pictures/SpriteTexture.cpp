#include "content/pictures/SpriteTexture.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"

using namespace engine;

namespace content {

Owned<Texture> SpriteTexture(const std::string& sprite, int width, int height) {
  if (!Sprites::Find(sprite)) return nullptr;  // checked now, since the sprite is painted later, on another thread
  Owned<Texture> texture = MakeLater(width, height, [=] { return SpriteTextureNow(sprite, width, height); });
  texture->name = sprite;
  return texture;
}

Owned<Texture> SpriteTextureNow(const std::string& sprite, int width, int height) {
  const Sprite* found = Sprites::Find(sprite);
  if (!found) return nullptr;
  constexpr float usualHeight = 256;  // height in pixels for which Sprite::Free and Sprite::Sliced are designed
  const float scale = found->kind == Sprite::Icon ? float(width) / found->size.x : float(height) / usualHeight;
  return found->Rasterize(width, height, scale);
}

}  // namespace content
