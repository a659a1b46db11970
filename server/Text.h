#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace server {

// Makes a stranger's text safe for the log: at most 200 characters, with "?" for control characters and all that aren't ASCII.
std::string Printable(std::string text);

// Derives a number from a text, the same on all computers: for roads and rankings that all players share. seed: any number
uint32_t HashOf(std::string_view text, uint32_t seed);

}  // namespace server
