#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Digests, Base64, and the encryption of stored settings and server calls. For secure random bytes, see engine/core/Random.h.
namespace engine {

using Bytes = std::vector<uint8_t>;

Bytes Md5(std::string_view data);
Bytes Sha1(std::string_view data);
Bytes Sha256(std::string_view data);
Bytes Sha512(std::string_view data);

std::string ToHex(std::span<const uint8_t> bytes);     // two lower-case digits per byte
std::string ToBase64(std::span<const uint8_t> bytes);  // padded with =
Bytes FromBase64(std::string_view text);               // ignores white space; throws std::invalid_argument if the text is invalid

// Encrypt and decrypt with DES in CBC mode, which only hides data from casual readers. The data must be a multiple of 8 bytes; key
// and initialisation vector must have 8 bytes each. Otherwise, both functions throw std::invalid_argument.
Bytes EncryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> initVector);
Bytes DecryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> initVector);

}  // namespace engine
