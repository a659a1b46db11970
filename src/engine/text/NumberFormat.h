#pragma once
#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

namespace engine {

// A number or a text for a place in a format. Numbers keep the digits with which they are written shortest.
struct FormatValue {
  FormatValue(std::string_view text) : text(text) {}
  FormatValue(const std::string& text) : text(text) {}
  FormatValue(const char* text) : text(text) {}
  template <std::integral T> FormatValue(T number) : text(std::to_string(number)), isNumber(true) {}
  template <std::floating_point T> FormatValue(T number) : text(Shortest(number)), isNumber(true) {}
  std::string text;  // "-12.5", or whatever it says
  bool isNumber = false;

 private:
  static std::string Shortest(float number);
  static std::string Shortest(double number);
};

// Numbers by a pattern, the same in every language of the system. Halves go away from zero.
//   "0.##" "00" "#,##0" "0.0%" "+0;-0;0" (above, below and at zero), "n2" "f1" "D3"; what follows a "\" or stands in quotes
//   is text
std::string FormatNumber(FormatValue number, std::string_view pattern);

// "{0:00}:{1:00}" with its values. A place without value, or that doesn't end, is a std::invalid_argument; "{{" is a brace.
std::string Format(std::string_view text, std::initializer_list<FormatValue> values);

}  // namespace engine
