#include "core/QuonLog.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"

engine::Static<QuonLog::Importance> QuonLog::priorityMode{QuonLog::Importance::Always};

namespace StringCollider {

std::string SuperString::OptimString = [] {
  std::string text;
  text.reserve(MAX_STRING_SIZE);
  return text;
}();

std::string SuperString::Truncate(const std::string& source, int length) {
  int count = 0;
  for (size_t i = 0; i < source.size(); ++i) {
    const bool beginsCharacter = (source[i] & 0xC0) != 0x80;
    if (!beginsCharacter) continue;
    if (count >= length) return source.substr(0, i);
    ++count;
  }
  return source;
}

std::string SuperString::RandomString(int length) {
  static constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  if (length < 0) throw std::out_of_range("length cannot be less than zero.");
  constexpr int byteLimit = 256 / allowed.size() * allowed.size();  // larger bytes would make the first characters more likely
  OptimString.clear();
  while (int(OptimString.size()) < length)
    for (uint8_t byte : engine::SecureRandom(128))
      if (byte < byteLimit && int(OptimString.size()) < length) OptimString += allowed[byte % allowed.size()];
  return OptimString;
}

}  // namespace StringCollider

// If the rest of the pattern doesn't match, goes back to the last * and lets it match one more character.
bool Wildcard::IsMatch(std::string_view text) const {
  const std::string foldedText = ignoreCase ? engine::ToLower(text) : std::string(text);
  const std::string foldedPattern = ignoreCase ? engine::ToLower(pattern) : pattern;
  size_t textIndex = 0, patternIndex = 0, starIndex = foldedPattern.npos, starTextIndex = 0;
  auto next = [](const std::string& s, size_t i) {
    do {
      ++i;
    } while (i < s.size() && (s[i] & 0xC0) == 0x80);
    return i;
  };
  while (textIndex < foldedText.size()) {
    if (patternIndex < foldedPattern.size() && foldedPattern[patternIndex] == '*') {
      starIndex = patternIndex;
      starTextIndex = textIndex;
      ++patternIndex;
    } else if (patternIndex < foldedPattern.size() && foldedPattern[patternIndex] == '?') {
      ++patternIndex;
      textIndex = next(foldedText, textIndex);
    } else if (patternIndex < foldedPattern.size() && foldedPattern[patternIndex] == foldedText[textIndex]) {
      ++patternIndex;
      ++textIndex;
    } else if (starIndex != foldedPattern.npos) {
      patternIndex = starIndex + 1;
      starTextIndex = next(foldedText, starTextIndex);
      textIndex = starTextIndex;
    } else return false;
  }
  return foldedPattern.find_first_not_of('*', patternIndex) == foldedPattern.npos;
}
