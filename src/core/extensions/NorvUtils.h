#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Not called by the game yet
class NorvUtils {
 public:
  static std::string FormatJson(std::string_view json);     // adds line breaks and indentation
  static int64_t GetFileSize(const std::string& FilePath);  // in bytes; 0 if there is no such file, -1 if there is no such folder
};
