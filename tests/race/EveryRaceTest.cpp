// Drives every race of the sheets once with the AI. Takes some minutes, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRace.*'
// A stuck car respawns after 3 s, so no car may stand still for longer.
// EveryRaceByHand does the same with a clumsy player at the keys, and checks that nothing holds up the car for long.
// EveryRaceWithAccidents checks that a race ends whatever happens to the player's car. EveryRaceOutcome reports the winner and the
// margin, and EveryRaceStops the obstacles that stop cars abruptly.
// Each run has another random seed, and so other rivals and other endless roads. To compare two runs, give both the same seed, as
// in --gtest_random_seed=7. Each race is then the same, whichever races ran before it.
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/meta/events/OpponentData.h"
#include "game/race/replays/Replay.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"

using namespace engine;
using namespace KovraEngine;

struct DISABLED_EveryRace : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRace, IsDrivenWithoutFallsAndStandstills) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  DRace& rules = *races[size_t(GetParam())];
  SCOPED_TRACE(rules.id + " on " + rules.level);
  world::CapturedLog log;
  SheetRace whole(rules);
  ASSERT_TRUE(whole.StartAndWait(3 + testing::UnitTest::GetInstance()->random_seed()));

  std::vector<DrivingMonitor> monitors{{&whole.Player()}};
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) monitors.push_back({rival});
  constexpr float step = 1 / 60.f, maxTime = 150;  // s
  float time = 0;
  for (; time < maxTime; time += step) {
    const ENGINESTATE state = whole.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (rules.requiredTakedowns > 0) whole.Hunt();
    whole.BrakeIfAsked();
    world::Frames(1, step);
    if (state == ENGINESTATE::running)
      for (DrivingMonitor& monitor : monitors) monitor.Update(step * Clock::scale);
  }
  std::cout << rules.id << '\t' << rules.level << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << time
            << " s\t" << whole.Player().TrackProgress() << " m\t" << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason())
            << std::endl;
  for (size_t i = 0; i < monitors.size(); ++i) monitors[i].ExpectSteadyDriving(i, 3.5f);
  // The last message is expected, since all rivals drive equally strong cars.
  const char* const expectedMessages[] = {"GA DIMENSION", "Defaulting to unified stats", "No cars are valid for set"};
  std::set<std::string> unexpected;
  for (const std::string& line : log.lines)
    if ((line.starts_with("warning") || line.starts_with("error")) &&
        std::ranges::none_of(expectedMessages, [&](const char* part) { return line.find(part) != line.npos; }))
      unexpected.insert(line);
  EXPECT_TRUE(unexpected.empty()) << testing::PrintToString(unexpected);
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRace, SheetRace::Numbers());

struct DISABLED_EveryRaceByHand : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceByHand, IsDrivenWithoutBeingHeldUp) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  SheetRace whole(*races[size_t(GetParam())]);
  whole.carLevel = 3;
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  constexpr float maxTime = 150, slowSpeed = 6;  // s; m/s
  float slowSince = 0, longestHoldUp = 0;        // s of the race
  std::string holdUpPosition;
  DriveToTheEnd(whole, clumsy, maxTime, [&] {
    const float time = whole.race->TimeElapsed();
    if (whole.race->EngineState() != ENGINESTATE::running) return;
    if (time <= 5 || whole.Player().Handling()->VelocityMagnitude() >= slowSpeed) slowSince = time;
    if (time - slowSince <= longestHoldUp) return;
    longestHoldUp = time - slowSince;
    holdUpPosition = PieceUnder(whole.Player());
  });
  EXPECT_LT(longestHoldUp, 2.5f) << whole.row.id << " on " << holdUpPosition;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceByHand, SheetRace::Numbers());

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

// Prints a table row for each race, to compare the balance before and after a change. VEXA_ROAD_SKILL selects the player:
// practised, drifting, careful, clumsy or nobody; without it the AI drives. "nobody" should hardly ever win, and drifting should be
// an advantage.
struct DISABLED_EveryRaceOutcome : testing::TestWithParam<int> {};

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

// Times in s for which a car has drifted and touched walls.
struct DriftTimes {
  float total = 0;
  float longest = 0;
  float current = 0;
  float alongWalls = 0;
  void Update(const DriftCar& car, float deltaTime) {
    if (GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
    current = car.Handling()->IsStatMeterDrifting() ? current + deltaTime : 0;
    if (current > 0) total += deltaTime;
    longest = std::max(longest, current);
    if (car.Handling()->IsGrinding()) alongWalls += deltaTime;
  }
};

// Creates a ghost of the given strength to race against.
using GhostFactory = std::function<Shared<DGhost>(const SheetRace& race, int strength)>;

static void PrintOutcome(
    int race, const std::string& skillName, int seed, const std::string& kind, const GhostFactory& createGhost = nullptr) {
  SheetRace whole(*SheetRace::All()[size_t(race)]);
  if (createGhost) whole.ghosts = {createGhost(whole, whole.PIOfCar())};
  constexpr float nearDistance = 40, sightDistance = 120;  // m
  int position = -1, positionChanges = -1;
  float lastSeen = 0, longestAlone = 0;                // s of the race; s
  float nearTime = 0, sightTime = 0, visibleTime = 0;  // s
  DriftTimes drifts;
  ASSERT_TRUE(Drive(whole, skillName, seed, [&] {
    const float time = whole.race->TimeElapsed();
    const float deltaTime = Clock::scale / 60;
    drifts.Update(whole.Player(), deltaTime);
    if (whole.race->EngineState() == ENGINESTATE::running) {
      const auto [nearest, nearestVisible] = DistancesToRivals(whole.Player());
      if (nearestVisible < sightDistance) visibleTime += deltaTime;
      if (nearest < nearDistance) nearTime += deltaTime;
      if (nearest < sightDistance) {
        sightTime += deltaTime;
        lastSeen = time;
      }
      longestAlone = std::max(longestAlone, time - lastSeen);
    }
    if (whole.Player().CurrentRacePosition != position) ++positionChanges;
    position = whole.Player().CurrentRacePosition;
  }));
  std::cout << "outcome\t" << whole.row.id << '\t' << kind << '\t' << skillName << '\t'
            << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << whole.race->TimeElapsed() << " s\tplace "
            << position + 1 << " of " << whole.race->CarManager()->HowManyCars() << ", changed " << positionChanges
            << " times\tmargin " << MarginOf(whole.Player()) << " s\ttakedowns " << LevelGoalCheck::NumTakedowns() << "\thealth "
            << whole.Player().HealthP() << "\tmetres " << whole.Player().TrackProgress() << "\tleft " << whole.race->TimeLeft()
            << " s\tcheckpoints " << LevelGoalCheck::NumCheckpointsHit() << '\t'
            << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason()) << "\tPI " << whole.Player().PI() << "\talone for "
            << longestAlone << " s\twithin 40 m " << nearTime / whole.race->TimeElapsed() << "\twithin 120 m "
            << sightTime / whole.race->TimeElapsed() << "\tahead within 120 m " << visibleTime / whole.race->TimeElapsed()
            << "\tdrift " << drifts.total << " s\tlongest " << drifts.longest << " s\twall " << drifts.alongWalls << " s"
            << std::endl;
}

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

// Prints a line whenever a car is stopped abruptly, with the objects nearby. A place that appears repeatedly has an obstacle.
struct DISABLED_EveryRaceStops : testing::TestWithParam<int> {};

static std::string ObjectsNear(const DriftCar& car) {
  constexpr float radius = 3.5f;  // m
  std::set<std::string> names;
  for (const Ref<Collider>& other : Physics::OverlapSphere(PositionOf(car) + Vector3Up, radius)) {
    const std::string path = other->object->Path();
    if (other->object->layer != Layers::EngineGround && !path.starts_with(car.object->Path())) names.insert(other->object->name);
  }
  return testing::PrintToString(names);
}

TEST_P(DISABLED_EveryRaceStops, ReportsEachStop) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  // A car stops abruptly if it slows down from the first speed to the second within this number of frames.
  constexpr float speedBefore = 60, speedAfter = 25;  // m/s
  constexpr size_t maxFrames = 30;
  constexpr float maxStep = 10;  // m per frame; after a larger step, a target has respawned and starts slowly
  struct Movement {
    Vector3 position{0};
    int framesToSkip = 0;
    std::deque<float> speeds;  // in the last frames, in m/s
  };
  SheetRace whole(*SheetRace::All()[size_t(GetParam())]);
  std::map<const DriftCar*, Movement> movements;
  ASSERT_TRUE(Drive(whole, "practised", 3 + testing::UnitTest::GetInstance()->random_seed(), [&] {
    if (whole.race->EngineState() != ENGINESTATE::running) return;
    for (const Ref<DriftCar>& car : whole.race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car) continue;
      auto& [position, framesToSkip, speeds] = movements[car.Get()];
      if (Distance(position, PositionOf(*car)) > maxStep) framesToSkip = 3;
      position = PositionOf(*car);
      if (framesToSkip > 0) {
        --framesToSkip;
        speeds.clear();
        continue;
      }
      speeds.push_back(car->Handling()->VelocityMagnitude());
      if (speeds.size() > maxFrames) speeds.pop_front();
      if (speeds.front() < speedBefore || speeds.back() > speedAfter || car->IsDead()) continue;
      std::cout << "stopped\t" << whole.row.id << '\t' << (car->IsPlayer ? "player" : "rival") << '\t' << PieceUnder(*car) << '\t'
                << ObjectsNear(*car) << std::endl;
      speeds.clear();
    }
  }));
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceStops, SheetRace::Numbers());

// Random accidents of the player's car. Each of them can happen at any time while the race runs.
struct Accidents {
  DriftCar& car;
  RandomGenerator random;
  std::string history;  // the accidents so far, with their times

  void Push(Vector3 velocity) { car.Handling()->SetVelocity(car.object->Transform()->Rotation() * velocity); }
  void Turn(Vector3 degrees) {
    Transform& transform = *car.object->Transform();
    transform.SetRotation(transform.Rotation() * Euler(degrees.x, degrees.y, degrees.z));
  }
  void CauseOne() {
    const Ref<GameEngine> race = GameEngine::Instance();
    const float side = random.Next() % 2 ? 1 : -1;
    const std::pair<const char*, std::function<void()>> accidents[] = {{"wrecked", [&] { car.Crash(); }},
        {"thrown off the road",
            [&] {
              Push({40 * side, 30, 30});
            }},
        {"pushed aside",
            [&] {
              Push({50 * side, 0, 0});
            }},
        {"turned over",
            [&] {
              Turn({0, 0, 180});
            }},
        {"turned round",
            [&] {
              Turn({0, 180, 0});
            }},
        {"put back twice",
            [&] {
              car.Respawn({.enableCameraSequence = true});
              car.Respawn({.enableCameraSequence = true});
            }},
        {"hit by an explosion", [&] { car.ExplosionHit(30, PositionOf(car) + Vector3(side, -1, 1)); }},
        {"paused for a moment", [&] {
           race->togglePause();
           world::Frames(5);
           race->togglePause(PauseSwitch::Off);
         }}};
    const auto& [name, cause] = accidents[random.Next() % std::size(accidents)];
    history += std::to_string(int(race->TimeElapsed())) + " s " + name + ", ";
    cause();
  }
};

struct DISABLED_EveryRaceWithAccidents : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceWithAccidents, ComesToItsEnd) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  SheetRace whole(*races[size_t(GetParam())]);
  const int seed = 3 + testing::UnitTest::GetInstance()->random_seed();
  ASSERT_TRUE(whole.StartAndWait(seed));
  Accidents accidents{whole.Player(), RandomGenerator(seed), ""};
  constexpr float step = 1 / 60.f, lastAccident = 120;     // s
  constexpr float maxTimeInState = 30, maxRaceTime = 400;  // s
  ENGINESTATE lastState{};
  float nextAccident = 2, timeInState = 0;  // s
  for (float time = 0; whole.race->EngineState() != ENGINESTATE::suspended; time += step) {
    const ENGINESTATE state = whole.race->EngineState();
    timeInState = state == lastState ? timeInState + step : 0;
    lastState = state;
    const bool isRunning = state == ENGINESTATE::running;
    ASSERT_LT(timeInState, isRunning ? maxRaceTime : maxTimeInState)
        << whole.row.id << " stays " << EnumNames<ENGINESTATE>::Of(state) << " after " << accidents.history;
    if (state == ENGINESTATE::playerDied && timeInState > 1.2f) {
      if (time < lastAccident) whole.race->RaceExtenderAccept(.5f);
      else whole.race->RaceExtenderReject();
      if (time < lastAccident) whole.Player().SwitchToAiControlled();
    }
    if (isRunning && time > nextAccident && time < lastAccident) {
      nextAccident = time + accidents.random.Range(.1f, 9.f);
      accidents.CauseOne();
    }
    whole.BrakeIfAsked();
    world::Frames(1, step);
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceWithAccidents, SheetRace::Numbers());
