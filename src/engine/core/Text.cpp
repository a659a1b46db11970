#include "engine/core/Text.h"
#include <charconv>

namespace engine {

// Returns true if the byte continues a UTF-8 character instead of beginning one.
static bool IsContinuation(uint8_t byte) { return byte >> 6 == 0b10; }

// Returns the length in bytes of the character that begins with this byte; 0 if no character begins with it.
static int EncodedLength(uint8_t firstByte) {
  if (firstByte < 0x80) return 1;
  if (firstByte >> 5 == 0b110) return 2;
  if (firstByte >> 4 == 0b1110) return 3;
  if (firstByte >> 3 == 0b11110) return 4;
  return 0;
}

char32_t TakeCharacter(std::string_view& text) {
  if (text.empty()) return 0;
  const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
  const uint8_t first = byte(0);
  const int length = EncodedLength(first);
  if (length == 0) {
    text.remove_prefix(1);
    return 0xFFFD;
  }
  char32_t character = length == 1 ? first : first & (0x7F >> length);  // the first byte's part of the number
  for (int i = 1; i < length; ++i) {
    if (!IsContinuation(byte(i))) {
      text.remove_prefix(i);
      return 0xFFFD;
    }
    character = character << 6 | (byte(i) & 0x3F);
  }
  text.remove_prefix(length);
  return character;
}

void AppendCharacter(std::string& text, char32_t c) {
  if (c < 0x80) text += char(c);
  else if (c < 0x800) text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
  else if (c < 0x10000) text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
  else text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
}

// These templates are instantiated here, so that other files needn't include <charconv>.

template <class T> bool ReadNumber(std::string_view text, T& number) {
  T value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  const bool isNumber = error == std::errc() && end == text.data() + text.size();
  if (isNumber) number = value;
  return isNumber;
}

template <class T> void AppendNumber(std::string& text, T number) {
  char digits[32];
  text.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

#define NUMBER(Type)                                 \
  template bool ReadNumber(std::string_view, Type&); \
  template void AppendNumber(std::string&, Type)
NUMBER(short);
NUMBER(int);
NUMBER(long);
NUMBER(long long);
NUMBER(float);
NUMBER(double);
NUMBER(uint8_t);
NUMBER(uint16_t);
NUMBER(unsigned);
NUMBER(unsigned long);
NUMBER(unsigned long long);
#undef NUMBER

// From 0x100 to 0x17E, each small letter follows its capital, with a few exceptions.
static char32_t Lower(char32_t c) {
  if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + 32 : c;
  if (c >= 0xC0 && c <= 0xDE && c != 0xD7) return c + 32;                                    // À to Þ, without ×
  if (c == 0x178) return 0xFF;                                                               // Ÿ
  if ((c >= 0x100 && c <= 0x137 && c != 0x130) || (c >= 0x14A && c <= 0x177)) return c | 1;  // Ā is even, ā is odd
  if ((c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E)) return c & 1 ? c + 1 : c;    // Ĺ is odd, ĺ is even
  if (c == 0x386) return 0x3AC;                                                              // Ά
  if (c >= 0x388 && c <= 0x38A) return c + 37;                                               // Έ Ή Ί
  if (c == 0x38C) return 0x3CC;                                                              // Ό
  if (c == 0x38E || c == 0x38F) return c + 63;                                               // Ύ Ώ
  if (c >= 0x391 && c <= 0x3AB && c != 0x3A2) return c + 32;                                 // Α to Ϋ; 0x3A2 is no letter
  if (c >= 0x400 && c <= 0x40F) return c + 80;                                               // Ѐ to Џ
  if (c >= 0x410 && c <= 0x42F) return c + 32;                                               // А to Я
  return c;
}

static char32_t Upper(char32_t c) {  // the reverse of Lower
  if (c < 0x80) return c >= 'a' && c <= 'z' ? c - 32 : c;
  if (c >= 0xE0 && c <= 0xFE && c != 0xF7) return c - 32;
  if (c == 0xFF) return 0x178;
  if ((c >= 0x100 && c <= 0x137 && c != 0x131) || (c >= 0x14A && c <= 0x177)) return c & ~char32_t(1);
  if ((c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E)) return c & 1 ? c : c - 1;
  if (c == 0x3AC) return 0x386;
  if (c >= 0x3AD && c <= 0x3AF) return c - 37;
  if (c == 0x3CC) return 0x38C;
  if (c == 0x3CD || c == 0x3CE) return c - 63;
  if (c == 0x3C2) return 0x3A3;  // ς, the sigma at the end of a word, shares its capital with σ
  if (c >= 0x3B1 && c <= 0x3CB) return c - 32;
  if (c >= 0x450 && c <= 0x45F) return c - 80;
  if (c >= 0x430 && c <= 0x44F) return c - 32;
  return c;
}

template <class Convert> static std::string MapCharacters(std::string_view text, Convert convert) {
  std::string out;
  out.reserve(text.size());
  while (!text.empty()) AppendCharacter(out, convert(TakeCharacter(text)));
  return out;
}

std::string ToLower(std::string_view text) { return MapCharacters(text, Lower); }
std::string ToUpper(std::string_view text) { return MapCharacters(text, Upper); }
std::string UpperFirst(std::string_view text) {
  if (text.empty()) return {};
  std::string out;
  AppendCharacter(out, Upper(TakeCharacter(text)));
  return out.append(text);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  while (!a.empty() && !b.empty())
    if (Lower(TakeCharacter(a)) != Lower(TakeCharacter(b))) return false;
  return a.empty() && b.empty();
}

int CountCharacters(std::string_view text) {
  int count = 0;
  for (char c : text)
    if (!IsContinuation(uint8_t(c))) ++count;
  return count;
}

}  // namespace engine
