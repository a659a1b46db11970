#include "core/extensions/NorvUtils.h"
#include <filesystem>
#include <stdexcept>

std::string NorvUtils::FormatJson(std::string_view json) {
  std::string out;
  int level = 0;
  bool isInString = false;
  bool isEscaped = false;  // a backslash precedes the current character
  auto newLine = [&] {
    if (level < 0) throw std::invalid_argument("the JSON has too many closing brackets");
    out += '\n';
    out.append(size_t(level) * 4, ' ');
  };
  for (char c : json) {
    if (c == '"' && !isEscaped) isInString = !isInString;
    isEscaped = c == '\\' && !isEscaped;  // applies to the next character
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
  return error ? 0 : int64_t(size);  // 0: there is no such file
}
