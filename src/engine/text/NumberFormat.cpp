#include "engine/text/NumberFormat.h"
#include <charconv>
#include <stdexcept>
#include <vector>

namespace engine {

template <class T> static std::string ToDigits(T number) {
  char digits[400];
  return {digits, std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed).ptr};
}
std::string FormatValue::Shortest(float number) { return ToDigits(number); }
std::string FormatValue::Shortest(double number) { return ToDigits(number); }

namespace {

struct Digits {  // the digits of a number, without its sign
  std::string whole, fraction;
  explicit Digits(std::string_view text) {
    const size_t point = std::min(text.find('.'), text.size());
    whole = text.substr(0, point);
    fraction = text.substr(std::min(point + 1, text.size()));
  }
  void Shift(int places) {  // multiplies by 10 for each place
    for (; places > 0; --places) {
      whole += fraction.empty() ? '0' : fraction[0];
      if (!fraction.empty()) fraction.erase(0, 1);
    }
    whole.erase(0, std::min(whole.find_first_not_of('0'), whole.size() - 1));
  }
  void Round(size_t decimals) {
    if (fraction.size() <= decimals) return;
    const bool up = fraction[decimals] >= '5';
    fraction.resize(decimals);
    if (!up) return;
    std::string all = whole + fraction;
    size_t i = all.size();
    while (i > 0 && all[i - 1] == '9') all[--i] = '0';
    if (i > 0) ++all[i - 1];
    else all.insert(0, "1");
    whole = all.substr(0, all.size() - decimals);
    fraction = all.substr(all.size() - decimals);
  }
  bool IsZero() const { return whole.find_first_not_of('0') == whole.npos && fraction.find_first_not_of('0') == fraction.npos; }
};

std::string Grouped(std::string whole) {
  for (size_t at = whole.size(); at > 3;) whole.insert(at -= 3, 1, ',');
  return whole;
}

// Formats by "n2", "F1", "D3". known: false if the pattern isn't one of these.
std::string Standard(std::string_view pattern, Digits digits, bool isNegative, bool& known) {
  const char kind = char(pattern.empty() ? 0 : pattern[0] | 32);
  int count = kind == 'd' ? 1 : 2;
  known = (kind == 'n' || kind == 'f' || kind == 'd') && pattern.size() <= 3 &&
      pattern.find_first_not_of("0123456789", 1) == pattern.npos;
  if (!known) return "";
  std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), count);
  digits.Round(kind == 'd' ? 0 : size_t(count));
  std::string text = digits.whole;
  if (kind == 'd') text.insert(0, size_t(std::max(0, count - int(text.size()))), '0');
  else digits.fraction.resize(size_t(count), '0');
  if (kind == 'n') text = Grouped(text);
  if (kind != 'd' && count > 0) text += "." + digits.fraction;
  return isNegative && !digits.IsZero() ? "-" + text : text;
}

std::vector<std::string_view> Sections(std::string_view pattern) {
  std::vector<std::string_view> all;
  size_t begin = 0;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] == '\\') ++i;
    else if (pattern[i] == ';') {
      all.push_back(pattern.substr(begin, i - begin));
      begin = i + 1;
    }
  }
  all.push_back(pattern.substr(begin));
  return all;
}

}  // namespace

std::string FormatNumber(FormatValue number, std::string_view pattern) {
  // Texts, "nan" and "inf" stay as they are.
  if (!number.isNumber || pattern.empty() || number.text.find_first_of("ain") != std::string::npos) return number.text;
  const bool isNegative = number.text.starts_with('-');
  Digits digits(std::string_view(number.text).substr(isNegative));
  bool known = false;
  if (std::string text = Standard(pattern, digits, isNegative, known); known) return text;

  const auto sections = Sections(pattern);
  const bool hasOwnSign = isNegative && sections.size() > 1 && !sections[1].empty();
  std::string_view section = hasOwnSign ? sections[1] : sections[0];
  auto count = [&](std::string_view in, std::string_view of) {
    size_t n = 0;
    for (char c : in) n += of.find(c) != of.npos;
    return n;
  };
  const size_t point = std::min(section.find('.'), section.size());
  for (size_t i = 0; i < section.size(); ++i) {
    if (section[i] == '\\') ++i;
    else if (section[i] == '%') digits.Shift(2);
  }
  digits.Round(count(section.substr(point), "0#"));
  if (digits.IsZero() && sections.size() > 2) section = sections[2];
  const size_t dot = std::min(section.find('.'), section.size());
  const std::string_view before = section.substr(0, dot), after = section.substr(dot);

  // Counts the digits that are always shown.
  size_t minDigits = before.find('0') == before.npos ? 0 : count(before.substr(before.find('0')), "0#");
  if (minDigits == 0 && digits.whole == "0") digits.whole.clear();
  if (digits.whole.size() < minDigits) digits.whole.insert(0, minDigits - digits.whole.size(), '0');
  const std::string whole = before.find(',') == before.npos ? digits.whole : Grouped(digits.whole);
  const size_t minDecimals = after.rfind('0') == after.npos ? 0 : count(after.substr(0, after.rfind('0') + 1), "0#");
  while (digits.fraction.size() > minDecimals && digits.fraction.ends_with('0')) digits.fraction.pop_back();
  if (digits.fraction.size() < minDecimals) digits.fraction.resize(minDecimals, '0');

  std::string text;
  bool isWholeWritten = false, isPointWritten = false;
  char quote = 0;
  for (size_t i = 0; i < section.size(); ++i) {
    const char c = section[i];
    if (quote) {
      if (c == quote) quote = 0;
      else text += c;
    } else if (c == '\'' || c == '"') quote = c;
    else if (c == '\\' && i + 1 < section.size()) text += section[++i];
    else if (c == '0' || c == '#' || c == ',') {
      if (!std::exchange(isWholeWritten, true)) text += whole;
    } else if (c == '.' && !isPointWritten) {
      if (!std::exchange(isWholeWritten, true)) text += whole;
      isPointWritten = true;
      if (!digits.fraction.empty()) text += "." + digits.fraction;
    } else text += c;
  }
  return isNegative && !hasOwnSign && !digits.IsZero() ? "-" + text : text;
}

std::string Format(std::string_view text, std::initializer_list<FormatValue> values) {
  std::string filled;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
      filled += c;
      ++i;
      continue;
    }
    if (c != '{') {
      filled += c;
      continue;
    }
    const size_t end = text.find('}', i);
    size_t index = values.size();
    const char* last = text.data() + std::min(end, text.size());
    const auto [after, error] = std::from_chars(text.data() + i + 1, last, index);
    if (end == text.npos || error != std::errc() || index >= values.size() || (after != last && *after != ':'))
      throw std::invalid_argument("\"" + std::string(text) + "\" has a place that can't be filled");
    const FormatValue& value = *(values.begin() + index);
    filled += after == last ? value.text : FormatNumber(value, std::string_view(after + 1, size_t(last - after - 1)));
    i = end;
  }
  return filled;
}

}  // namespace engine
