#define OPENSSL_SUPPRESS_DEPRECATED  // DES: the current API needs a provider that few systems load
#include "engine/net/Ciphers.h"
#include <openssl/des.h>
#include <openssl/evp.h>

namespace engine {

static Bytes Digest(const EVP_MD* algorithm, std::string_view data) {
  Bytes digest(size_t(EVP_MD_get_size(algorithm)));
  if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, algorithm, nullptr)) throw std::runtime_error("no digest");
  return digest;
}
Bytes Md5(std::string_view data) { return Digest(EVP_md5(), data); }
Bytes Sha1(std::string_view data) { return Digest(EVP_sha1(), data); }
Bytes Sha256(std::string_view data) { return Digest(EVP_sha256(), data); }
Bytes Sha512(std::string_view data) { return Digest(EVP_sha512(), data); }

std::string ToHex(std::span<const uint8_t> bytes) {
  std::string text;
  for (uint8_t byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

static constexpr std::string_view base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(std::span<const uint8_t> bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {  // collects three bytes, then writes them as four digits of six bits
    const size_t remaining = bytes.size() - i;
    const uint32_t group = uint32_t(bytes[i]) << 16 | (remaining > 1 ? bytes[i + 1] << 8 : 0) | (remaining > 2 ? bytes[i + 2] : 0);
    // n bytes need n + 1 digits; "=" fills the rest of the group.
    for (size_t digit = 0; digit < 4; ++digit) text += digit <= remaining ? base64Digits[group >> (18 - digit * 6) & 63] : '=';
  }
  return text;
}

Bytes FromBase64(std::string_view text) {
  static const auto values = [] {
    std::array<int8_t, 256> values;
    values.fill(-1);
    for (size_t i = 0; i < base64Digits.size(); ++i) values[uint8_t(base64Digits[i])] = int8_t(i);
    return values;
  }();
  Bytes bytes;
  bytes.reserve(text.size() / 4 * 3);
  uint32_t bits = 0;
  int count = 0, padding = 0;
  for (char c : text) {
    if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
    if (c == '=') {
      ++padding;
      if (padding > 2 || count % 4 < 2) throw std::invalid_argument("not a Base64 text");
      continue;
    }
    const int value = values[uint8_t(c)];
    if (value < 0 || padding > 0) throw std::invalid_argument("not a Base64 text");
    bits = bits << 6 | uint32_t(value);
    const int position = count % 4;  // position of the digit in its group of four; each digit but the first completes a byte
    if (position > 0) bytes.push_back(uint8_t(bits >> (6 - position * 2)));
    ++count;
  }
  if ((count + padding) % 4) throw std::invalid_argument("not a Base64 text: wrong length");
  return bytes;
}

// direction: DES_ENCRYPT or DES_DECRYPT
static Bytes Des(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> iv, int direction) {
  if (data.size() % 8) throw std::invalid_argument("the data's size must be a multiple of 8 bytes");
  if (key.size() != 8 || iv.size() != 8) throw std::invalid_argument("the key and the initialization vector must have 8 bytes");
  DES_cblock keyBlock, vector;  // a copy of `iv`, since the call changes it
  std::ranges::copy(key, keyBlock);
  std::ranges::copy(iv, vector);
  DES_key_schedule schedule;
  DES_set_key_unchecked(&keyBlock, &schedule);
  Bytes out(data.size());
  DES_ncbc_encrypt(data.data(), out.data(), long(data.size()), &schedule, &vector, direction);
  return out;
}
Bytes EncryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> iv) {
  return Des(data, key, iv, DES_ENCRYPT);
}
Bytes DecryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> iv) {
  return Des(data, key, iv, DES_DECRYPT);
}

}  // namespace engine
