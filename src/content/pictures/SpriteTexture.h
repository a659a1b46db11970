#pragma once
#include <string>
#include <string_view>
#include "engine/render/Texture.h"

namespace content {

// Returns a sprite as a texture; null if there is no such sprite. It is painted in the background, and transparent until then.
// SpriteTextureNow is for callers who need the pixels at once.
engine::Owned<engine::Texture> SpriteTexture(const std::string& sprite, int width, int height);
engine::Owned<engine::Texture> SpriteTextureNow(const std::string& sprite, int width, int height);

// Returns the rarity in whose colour a case is painted, by the last word of a name: "case_Racer" is "performance".
std::string_view CaseRarity(std::string_view name);

}  // namespace content
