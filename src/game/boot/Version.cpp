/*
 * Splits a version text at its first "b", into dotted numbers before it and a build number after.
 */
#include "game/boot/Version.h"
#include <charconv>

int Version::versionBuild(std::string text) {
  int build = 0;
  // The 0 stays if no digits follow the "b" or if they overflow an int.
  if (const size_t marker = text.find('b'); marker != text.npos)
    std::from_chars(text.data() + marker + 1, text.data() + text.size(), build);
  return build;
}

// Returns the first three numbers: "1.8.01b2038" gives "1.8.01", and "1.8.01.5b2038" does, too.
std::string Version::versionPublic(std::string text) {
  const std::string numbers = text.substr(0, text.find('b'));
  const size_t first = numbers.find('.');
  if (first == numbers.npos) return text;
  const size_t second = numbers.find('.', first + 1);
  if (second == numbers.npos) return numbers;
  const size_t third = numbers.find('.', second + 1);
  // Without a third dot, third is npos and substr keeps everything.
  return numbers.substr(0, third);
}
