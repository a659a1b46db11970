// Drives the race of each story mission in the car that a player has when the mission comes. VEXA_ROAD_RACES names the file with
// the output of the test '*Weeks', which plays the weeks before them, see tests/README.md. The AI boosts, but neither avoids
// obstacles nor takes shortcuts. A clumsy player tries each race up to eight times, and each attempt is printed.
#include <fstream>
#include <sstream>
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/MissionData.h"
#include "tests/Variables.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

namespace {

struct StoryRace {
  std::string race;
  std::string car;
  float difficulty = 0;
  int carLevel = 0;
};

// Returns the stories that the test '*Weeks' (LongWayTest.cpp) has printed as lines such as "    story	RACE	DIFFICULTY	CAR	LEVEL".
std::vector<StoryRace> ReadStories() {
  std::ifstream lines(TextVariable("RACES"));
  if (!lines) throw std::invalid_argument("VEXA_ROAD_RACES must name a file with the output of '*Weeks'");
  std::vector<StoryRace> stories;
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("    story\t")) continue;
    std::istringstream columns(line.substr(line.find('\t') + 1));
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

struct Attempt {
  bool wasWon = false;
  std::string report;
};

// Returns the player's skill, which VEXA_ROAD_SKILL selects; see tests/README.md.
Skill SelectedSkill() {
  const std::string name = TextVariable("SKILL", "clumsy");
  if (name != "eager") return SkillNamed(name);
  Skill eager = SkillNamed("clumsy");
  eager.ramsTargets = true;
  return eager;
}

enum class Driver { Computer, Player };

// Returns a line with the result of the race. time: how long it took, in s
std::string DescribeResult(const SheetRace& race, float time) {
  int place = 0, cars = 0;
  race.race->CarManager()->GetPlayerRacePosition(place, cars);
  const DRace& row = race.row;
  const std::string car = KovraEngine::Vehicles::VehicleDescriptor(row.carOverride).CarData()->id;
  std::ostringstream text;
  text << row.id << '\t' << row.level << '\t' << car << ' ' << race.playerPI << " against " << row.IdealPI << '\t'
       << EnumNames<ENGINESTATE>::Of(race.race->EngineState()) << '\t' << time << " s\t" << race.Player().TrackProgress()
       << " m\tplace " << place << " of " << cars << "\ttakedowns " << LevelGoalCheck::NumTakedowns() << " of "
       << row.requiredTakedowns << "\tlimit " << row.timeLimit << '\t'
       << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  return text.str();
}

Attempt Drive(const StoryRace& story, int seed, Driver driver) {
  constexpr float maxTime = 200;  // s
  const world::CapturedLog log;   // keeps the game's log out of the output
  SheetRace sheet(SheetRace::Named(story.race));
  sheet.race->useAIPlayer = driver == Driver::Computer;
  sheet.car = "Car=" + story.car;
  sheet.carLevel = story.carLevel;
  sheet.difficulty = story.difficulty;
  sheet.playerPI = sheet.PIOfCar();
  sheet.row.IdealPI = RivalsPI(story);
  if (!sheet.StartAndWait(seed)) return {false, story.race + " did not start"};
  Random::Seed(uint64_t(seed));  // seeds the simulated player's steering errors
  const float time = DriveToTheEnd(sheet, driver == Driver::Player ? std::optional(SelectedSkill()) : std::nullopt, maxTime);
  return {sheet.race->EngineState() == ENGINESTATE::wonLevel, DescribeResult(sheet, time)};
}

}  // namespace

// The parameter is the number of the story.
struct DISABLED_Stories : testing::TestWithParam<int> {
  static constexpr int maxStories = 200;  // an upper limit; there are fewer stories
  StoryRace story;

  void SetUp() override {
    const std::vector<StoryRace> stories = ReadStories();
    if (size_t(GetParam()) >= stories.size()) GTEST_SKIP() << "there are fewer stories";
    story = stories[size_t(GetParam())];
  }
};

TEST_P(DISABLED_Stories, CanBeWon) {
  const Attempt attempt = Drive(story, SheetRace::RandomSeed(), Driver::Computer);
  std::cout << attempt.report << std::endl;
  EXPECT_TRUE(attempt.wasWon) << attempt.report;
}

TEST_P(DISABLED_Stories, CanBeWonByAClumsyPerson) {
  constexpr int maxAttempts = 8;
  for (int number = 1; number <= maxAttempts; ++number) {
    Reset();
    const Attempt attempt = Drive(story, number + SheetRace::RandomSeed(), Driver::Player);
    std::cout << number << '\t' << attempt.report << std::endl;
    if (attempt.wasWon) return;
  }
  ADD_FAILURE() << story.race << " takes more than " << maxAttempts << " attempts";
}

INSTANTIATE_TEST_SUITE_P(OfTheFirstWeeks, DISABLED_Stories, testing::Range(0, DISABLED_Stories::maxStories));
