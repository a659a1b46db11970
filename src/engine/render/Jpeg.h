#pragma once
#include "engine/render/Texture.h"

namespace engine {

// quality: 0 to 100; only for flat textures. Texture::Decode reads the result
std::vector<uint8_t> EncodeJpeg(const Texture& picture, int quality);

}  // namespace engine
