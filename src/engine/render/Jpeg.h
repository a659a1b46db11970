#pragma once
#include <cstdint>
#include <vector>
#include "engine/render/Texture.h"

namespace engine {

// Encodes a flat texture without its alpha. quality: 0 to 100.
std::vector<uint8_t> EncodeJpeg(const Texture& picture, int quality);

}  // namespace engine
