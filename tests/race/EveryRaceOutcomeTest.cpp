// Prints a table row for each race of the sheets, to compare the balance before and after a change: the winner, the margin, and what
// the player has experienced on the way. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceOutcome*'
// VEXA_ROAD_SKILL selects the player: practised, drifting, careful, clumsy or nobody; without it the AI drives. "nobody" should
// hardly ever win, and drifting should be an advantage.
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/replays/Replay.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

// Returns the time in s by which the best rival is behind the player at the finish; negative if the rival is ahead.
static float MarginOf(const DriftCar& player) {
  float margin = Infinity;
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->DidCrash) continue;
    if (const auto recording = rival->ghost ? rival->ghost->Replay() : nullptr) {
      margin = std::min(margin, recording->Duration() - player.Laptime());
      continue;
    }
    const float distanceLeft = GameEngine::Instance()->Level()->EndNodeDistanceValue() - rival->TrackProgress();
    const float speed = std::max(rival->Handling()->VelocityMagnitude(), 10.f);
    margin = std::min(margin, rival->HasCompletedLap() ? rival->FinishedLaptime() - player.Laptime() : distanceLeft / speed);
  }
  return margin;
}

// Drives the race with the skill of this name, or with the AI. Returns false if the race didn't start.
static bool Drive(
    SheetRace& whole, const std::string& skillName, int seed, const std::function<void()>& afterFrame = [] {}) {
  whole.race->useAIPlayer = skillName == "computer";
  whole.difficulty = .1f;
  whole.playerPI = whole.PIOfCar();
  whole.FitRivalsToCar();
  if (!whole.StartAndWait(seed)) return false;
  Random::Seed(uint64_t(seed));
  const auto skill = skillName == "computer" ? std::nullopt : std::optional(SkillNamed(skillName));
  DriveToTheEnd(whole, skill, whole.row.IsModeEndlessDistance() ? 600 : 200, afterFrame);
  return true;
}

// Returns the replay of a practised player, for others to race against.
static std::string RecordDrive(int race, int seed) {
  SheetRace whole(*SheetRace::All()[size_t(race)]);
  if (!Drive(whole, "practised", seed)) return "";
  world::Frames(5);  // the recording ends after the finish
  const auto replay = whole.race->CarManager()->GetPlayerReplay();
  return replay ? replay->SerializeToBase64() : "";
}

// Distances in m to the nearest rival, and to the nearest one ahead or beside, which the camera behind the player shows.
struct RivalDistances {
  float nearest = Infinity;
  float nearestVisible = Infinity;
};
static RivalDistances DistancesToRivals(const DriftCar& player) {
  constexpr float minLead = -6;  // m; a rival further back is out of the picture
  RivalDistances distances;
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->IsDead()) continue;
    const float lead = rival->TrackProgressVal() - player.TrackProgressVal();
    distances.nearest = std::min(distances.nearest, std::abs(lead));
    if (lead > minLead) distances.nearestVisible = std::min(distances.nearestVisible, std::abs(lead));
  }
  return distances;
}

// What the player experiences during a race.
struct Experience {
  int position = -1;  // from 0
  int positionChanges = -1;

  // s during which a rival is within 40 m, within 120 m, and within 120 m and visible
  float nearTime = 0;
  float sightTime = 0;
  float visibleTime = 0;
  float lastSeen = 0;      // s of the race at which a rival was last within 120 m
  float longestAlone = 0;  // s

  // s of drifting, and along walls
  float driftTime = 0;
  float currentDrift = 0;
  float longestDrift = 0;
  float wallTime = 0;

  void Update(const GameEngine& race, const DriftCar& player) {
    if (player.CurrentRacePosition != position) ++positionChanges;
    position = player.CurrentRacePosition;
    if (race.EngineState() != ENGINESTATE::running) return;
    const float deltaTime = Clock::scale / 60;
    UpdateDrift(player, deltaTime);
    UpdateRivals(player, race.TimeElapsed(), deltaTime);
  }

 private:
  void UpdateDrift(const DriftCar& player, float deltaTime) {
    const bool isDrifting = player.Handling()->IsStatMeterDrifting();
    currentDrift = isDrifting ? currentDrift + deltaTime : 0;
    longestDrift = std::max(longestDrift, currentDrift);
    if (isDrifting) driftTime += deltaTime;
    if (player.Handling()->IsGrinding()) wallTime += deltaTime;
  }
  void UpdateRivals(const DriftCar& player, float time, float deltaTime) {
    constexpr float nearDistance = 40, sightDistance = 120;  // m
    const auto [nearest, nearestVisible] = DistancesToRivals(player);
    if (nearest < nearDistance) nearTime += deltaTime;
    if (nearestVisible < sightDistance) visibleTime += deltaTime;
    if (nearest < sightDistance) {
      sightTime += deltaTime;
      lastSeen = time;
    }
    longestAlone = std::max(longestAlone, time - lastSeen);
  }
};

// Creates a ghost of the given strength to race against.
using GhostFactory = std::function<Shared<DGhost>(const SheetRace& race, int strength)>;

static void PrintOutcome(
    int race, const std::string& skillName, int seed, const std::string& kind, const GhostFactory& createGhost = nullptr) {
  SheetRace whole(*SheetRace::All()[size_t(race)]);
  if (createGhost) whole.ghosts = {createGhost(whole, whole.PIOfCar())};
  Experience experience;
  ASSERT_TRUE(Drive(whole, skillName, seed, [&] { experience.Update(*whole.race, whole.Player()); }));

  const DriftCar& player = whole.Player();
  const float time = whole.race->TimeElapsed();
  std::cout << "outcome\t" << whole.row.id << '\t' << kind << '\t' << skillName;
  std::cout << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << time << " s";
  std::cout << "\tplace " << experience.position + 1 << " of " << whole.race->CarManager()->HowManyCars();
  std::cout << ", changed " << experience.positionChanges << " times";
  std::cout << "\tmargin " << MarginOf(player) << " s";
  std::cout << "\ttakedowns " << LevelGoalCheck::NumTakedowns();
  std::cout << "\thealth " << player.HealthP();
  std::cout << "\tmetres " << player.TrackProgress();
  std::cout << "\tleft " << whole.race->TimeLeft() << " s";
  std::cout << "\tcheckpoints " << LevelGoalCheck::NumCheckpointsHit();
  std::cout << '\t' << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason());
  std::cout << "\tPI " << player.PI();
  std::cout << "\talone for " << experience.longestAlone << " s";
  std::cout << "\twithin 40 m " << experience.nearTime / time;
  std::cout << "\twithin 120 m " << experience.sightTime / time;
  std::cout << "\tahead within 120 m " << experience.visibleTime / time;
  std::cout << "\tdrift " << experience.driftTime << " s\tlongest " << experience.longestDrift << " s";
  std::cout << "\twall " << experience.wallTime << " s" << std::endl;
}

struct DISABLED_EveryRaceOutcome : testing::TestWithParam<int> {};

// Versus races are reported twice: against the AI, and against the recording of a practised player.
TEST_P(DISABLED_EveryRaceOutcome, PrintsAReport) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  const char* const selected = getenv("VEXA_ROAD_SKILL");
  const std::string skillName = selected ? selected : "computer";
  const int seed = 3 + testing::UnitTest::GetInstance()->random_seed();
  const DRace::eRaceMode mode = SheetRace::All()[size_t(GetParam())]->raceMode;
  const std::string kind(EnumNames<DRace::eRaceMode>::Of(mode));
  if (mode != DRace::eRaceMode::RaceGhost) return PrintOutcome(GetParam(), skillName, seed, kind);
  const std::string recorded = RecordDrive(GetParam(), seed + 100);
  Reset();
  PrintOutcome(GetParam(), skillName, seed, kind, [&](const SheetRace& race, int strength) {
    const auto replay = MakeShared<Replays::Replay>();
    replay->Deserialize(recorded);
    const auto driver = MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor(race.car), strength);
    driver->SetReplay(replay);
    return driver;
  });
  Reset();
  PrintOutcome(GetParam(), skillName, seed, kind + "Computer", [&](const SheetRace&, int strength) {
    const Row<DOpponentSet> drivers = Data_Gameplay::OpponentSet().Versus_AI();
    return OpponentLeaderboardData::GenerateAIOpponent(strength, *drivers, seed, 0, -10, 10)->Ghost();
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceOutcome, SheetRace::Numbers());
