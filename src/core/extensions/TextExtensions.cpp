/*
 * Finds and trims white space, replaces parts of a text in place, and joins words. Trimming
 * decodes whole characters, since some white space takes several bytes in UTF-8, while replacing
 * and removing digits work on bytes.
 */
#include "core/extensions/TextExtensions.h"
#include "engine/core/Split.h"

namespace Norv::Extensions {

bool IsWhiteSpace(char32_t character) {
  static constexpr char32_t whiteSpace[] = {'\t', '\n', '\v', '\f', '\r', ' ', 0x85, 0xA0, 0x1680, 0x2000, 0x2001, 0x2002, 0x2003,
      0x2004, 0x2005, 0x2006, 0x2007, 0x2008, 0x2009, 0x200A, 0x2028, 0x2029, 0x202F, 0x205F, 0x3000};
  return std::ranges::find(whiteSpace, character) != std::end(whiteSpace);
}

std::string Trim(std::string_view text) {
  size_t begin = 0;  // after the white space at the beginning
  size_t end = 0;    // after the last character that isn't white space; 0 before the first such character
  std::string_view rest = text;
  while (!rest.empty()) {
    const bool isWhiteSpace = IsWhiteSpace(engine::TakeCharacter(rest));
    // The offset just after the character. For " a b ", begin becomes 1 and end 4, which leaves "a
    // b".
    const size_t position = text.size() - rest.size();
    if (!isWhiteSpace) end = position;
    else if (end == 0) begin = position;
  }
  return end == 0 ? "" : std::string(text.substr(begin, end - begin));
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  // An empty text is found at every position, even at the end, so the loop would never stop.
  if (from.empty()) return;
  // Continues behind the inserted text, so that a `to` containing `from` isn't replaced again.
  for (size_t position = text.find(from); position != text.npos; position = text.find(from, position + to.size()))
    text.replace(position, from.size(), to);
}

// ---- not called by the game yet

std::string ToCamelCase(std::string_view input) {
  std::string out;
  for (const std::string& word : engine::Split(input, ' ')) out += out.empty() ? word : engine::UpperFirst(word);
  return out;
}
std::string ToPascalCase(std::string_view input) { return engine::UpperFirst(ToCamelCase(input)); }
std::string OnlyAlphabetical(std::string_view input) {
  std::string out(input);
  std::erase_if(out, [](char c) { return c >= '0' && c <= '9'; });
  return out;
}

}  // namespace Norv::Extensions
