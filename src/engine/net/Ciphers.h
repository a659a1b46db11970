#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Digests, Base64 and the cipher of stored settings and server calls. Secure random bytes: core/Random.h.
namespace engine {

using Bytes = std::vector<uint8_t>;
Bytes Md5(std::string_view data);
Bytes Sha1(std::string_view data);
Bytes Sha256(std::string_view data);
Bytes Sha512(std::string_view data);

std::string ToHex(std::span<const uint8_t> bytes);     // two lower-case digits each
std::string ToBase64(std::span<const uint8_t> bytes);  // padded with =
Bytes FromBase64(std::string_view text);               // blanks and line ends don't matter; else std::invalid_argument

// DES in cipher block chaining, nothing padded: the data is a multiple of 8 bytes, key and vector are 8; or
// std::invalid_argument. It hides what is stored from a glance and no more.
Bytes EncryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> vector);
Bytes DecryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> vector);

}  // namespace engine
