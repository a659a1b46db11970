#pragma once
#include <string>
#include "engine/render/Texture.h"

namespace content {

engine::Owned<engine::Texture> Painted(const std::string& sprite, int width, int height);        // a sprite as a texture; none: there is no such sprite

}  // namespace content
