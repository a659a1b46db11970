#include "game/profile/server/WireFormat.h"
#include "game/profile/Encrypter.h"

std::string WireFormat::Seal(const engine::Value& object, std::string_view key) {
  return Encrypter::EncryptToString(engine::WriteJson(object), key);
}

engine::Value WireFormat::Open(std::string_view text, std::string_view key, size_t maxCommas) {
  const std::string json = Encrypter::DecryptFromString(text, key);
  if (size_t(std::ranges::count(json, ',')) > maxCommas) return nullptr;  // commas separate values, and each value takes memory
  try {
    engine::Value object = engine::ReadJson(json);
    if (object.IsMap()) return object;
  } catch (const std::invalid_argument&) {}  // decrypting with a wrong key returns garbage
  return nullptr;
}
