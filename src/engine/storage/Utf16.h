#pragma once
#include <bit>
#include <string>
#include <string_view>

// Conversions between UTF-8, which the game uses, and UTF-16, which some programs write. Both without a byte-order mark.
namespace engine {

std::string FromUtf16(std::string_view bytes, std::endian byteOrder);  // half a surrogate pair becomes U+FFFD
std::string ToUtf16(std::string_view text);                            // low byte first

}  // namespace engine
