#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "core/SuperString.h"
#include "engine/core/Color.h"
#include "engine/core/Split.h"

class NorvUtils {
 public:
  // ---- not called by the game yet
  static std::string FormatJson(std::string_view json);     // with line breaks and indentation
  static int64_t GetFileSize(const std::string& FilePath);  // in bytes; 0 if there is no such file, -1 if there is no such folder
};

namespace Norv::Extensions {

std::string ToCamelCase(std::string_view input);  // "my var name": "myVarName"
std::string ToPascalCase(std::string_view input);
std::string OnlyAlphabetical(std::string_view input);  // removes digits, but nothing else

using engine::Split;
template <class T> std::optional<T> ParseNumber(std::string_view text) {  // has to match the whole text; independent of the locale
  T number{};
  return engine::ReadNumber(text, number) ? std::optional(number) : std::nullopt;
}
std::string Trim(std::string_view text);  // removes white space at both ends
bool IsWhiteSpace(char32_t character);
void ReplaceAll(std::string& text, std::string_view from, std::string_view to);
// Inserts the values into a text such as "{0} of {1}". If a value contains a placeholder of a later value, that is replaced, too.
template <class... Values> std::string FormatVariables(std::string input, const Values&... args) {
  int i = 0;
  (ReplaceAll(input, "{" + std::to_string(i++) + "}", StringCollider::SuperString::Format(args)), ...);
  return input;
}

std::string ToHex24Bit(engine::Color color);           // "FF7F00"
engine::Color HexToColor(std::string_view hexString);  // without "#"; throws std::invalid_argument for less than six digits
engine::Color HsbToColor(float hue, float saturation, float brightness, float alpha = 1);  // hue: 0 to 1
engine::Color RandomColor();                                                               // opaque
// A saturated colour of the hue p, from 0 to 1.
inline engine::Color GetUniqueColorId(float p) { return HsbToColor(p, 1, .75f); }
engine::Color GetColorTemperature(float p);  // -1: cold blue; 0: white; 1: red

}  // namespace Norv::Extensions
