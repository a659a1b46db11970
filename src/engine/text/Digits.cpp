#include "engine/text/Digits.h"
#include <algorithm>

namespace engine {

Digits::Digits(std::string_view number) {
  const size_t point = std::min(number.find('.'), number.size());
  integer = number.substr(0, point);
  if (point < number.size()) fraction = number.substr(point + 1);
}

bool Digits::IsZero() const { return (integer + fraction).find_first_not_of('0') == std::string::npos; }

void Digits::MultiplyByTen() {
  integer += fraction.empty() ? '0' : fraction.front();
  fraction.erase(0, 1);
  const bool hasLeadingZero = integer.size() > 1 && integer.front() == '0';
  if (hasLeadingZero) integer.erase(0, 1);
}

void Digits::Round(size_t decimals) {
  if (fraction.size() <= decimals) return;
  const bool roundsUp = fraction[decimals] >= '5';
  fraction.resize(decimals);
  if (roundsUp) IncrementLastDigit();
}

void Digits::IncrementLastDigit() {
  std::string digits = "0" + integer + fraction;  // the zero is for numbers such as 9.9, which becomes 10.0
  const size_t incremented = digits.find_last_not_of('9');
  ++digits[incremented];
  std::fill(digits.begin() + long(incremented) + 1, digits.end(), '0');
  if (digits.front() == '0') digits.erase(0, 1);
  integer = digits.substr(0, digits.size() - fraction.size());
  fraction = digits.substr(integer.size());
}

}  // namespace engine
