#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace engine {

// Decodes ETC1 and ETC2, the compressed textures of phones. They consist of blocks of 4 x 4 pixels. A block has 8 bytes with
// colours. In textures with alpha, 8 bytes with alpha values stand before them.

constexpr int etcBlockSide = 4;                                       // pixels
constexpr size_t etcBytes = 8;                                        // of the colours, and also of the alpha values
using EtcPixels = std::array<uint32_t, etcBlockSide * etcBlockSide>;  // RGBA, red in the lowest byte; the first row first

EtcPixels DecodeEtcColors(const uint8_t* bytes);               // returns opaque pixels
void DecodeEtcAlpha(const uint8_t* bytes, EtcPixels& pixels);  // sets the alpha values of the pixels

}  // namespace engine
