#include "core/extensions/TextExtensions.h"
#include "engine/core/Text.h"

namespace Norv::Extensions {

// The white space of Unicode
bool IsWhiteSpace(char32_t c) {
  return c == ' ' || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 ||
      c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

std::string Trim(std::string_view text) {
  size_t begin = text.npos;  // of the first character that isn't white space
  size_t end = 0;            // behind the last character that isn't white space
  std::string_view rest = text;
  while (!rest.empty()) {
    const size_t position = text.size() - rest.size();
    if (IsWhiteSpace(engine::TakeCharacter(rest))) continue;
    begin = std::min(begin, position);
    end = text.size() - rest.size();
  }
  return begin == text.npos ? "" : std::string(text.substr(begin, end - begin));
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  if (from.empty()) return;
  for (size_t position = text.find(from); position != text.npos; position = text.find(from, position + to.size()))
    text.replace(position, from.size(), to);
}

// ---- not called by the game yet

std::string ToCamelCase(std::string_view input) {
  std::string out;
  for (const std::string& word : Split(input, ' ')) out += out.empty() ? word : engine::UpperFirst(word);
  return out;
}
std::string ToPascalCase(std::string_view input) { return engine::UpperFirst(ToCamelCase(input)); }
std::string OnlyAlphabetical(std::string_view input) {
  std::string out(input);
  std::erase_if(out, [](char c) { return c >= '0' && c <= '9'; });
  return out;
}

}  // namespace Norv::Extensions
