#include "core/float16.h"
#include "core/extensions/TextExtensions.h"

// ---- not called by the game yet

int float16::CompareTo(float16 other) const {
  if (IsNaN(*this) || IsNaN(other)) return int(IsNaN(other)) - int(IsNaN(*this));  // NaN comes first, and equals itself
  if (*this < other) return -1;
  return *this > other ? 1 : 0;
}

int float16::Sign(float16 half) {
  if (IsNaN(half)) throw std::domain_error("Function does not accept floating point Not-a-Number values.");
  if (half < float16()) return -1;
  return half > float16() ? 1 : 0;
}

bool float16::TryParse(std::string_view text, float16& result) {
  result = float16();
  std::string number = Norv::Extensions::Trim(text);
  if (number.starts_with('+') && !number.starts_with("+-")) number.erase(0, 1);  // ReadNumber doesn't accept a plus sign
  double value = 0;  // a double, since ReadNumber refuses numbers beyond the range of the result's type
  if (!engine::ReadNumber(number, value)) return false;
  result = value;
  return true;
}
float16 float16::Parse(std::string_view text) {
  float16 half;
  if (!TryParse(text, half)) throw std::invalid_argument("not a number: " + std::string(text));
  return half;
}

static std::string ToText(float single) {
  std::string text;
  engine::AppendNumber(text, single);
  return text;
}
std::string float16::ToString() const { return ToText(*this); }
std::string float24::ToString() const { return ToText(*this); }
