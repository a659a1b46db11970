// Snapshots of what a player sees and hears at places of the game. Each place has a text file here. Its first line says how to get
// there. The other lines list what is visible, with its position in percent of the screen, and the menu sounds since the last
// press.
//
// After changing a screen on purpose, write the files again and check the differences in the commit:
//   VEXA_ROAD_PLACES=keep build/test-places                              all of them
//   VEXA_ROAD_PLACES=keep build/test-places --gtest_filter='*/car_*'     some of them
//
// To add a place, create a file with only the first line, and write it as above. Its steps are separated by ">":
//   Name, Name~Text   presses the element with this name; Text chooses between several
//   pull Name         scrolls a list by half of its visible length
//   drive, win        starts a race; also wins it
//   wreck             starts a race and wrecks the car
//   upright           turns the device
// Conditions can stand before the steps:
//   VersusRace1=1     progress in one tutorial
//   days=3            days later
//   as=poor           the player of player.json with the changes in player-poor.json
// A * in a file stands for any text, and is kept when the file is written again.
#include <filesystem>
#include <fstream>
#include <sstream>
#include "engine/storage/Files.h"
#include "tests/Variables.h"
#include "tests/World.h"
#include "tests/places/PlaceDescription.h"
#include "tests/places/PlaceSteps.h"

using namespace engine;
using namespace places;

namespace {

// ---- comparison with the file

// Returns whether the text matches the pattern, in which * stands for any text.
bool MatchesPattern(std::string_view text, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return text == pattern;
  if (!text.starts_with(pattern.substr(0, star))) return false;
  for (size_t i = star; i <= text.size(); ++i)
    if (MatchesPattern(text.substr(i), pattern.substr(star + 1))) return true;
  return false;
}
// Returns whether a line matches the expected one from the file. Positions may differ slightly.
bool IsSame(const std::string& line, const std::string& expected) {
  constexpr int tolerance = 2;  // percent of the screen
  int x = 0, y = 0, expectedX = 0, expectedY = 0;
  if (line.starts_with("heard") || expected.starts_with("heard")) return MatchesPattern(line, expected);
  if (std::sscanf(line.c_str(), "%d %d", &x, &y) != 2) return false;
  if (std::sscanf(expected.c_str(), "%d %d", &expectedX, &expectedY) != 2) return false;
  if (std::abs(x - expectedX) > tolerance || std::abs(y - expectedY) > tolerance) return false;
  return MatchesPattern(std::string_view(line).substr(positionWidth), std::string_view(expected).substr(positionWidth));
}

struct Snapshot {
  std::string firstLine;   // conditions and steps
  std::string conditions;  // "" if there are none
  Lines steps;
  Lines lines;
};
Snapshot ReadSnapshot(const std::string& file) {
  Snapshot snapshot;
  std::ifstream stream(file);
  std::getline(stream, snapshot.firstLine);
  for (std::string line; std::getline(stream, line);) snapshot.lines.push_back(line);
  std::istringstream parts(snapshot.firstLine);
  for (std::string part; std::getline(parts >> std::ws, part, '>');) {
    part.resize(part.find_last_not_of(' ') + 1);
    const bool isFirst = snapshot.steps.empty() && snapshot.conditions.empty();
    if (isFirst && part.find('=') != part.npos) snapshot.conditions = part;
    else snapshot.steps.push_back(part);
  }
  return snapshot;
}

// Returns the new text of the file, with these lines. Lines that still match the file stay unchanged.
std::string Updated(const Snapshot& snapshot, const Lines& lines) {
  std::string text = snapshot.firstLine + "\n";
  for (auto& line : lines) {
    auto found = std::ranges::find(snapshot.lines, line);
    if (found == snapshot.lines.end())
      found = std::ranges::find_if(snapshot.lines, [&](auto& expected) { return IsSame(line, expected); });
    text += (found == snapshot.lines.end() ? line : *found) + "\n";
  }
  return text;
}

void ReportDifferences(const Lines& lines, const Snapshot& snapshot) {
  bool hasOtherLines = false;
  const auto report = [&](const char* change, const std::string& line) {
    ADD_FAILURE() << change << line;
    hasOtherLines = true;
  };
  for (auto& line : lines)
    if (std::ranges::none_of(snapshot.lines, [&](auto& other) { return IsSame(line, other); })) report("New:  ", line);
  for (auto& line : snapshot.lines)
    if (std::ranges::none_of(lines, [&](auto& other) { return IsSame(other, line); })) report("Gone: ", line);
  if (!hasOtherLines)
    ADD_FAILURE() << "The lines have another order, or another number of repetitions:\n" << Updated(snapshot, lines);
}

struct Places : testing::TestWithParam<std::string> {
  world::CapturedLog logged;
};

TEST_P(Places, MatchTheirSnapshots) {
  const std::string file = Folder() + GetParam() + ".txt";
  const Snapshot snapshot = ReadSnapshot(file);
  Launch(ParseConditions(snapshot.conditions));
  for (auto& step : snapshot.steps)
    if (!HasFatalFailure()) PerformStep(step);
  Lines lines;
  const auto lookAndCompare = [&] {
    // Some expected sounds start late, so they are recorded here, too.
    RecordSounds([&](auto& sound) { return std::ranges::count(snapshot.lines, "heard    " + sound) > 0; });
    lines = DescribePlace();
    return !lines.empty() && std::ranges::equal(lines, snapshot.lines, IsSame);
  };
  const bool hasMatched = AwaitWithServer(lookAndCompare, /*seconds=*/4);
  EXPECT_EQ(logged.CallbackErrors(), "");
  EXPECT_EQ(FindCoveredButtons(), "");
  if (hasMatched || HasFatalFailure()) return;
  if (TextVariable("PLACES") == "keep") return Files::WriteAllText(file, Updated(snapshot, lines));
  ReportDifferences(lines, snapshot);
}

std::vector<std::string> All() {
  std::vector<std::string> names;
  for (auto& file : std::filesystem::directory_iterator(Folder()))
    if (file.path().extension() == ".txt") names.push_back(file.path().stem());
  std::ranges::sort(names);
  return names;
}
INSTANTIATE_TEST_SUITE_P(All, Places, testing::ValuesIn(All()), [](auto& info) { return info.param; });

}  // namespace
