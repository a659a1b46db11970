#include "game/data/Cells.h"
#include <charconv>
#include <cmath>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Text.h"

namespace {

constexpr std::string_view blanks = " \t\r\n";

std::string_view TrimBlanks(std::string_view text) {
  size_t first = text.find_first_not_of(blanks);
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

std::string RemoveCharacters(std::string_view text, std::string_view characters) {
  std::string rest(text);
  std::erase_if(rest, [&](char c) { return characters.find(c) != characters.npos; });
  return rest;
}

// Parses the whole text as a number, ignoring surrounding blanks. The value is 0 if that fails.
template <class T> bool Parse(std::string_view text, T& value) {
  text = TrimBlanks(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);  // "+5" is a number, "+-5" isn't
  T parsed{};
  bool isNumber = engine::ReadNumber(text, parsed) && std::isfinite(double(parsed));
  value = isNumber ? parsed : T{};
  return isNumber;
}

}  // namespace

// In spreadsheets, \" and \n are escape sequences for a quote and a line feed. Line feeds can also be written as \r.
bool Cells::Read(std::string_view cell, std::string& text) const {
  text = cell;
  if (source == Source::Program) return true;
  Norv::Extensions::ReplaceAll(text, "\\\"", "\"");
  Norv::Extensions::ReplaceAll(text, "\\n", "\n");
  Norv::Extensions::ReplaceAll(text, "\\r", "\n");
  Norv::Extensions::ReplaceAll(text, "\r", "\n");  // some cells contain the actual carriage return
  return true;
}

bool Cells::Read(std::string_view cell, bool& value) const {
  const std::string_view text = TrimBlanks(cell);
  value = engine::EqualIgnoringCase(text, "true");
  const bool isBool = value || engine::EqualIgnoringCase(text, "false");
  return isBool || cell.empty() || source == Source::Spreadsheet;
}

template <class T> bool Cells::ReadNumber(std::string_view cell, T& value) const {
  if (source == Source::Program) return Parse(cell, value) || cell.empty();
  Parse(RemoveCharacters(cell, ","), value);  // spreadsheets separate thousands: "1,250.5"
  return true;
}
bool Cells::Read(std::string_view cell, int& value) const { return ReadNumber(cell, value); }
bool Cells::Read(std::string_view cell, float& value) const { return ReadNumber(cell, value); }

bool Cells::Read(std::string_view cell, engine::Color& value) const {  // "#RRGGBB" or "#AARRGGBB"
  std::string text = RemoveCharacters(cell, blanks);
  const bool hasAlpha = text.size() == 9;
  value = {0, 0, 0, 1};
  if (text.starts_with('#') && (hasAlpha || text.size() == 7)) {
    const char* textEnd = text.data() + text.size();
    uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, textEnd, number, 16);
    if (error == std::errc() && end == textEnd) {
      value = engine::Color::Hex(number & 0xffffff, hasAlpha ? float(number >> 24) / 255 : 1);
      return true;
    }
  }
  return source == Source::Spreadsheet;
}

bool Cells::ReadComponents(std::string_view cell, std::span<float> components) const {
  std::fill(components.begin(), components.end(), 0.f);
  auto items = Items(cell);
  if (items.size() != components.size()) return cell.empty() || source == Source::Spreadsheet;
  for (size_t i = 0; i < components.size(); ++i)
    if (!Parse(items[i], components[i])) return false;  // an invalid component is an error even in a spreadsheet
  return true;
}

// In a spreadsheet, people write blanks after the commas, so all blanks are removed. In cells of the program, blanks are part of an
// item ("Daily Takedown").
std::string Cells::ListText(std::string_view cell) const {
  return source == Source::Program ? std::string(cell) : RemoveCharacters(cell, blanks);
}

std::vector<std::string_view> Cells::Items(std::string_view list) {
  std::vector<std::string_view> items;
  if (list.empty()) return items;
  while (true) {
    const size_t comma = list.find(',');
    items.push_back(list.substr(0, comma));
    if (comma == list.npos) return items;
    list.remove_prefix(comma + 1);
  }
}

bool Cells::IsInt(std::string_view text) {
  int value;
  return Parse(text, value);
}
int Cells::ToInt(std::string_view text) {
  int value;
  Parse(text, value);
  return value;
}
