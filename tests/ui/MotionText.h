#pragma once
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <optional>
#include <sstream>
#include <string>
#include <vector>
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "tests/Variables.h"
#include "tests/World.h"

// Compares the texts of MotionRecorder, with tolerance for rounding differences between computers.
class MotionText {
 public:
  static constexpr size_t nameWidth = 32;  // characters, before the digits

  // Compares the record with the one in tests/ui/motion/. With VEXA_ROAD_PLACES=keep, the new one is stored instead.
  static void Compare(const std::string& name, const std::string& record) {
    const std::filesystem::path repository = std::filesystem::path(engine::AssetPath("fonts.txt")).parent_path().parent_path();
    const std::string file = repository / "tests/ui/motion" / (name + ".txt");
    if (TextVariable("PLACES") == "keep") return engine::Files::WriteAllText(file, record);
    const std::vector<std::string> actual = Lines(record), expected = Lines(engine::Files::ReadAllText(file));
    std::string act;
    size_t i = 0, j = 0;  // indices into actual and expected
    for (; i < actual.size() || j < expected.size(); ++i, ++j) {
      // Slight movements may be missing on either side.
      while (IsSlight(LineAt(expected, j)) && !IsSame(LineAt(actual, i), LineAt(expected, j))) ++j;
      while (IsSlight(LineAt(actual, i)) && !IsSame(LineAt(actual, i), LineAt(expected, j))) ++i;
      const std::string actualLine = LineAt(actual, i), expectedLine = LineAt(expected, j);
      if (!expectedLine.empty() && !expectedLine.starts_with("  ")) act = expectedLine;
      EXPECT_TRUE(IsSame(actualLine, expectedLine))
          << name << ", " << act << "\n  now  " << actualLine << "\n  kept " << expectedLine;
      if (actualLine.substr(0, nameWidth) != expectedLine.substr(0, nameWidth)) return;  // the following lines differ as well
    }
  }

 private:
  static std::string LineAt(const std::vector<std::string>& lines, size_t index) {
    return index < lines.size() ? lines[index] : "";
  }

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

  // Compares word by word, and numbers with tolerance. These two lines count as equal, although the second movement ends earlier:
  //   Fill/Glow    98452.22.2   wide 51 68 100 x -139 -93 0
  //   Fill/Glow    98452.22.2   wide 51 68 99 x -139 -92
  static bool IsSame(const std::string& actual, const std::string& expected) {
    if (actual == expected) return true;
    const std::vector<std::string> actualWords = Split(actual), expectedWords = Split(expected);
    bool isBeforeNumbers = true;  // the opacity digits come before all numbers
    double lastExpected = 0;
    size_t i = 0, j = 0;
    while (i < actualWords.size() || j < expectedWords.size()) {
      const std::string a = i < actualWords.size() ? actualWords[i] : "", b = j < expectedWords.size() ? expectedWords[j] : "";
      const std::optional<double> x = Number(a), y = Number(b);
      if (isBeforeNumbers && IsOpacity(a) && IsOpacity(b)) {
        isBeforeNumbers = false;
        if (!HaveSimilarOpacity(a, b)) return false;
      } else if (x && y) {
        if (!IsNear(*x, *y)) return false;
        lastExpected = *y;
      } else if (x || y) {  // one of the two ends its movement a tenth earlier
        if (!IsNear(x ? *x : *y, lastExpected)) return false;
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
  static bool HaveSimilarOpacity(const std::string& actual, const std::string& expected) {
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
