#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "core/SuperString.h"
#include "engine/core/Split.h"

namespace Norv::Extensions {

using engine::Split;
template <class T> std::optional<T> ParseNumber(std::string_view text) {  // has to match the whole text; independent of the locale
  T number{};
  return engine::ReadNumber(text, number) ? std::optional(number) : std::nullopt;
}
std::string Trim(std::string_view text);  // removes white space at both ends
bool IsWhiteSpace(char32_t character);
void ReplaceAll(std::string& text, std::string_view from, std::string_view to);

// ---- not called by the game yet

std::string ToCamelCase(std::string_view input);       // "my var name": "myVarName"
std::string ToPascalCase(std::string_view input);      // "my var name": "MyVarName"
std::string OnlyAlphabetical(std::string_view input);  // removes digits, but nothing else
// Inserts the values into a text such as "{0} of {1}", one after the other. So a value may contain the placeholder of a later one.
template <class... Values> std::string FormatVariables(std::string input, const Values&... args) {
  int i = 0;
  (ReplaceAll(input, "{" + std::to_string(i++) + "}", StringCollider::SuperString::Format(args)), ...);
  return input;
}

}  // namespace Norv::Extensions

class NorvUtils {
 public:
  // ---- not called by the game yet
  static std::string FormatJson(std::string_view json);     // adds line breaks and indentation
  static int64_t GetFileSize(const std::string& FilePath);  // in bytes; 0 if there is no such file, -1 if there is no such folder
};
