#include "core/extensions/TextExtensions.h"
#include <filesystem>
#include "engine/core/Text.h"

namespace Norv::Extensions {

bool IsWhiteSpace(char32_t c) {
  return c == ' ' || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 ||
      c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

std::string Trim(std::string_view text) {
  std::string_view trimmed, rest = text;
  while (!rest.empty()) {
    const char* start = rest.data();
    if (IsWhiteSpace(engine::TakeCharacter(rest))) continue;
    if (trimmed.empty()) trimmed = {start, 0};
    trimmed = {trimmed.data(), size_t(rest.data() - trimmed.data())};
  }
  return std::string(trimmed);
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  if (from.empty()) return;
  for (size_t position = text.find(from); position != text.npos; position = text.find(from, position + to.size()))
    text.replace(position, from.size(), to);
}

// ---- not called by the game yet

std::string ToCamelCase(std::string_view input) {
  std::string out;
  if (input.starts_with(' ')) input.remove_prefix(1);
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

// ---- not called by the game yet

std::string NorvUtils::FormatJson(std::string_view json) {
  std::string out;
  int level = 0;
  bool isInString = false, isEscaped = false;
  auto newLine = [&] {
    if (level < 0) throw std::invalid_argument("the JSON has too many closing brackets");
    out += '\n';
    out.append(size_t(level) * 4, ' ');
  };
  for (char c : json) {
    if (c == '"' && !isEscaped) isInString = !isInString;
    isEscaped = c == '\\' && !isEscaped;
    const bool isClosing = !isInString && (c == '}' || c == ']');
    const bool isOpening = !isInString && (c == '{' || c == '[');
    if (isClosing) {
      --level;
      newLine();
    }
    out += c;
    if (isOpening) ++level;
    if (isOpening || (!isInString && c == ',')) newLine();
  }
  return out;
}

int64_t NorvUtils::GetFileSize(const std::string& FilePath) {
  const std::filesystem::path path(FilePath);
  std::error_code error;
  if (!std::filesystem::is_directory(path.parent_path(), error)) return -1;
  const auto size = std::filesystem::file_size(path, error);
  return error ? 0 : int64_t(size);
}
