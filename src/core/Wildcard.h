#pragma once
#include <string>
#include <string_view>

// A pattern in which * matches any text and ? any character. It has to match the whole text, but ignores case.
class Wildcard {
 public:
  explicit Wildcard(std::string_view pattern);
  bool IsMatch(std::string_view text) const;

 private:
  std::string lowerPattern;
};
