#pragma once
#include <string>
#include <string_view>
#include "engine/render/Texture.h"

namespace content {

// A sprite as a texture; none: there is no such sprite. It is painted beside the game, and clear until then; PaintedNow is for
// those who need its pixels at once.
engine::Owned<engine::Texture> Painted(const std::string& sprite, int width, int height);
engine::Owned<engine::Texture> PaintedNow(const std::string& sprite, int width, int height);

// In the colour of which rarity a case is painted, by the last word of a name: "case_Racer" is "performance".
std::string_view CaseRarity(std::string_view name);

}  // namespace content
