#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Digests, Base64 and the cipher of stored settings and server calls. For secure random bytes, see engine/core/Random.h.
namespace engine {

using Bytes = std::vector<uint8_t>;
Bytes Md5(std::string_view data);
Bytes Sha1(std::string_view data);
Bytes Sha256(std::string_view data);
Bytes Sha512(std::string_view data);

std::string ToHex(std::span<const uint8_t> bytes);     // two lower-case digits per byte
std::string ToBase64(std::span<const uint8_t> bytes);  // padded with =
Bytes FromBase64(std::string_view text);               // ignores white space; throws std::invalid_argument for invalid text

// Encrypt and decrypt with DES in CBC mode, without padding. They throw std::invalid_argument unless the data is a multiple of 8
// bytes, and key and initialization vector have 8 each. This encryption only hides stored data from casual readers.
Bytes EncryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> iv);
Bytes DecryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> iv);

}  // namespace engine
