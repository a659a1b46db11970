#include "engine/storage/Utf16.h"
#include <cstdint>
#include "engine/core/Text.h"

namespace engine {

// UTF-16 consists of units of 16 bits. Characters from this one on take two units, a surrogate pair. It contains their distance
// from this character: the upper ten bits in the high surrogate, the lower ten bits in the low surrogate.
static constexpr char32_t firstPairedCharacter = 0x10000;
static constexpr char32_t firstHighSurrogate = 0xD800;
static constexpr char32_t firstLowSurrogate = 0xDC00;
static constexpr char32_t endOfSurrogates = 0xE000;

static bool IsHighSurrogate(char32_t unit) { return unit >= firstHighSurrogate && unit < firstLowSurrogate; }
static bool IsLowSurrogate(char32_t unit) { return unit >= firstLowSurrogate && unit < endOfSurrogates; }

static std::u16string ReadUnits(std::string_view bytes, std::endian byteOrder) {
  std::u16string units;
  for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
    const int first = uint8_t(bytes[i]);
    const int second = uint8_t(bytes[i + 1]);
    units += char16_t(byteOrder == std::endian::big ? first << 8 | second : second << 8 | first);
  }
  return units;
}

std::string FromUtf16(std::string_view bytes, std::endian byteOrder) {
  constexpr char32_t replacement = 0xFFFD;
  const std::u16string units = ReadUnits(bytes, byteOrder);
  std::string text;
  for (size_t i = 0; i < units.size(); ++i) {
    const char32_t unit = units[i];
    const char32_t next = i + 1 < units.size() ? units[i + 1] : 0;
    if (IsHighSurrogate(unit) && IsLowSurrogate(next)) {
      AppendCharacter(text, firstPairedCharacter + ((unit - firstHighSurrogate) << 10) + (next - firstLowSurrogate));
      ++i;  // the pair is complete
    } else {
      const bool isUnpaired = IsHighSurrogate(unit) || IsLowSurrogate(unit);
      AppendCharacter(text, isUnpaired ? replacement : unit);
    }
  }
  return text;
}

static void AppendUnit(std::string& bytes, char32_t unit) {
  bytes += char(unit & 0xFF);
  bytes += char(unit >> 8);
}

std::string ToUtf16(std::string_view text) {
  std::string bytes;
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    if (character < firstPairedCharacter) {
      AppendUnit(bytes, character);
    } else {
      const char32_t distance = character - firstPairedCharacter;
      AppendUnit(bytes, firstHighSurrogate + (distance >> 10));
      AppendUnit(bytes, firstLowSurrogate + (distance & 0x3FF));
    }
  }
  return bytes;
}

}  // namespace engine
