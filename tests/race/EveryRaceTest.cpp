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
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (GetParam() >= int(all.size())) return;
  DRace& rules = *all[size_t(GetParam())];
  SCOPED_TRACE(rules.id + " on " + rules.level);
  world::CapturedLog log;
  SheetRace whole(rules);
  ASSERT_TRUE(whole.StartAndWait(3 + testing::UnitTest::GetInstance()->random_seed()));

  std::vector<DrivingMonitor> watched{{&whole.Player()}};
  for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) watched.push_back({rival});
  constexpr float step = 1 / 60.f, longest = 150;  // s
  float time = 0;
  for (; time < longest; time += step) {
    const ENGINESTATE state = whole.race->EngineState();
    if (state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel) break;
    if (rules.requiredTakedowns > 0) whole.Hunt();
    whole.BrakeIfAsked();
    world::Frames(1, step);
    if (state == ENGINESTATE::running)
      for (DrivingMonitor& each : watched) each.Update(step * Clock::scale);
  }
  std::cout << rules.id << '\t' << rules.level << '\t' << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << time
            << " s\t" << whole.Player().TrackProgress() << " m\t" << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason())
            << std::endl;
  for (size_t i = 0; i < watched.size(); ++i) watched[i].ExpectSteadyDriving(i, 3.5f);
  // The last message is expected, since all rivals drive equally strong cars.
  const char* const expected[] = {"GA DIMENSION", "Defaulting to unified stats", "No cars are valid for set"};
  std::set<std::string> told;
  for (const std::string& line : log.lines)
    if ((line.starts_with("warning") || line.starts_with("error")) &&
        std::ranges::none_of(expected, [&](const char* part) { return line.find(part) != line.npos; }))
      told.insert(line);
  EXPECT_TRUE(told.empty()) << testing::PrintToString(told);
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRace, SheetRace::Numbers());

struct DISABLED_EveryRaceByHand : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceByHand, IsDrivenWithoutBeingHeldUp) {
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (GetParam() >= int(all.size())) return;
  SheetRace whole(*all[size_t(GetParam())]);
  whole.carLevel = 3;
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  constexpr float longest = 150, crawl = 6;  // s; m/s
  float slowSince = 0, heldMost = 0;         // s of the race
  std::string where;
  DriveToTheEnd(whole, clumsy, longest, [&] {
    const float now = whole.race->TimeElapsed();
    if (whole.race->EngineState() != ENGINESTATE::running) return;
    if (now <= 5 || whole.Player().Handling()->VelocityMagnitude() >= crawl) slowSince = now;
    if (now - slowSince <= heldMost) return;
    heldMost = now - slowSince;
    where = PieceUnder(whole.Player());
  });
  EXPECT_LT(heldMost, 2.5f) << whole.row.id << " on " << where;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceByHand, SheetRace::Numbers());

// Returns the time in s by which the best rival is behind the player at the finish; negative if the rival is ahead.
static float MarginOf(const DriftCar& player) {
  float least = Infinity;
  for (auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->DidCrash) continue;
    if (const auto recording = rival->ghost ? rival->ghost->Replay() : nullptr) {
      least = std::min(least, recording->Duration() - player.Laptime());
      continue;
    }
    const float left = GameEngine::Instance()->Level()->EndNodeDistanceValue() - rival->TrackProgress();
    const float speed = std::max(rival->Handling()->VelocityMagnitude(), 10.f);
    least = std::min(least, rival->HasCompletedLap() ? rival->FinishedLaptime() - player.Laptime() : left / speed);
  }
  return least;
}

// Drives the race with the skill of this name, or with the AI. Returns false if the race didn't start.
static bool Drive(
    SheetRace& whole, const std::string& who, int seed, const std::function<void()>& afterFrame = [] {}) {
  whole.race->useAIPlayer = who == "computer";
  whole.difficulty = .1f;
  whole.playerPI = whole.PIOfCar();
  whole.FitRivalsToCar();
  if (!whole.StartAndWait(seed)) return false;
  Random::Seed(uint64_t(seed));
  const auto skill = who == "computer" ? std::nullopt : std::optional(SkillNamed(who));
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
struct Company {
  float near = Infinity, shown = Infinity;
};
static Company CompanyOf(const DriftCar& player) {
  constexpr float beside = -6;  // m
  Company company;
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->IsDead()) continue;
    const float lead = rival->TrackProgressVal() - player.TrackProgressVal();
    company.near = std::min(company.near, std::abs(lead));
    if (lead > beside) company.shown = std::min(company.shown, std::abs(lead));
  }
  return company;
}

// Times in s for which a car has drifted and touched walls.
struct Drifts {
  float all = 0, longest = 0, now = 0, alongWalls = 0;
  void Look(const DriftCar& car, float passed) {
    if (GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
    now = car.Handling()->IsStatMeterDrifting() ? now + passed : 0;
    all += now > 0 ? passed : 0;
    longest = std::max(longest, now);
    alongWalls += car.Handling()->IsGrinding() ? passed : 0;
  }
};

// Creates a ghost of the given strength to race against.
using Rival = std::function<Shared<DGhost>(const SheetRace& race, int strength)>;

static void TellOutcome(int race, const std::string& who, int seed, const std::string& kind, const Rival& rival = nullptr) {
  SheetRace whole(*SheetRace::All()[size_t(race)]);
  if (rival) whole.ghosts = {rival(whole, whole.PIOfCar())};
  int place = -1, changes = -1;
  float lastSeen = 0, alone = 0, near = 0, inSight = 0, shown = 0;  // s
  Drifts drifts;
  ASSERT_TRUE(Drive(whole, who, seed, [&] {
    const float time = whole.race->TimeElapsed();
    drifts.Look(whole.Player(), Clock::scale / 60);
    if (whole.race->EngineState() == ENGINESTATE::running) {
      const float passed = Clock::scale / 60;
      const auto [nearest, nearestShown] = CompanyOf(whole.Player());
      shown += nearestShown < 120 ? passed : 0;
      near += nearest < 40 ? passed : 0;
      inSight += nearest < 120 ? passed : 0;
      if (nearest < 120) lastSeen = time;
      alone = std::max(alone, time - lastSeen);
    }
    const int now = whole.Player().CurrentRacePosition;
    if (now != place) ++changes;
    place = now;
  }));
  std::cout << "outcome\t" << whole.row.id << '\t' << kind << '\t' << who << '\t'
            << EnumNames<ENGINESTATE>::Of(whole.race->EngineState()) << '\t' << whole.race->TimeElapsed() << " s\tplace "
            << place + 1 << " of " << whole.race->CarManager()->HowManyCars() << ", changed " << changes << " times\tmargin "
            << MarginOf(whole.Player()) << " s\ttakedowns " << LevelGoalCheck::NumTakedowns() << "\thealth "
            << whole.Player().HealthP() << "\tmetres " << whole.Player().TrackProgress() << "\tleft " << whole.race->TimeLeft()
            << " s\tcheckpoints " << LevelGoalCheck::NumCheckpointsHit() << '\t'
            << EnumNames<ENUM_FailReason>::Of(LevelGoalCheck::FailReason()) << "\tPI " << whole.Player().PI() << "\talone for "
            << alone << " s\twithin 40 m " << near / whole.race->TimeElapsed() << "\twithin 120 m "
            << inSight / whole.race->TimeElapsed() << "\tahead within 120 m " << shown / whole.race->TimeElapsed() << "\tdrift "
            << drifts.all << " s\tlongest " << drifts.longest << " s\twall " << drifts.alongWalls << " s" << std::endl;
}

// Versus races are reported twice: against the AI, and against the recording of a practised player.
TEST_P(DISABLED_EveryRaceOutcome, PrintsAReport) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  const char* const wanted = getenv("VEXA_ROAD_SKILL");
  const std::string who = wanted ? wanted : "computer";
  const int seed = 3 + testing::UnitTest::GetInstance()->random_seed();
  const DRace::eRaceMode mode = SheetRace::All()[size_t(GetParam())]->raceMode;
  const std::string kind(EnumNames<DRace::eRaceMode>::Of(mode));
  if (mode != DRace::eRaceMode::RaceGhost) return TellOutcome(GetParam(), who, seed, kind);
  const std::string recorded = RecordDrive(GetParam(), seed + 100);
  Reset();
  TellOutcome(GetParam(), who, seed, kind, [&](const SheetRace& race, int strength) {
    const auto replay = MakeShared<Replays::Replay>();
    replay->Deserialize(recorded);
    const auto driver = MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor(race.car), strength);
    driver->SetReplay(replay);
    return driver;
  });
  Reset();
  TellOutcome(GetParam(), who, seed, kind + "Computer", [&](const SheetRace&, int strength) {
    const Row<DOpponentSet> drivers = Data_Gameplay::OpponentSet().Versus_AI();
    return OpponentLeaderboardData::GenerateAIOpponent(strength, *drivers, seed, 0, -10, 10)->Ghost();
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceOutcome, SheetRace::Numbers());

// Prints a line whenever a car is stopped abruptly, with the objects nearby. A place that appears repeatedly has an obstacle.
struct DISABLED_EveryRaceStops : testing::TestWithParam<int> {};

static std::string WhatStandsBy(const DriftCar& car) {
  constexpr float reach = 3.5f;  // m
  std::set<std::string> names;
  for (const Ref<Collider>& other : Physics::OverlapSphere(PositionOf(car) + Vector3Up, reach)) {
    const std::string path = other->object->Path();
    if (other->object->layer != Layers::EngineGround && !path.starts_with(car.object->Path())) names.insert(other->object->name);
  }
  return testing::PrintToString(names);
}

TEST_P(DISABLED_EveryRaceStops, ReportsEachStop) {
  if (GetParam() >= int(SheetRace::All().size())) return;
  constexpr float fast = 60, stopped = 25;  // m/s
  constexpr size_t within = 30;             // frames
  constexpr float farthest = 10;            // m per frame; after a larger step, a target has respawned and starts slowly
  struct Way {
    Vector3 place{0};
    int untilSettled = 0;  // frames
    std::deque<float> speeds;
  };
  SheetRace whole(*SheetRace::All()[size_t(GetParam())]);
  std::map<const DriftCar*, Way> ways;
  ASSERT_TRUE(Drive(whole, "practised", 3 + testing::UnitTest::GetInstance()->random_seed(), [&] {
    if (whole.race->EngineState() != ENGINESTATE::running) return;
    for (const Ref<DriftCar>& car : whole.race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car) continue;
      auto& [place, untilSettled, last] = ways[car.Get()];
      if (Distance(place, PositionOf(*car)) > farthest) untilSettled = 3;
      place = PositionOf(*car);
      if (untilSettled > 0) {
        --untilSettled;
        last.clear();
        continue;
      }
      last.push_back(car->Handling()->VelocityMagnitude());
      if (last.size() > within) last.pop_front();
      if (last.front() < fast || last.back() > stopped || car->IsDead()) continue;
      std::cout << "stopped\t" << whole.row.id << '\t' << (car->IsPlayer ? "player" : "rival") << '\t' << PieceUnder(*car) << '\t'
                << WhatStandsBy(*car) << std::endl;
      last.clear();
    }
  }));
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceStops, SheetRace::Numbers());

// Random accidents of the player's car. Each of them can happen at any time while the race runs.
struct Accidents {
  DriftCar& car;
  RandomGenerator dice;
  std::string story;  // the accidents so far, with their times

  void Push(Vector3 velocity) { car.Handling()->SetVelocity(car.object->Transform()->Rotation() * velocity); }
  void Turn(Vector3 degrees) {
    Transform& place = *car.object->Transform();
    place.SetRotation(place.Rotation() * Euler(degrees.x, degrees.y, degrees.z));
  }
  void Happen() {
    const Ref<GameEngine> race = GameEngine::Instance();
    const float side = dice.Next() % 2 ? 1 : -1;
    const std::pair<const char*, std::function<void()>> all[] = {{"wrecked", [&] { car.Crash(); }},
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
    const auto& [name, happen] = all[dice.Next() % std::size(all)];
    story += std::to_string(int(race->TimeElapsed())) + " s " + name + ", ";
    happen();
  }
};

struct DISABLED_EveryRaceWithAccidents : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceWithAccidents, ComesToItsEnd) {
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (GetParam() >= int(all.size())) return;
  SheetRace whole(*all[size_t(GetParam())]);
  const int seed = 3 + testing::UnitTest::GetInstance()->random_seed();
  ASSERT_TRUE(whole.StartAndWait(seed));
  Accidents accidents{whole.Player(), RandomGenerator(seed), ""};
  constexpr float step = 1 / 60.f, longest = 30, lastAccident = 120;  // s; longest: maximum time in one state
  ENGINESTATE before{};
  float next = 2, since = 0;  // s
  for (float time = 0; whole.race->EngineState() != ENGINESTATE::suspended; time += step) {
    const ENGINESTATE state = whole.race->EngineState();
    since = state == before ? since + step : 0;
    before = state;
    const bool isOn = state == ENGINESTATE::running;
    ASSERT_LT(since, isOn ? 400 : longest) << whole.row.id << " stays " << EnumNames<ENGINESTATE>::Of(state) << " after "
                                           << accidents.story;
    if (state == ENGINESTATE::playerDied && since > 1.2f) {
      if (time < lastAccident) whole.race->RaceExtenderAccept(.5f);
      else whole.race->RaceExtenderReject();
      if (time < lastAccident) whole.Player().SwitchToAiControlled();
    }
    if (isOn && time > next && time < lastAccident) {
      next = time + accidents.dice.Range(.1f, 9.f);
      accidents.Happen();
    }
    whole.BrakeIfAsked();
    world::Frames(1, step);
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceWithAccidents, SheetRace::Numbers());
