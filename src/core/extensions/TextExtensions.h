#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "core/SuperString.h"
#include "engine/core/Text.h"

// Helpers for texts in UTF-8
namespace Norv::Extensions {

// Returns the number if the whole text is one. The locale of the device has no effect.
template <class T> std::optional<T> ParseNumber(std::string_view text) {
  T number{};
  return engine::ReadNumber(text, number) ? std::optional(number) : std::nullopt;
}
bool IsWhiteSpace(char32_t character);
std::string Trim(std::string_view text);  // removes white space at both ends
void ReplaceAll(std::string& text, std::string_view from, std::string_view to);

// ---- not called by the game yet
std::string ToCamelCase(std::string_view input);       // "my var name": "myVarName"
std::string ToPascalCase(std::string_view input);      // "my var name": "MyVarName"
std::string OnlyAlphabetical(std::string_view input);  // removes digits, but nothing else
// Inserts the values into a text such as "{0} of {1}", one after the other. If a value contains the placeholder of a later one,
// this placeholder is replaced, too. Texts for players use engine::Format instead.
template <class... Values> std::string FormatVariables(std::string input, const Values&... args) {
  int i = 0;
  (ReplaceAll(input, "{" + std::to_string(i++) + "}", StringCollider::SuperString::Format(args)), ...);
  return input;
}

}  // namespace Norv::Extensions
