#pragma once
#include <string>
#include <string_view>
#include "engine/net/Ciphers.h"

// The cipher of stored values and of everything that goes to the server and back: DES with 8 bytes of the key text, which
// ones is decided by the message's random vector. It hides from a glance and no more; a wrong key gives a senseless text.
// From any thread.
class Encrypter {
 public:
  // A key of less than 8 characters stands for the one in assets/servers.json.
  static std::string EncryptToString(std::string_view plainText, std::string_view key);   // Base64
  static engine::Bytes EncryptToBytes(std::string_view plainText, std::string_view key);  // the vector, then the blocks
  static std::string DecryptFromString(std::string_view source, std::string_view key);    // no Base64: std::invalid_argument
  // "" and a warning when it can't be; with the last block's zeros.
  static std::string DecryptFromBytes(std::span<const uint8_t> source, std::string_view key);
};
