#pragma once
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/render/DeferredTexture.h"

namespace engine {

struct Sprite;

// Textures of sprites that are too large for the PictureAtlas. Worker threads paint them. Those that were shown longest ago are
// unloaded when memory runs short.
class LargePictures {
 public:
  struct Size {
    int width;  // pixels
    int height;
    float scale;  // pixels per unit
  };
  // Returns the texture of a sprite in about this size. Sizes that differ little share a texture.
  DeferredTexture& Get(const std::string& name, const Sprite& sprite, const Size& size);

 private:
  using SizesOfSprite = std::vector<Owned<DeferredTexture>>;
  DeferredTexture& Add(SizesOfSprite& pictures, const Sprite& sprite, const Size& size);
  void UnloadOldPictures();
  std::unordered_map<std::string, SizesOfSprite> sprites;  // by name
};

}  // namespace engine
