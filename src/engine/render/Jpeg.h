#pragma once
#include "engine/render/Texture.h"

namespace engine {

std::vector<uint8_t> EncodeJpeg(const Texture& picture, int quality);  // 0 to 100; a flat one. Texture::Decode reads it

}  // namespace engine
