// Drives the races of the stories in the cars that a player has by then. VEXA_ROAD_RACES names the output of LongWay; its lines
// with "story" list the races. The AI boosts, but neither avoids obstacles nor takes shortcuts. A clumsy player tries each race up
// to eight times, and the number of attempts is printed.
#include <fstream>
#include <sstream>
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/MissionData.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

namespace {

struct Story {
  std::string race;
  std::string car;
  float difficulty = 0;
  int carLevel = 0;
};

std::optional<Story> StoryOf(int wanted) {
  std::ifstream lines(getenv("VEXA_ROAD_RACES") ? getenv("VEXA_ROAD_RACES") : "");
  if (!lines) throw std::invalid_argument("VEXA_ROAD_RACES must name what LongWay has printed");
  int number = -1;
  std::string line;
  while (number < wanted && std::getline(lines, line)) number += line.starts_with("    story\t");
  if (number < wanted) return std::nullopt;
  std::istringstream words(line.substr(line.find('\t') + 1));
  Story story;
  words >> story.race >> story.difficulty >> story.car >> story.carLevel;
  return story;
}

// Returns the performance index for which the game sets up the rivals. It depends on the completed missions, not on the player's
// car.
int PIOf(const Story& story) {
  for (Row<DMission> mission : Data_Missions::StoryMissions().As<DMission>())
    if (mission->race && mission->race->id == story.race) return MissionData(0, mission, 1, story.difficulty).DifficultyPI();
  throw std::invalid_argument("no mission has the race " + story.race);
}

struct Attempt {
  bool wasWon = false;
  std::string report;
};

// See VEXA_ROAD_SKILL in tests/README.md.
Skill SkillWanted() {
  const char* const wanted = getenv("VEXA_ROAD_SKILL");
  const std::string name = wanted ? wanted : "clumsy";
  Skill skill = SkillNamed(name == "eager" ? "clumsy" : name);
  skill.ramsTargets |= name == "eager";  // clumsy, but knows whom to ram
  return skill;
}

Attempt Drive(const Story& story, int seed, bool byHand) {
  world::CapturedLog log;
  DRace& rules = SheetRace::Named(story.race);
  SheetRace whole(rules);
  whole.race->useAIPlayer = !byHand;
  whole.car = "Car=" + story.car;
  whole.carLevel = story.carLevel;
  whole.difficulty = story.difficulty;
  whole.playerPI = whole.PIOfCar();
  rules.IdealPI = PIOf(story);
  if (!whole.StartAndWait(seed)) return {false, story.race + " did not start"};
  Random::Seed(uint64_t(seed));
  const float time = DriveToTheEnd(whole, byHand ? std::optional(SkillWanted()) : std::nullopt, 200);
  int place = 0, cars = 0;
  whole.race->CarManager()->GetPlayerRacePosition(place, cars);
  std::ostringstream report;
  report << story.race << '\t' << rules.level << '\t' << KovraEngine::Vehicles::VehicleDescriptor(rules.carOverride).CarData()->id
         << ' ' << whole.playerPI << " against " << rules.IdealPI << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState())
         << '\t' << time << " s\t" << whole.Player().TrackProgress() << " m\tplace " << place << " of " << cars << "\ttakedowns "
         << LevelGoalCheck::NumTakedowns() << " of " << rules.requiredTakedowns << "\tlimit " << rules.timeLimit << '\t'
         << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  return {whole.race->EngineState() == ENGINESTATE::wonLevel, report.str()};
}

}  // namespace

struct DISABLED_Stories : testing::TestWithParam<int> {};

TEST_P(DISABLED_Stories, CanBeWon) {
  const auto story = StoryOf(GetParam());
  if (!story) return;
  const Attempt attempt = Drive(*story, 3 + testing::UnitTest::GetInstance()->random_seed(), false);
  std::cout << attempt.report << std::endl;
  EXPECT_TRUE(attempt.wasWon) << attempt.report;
}

TEST_P(DISABLED_Stories, CanBeWonByAClumsyPerson) {
  const auto story = StoryOf(GetParam());
  if (!story) return;
  constexpr int maxAttempts = 8;
  for (int number = 1; number <= maxAttempts; ++number) {
    Reset();
    const Attempt attempt = Drive(*story, number + testing::UnitTest::GetInstance()->random_seed(), true);
    std::cout << number << '\t' << attempt.report << std::endl;
    if (attempt.wasWon) return;
  }
  ADD_FAILURE() << story->race << " takes more than " << maxAttempts << " attempts";
}

INSTANTIATE_TEST_SUITE_P(OfTheLongWay, DISABLED_Stories, testing::Range(0, 200));
