#pragma once
#include <string>
#include "engine/render/Texture.h"

namespace content {

// Returns a sprite as a texture; null if there is no such sprite. It is painted in the background, and transparent until then.
// sprite: its name, such as "logo/sign"; width, height: pixels
engine::Owned<engine::Texture> SpriteTexture(const std::string& sprite, int width, int height);
// The same, but painted before the function returns.
engine::Owned<engine::Texture> SpriteTextureNow(const std::string& sprite, int width, int height);

}  // namespace content
