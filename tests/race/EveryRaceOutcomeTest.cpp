// Prints a table row for each race of the sheets, to compare the balance before and after a change: the winner, the margin, and
// what the player has experienced on the way. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceOutcome*'
// VEXA_ROAD_SKILL selects the player: practised, drifting, careful, clumsy or nobody; without it the AI drives. "nobody" should
// hardly ever win, and drifting should be an advantage. VEXA_ROAD_CAR selects the car.
// The columns of a row are separated by tabs, and most of them are labelled:
//   outcome   RACE   MODE   practised   wonLevel   71 s   place 1 of 4, changed 5 times   margin 1.2 s   takedowns 0 ...
// The columns "within 40 m", "within 120 m" and "ahead within 120 m" are the shares of the time in which a rival is that near; the
// last one doesn't count rivals behind the player, whom the camera doesn't show.
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/replays/Replay.h"
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

// Returns the time in s by which a rival is behind the player at the finish; negative if the rival is ahead.
static float TimeBehind(const DriftCar& rival, const DriftCar& player) {
  constexpr float minSpeed = 10;  // m/s
  if (const auto recording = rival.ghost ? rival.ghost->Replay() : nullptr) return recording->Duration() - player.Laptime();
  if (rival.HasCompletedLap()) return rival.FinishedLaptime() - player.Laptime();
  const float distanceLeft = GameEngine::Instance()->Level()->EndNodeDistanceValue() - rival.TrackProgress();
  return distanceLeft / std::max(rival.Handling()->VelocityMagnitude(), minSpeed);
}
// Returns by how many s the player is ahead of the best rival; negative if the player is behind.
static float MarginOf(const DriftCar& player) {
  float margin = Infinity;
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc())
    if (rival && !rival->DidCrash) margin = std::min(margin, TimeBehind(*rival, player));
  return margin;
}

static constexpr const char* drivenByAI = "computer";  // used in place of a skill's name

// Drives the race with the skill of this name, or with the AI. Returns false if the race didn't start.
static bool Drive(
    SheetRace& session, const std::string& skillName, int seed, const std::function<void()>& afterFrame = [] {}) {
  const bool isDrivenByAI = skillName == drivenByAI;
  session.playerPI = session.PIOfCar();
  if (!session.StartFairRace(isDrivenByAI ? SheetRace::Driver::AI : SheetRace::Driver::SimulatedPlayer, seed)) return false;
  const auto skill = isDrivenByAI ? std::nullopt : std::optional(SkillNamed(skillName));
  DriveToTheEnd(session, skill, session.MaxTime(), afterFrame);
  return true;
}

// Returns the replay of a practised player, for others to race against.
static std::string RecordDrive(int number, int seed) {
  SheetRace session(*SheetRace::Numbered(number));
  if (!Drive(session, "practised", seed)) return "";
  world::Frames(5);  // the recording ends after the finish
  const auto replay = session.race->CarManager()->GetPlayerReplay();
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

// Measurements of a race from the player's point of view.
struct Experience {
  std::optional<int> lastPosition;  // from 0; empty before the first frame
  int positionChanges = 0;

  float nearTime = 0;      // total time in s during which a rival is less than 40 m away
  float sightTime = 0;     // total time in s during which a rival is less than 120 m away
  float visibleTime = 0;   // total time in s during which a rival is visible: less than 120 m away, and not behind the player
  float lastSeen = 0;      // race time in s at which a rival was last less than 120 m away
  float longestAlone = 0;  // s

  float driftTime = 0;     // s
  float currentDrift = 0;  // s
  float longestDrift = 0;  // s
  float wallTime = 0;      // s along walls

  void Update(const GameEngine& race, const DriftCar& player) {
    if (lastPosition && player.CurrentRacePosition != *lastPosition) ++positionChanges;
    lastPosition = player.CurrentRacePosition;
    if (race.EngineState() != ENGINESTATE::running) return;
    const float deltaTime = Clock::scale / 60;  // game time of a frame in s, which slow motion shortens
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

// Creates a ghost to race against. strength: its PI
using GhostFactory = std::function<Shared<DGhost>(const SheetRace& race, int strength)>;

// Returns ghosts that follow a recorded drive.
static GhostFactory RecordedGhosts(const std::string& drive) {
  return [drive](const SheetRace& race, int strength) {
    const auto replay = MakeShared<Replays::Replay>();
    replay->Deserialize(drive);
    const auto ghost = MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor(race.car), strength);
    ghost->SetReplay(replay);
    return ghost;
  };
}

// Returns ghosts that the AI drives.
static GhostFactory ComputerGhosts(int seed) {
  return [seed](const SheetRace&, int strength) {
    const Row<DOpponentSet> drivers = Data_Gameplay::OpponentSet().Versus_AI();
    return OpponentLeaderboardData::GenerateAIOpponent(
        strength, *drivers, seed, /*score=*/0, /*minRelativePI=*/-10, /*maxRelativePI=*/10)
        ->Ghost();
  };
}

static void PrintOutcome(
    int number, const std::string& skillName, int seed, const std::string& kind, const GhostFactory& createGhost = nullptr) {
  SheetRace session(*SheetRace::Numbered(number));
  if (createGhost) session.ghosts = {createGhost(session, session.PIOfCar())};
  Experience experience;
  ASSERT_TRUE(Drive(session, skillName, seed, [&] { experience.Update(*session.race, session.Player()); }));

  const DriftCar& player = session.Player();
  const float time = session.race->TimeElapsed();
  std::cout << "outcome\t" << session.row.id << '\t' << kind << '\t' << skillName;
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
  std::cout << "\twithin 40 m " << experience.nearTime / time;
  std::cout << "\twithin 120 m " << experience.sightTime / time;
  std::cout << "\tahead within 120 m " << experience.visibleTime / time;
  std::cout << "\tdrift " << experience.driftTime << " s\tlongest " << experience.longestDrift << " s";
  std::cout << "\twall " << experience.wallTime << " s" << std::endl;
}

struct DISABLED_EveryRaceOutcome : testing::TestWithParam<int> {};

// Versus races, in which players race against recordings, are reported twice: against a practised player, and against the AI.
TEST_P(DISABLED_EveryRaceOutcome, PrintsAReport) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  const std::string skillName = TextVariable("SKILL", drivenByAI);
  const int seed = SheetRace::RandomSeed();
  const std::string kind(EnumNames<DRace::eRaceMode>::Of(rules->raceMode));
  const bool isVersus = rules->raceMode == DRace::eRaceMode::RaceGhost;
  if (!isVersus) return PrintOutcome(GetParam(), skillName, seed, kind);

  // With another seed, so that the player doesn't just repeat the recorded drive.
  const std::string recorded = RecordDrive(GetParam(), /*seed=*/seed + 100);
  Reset();  // each race needs a fresh start
  PrintOutcome(GetParam(), skillName, seed, kind, RecordedGhosts(recorded));
  Reset();
  PrintOutcome(GetParam(), skillName, seed, kind + "Computer", ComputerGhosts(seed));
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceOutcome, SheetRace::Numbers());
