#pragma once
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <optional>
#include <sstream>
#include <string>
#include <vector>
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "tests/World.h"

// Compares the texts of MotionRecorder, with tolerance for rounding differences between computers.
class MotionText {
 public:
  static constexpr size_t nameWidth = 32;  // characters, before the digits

  // Compares the record with the one in tests/ui/motion/. With VEXA_ROAD_PLACES=keep, the new one is stored instead.
  static void Compare(const std::string& name, const std::string& record) {
    const std::string assets = engine::AssetPath("fonts.txt");
    const std::string file = assets.substr(0, assets.rfind("assets/")) + "tests/ui/motion/" + name + ".txt";
    if (getenv("VEXA_ROAD_PLACES")) return engine::Files::WriteAllText(file, record);
    const std::vector<std::string> actual = Lines(record), expected = Lines(engine::Files::ReadAllText(file));
    std::string act;
    size_t i = 0, j = 0;  // indices into actual and expected
    for (; i < actual.size() || j < expected.size(); ++i, ++j) {
      // Slight movements may be missing on either side.
      while (j < expected.size() && IsSlight(expected[j]) && (i == actual.size() || !IsSame(actual[i], expected[j]))) ++j;
      while (i < actual.size() && IsSlight(actual[i]) && (j == expected.size() || !IsSame(actual[i], expected[j]))) ++i;
      const std::string actualLine = i < actual.size() ? actual[i] : "";
      const std::string expectedLine = j < expected.size() ? expected[j] : "";
      if (!expectedLine.empty() && !expectedLine.starts_with("  ")) act = expectedLine;
      EXPECT_TRUE(IsSame(actualLine, expectedLine))
          << name << ", " << act << "\n  now  " << actualLine << "\n  kept " << expectedLine;
      if (actualLine.substr(0, nameWidth) != expectedLine.substr(0, nameWidth)) return;  // the following lines differ as well
    }
  }

 private:
  // True if the line only describes a movement just above the threshold, which may be missing on other computers.
  static bool IsSlight(const std::string& line) {
    constexpr double maxDistance = 4;  // units
    const std::vector<std::string> words = Split(line.substr(std::min(line.size(), nameWidth)));
    if (words.size() < 2 || words[0].find_first_not_of(words[0][0]) != line.npos) return false;
    return std::ranges::all_of(words.begin() + 1, words.end(), [](const std::string& word) {
      const std::optional<double> number = Number(word);
      return number ? std::abs(*number) <= maxDistance : word == "x" || word == "y";
    });
  }
  static bool IsSame(const std::string& actual, const std::string& expected) {
    if (actual == expected) return true;
    const std::vector<std::string> actualWords = Split(actual), expectedWords = Split(expected);
    bool isBeforeNumbers = true;  // the opacity digits come before all numbers
    double last = 0;
    size_t i = 0, j = 0;
    while (i < actualWords.size() || j < expectedWords.size()) {
      const std::string a = i < actualWords.size() ? actualWords[i] : "", b = j < expectedWords.size() ? expectedWords[j] : "";
      const std::optional<double> x = Number(a), y = Number(b);
      if (isBeforeNumbers && IsOpacity(a) && IsOpacity(b)) {
        isBeforeNumbers = false;
        if (!IsNear(a, b)) return false;
      } else if (x && y) {
        if (!IsNear(*x, *y)) return false;
        last = *y;
      } else if (x || y) {  // one of the two ends its movement a tenth earlier
        if (!IsNear(x ? *x : *y, last)) return false;
        if (x) ++i;
        else ++j;
        continue;
      } else if (a != b) return false;
      ++i;
      ++j;
    }
    return true;
  }
  static std::vector<std::string> Lines(const std::string& text) {
    std::istringstream in(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
  }
  static std::vector<std::string> Split(const std::string& line) {
    std::istringstream in(line);
    return {std::istream_iterator<std::string>(in), {}};
  }
  static std::optional<double> Number(const std::string& word) {
    char* end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    return word.empty() || *end ? std::nullopt : std::optional(number);
  }
  static bool IsNear(double x, double y) { return std::abs(x - y) <= 3 + std::abs(y) / 20; }
  static bool IsOpacity(const std::string& word) { return word.size() > 2 && word.find_first_not_of(".*x0123456789") == word.npos; }
  static bool IsNear(const std::string& actual, const std::string& expected) {
    if (actual.size() != expected.size()) return false;
    int differences = 0;  // shakes and particles may last a little longer
    for (size_t i = 0; i < actual.size(); ++i) {
      const auto opacity = [](char c) { return c == '.' ? 0 : c - '0'; };
      if (strchr("*x", actual[i]) || strchr("*x", expected[i])) differences += actual[i] != expected[i];
      else if (std::abs(opacity(actual[i]) - opacity(expected[i])) > 1) return false;
    }
    return differences < 3 && (actual.find('*') == actual.npos) == (expected.find('*') == expected.npos);
  }
};
