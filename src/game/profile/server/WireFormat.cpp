#include "game/profile/server/WireFormat.h"
#include "game/profile/Encrypter.h"

std::string WireFormat::Seal(const engine::Value& object, std::string_view key) {
  return Encrypter::EncryptToString(engine::WriteJson(object), key);
}

engine::Value WireFormat::Open(std::string_view text, std::string_view key, size_t mostCommas) {
  const std::string json = Encrypter::DecryptFromString(text, key);
  if (size_t(std::ranges::count(json, ',')) > mostCommas) return nullptr;
  try {
    engine::Value object = engine::ReadJson(json);
    if (object.IsMap()) return object;
  } catch (const std::invalid_argument&) {}  // a wrong key gives a senseless text
  return nullptr;
}
