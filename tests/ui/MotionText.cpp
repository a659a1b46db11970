#include "tests/ui/MotionText.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <optional>
#include <sstream>
#include <vector>
#include "engine/core/Assets.h"
#include "engine/core/Text.h"
#include "engine/storage/Files.h"
#include "tests/Variables.h"
#include "tests/World.h"

// ---- the words of a line. MotionRecorder.h describes the format.

namespace {
struct Phrase {  // "wide 51 68 100"
  std::string word;
  std::vector<double> numbers;
};
struct Description {
  std::string opacities;  // "" in the title of an act
  std::vector<Phrase> phrases;
};
}  // namespace

static std::vector<std::string> WordsOf(const std::string& line) {
  std::istringstream in(line);
  return {std::istream_iterator<std::string>(in), {}};
}
static std::optional<double> ParseNumber(const std::string& word) {
  double number = 0;
  return engine::ReadNumber(word, number) ? std::optional(number) : std::nullopt;
}

// The first word of digits and signs in a line lists the part's opacities, such as "99850..". Later words, such as "100",
// are numbers.
static bool IsOpacity(const std::string& word) { return word.size() > 2 && word.find_first_not_of(".*x0123456789") == word.npos; }
static Description Parse(const std::string& line) {
  Description description;
  for (const std::string& word : WordsOf(line)) {
    const std::optional<double> number = ParseNumber(word);
    if (description.opacities.empty() && IsOpacity(word)) description.opacities = word;
    else if (number && !description.phrases.empty()) description.phrases.back().numbers.push_back(*number);
    else description.phrases.push_back({word, {}});
  }
  return description;
}

// ---- tolerance

static bool IsNear(double one, double other) {
  constexpr double absoluteTolerance = 3, relativeTolerance = .05;
  return std::abs(one - other) <= absoluteTolerance + relativeTolerance * std::max(std::abs(one), std::abs(other));
}
static bool AreNear(const std::vector<double>& one, const std::vector<double>& other) {
  const size_t commonSize = std::min(one.size(), other.size());
  for (size_t i = 0; i < commonSize; ++i)
    if (!IsNear(one[i], other[i])) return false;

  // The longer list may go on, but only with values close to the last common one.
  const std::vector<double>& longer = one.size() > other.size() ? one : other;
  const double end = commonSize > 0 ? longer[commonSize - 1] : 0;
  return std::all_of(longer.begin() + long(commonSize), longer.end(), [&](double number) { return IsNear(number, end); });
}

static bool HaveSimilarOpacity(const std::string& one, const std::string& other) {
  constexpr int maxOpacityDifference = 1;
  constexpr int maxTimeDifference = 2;  // tenths of a second; shakes and particles may last a little longer
  const auto isShakeOrParticles = [](char sign) { return sign == 'x' || sign == '*'; };
  const auto opacityOf = [](char sign) { return sign == '.' ? 0 : sign - '0'; };
  if (one.size() != other.size()) return false;

  int timeDifference = 0;
  for (size_t i = 0; i < one.size(); ++i) {
    if (isShakeOrParticles(one[i]) || isShakeOrParticles(other[i])) timeDifference += one[i] != other[i];
    else if (std::abs(opacityOf(one[i]) - opacityOf(other[i])) > maxOpacityDifference) return false;
  }
  const auto hasParticles = [](const std::string& opacities) { return opacities.find('*') != opacities.npos; };
  return timeDifference <= maxTimeDifference && hasParticles(one) == hasParticles(other);
}

static bool AreSimilar(const Phrase& one, const Phrase& other) {
  return one.word == other.word && AreNear(one.numbers, other.numbers);
}

// Returns whether two lines describe nearly the same movement. These two do, although the second movement ends earlier:
//   Fill/Glow    98452.22.2   wide 51 68 100 x -139 -93 -2 0
//   Fill/Glow    98452.22.2   wide 51 68 99 x -139 -92 -2
static bool IsSame(const std::string& one, const std::string& other) {
  if (one == other) return true;
  const Description oneDescription = Parse(one), otherDescription = Parse(other);
  return HaveSimilarOpacity(oneDescription.opacities, otherDescription.opacities) &&
      std::ranges::equal(oneDescription.phrases, otherDescription.phrases, AreSimilar);
}

// ---- lines

static std::vector<std::string> LinesOf(const std::string& text) {
  std::istringstream in(text);
  std::vector<std::string> lines;
  for (std::string line; std::getline(in, line);) lines.push_back(line);
  return lines;
}
static std::string LineAt(const std::vector<std::string>& lines, size_t index) { return index < lines.size() ? lines[index] : ""; }

static bool HasConstantOpacity(const std::string& opacities) {  // "99999"
  return opacities.find_first_not_of(opacities[0]) == opacities.npos;
}
// Returns whether the line only describes a movement of a few units. MotionRecorder leaves out the smallest movements, so the line
// may be missing on other computers.
static bool IsSlight(const std::string& line) {
  constexpr double maxDistance = 4;  // units
  const std::vector<std::string> words = WordsOf(line.substr(std::min(line.size(), MotionText::nameWidth)));
  if (words.size() < 2 || !HasConstantOpacity(words[0])) return false;
  return std::ranges::all_of(words.begin() + 1, words.end(), [](const std::string& word) {
    const std::optional<double> number = ParseNumber(word);
    return number ? std::abs(*number) <= maxDistance : word == "x" || word == "y";
  });
}

// Skips lines that only describe slight movements, since the other text may lack them. other: the current line of the other text
static void SkipSlightLines(const std::vector<std::string>& lines, size_t& index, const std::string& other) {
  while (IsSlight(LineAt(lines, index)) && !IsSame(LineAt(lines, index), other)) ++index;
}

static std::string FileOf(const std::string& name) {
  const std::filesystem::path assets = std::filesystem::path(engine::AssetPath("fonts.txt")).parent_path();
  const std::filesystem::path repository = assets.parent_path();
  return repository / "tests/ui/motion" / (name + ".txt");
}

void MotionText::Compare(const std::string& name, const std::string& record) {
  const std::string file = FileOf(name);
  if (TextVariable("PLACES") == "keep") return engine::Files::WriteAllText(file, record);

  // Both texts are read in parallel. Slight lines that only one of them has are skipped.
  const std::vector<std::string> actual = LinesOf(record);
  const std::vector<std::string> expected = LinesOf(engine::Files::ReadAllText(file));
  std::string act;
  size_t i = 0, j = 0;  // indices into actual and expected
  for (; i < actual.size() || j < expected.size(); ++i, ++j) {
    SkipSlightLines(expected, j, LineAt(actual, i));
    SkipSlightLines(actual, i, LineAt(expected, j));
    const std::string actualLine = LineAt(actual, i), expectedLine = LineAt(expected, j);
    const bool isTitle = !expectedLine.empty() && !expectedLine.starts_with("  ");  // all other lines are indented
    if (isTitle) act = expectedLine;
    EXPECT_TRUE(IsSame(actualLine, expectedLine))
        << name << ", " << act << "\n  now  " << actualLine << "\n  kept " << expectedLine;

    // If the lines are about different parts, the texts no longer run in parallel: all further lines would differ, too.
    if (actualLine.substr(0, MotionText::nameWidth) != expectedLine.substr(0, MotionText::nameWidth)) return;
  }
}
