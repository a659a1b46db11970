#include "game/boot/Version.h"
#include <charconv>

int Version::versionBuild(std::string of) {
  int build = 0;
  if (const size_t b = of.find('b'); b != of.npos) std::from_chars(of.data() + b + 1, of.data() + of.size(), build);
  return build;
}

std::string Version::versionPublic(std::string of) {
  const std::string numbers = of.substr(0, of.find('b'));
  const size_t first = numbers.find('.');
  if (first == numbers.npos) return of;
  const size_t second = numbers.find('.', first + 1);
  return second == numbers.npos ? numbers : numbers.substr(0, numbers.find('.', second + 1));
}
