// Prints a table row for each race of the sheets, to compare the balance before and after a change: the winner, the margin, and how
// the race went for the player. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceOutcome*'
// VEXA_ROAD_SKILL selects the player (Skill.h); without it the AI drives. Drifting should be an advantage, and players who never
// boost or don't drive at all should hardly ever win. VEXA_ROAD_CAR selects the car.
// The columns of a row are separated by tabs, and most of them are labelled:
//   outcome   RACE   MODE   practised   wonLevel   71 s   place 1 of 4, changed 5 times   margin 1.2 s   takedowns 0 ...
// "within 40 m" is the share of the time in which a rival is that near.
#include "game/race/replays/Replay.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/RaceExperience.h"

using namespace engine;
using namespace KovraEngine;

namespace {

constexpr const char* drivenByAI = "computer";  // used in place of a skill's name

// Who drives a race.
struct RaceDriver {
  std::string skillName;  // or drivenByAI
  int seed;               // for the road, the rivals and the driver's errors

  // Drives the race. Returns false if it didn't start.
  bool Drive(
      SheetRace& session, const std::function<void()>& afterFrame = [] {}) const {
    const bool isAI = skillName == drivenByAI;
    session.playerPI = session.PIOfCar();
    if (!session.StartFairRace(isAI ? SheetRace::Driver::AI : SheetRace::Driver::SimulatedPlayer, seed)) return false;
    const auto skill = isAI ? std::nullopt : std::optional(SkillNamed(skillName));
    DriveToTheEnd(session, skill, session.MaxTime(), afterFrame);
    return true;
  }
};

// ---- the margin

// Returns the time in s by which a rival is behind the player at the finish; negative if the rival is ahead.
float TimeBehind(const DriftCar& rival, const DriftCar& player) {
  constexpr float minSpeed = 10;  // m/s
  if (const auto recording = rival.ghost ? rival.ghost->Replay() : nullptr) return recording->Duration() - player.Laptime();
  if (rival.HasCompletedLap()) return rival.FinishedLaptime() - player.Laptime();
  const float distanceLeft = GameEngine::Instance()->Level()->EndNodeDistanceValue() - rival.TrackProgress();
  return distanceLeft / std::max(rival.Handling()->VelocityMagnitude(), minSpeed);
}
// Returns by how many s the player is ahead of the best rival; negative if the player is behind.
float MarginOf(const DriftCar& player) {
  float margin = Infinity;
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
    if (rival && !rival->DidCrash) margin = std::min(margin, TimeBehind(*rival, player));
  return margin;
}

// ---- the table

// Drives the race, and prints its row. mode: text for the third column
void PrintOutcome(SheetRace& session, const std::string& mode, const RaceDriver& driver) {
  RaceExperience experience;
  ASSERT_TRUE(driver.Drive(session, [&] { experience.Update(*session.race, session.Player()); }));

  const DriftCar& player = session.Player();
  const float time = session.race->TimeElapsed();
  std::cout << "outcome\t" << session.row.id << '\t' << mode << '\t' << driver.skillName;
  std::cout << '\t' << EnumNames<ENGINESTATE>::Of(session.race->EngineState()) << '\t' << time << " s";
  std::cout << "\tplace " << player.CurrentRacePosition + 1 << " of " << session.race->CarManager()->HowManyCars();
  std::cout << ", changed " << experience.positionChanges << " times";
  std::cout << "\tmargin " << MarginOf(player) << " s";
  std::cout << "\ttakedowns " << LevelGoalCheck::NumTakedowns();
  std::cout << "\thealth " << player.HealthP();
  std::cout << "\tmetres " << player.TrackProgress();
  std::cout << "\tleft " << session.race->TimeLeft() << " s";
  std::cout << "\tcheckpoints " << LevelGoalCheck::NumCheckpointsHit();
  std::cout << '\t' << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  std::cout << "\tPI " << player.PI();
  std::cout << "\talone for " << experience.longestAlone << " s";
  std::cout << "\twithin 40 m " << experience.timeWithin40m / time;
  std::cout << "\twithin 120 m " << experience.timeWithin120m / time;
  std::cout << "\tahead within 120 m " << experience.timeWithin120mAhead / time;
  std::cout << "\tdrift " << experience.driftTime << " s\tlongest " << experience.longestDrift << " s";
  std::cout << "\twall " << experience.wallTime << " s" << std::endl;
}

// ---- versus races, in which players race against recordings

// Returns the recording of a practised player, as text.
std::string RecordDrive(int number, int seed) {
  SheetRace session(*SheetRace::Numbered(number));
  if (!RaceDriver{.skillName = "practised", .seed = seed}.Drive(session)) return "";
  world::Frames(5);  // the recording ends after the finish
  const auto replay = session.race->CarManager()->GetPlayerReplay();
  return replay ? replay->SerializeToBase64() : "";
}

void PrintOutcomeAgainstRecording(int number, const std::string& recording, const std::string& mode, const RaceDriver& driver) {
  SheetRace session(*SheetRace::Numbered(number));
  const auto replay = MakeShared<Replays::Replay>();
  replay->Deserialize(recording);
  const auto rival =
      MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor(session.car), session.PIOfCar());
  rival->SetReplay(replay);
  session.ghosts = {rival};
  PrintOutcome(session, mode, driver);
}

// If the server has no recordings, the AI drives the rivals.
void PrintOutcomeAgainstAI(int number, const std::string& mode, const RaceDriver& driver) {
  SheetRace session(*SheetRace::Numbered(number));
  session.AddEqualRivals(driver.seed);
  PrintOutcome(session, mode, driver);
}

}  // namespace

struct DISABLED_EveryRaceOutcome : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceOutcome, PrintsAReport) {
  const int number = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  const RaceDriver driver{.skillName = TextVariable("SKILL", drivenByAI), .seed = SheetRace::RandomSeed()};
  const std::string mode(EnumNames<DRace::eRaceMode>::Of(rules->raceMode));
  const bool isVersus = rules->raceMode == DRace::eRaceMode::RaceGhost;
  if (!isVersus) {
    SheetRace session(*rules);
    PrintOutcome(session, mode, driver);
    return;
  }

  // The recording has another seed, so that the player doesn't just repeat it. Each race needs a fresh start.
  const std::string recording = RecordDrive(number, driver.seed + 100);
  Reset();
  PrintOutcomeAgainstRecording(number, recording, mode, driver);
  Reset();
  PrintOutcomeAgainstAI(number, mode + "Computer", driver);
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceOutcome, SheetRace::Numbers());
