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
#include <optional>
#include <sstream>
#include "engine/storage/Files.h"
#include "tests/Variables.h"
#include "tests/World.h"
#include "tests/places/PlaceDescription.h"
#include "tests/places/PlaceSteps.h"

using namespace engine;
using namespace places;

namespace {

// ---- comparison of lines

// Returns whether the text matches the pattern, in which * stands for any text.
bool MatchesPattern(std::string_view text, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return text == pattern;
  if (!text.starts_with(pattern.substr(0, star))) return false;
  for (size_t i = star; i <= text.size(); ++i)
    if (MatchesPattern(text.substr(i), pattern.substr(star + 1))) return true;
  return false;
}

struct ScreenPosition {  // percent of the screen
  int x = 0;
  int y = 0;
};
// Reads the first column of a line. Returns nothing for a sound, which has no position.
std::optional<ScreenPosition> ReadPosition(const std::string& line) {
  ScreenPosition position;
  if (std::sscanf(line.c_str(), "%d %d", &position.x, &position.y) != 2) return std::nullopt;
  return position;
}

// Returns whether a line matches the expected one from the file. Positions may differ slightly.
bool IsSame(const std::string& line, const std::string& expected) {
  constexpr int tolerance = 2;  // percent of the screen
  const std::optional<ScreenPosition> position = ReadPosition(line);
  const std::optional<ScreenPosition> expectedPosition = ReadPosition(expected);
  if (!position || !expectedPosition) return MatchesPattern(line, expected);
  if (std::abs(position->x - expectedPosition->x) > tolerance) return false;
  if (std::abs(position->y - expectedPosition->y) > tolerance) return false;
  return MatchesPattern(std::string_view(line).substr(positionWidth), std::string_view(expected).substr(positionWidth));
}

// ---- files

struct Snapshot {
  std::string firstLine;   // conditions and steps
  std::string conditions;  // "" if there are none
  Lines steps;
  Lines lines;  // the description of the place
};

// Splits "Garage > car-item" into its steps.
Lines SplitSteps(const std::string& text) {
  Lines steps;
  std::istringstream stream(text);
  for (std::string step; std::getline(stream >> std::ws, step, '>');) {
    step.resize(step.find_last_not_of(' ') + 1);
    steps.push_back(step);
  }
  return steps;
}

Snapshot ReadSnapshot(const std::string& file) {
  Snapshot snapshot;
  std::ifstream stream(file);
  std::getline(stream, snapshot.firstLine);
  for (std::string line; std::getline(stream, line);) snapshot.lines.push_back(line);

  snapshot.steps = SplitSteps(snapshot.firstLine);
  const bool hasConditions = !snapshot.steps.empty() && snapshot.steps.front().find('=') != std::string::npos;
  if (hasConditions) {
    snapshot.conditions = snapshot.steps.front();
    snapshot.steps.erase(snapshot.steps.begin());
  }
  return snapshot;
}

// Returns the new text of the file, with these lines. Lines that still match the file stay unchanged.
std::string UpdatedText(const Snapshot& snapshot, const Lines& lines) {
  std::string text = snapshot.firstLine + "\n";
  for (const std::string& line : lines) {
    auto found = std::ranges::find(snapshot.lines, line);
    if (found == snapshot.lines.end())
      found = std::ranges::find_if(snapshot.lines, [&](auto& expected) { return IsSame(line, expected); });
    text += (found == snapshot.lines.end() ? line : *found) + "\n";
  }
  return text;
}

std::string ListDifferences(const Snapshot& snapshot, const Lines& lines) {
  std::string differences;
  for (const std::string& line : lines) {
    const bool isExpected = std::ranges::any_of(snapshot.lines, [&](auto& expected) { return IsSame(line, expected); });
    if (!isExpected) differences += "New:  " + line + "\n";
  }
  for (const std::string& expected : snapshot.lines) {
    const bool exists = std::ranges::any_of(lines, [&](auto& line) { return IsSame(line, expected); });
    if (!exists) differences += "Gone: " + expected + "\n";
  }
  if (!differences.empty()) return differences;
  return "The lines have another order, or another number of repetitions:\n" + UpdatedText(snapshot, lines);
}

// ---- the test

// The parameter is the name of a snapshot's file, without its extension.
struct Places : testing::TestWithParam<std::string> {
  world::CapturedLog logged;
  void TearDown() override { EXPECT_EQ(logged.CallbackErrors(), ""); }
};

std::vector<std::string> AllPlaces() {
  std::vector<std::string> names;
  for (auto& file : std::filesystem::directory_iterator(Folder()))
    if (file.path().extension() == ".txt") names.push_back(file.path().stem());
  std::ranges::sort(names);
  return names;
}
INSTANTIATE_TEST_SUITE_P(All, Places, testing::ValuesIn(AllPlaces()), [](auto& info) { return info.param; });

TEST_P(Places, MatchTheirSnapshots) {
  const std::string file = Folder() + GetParam() + ".txt";
  const Snapshot snapshot = ReadSnapshot(file);
  Launch(ParseConditions(snapshot.conditions));
  for (const std::string& step : snapshot.steps) PerformStep(step);

  Lines lines;
  const auto lookAndCompare = [&] {
    // Some expected sounds start late, so they are recorded here, too.
    RecordSounds([&](auto& sound) { return std::ranges::count(snapshot.lines, "heard    " + sound) > 0; });
    lines = DescribePlace();
    return !lines.empty() && std::ranges::equal(lines, snapshot.lines, IsSame);
  };
  const bool hasMatched = AwaitWithServer(lookAndCompare, /*seconds=*/4);
  EXPECT_EQ(FindCoveredButtons(), "");
  if (hasMatched) return;
  if (TextVariable("PLACES") == "keep") Files::WriteAllText(file, UpdatedText(snapshot, lines));
  else ADD_FAILURE() << ListDifferences(snapshot, lines);
}

}  // namespace
