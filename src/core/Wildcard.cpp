#include "core/Wildcard.h"
#include "engine/core/Text.h"

// Returns the index of the character after the one at `i`. In UTF-8, the bytes 10xxxxxx continue a character.
static size_t NextCharacter(const std::string& text, size_t i) {
  do {
    ++i;
  } while (i < text.size() && (text[i] & 0xC0) == 0x80);
  return i;
}

// Lets each * match as little as possible. If the rest of the pattern then doesn't match, goes back to the latest * and lets it
// match one more character.
bool Wildcard::IsMatch(std::string_view wholeText) const {
  const std::string text = ignoreCase ? engine::ToLower(wholeText) : std::string(wholeText);
  const std::string wanted = ignoreCase ? engine::ToLower(pattern) : pattern;
  size_t textIndex = 0, patternIndex = 0;
  size_t starIndex = wanted.npos, starTextIndex = 0;  // the latest *, and the end of the text that it matches
  while (textIndex < text.size()) {
    const bool isPatternUsedUp = patternIndex == wanted.size();
    const char expected = isPatternUsedUp ? '\0' : wanted[patternIndex];
    if (expected == '*') {
      starIndex = patternIndex;
      starTextIndex = textIndex;
      ++patternIndex;
    } else if (expected == '?') {
      ++patternIndex;
      textIndex = NextCharacter(text, textIndex);
    } else if (!isPatternUsedUp && expected == text[textIndex]) {
      ++patternIndex;
      ++textIndex;
    } else if (starIndex != wanted.npos) {
      starTextIndex = NextCharacter(text, starTextIndex);
      textIndex = starTextIndex;
      patternIndex = starIndex + 1;
    } else return false;
  }
  return wanted.find_first_not_of('*', patternIndex) == wanted.npos;
}
