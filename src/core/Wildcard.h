#pragma once
#include <string>
#include <string_view>
#include <utility>

// A pattern in which * matches any text and ? any character. It has to match the whole text.
class Wildcard {
 public:
  explicit Wildcard(std::string pattern, bool ignoreCase = false) : pattern(std::move(pattern)), ignoreCase(ignoreCase) {}
  bool IsMatch(std::string_view text) const;

 private:
  std::string pattern;
  bool ignoreCase;
};
