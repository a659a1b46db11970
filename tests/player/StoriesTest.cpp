// Drives the race of each story mission in the car that a player has when the mission comes. VEXA_ROAD_RACES names the file with
// the output of the test '*Weeks', which simulates the weeks before; see tests/README.md.
#include <fstream>
#include <iostream>
#include <sstream>
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/MissionData.h"
#include "tests/Variables.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

namespace {

// ---- the stories

struct StoryRace {
  std::string race;
  std::string car;
  float difficulty = 0;
  int carLevel = 0;
};

// Reads lines such as "    story RACE DIFFICULTY CAR LEVEL", with tabs between the columns. RegularPlayerMissions.cpp writes them.
std::vector<StoryRace> ReadStories() {
  constexpr std::string_view prefix = "    story\t";
  std::ifstream lines(TextVariable("RACES"));
  if (!lines) throw std::invalid_argument("VEXA_ROAD_RACES must name a file with the output of '*Weeks'");
  std::vector<StoryRace> stories;
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with(prefix)) continue;
    std::istringstream columns(line.substr(prefix.size()));
    StoryRace& story = stories.emplace_back();
    columns >> story.race >> story.difficulty >> story.car >> story.carLevel;
  }
  return stories;
}

// Returns the performance index for which the game sets up the rivals. It depends on the completed missions, not on the player's
// car.
int RivalsPI(const StoryRace& story) {
  for (Row<DMission> mission : Data_Missions::StoryMissions().As<DMission>())
    if (mission->race && mission->race->id == story.race)
      return MissionData(/*slot=*/0, mission, /*seed=*/1, story.difficulty).DifficultyPI();
  throw std::invalid_argument("no mission has the race " + story.race);
}

// ---- driving

// Returns the player's skill, which VEXA_ROAD_SKILL selects; see tests/README.md.
Skill SelectedSkill() {
  const std::string name = TextVariable("SKILL", "clumsy");
  if (name != "eager") return SkillNamed(name);
  Skill eager = clumsy;
  eager.ramsTargets = true;
  return eager;
}

// Returns a line with the result of the race. time: how long it took, in s
std::string DescribeResult(const SheetRace& session, float time) {
  int place = 0;
  int cars = 0;
  session.race->CarManager()->GetPlayerRacePosition(place, cars);
  const DRace& row = session.row;
  const std::string car = KovraEngine::Vehicles::VehicleDescriptor(row.carOverride).CarData()->id;
  std::ostringstream text;
  text << row.id << '\t' << row.level;
  text << '\t' << car << ' ' << session.playerPI.value() << " against " << row.IdealPI;
  text << '\t' << EnumNames<ENGINESTATE>::Of(session.race->EngineState());
  text << '\t' << time << " s";
  text << '\t' << session.Player().TrackProgress() << " m";
  text << "\tplace " << place << " of " << cars;
  text << "\ttakedowns " << LevelGoalCheck::NumTakedowns() << " of " << row.requiredTakedowns;
  text << "\tlimit " << row.timeLimit;
  text << '\t' << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  return text.str();
}

struct Attempt {
  bool isWon = false;
  std::string report;
};

// skill: that of a simulated player; without it, the AI drives, which boosts, but neither avoids obstacles nor takes shortcuts
Attempt Drive(const StoryRace& story, int seed, std::optional<Skill> skill) {
  constexpr float maxTime = 200;  // s
  const world::CapturedLog log;   // keeps the game's log out of the output
  SheetRace session(SheetRace::Named(story.race));
  session.race->useAIPlayer = !skill;
  session.car = "Car=" + story.car;
  session.carLevel = story.carLevel;
  session.difficulty = story.difficulty;
  session.playerPI = session.PIOfCar();
  session.row.IdealPI = RivalsPI(story);
  if (!session.StartAndWait(seed)) return {.report = story.race + " did not start"};

  Random::Seed(seed);  // seeds the simulated player's steering errors
  const float time = DriveToTheEnd(session, skill, maxTime);
  const bool isWon = session.race->EngineState() == ENGINESTATE::wonLevel;
  return {.isWon = isWon, .report = DescribeResult(session, time)};
}

}  // namespace

// The parameter is the number of the story. The parameters are created before the file is read, so the last numbers have no story.
struct DISABLED_Stories : testing::TestWithParam<int> {
  static constexpr int maxStories = 200;
  StoryRace story;

  void SetUp() override {
    const std::vector<StoryRace> stories = ReadStories();
    const auto number = size_t(GetParam());
    if (number >= stories.size()) GTEST_SKIP() << "there are fewer stories";
    story = stories[number];
  }
};
INSTANTIATE_TEST_SUITE_P(OfTheFirstWeeks, DISABLED_Stories, testing::Range(0, DISABLED_Stories::maxStories));

TEST_P(DISABLED_Stories, CanBeWon) {
  const Attempt attempt = Drive(story, SheetRace::RandomSeed(), /*skill=*/std::nullopt);
  std::cout << attempt.report << std::endl;
  EXPECT_TRUE(attempt.isWon) << attempt.report;
}

TEST_P(DISABLED_Stories, CanBeWonByAClumsyPerson) {
  constexpr int maxAttempts = 8;
  for (int number = 1; number <= maxAttempts; ++number) {
    Reset();
    const Attempt attempt = Drive(story, number + SheetRace::RandomSeed(), SelectedSkill());
    std::cout << number << '\t' << attempt.report << std::endl;
    if (attempt.isWon) return;
  }
  ADD_FAILURE() << story.race << " takes more than " << maxAttempts << " attempts";
}
