#pragma once
#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// Whole numbers. A bool or a character isn't meant as a number.
template <class T>
concept WholeNumber = std::integral<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char>;

// A number or text to insert into a format.
struct FormatValue {
  FormatValue(std::string_view text) : text(text) {}
  FormatValue(const std::string& text) : text(text) {}
  FormatValue(const char* text) : text(text) {}
  template <WholeNumber T> FormatValue(T number) : text(std::to_string(number)), isNumber(true) {}
  FormatValue(float number);
  FormatValue(double number);
  std::string text;  // for a number: the shortest digits that identify it, such as "-12.5"
  bool isNumber = false;
};

// Formats a number by a pattern, independently of the system's language. Halves are rounded away from zero, as players expect.
//   00       07          0: a digit that is always shown
//   0.##     1.5         #: a digit that is shown if it isn't an unnecessary zero
//   #,##0    1,234       a comma groups thousands
//   0.0%     25.6%       a percent sign multiplies by 100
//   'x'0     x7          characters in quotes are copied, like the one after a backslash
//   +0;-0;0  +5, -5, 0   sections for positive numbers, negative ones and zero
//   n2       1,234.50    short for #,##0.00
//   f2       1234.50     short for 0.00
//   d3       007         short for 000
std::string FormatNumber(FormatValue number, std::string_view pattern);

// Inserts values into "{0:00}:{1:00}"; "{{" gives a brace. Throws std::invalid_argument if a value or a closing brace is missing.
std::string Format(std::string_view text, std::initializer_list<FormatValue> values);

}  // namespace engine
