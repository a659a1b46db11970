#pragma once
#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

namespace engine {

// Whole numbers. A bool or a character isn't meant as a number.
template <class T>
concept WholeNumber = std::integral<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char>;

// A number or text to insert into a format. Floating-point numbers use the shortest digits that identify them.
struct FormatValue {
  FormatValue(std::string_view text) : text(text) {}
  FormatValue(const std::string& text) : text(text) {}
  FormatValue(const char* text) : text(text) {}
  template <WholeNumber T> FormatValue(T number) : text(std::to_string(number)), isNumber(true) {}
  template <std::floating_point T> FormatValue(T number) : text(Shortest(number)), isNumber(true) {}
  std::string text;  // "-12.5", or the given text
  bool isNumber = false;

 private:
  static std::string Shortest(float number);
  static std::string Shortest(double number);
};

// Formats a number by a pattern, independently of the system's language. Halves are rounded away from zero, as players expect.
//   "0.##": 1.5   "00": 07   "#,##0": 1,234   "0.0%": 25.6%   "+0;-0;0": +5, -5 or 0 (sections for positive, negative and zero)
//   "n2": 1,234.50   "f1": 1234.5   "D3": 007   "'x'0" or "\x0": x7 (characters in quotes or after a backslash are copied)
std::string FormatNumber(FormatValue number, std::string_view pattern);

// Inserts values into "{0:00}:{1:00}"; "{{" gives a brace. Throws std::invalid_argument if a value or a closing brace is missing.
std::string Format(std::string_view text, std::initializer_list<FormatValue> values);

}  // namespace engine
