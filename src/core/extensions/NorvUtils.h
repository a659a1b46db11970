#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Not called by the game yet: helpers for JSON texts and files
class NorvUtils {
 public:
  static std::string FormatJson(std::string_view json);  // adds line breaks and indentation
  // Returns the size in bytes; 0 if the file is missing; -1 if its folder is missing, or if the path names no folder.
  static int64_t GetFileSize(const std::string& FilePath);
};
