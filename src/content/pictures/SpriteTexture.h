#pragma once
#include <string>
#include "engine/render/Texture.h"

namespace content {

// Returns a sprite as a texture, or null if there is no such sprite. A worker thread paints the texture, which is transparent until
// then. sprite: its name, such as "logo/sign"; width, height: pixels
engine::Owned<engine::Texture> SpriteTexture(const std::string& sprite, int width, int height);

// Like SpriteTexture, but paints the sprite before it returns.
engine::Owned<engine::Texture> SpriteTextureNow(const std::string& sprite, int width, int height);

}  // namespace content
