#define OPENSSL_SUPPRESS_DEPRECATED  // allows the old DES functions, since the new functions need a module that few systems load
#include "engine/net/Ciphers.h"
#include <openssl/des.h>
#include <openssl/evp.h>

namespace engine {

static Bytes Digest(const EVP_MD* algorithm, std::string_view data) {
  Bytes digest(size_t(EVP_MD_get_size(algorithm)));
  if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, algorithm, nullptr))
    throw std::runtime_error("can't compute a digest");
  return digest;
}
Bytes Md5(std::string_view data) { return Digest(EVP_md5(), data); }
Bytes Sha1(std::string_view data) { return Digest(EVP_sha1(), data); }
Bytes Sha256(std::string_view data) { return Digest(EVP_sha256(), data); }
Bytes Sha512(std::string_view data) { return Digest(EVP_sha512(), data); }

std::string ToHex(std::span<const uint8_t> bytes) {
  constexpr std::string_view digits = "0123456789abcdef";
  std::string text;
  for (const uint8_t byte : bytes) {
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

// ---- Base64: each digit stands for six bits, so four digits stand for three bytes

std::string ToBase64(std::span<const uint8_t> bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()));
  return text;
}

// The library's own function isn't used, since it accepts some invalid texts.
Bytes FromBase64(std::string_view text) {
  constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  const auto invalidText = [] { return std::invalid_argument("not a Base64 text"); };

  std::string padded(text);
  std::erase_if(padded, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
  if (padded.size() % 4) throw invalidText();
  std::string_view unpadded = padded;  // up to two "=" may fill the last four characters
  for (int i = 0; i < 2 && unpadded.ends_with('='); ++i) unpadded.remove_suffix(1);

  Bytes bytes;
  bytes.reserve(padded.size() / 4 * 3);
  uint32_t bits = 0;
  int bitCount = 0;  // the lowest bits of `bits`, which aren't in `bytes` yet
  for (const char digit : unpadded) {
    const size_t value = digits.find(digit);
    if (value == digits.npos) throw invalidText();
    bits = bits << 6 | uint32_t(value);
    bitCount += 6;
    if (bitCount < 8) continue;
    bitCount -= 8;
    bytes.push_back(uint8_t(bits >> bitCount));
  }
  return bytes;
}

// ---- DES

// direction: DES_ENCRYPT or DES_DECRYPT
static Bytes Des(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> initVector, int direction) {
  if (data.size() % 8) throw std::invalid_argument("the data's size must be a multiple of 8 bytes");
  if (key.size() != 8 || initVector.size() != 8) throw std::invalid_argument("key and initialisation vector must have 8 bytes");

  DES_cblock keyBlock;
  std::ranges::copy(key, keyBlock);
  DES_key_schedule schedule;
  DES_set_key_unchecked(&keyBlock, &schedule);

  DES_cblock chainedBlock;  // the library overwrites it with the last encrypted block
  std::ranges::copy(initVector, chainedBlock);
  Bytes result(data.size());
  DES_ncbc_encrypt(data.data(), result.data(), long(data.size()), &schedule, &chainedBlock, direction);
  return result;
}

Bytes EncryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> initVector) {
  return Des(data, key, initVector, DES_ENCRYPT);
}
Bytes DecryptDes(std::span<const uint8_t> data, std::span<const uint8_t> key, std::span<const uint8_t> initVector) {
  return Des(data, key, initVector, DES_DECRYPT);
}

}  // namespace engine
