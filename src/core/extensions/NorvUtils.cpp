#include "core/extensions/NorvUtils.h"
#include <algorithm>
#include <filesystem>
#include <stdexcept>

// Returns the length of the text in quotes at the beginning of `json`, including its quotes.
static size_t QuotedLength(std::string_view json) {
  size_t i = 1;
  while (i < json.size() && json[i] != '"') i += json[i] == '\\' ? 2 : 1;  // an escaped quote doesn't end the text
  return std::min(i + 1, json.size());
}

std::string NorvUtils::FormatJson(std::string_view json) {
  std::string out;
  int level = 0;
  const auto newLine = [&] {
    if (level < 0) throw std::invalid_argument("the JSON has too many closing brackets");
    out += '\n';
    out.append(size_t(level) * 4, ' ');
  };
  while (!json.empty()) {
    const size_t length = json[0] == '"' ? QuotedLength(json) : 1;
    const std::string_view token = json.substr(0, length);
    json.remove_prefix(length);

    const bool isOpening = token == "{" || token == "[";
    const bool isClosing = token == "}" || token == "]";
    if (isOpening) ++level;
    if (isClosing) --level;
    if (isClosing) newLine();
    out += token;
    if (isOpening || token == ",") newLine();
  }
  return out;
}

int64_t NorvUtils::GetFileSize(const std::string& FilePath) {
  const std::filesystem::path path(FilePath);
  std::error_code error;
  if (!std::filesystem::is_directory(path.parent_path(), error)) return -1;
  const auto size = std::filesystem::file_size(path, error);
  return error ? 0 : int64_t(size);  // an error means that there is no such file
}
