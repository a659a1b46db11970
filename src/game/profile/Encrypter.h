#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include "engine/net/Ciphers.h"

// Encrypts stored values and all traffic with the server: DES with 8 bytes of the key text. Each message has a random
// initialisation vector, which also decides which 8 bytes these are. This is obfuscation, not security. Decrypting with a wrong key
// returns garbage. Thread-safe.
class Encrypter {
 public:
  static constexpr std::string_view defaultKey = "";  // with fewer than 8 characters, the key in assets/servers.json is used
  // The plain text must not be empty.
  static std::string EncryptToString(std::string_view plainText, std::string_view key);   // Base64
  static engine::Bytes EncryptToBytes(std::string_view plainText, std::string_view key);  // initialisation vector, then blocks
  // Throws std::invalid_argument if the source isn't Base64.
  static std::string DecryptFromString(std::string_view source, std::string_view key);
  // Returns "" and logs a warning if decryption fails. The result includes the zero padding of the last block.
  static std::string DecryptFromBytes(std::span<const uint8_t> source, std::string_view key);
};
