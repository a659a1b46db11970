#include "core/float16.h"
#include <charconv>

int float16::CompareTo(float16 other) const {
  if (*this < other) return -1;
  if (*this > other) return 1;
  if (value == other.value) return 0;
  if (!IsNaN(*this)) return 1;
  return IsNaN(other) ? 0 : -1;
}

int float16::Sign(float16 half) {
  if (IsNaN(half)) throw std::domain_error("Function does not accept floating point Not-a-Number values.");
  if (half < float16()) return -1;
  return half > float16() ? 1 : 0;
}

bool float16::TryParse(std::string_view text, float16& result) {
  result = float16();
  while (!text.empty() && std::string_view(" \t\n\v\f\r").find(text.front()) != text.npos) text.remove_prefix(1);
  while (!text.empty() && std::string_view(" \t\n\v\f\r").find(text.back()) != text.npos) text.remove_suffix(1);
  if (text.starts_with('+')) text.remove_prefix(1);
  float single = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), single);
  if (error == std::errc::invalid_argument || end != text.data() + text.size()) return false;
  result = single;
  return true;
}
float16 float16::Parse(std::string_view text) {
  float16 half;
  if (!TryParse(text, half)) throw std::invalid_argument("not a number: " + std::string(text));
  return half;
}

static std::string ToText(float single) {
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, single).ptr};
}
std::string float16::ToString() const { return ToText(*this); }
std::string float24::ToString() const { return ToText(*this); }
