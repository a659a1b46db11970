#include "engine/text/NumberFormat.h"
#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>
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
  std::string integer;
  std::string fraction;
  explicit Digits(std::string_view text) {
    const size_t point = std::min(text.find('.'), text.size());
    integer = text.substr(0, point);
    fraction = text.substr(std::min(point + 1, text.size()));
  }
  void Shift(int digits) {  // multiplies by 10 for each digit
    for (; digits > 0; --digits) {
      integer += fraction.empty() ? '0' : fraction[0];
      if (!fraction.empty()) fraction.erase(0, 1);
    }
    integer.erase(0, std::min(integer.find_first_not_of('0'), integer.size() - 1));  // removes leading zeros: "025" becomes "25"
  }
  void Round(size_t decimals) {
    if (fraction.size() <= decimals) return;
    const bool roundsUp = fraction[decimals] >= '5';
    fraction.resize(decimals);
    if (!roundsUp) return;
    std::string digits = integer + fraction;
    size_t i = digits.size();
    while (i > 0 && digits[i - 1] == '9') {
      --i;
      digits[i] = '0';
    }
    if (i > 0) ++digits[i - 1];
    else digits.insert(0, "1");
    integer = digits.substr(0, digits.size() - decimals);
    fraction = digits.substr(digits.size() - decimals);
  }
  bool IsZero() const { return integer.find_first_not_of('0') == integer.npos && fraction.find_first_not_of('0') == fraction.npos; }
};

std::string GroupThousands(std::string integer) {
  for (int position = int(integer.size()) - 3; position > 0; position -= 3) integer.insert(size_t(position), 1, ',');
  return integer;
}

// Formats by a standard pattern: "n2" and "f2" have two decimals, "n2" also groups thousands, "d2" is a whole number of at least
// two digits. Returns nothing if the pattern isn't one of these.
std::optional<std::string> FormatStandard(std::string_view pattern, Digits digits, bool isNegative) {
  const char specifier = char(std::tolower((unsigned char)pattern[0]));
  const bool isWhole = specifier == 'd';
  const bool isStandard = (isWhole || specifier == 'n' || specifier == 'f') && pattern.size() <= 3 &&
      pattern.find_first_not_of("0123456789", 1) == pattern.npos;
  if (!isStandard) return std::nullopt;
  int count = isWhole ? 1 : 2;  // default for a pattern without a number
  std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), count);
  digits.Round(isWhole ? 0 : size_t(count));  // with "d2", 2.5 is 03
  std::string text = digits.integer;
  if (isWhole) text.insert(0, size_t(std::max(0, count - int(text.size()))), '0');
  else digits.fraction.resize(size_t(count), '0');
  if (specifier == 'n') text = GroupThousands(text);
  if (!isWhole && count > 0) text += "." + digits.fraction;
  return isNegative && !digits.IsZero() ? "-" + text : text;
}

// Returns the pattern with blanks in place of the characters that are only copied: "'5%' 0" becomes "     0".
std::string WithoutLiterals(std::string_view pattern) {
  std::string codes(pattern);
  char quote = 0;  // the mark that ends the current quotation; 0 outside of one
  for (size_t i = 0; i < codes.size(); ++i) {
    const char c = pattern[i];
    const bool isMark = c == '\'' || c == '"';
    const bool isEscape = !quote && c == '\\';
    if (quote || isMark || isEscape) codes[i] = ' ';
    if (quote == c) quote = 0;
    else if (!quote && isMark) quote = c;
    if (isEscape && i + 1 < codes.size()) {
      ++i;
      codes[i] = ' ';
    }
  }
  return codes;
}

// One of the patterns that ";" separates.
struct Section {
  std::string_view text;
  std::string_view codes;  // see WithoutLiterals
};

std::vector<Section> SplitSections(std::string_view pattern, std::string_view codes) {
  std::vector<Section> sections;
  for (size_t begin = 0; begin <= codes.size();) {
    const size_t end = std::min(codes.find(';', begin), codes.size());
    sections.push_back({.text = pattern.substr(begin, end - begin), .codes = codes.substr(begin, end - begin)});
    begin = end + 1;
  }
  return sections;
}

size_t CountPlaceholders(std::string_view codes) {
  return size_t(std::ranges::count_if(codes, [](char c) { return c == '0' || c == '#'; }));
}

// Formats the digits before the point by the part of the pattern before it: "00" adds a zero, "," groups thousands.
std::string ShownInteger(std::string digits, std::string_view codes) {
  const size_t firstZero = std::min(codes.find('0'), codes.size());
  const size_t minDigits = CountPlaceholders(codes.substr(firstZero));  // number of digits that are always shown
  if (minDigits == 0 && digits == "0") digits.clear();
  if (digits.size() < minDigits) digits.insert(0, minDigits - digits.size(), '0');
  return codes.find(',') == codes.npos ? digits : GroupThousands(digits);
}

// Formats the digits after the point by the part of the pattern after it: all digits up to the last "0" are always shown.
std::string ShownFraction(std::string digits, std::string_view codes) {
  const size_t lastZero = codes.rfind('0');
  const size_t minDecimals = lastZero == codes.npos ? 0 : CountPlaceholders(codes.substr(0, lastZero + 1));
  while (digits.size() > minDecimals && digits.ends_with('0')) digits.pop_back();
  if (digits.size() < minDecimals) digits.resize(minDecimals, '0');
  return digits;
}

// Writes the whole integer in place of the first placeholder, and the fraction in place of the point; the other placeholders
// disappear. Quoted texts and characters after a backslash stay as they are.
std::string FillIn(std::string_view pattern, const std::string& integer, const std::string& fraction) {
  std::string text;
  bool isIntegerWritten = false, isPointWritten = false;
  char quote = 0;
  for (size_t i = 0; i < pattern.size(); ++i) {
    const char c = pattern[i];
    if (quote) {
      if (c == quote) quote = 0;
      else text += c;
    } else if (c == '\'' || c == '"') quote = c;
    else if (c == '\\' && i + 1 < pattern.size()) {
      ++i;
      text += pattern[i];
    } else if (c == '0' || c == '#' || c == ',' || (c == '.' && !isPointWritten)) {
      if (!isIntegerWritten) text += integer;
      isIntegerWritten = true;
      if (c != '.') continue;
      isPointWritten = true;
      if (!fraction.empty()) text += "." + fraction;
    } else text += c;
  }
  return text;
}

}  // namespace

// Formats by a standard pattern, such as "n2". For any other pattern, chooses the section for the number's sign, rounds the number
// and fills in the digits.
std::string FormatNumber(FormatValue number, std::string_view pattern) {
  const bool isFinite = number.text.find_first_of("ni") == std::string::npos;  // neither "nan" nor "inf"
  if (!number.isNumber || pattern.empty() || !isFinite) return number.text;
  const bool isNegative = number.text.starts_with('-');
  Digits digits(std::string_view(number.text).substr(isNegative));
  if (const auto text = FormatStandard(pattern, digits, isNegative)) return *text;

  const std::string codes = WithoutLiterals(pattern);
  const std::vector<Section> sections = SplitSections(pattern, codes);
  // The second section is for negative numbers, and writes their sign itself.
  const bool hasOwnSign = isNegative && sections.size() > 1 && !sections[1].text.empty();
  Section section = hasOwnSign ? sections[1] : sections[0];
  digits.Shift(2 * int(std::ranges::count(section.codes, '%')));
  digits.Round(CountPlaceholders(section.codes.substr(std::min(section.codes.find('.'), section.codes.size()))));
  if (digits.IsZero()) section = sections.size() > 2 ? sections[2] : sections[0];  // a negative number can be rounded to 0

  const size_t point = std::min(section.codes.find('.'), section.codes.size());
  const std::string integer = ShownInteger(digits.integer, section.codes.substr(0, point));
  const std::string fraction = ShownFraction(digits.fraction, section.codes.substr(point));
  const bool needsSign = isNegative && !hasOwnSign && !digits.IsZero();
  return (needsSign ? "-" : "") + FillIn(section.text, integer, fraction);
}

std::string Format(std::string_view text, std::initializer_list<FormatValue> values) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
      result += c;
      ++i;
      continue;
    }
    if (c != '{') {
      result += c;
      continue;
    }
    const size_t end = text.find('}', i);  // of a placeholder such as "{0}" or "{0:00}"
    const char* last = text.data() + std::min(end, text.size());
    size_t index = 0;
    const auto [after, error] = std::from_chars(text.data() + i + 1, last, index);
    const bool hasIndex = error == std::errc() && index < values.size();
    const bool endsProperly = end != text.npos && (after == last || *after == ':');
    if (!hasIndex || !endsProperly) throw std::invalid_argument("\"" + std::string(text) + "\" has an invalid placeholder");
    const FormatValue& value = *(values.begin() + index);
    result += after == last ? value.text : FormatNumber(value, std::string_view(after + 1, size_t(last - after - 1)));
    i = end;
  }
  return result;
}

}  // namespace engine
