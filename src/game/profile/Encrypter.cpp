#include "game/profile/Encrypter.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Value.h"

using engine::Bytes;

namespace {

constexpr size_t blockSize = 8;  // bytes; also the size of the initialisation vector
constexpr size_t keyLength = 8;  // bytes

std::string_view DefaultKey() {
  static const std::string key = engine::ReadJson(engine::ReadAsset("servers.json"))["cipherKey"].AsText();
  if (key.size() < keyLength) throw std::runtime_error("servers.json has no valid cipherKey");
  return key;
}

std::span<const uint8_t> AsBytes(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }

// Returns 8 characters of the key text. The initialisation vector determines where they begin.
std::span<const uint8_t> CalcKey(std::string_view key, std::span<const uint8_t> initVector) {
  if (key.size() < keyLength) key = DefaultKey();
  const size_t possibleStarts = key.size() + 1 - keyLength;
  return AsBytes(key.substr(initVector[0] % possibleStarts, keyLength));
}

// Negates every eighth byte; the initialisation vector decides with which one it begins. A second call undoes the first.
void SwapBytes(std::span<uint8_t> encrypted, std::span<const uint8_t> initVector) {
  for (size_t i = initVector[1] % blockSize; i < encrypted.size(); i += blockSize) encrypted[i] = uint8_t(-encrypted[i]);
}

}  // namespace

Bytes Encrypter::EncryptToBytes(std::string_view plainText, std::string_view key) {
  const Bytes initVector = engine::SecureRandom(blockSize);
  Bytes blocks(plainText.begin(), plainText.end());
  blocks.resize((blocks.size() + blockSize - 1) / blockSize * blockSize);  // zeros fill the last block
  Bytes encrypted = engine::EncryptDes(blocks, CalcKey(key, initVector), initVector);
  SwapBytes(encrypted, initVector);
  encrypted.insert(encrypted.begin(), initVector.begin(), initVector.end());
  return encrypted;
}

std::string Encrypter::DecryptFromBytes(std::span<const uint8_t> source, std::string_view key) {
  try {
    if (source.empty()) throw std::invalid_argument("source is null or length 0.");
    if (source.size() <= blockSize) throw std::invalid_argument("source length missmatch.");
    const auto initVector = source.first(blockSize);
    Bytes encrypted(source.begin() + blockSize, source.end());
    SwapBytes(encrypted, initVector);
    const Bytes plain = engine::DecryptDes(encrypted, CalcKey(key, initVector), initVector);
    return {plain.begin(), plain.end()};
  } catch (const std::exception& e) {
    engine::LogWarning(std::string("Decryption error: ") + e.what());
    return "";
  }
}

std::string Encrypter::EncryptToString(std::string_view plainText, std::string_view key) {
  return engine::ToBase64(EncryptToBytes(plainText, key));
}

std::string Encrypter::DecryptFromString(std::string_view source, std::string_view key) {
  // The characters with which the game and other clients fill the last block. They are removed at both ends, since no text begins
  // or ends with them.
  constexpr std::string_view padding("\0\4", 2);
  const std::string text = DecryptFromBytes(engine::FromBase64(source), key);
  const size_t first = text.find_first_not_of(padding);
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(padding) + 1 - first);
}
