#include "engine/text/NumberFormat.h"
#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>
#include <stdexcept>
#include <vector>
#include "engine/core/Text.h"
#include "engine/text/Digits.h"

namespace engine {

template <class T> static std::string ShortestDigits(T number) {
  char digits[400];  // enough for all numbers
  return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}
FormatValue::FormatValue(float number) : text(ShortestDigits(number)), isNumber(true) {}
FormatValue::FormatValue(double number) : text(ShortestDigits(number)), isNumber(true) {}

namespace {

std::string PadWithZeros(std::string integer, size_t minLength) {
  if (integer.size() < minLength) integer.insert(0, minLength - integer.size(), '0');
  return integer;
}

std::string GroupThousands(std::string integer) {
  for (int position = int(integer.size()) - 3; position > 0; position -= 3) integer.insert(size_t(position), 1, ',');
  return integer;
}

// ---- standard patterns, such as "n2"

struct StandardPattern {
  char letter;  // 'd': whole number, 'f': with decimals, 'n': with decimals and groups of thousands
  int digits;   // minimum for 'd', otherwise the number of decimals
};

std::optional<StandardPattern> ReadStandardPattern(std::string_view pattern) {
  const char letter = char(std::tolower((unsigned char)pattern.front()));
  const std::string_view number = pattern.substr(1);
  const bool isNumber = number.size() <= 2 && number.find_first_not_of("0123456789") == number.npos;
  if ((letter != 'd' && letter != 'f' && letter != 'n') || !isNumber) return std::nullopt;
  int digits = letter == 'd' ? 1 : 2;  // if the pattern has no number
  ReadNumber(number, digits);
  return StandardPattern{.letter = letter, .digits = digits};
}

// Rounds the digits, and returns them as a text.
std::string FormatStandard(const StandardPattern& pattern, Digits& digits) {
  const size_t count = size_t(pattern.digits);
  if (pattern.letter == 'd') {
    digits.Round(0);
    return PadWithZeros(digits.integer, count);
  }
  digits.Round(count);
  const std::string integer = pattern.letter == 'n' ? GroupThousands(digits.integer) : digits.integer;
  if (count == 0) return integer;
  std::string fraction = digits.fraction;
  fraction.resize(count, '0');
  return integer + "." + fraction;
}

// ---- other patterns, such as "#,##0.0"

// The codes of a pattern are the pattern itself, but with these marks in place of everything that has no meaning:
constexpr char copied = ' ';    // a quoted character, or the one after a backslash
constexpr char omitted = '\'';  // the quotes and the backslash

std::string CodesOf(std::string_view pattern) {
  std::string codes(pattern);
  for (size_t i = 0; i < codes.size(); ++i) {
    const char c = pattern[i];
    if (c == '\\' && i + 1 < codes.size()) {
      codes[i] = omitted;
      ++i;
      codes[i] = copied;
    }
    if (c == '\'' || c == '"') {
      codes[i] = omitted;
      for (++i; i < codes.size() && pattern[i] != c; ++i) codes[i] = copied;
      if (i < codes.size()) codes[i] = omitted;
    }
  }
  return codes;
}

// One of the patterns that ";" separates.
struct Section {
  std::string_view text;
  std::string_view codes;  // see CodesOf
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

std::string_view CodesFromPoint(std::string_view codes) { return codes.substr(std::min(codes.find('.'), codes.size())); }

size_t CountPlaceholders(std::string_view codes) {
  return size_t(std::ranges::count_if(codes, [](char c) { return c == '0' || c == '#'; }));
}

// Formats the digits before the point by the codes before it: all digits from the first "0" on are always shown.
std::string FormatInteger(const std::string& digits, std::string_view codes) {
  const size_t firstZero = std::min(codes.find('0'), codes.size());
  const size_t minDigits = CountPlaceholders(codes.substr(firstZero));
  if (minDigits == 0 && digits == "0") return "";
  const std::string padded = PadWithZeros(digits, minDigits);
  return codes.find(',') == codes.npos ? padded : GroupThousands(padded);
}

// Formats the digits after the point by the codes after it: all digits up to the last "0" are always shown.
std::string FormatFraction(std::string digits, std::string_view codes) {
  const size_t lastZero = codes.rfind('0');
  const size_t minDigits = lastZero == codes.npos ? 0 : CountPlaceholders(codes.substr(0, lastZero + 1));
  while (digits.size() > minDigits && digits.ends_with('0')) digits.pop_back();
  if (digits.size() < minDigits) digits.resize(minDigits, '0');
  return digits;
}

// Writes the whole integer in place of the first placeholder, and the fraction in place of the point. The other placeholders
// disappear.
std::string FillIn(const Section& section, const std::string& integer, const std::string& fraction) {
  const size_t integerPosition = section.codes.find_first_of("0#,.");
  const size_t point = section.codes.find('.');
  std::string text;
  for (size_t i = 0; i < section.text.size(); ++i) {
    const char code = section.codes[i];
    if (i == integerPosition) text += integer;
    if (i == point && !fraction.empty()) text += "." + fraction;
    const bool disappears = code == omitted || code == '0' || code == '#' || code == ',' || i == point;
    if (!disappears) text += section.text[i];
  }
  return text;
}

std::string FormatCustom(std::string_view pattern, Digits digits, bool isNegative) {
  const std::string codes = CodesOf(pattern);
  const std::vector<Section> sections = SplitSections(pattern, codes);
  // The second section is for negative numbers, and writes their sign itself.
  const bool hasOwnSign = isNegative && sections.size() > 1 && !sections[1].text.empty();
  Section section = hasOwnSign ? sections[1] : sections[0];

  const auto percentSigns = std::ranges::count(section.codes, '%');
  for (int i = 0; i < 2 * percentSigns; ++i) digits.MultiplyByTen();
  digits.Round(CountPlaceholders(CodesFromPoint(section.codes)));
  if (digits.IsZero()) section = sections.size() > 2 ? sections[2] : sections[0];  // a negative number can be rounded to 0

  const std::string integer = FormatInteger(digits.integer, section.codes.substr(0, section.codes.find('.')));
  const std::string fraction = FormatFraction(digits.fraction, CodesFromPoint(section.codes));
  const bool needsSign = isNegative && !hasOwnSign && !digits.IsZero();
  return (needsSign ? "-" : "") + FillIn(section, integer, fraction);
}

}  // namespace

std::string FormatNumber(FormatValue number, std::string_view pattern) {
  const bool isFinite = number.text.find_first_not_of("-.0123456789") == std::string::npos;  // neither "nan" nor "inf"
  if (!number.isNumber || !isFinite || pattern.empty()) return number.text;

  const bool isNegative = number.text.starts_with('-');
  Digits digits(std::string_view(number.text).substr(isNegative ? 1 : 0));
  const auto standardPattern = ReadStandardPattern(pattern);
  if (!standardPattern) return FormatCustom(pattern, digits, isNegative);
  const std::string text = FormatStandard(*standardPattern, digits);
  return isNegative && !digits.IsZero() ? "-" + text : text;
}

// ---- texts with values

// Returns the text for a placeholder, which is given without its braces: "0" or "0:00". Empty if the placeholder is invalid.
static std::optional<std::string> ValueFor(std::string_view placeholder, std::initializer_list<FormatValue> values) {
  const size_t colon = std::min(placeholder.find(':'), placeholder.size());
  size_t index = 0;
  if (!ReadNumber(placeholder.substr(0, colon), index) || index >= values.size()) return std::nullopt;
  const FormatValue& value = values.begin()[index];
  return colon == placeholder.size() ? value.text : FormatNumber(value, placeholder.substr(colon + 1));
}

std::string Format(std::string_view text, std::initializer_list<FormatValue> values) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const std::string_view rest = text.substr(i);
    const bool isDoubleBrace = rest.starts_with("{{") || rest.starts_with("}}");
    if (isDoubleBrace || text[i] != '{') {
      result += text[i];
      if (isDoubleBrace) ++i;
      continue;
    }
    const size_t end = rest.find('}');
    const auto value = end == rest.npos ? std::nullopt : ValueFor(rest.substr(1, end - 1), values);
    if (!value) throw std::invalid_argument("\"" + std::string(text) + "\" has an invalid placeholder");
    result += *value;
    i += end;
  }
  return result;
}

}  // namespace engine
