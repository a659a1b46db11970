#include "core/Wildcard.h"
#include "engine/core/Text.h"

Wildcard::Wildcard(std::string_view pattern) : lowerPattern(engine::ToLower(pattern)) {}

// Compares the first characters, and then the rest in the same way. Slow for patterns with many *, since it tries all combinations
// of texts that they could match.
static bool MatchesPattern(std::string_view text, std::string_view pattern) {
  if (pattern.empty()) return text.empty();
  const char32_t expected = engine::TakeCharacter(pattern);

  if (expected == '*') {
    while (!MatchesPattern(text, pattern)) {
      if (text.empty()) return false;
      engine::TakeCharacter(text);  // the * also matches this character
    }
    return true;
  }

  if (text.empty()) return false;
  const char32_t actual = engine::TakeCharacter(text);
  return (expected == '?' || expected == actual) && MatchesPattern(text, pattern);
}

bool Wildcard::IsMatch(std::string_view text) const { return MatchesPattern(engine::ToLower(text), lowerPattern); }
