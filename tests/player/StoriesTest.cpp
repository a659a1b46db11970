// Drives the races of the stories in the cars that a player has by then. VEXA_ROAD_RACES names the output of LongWay; its lines
// with "story" list the races. The AI boosts, but neither avoids obstacles nor takes shortcuts. A clumsy player tries each race up
// to eight times, and the number of attempts is printed.
#include <fstream>
#include <sstream>
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/meta/missions/MissionData.h"
#include "tests/Variables.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;

namespace {

struct Story {
  std::string race;
  std::string car;
  float difficulty = 0;
  int carLevel = 0;
};

// Returns the story on that line of LongWay's output, counting only lines with stories. nullopt: there are fewer
std::optional<Story> ReadStory(int index) {
  std::ifstream lines(TextVariable("RACES"));
  if (!lines) throw std::invalid_argument("VEXA_ROAD_RACES must name what LongWay has printed");
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("    story\t")) continue;
    if (index-- > 0) continue;
    std::istringstream words(line.substr(line.find('\t') + 1));
    Story story;
    words >> story.race >> story.difficulty >> story.car >> story.carLevel;
    return story;
  }
  return std::nullopt;
}

// Returns the performance index for which the game sets up the rivals. It depends on the completed missions, not on the player's
// car.
int RivalsPI(const Story& story) {
  for (Row<DMission> mission : Data_Missions::StoryMissions().As<DMission>())
    if (mission->race && mission->race->id == story.race) return MissionData(0, mission, 1, story.difficulty).DifficultyPI();
  throw std::invalid_argument("no mission has the race " + story.race);
}

struct Attempt {
  bool wasWon = false;
  std::string report;
};

// See VEXA_ROAD_SKILL in tests/README.md.
Skill SelectedSkill() {
  const std::string name = TextVariable("SKILL", "clumsy");
  if (name != "eager") return SkillNamed(name);
  Skill eager = SkillNamed("clumsy");
  eager.ramsTargets = true;
  return eager;
}

enum class Driver { Computer, Player };

Attempt Drive(const Story& story, int seed, Driver driver) {
  world::CapturedLog log;
  DRace& rules = SheetRace::Named(story.race);
  SheetRace whole(rules);
  whole.race->useAIPlayer = driver == Driver::Computer;
  whole.car = "Car=" + story.car;
  whole.carLevel = story.carLevel;
  whole.difficulty = story.difficulty;
  whole.playerPI = whole.PIOfCar();
  rules.IdealPI = RivalsPI(story);
  if (!whole.StartAndWait(seed)) return {false, story.race + " did not start"};
  Random::Seed(uint64_t(seed));
  constexpr float maxTime = 200;  // s
  const float time = DriveToTheEnd(whole, driver == Driver::Player ? std::optional(SelectedSkill()) : std::nullopt, maxTime);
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
  const auto story = ReadStory(GetParam());
  if (!story) return;
  const Attempt attempt = Drive(*story, 3 + testing::UnitTest::GetInstance()->random_seed(), Driver::Computer);
  std::cout << attempt.report << std::endl;
  EXPECT_TRUE(attempt.wasWon) << attempt.report;
}

TEST_P(DISABLED_Stories, CanBeWonByAClumsyPerson) {
  const auto story = ReadStory(GetParam());
  if (!story) return;
  constexpr int maxAttempts = 8;
  for (int number = 1; number <= maxAttempts; ++number) {
    Reset();
    const Attempt attempt = Drive(*story, number + testing::UnitTest::GetInstance()->random_seed(), Driver::Player);
    std::cout << number << '\t' << attempt.report << std::endl;
    if (attempt.wasWon) return;
  }
  ADD_FAILURE() << story->race << " takes more than " << maxAttempts << " attempts";
}

INSTANTIATE_TEST_SUITE_P(OfTheLongWay, DISABLED_Stories, testing::Range(0, 200));
