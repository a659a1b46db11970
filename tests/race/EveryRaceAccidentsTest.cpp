// Checks that every race of the sheets comes to its end, whatever happens to the player's car. Runs only on request, see
// tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceAccidents*'
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// Causes random accidents of the player's car. Each of them can happen at any time while the race runs.
struct Accidents {
  DriftCar& car;
  RandomGenerator random;
  std::string history;  // the accidents so far, with their times

  void CauseRandomAccident() {
    const float side = random.Next() % 2 ? 1 : -1;  // right or left
    const std::pair<const char*, std::function<void()>> accidents[] = {
        {"wrecked", [&] { car.Crash(); }},
        {"thrown off the road", [&] { SetVelocity(Vector3(40 * side, 30, 30)); }},
        {"pushed aside", [&] { SetVelocity(Vector3(50 * side, 0, 0)); }},
        {"turned over", [&] { Turn(Vector3(0, 0, 180)); }},
        {"turned round", [&] { Turn(Vector3(0, 180, 0)); }},
        {"respawned twice", [&] { RespawnTwice(); }},
        {"hit by an explosion", [&] { car.ExplosionHit(30, PositionOf(car) + Vector3(side, -1, 1)); }},
        {"paused for a moment", [&] { PauseForAMoment(); }},
    };
    const auto& [name, cause] = accidents[random.Next() % std::size(accidents)];
    history += std::to_string(int(GameEngine::Instance()->TimeElapsed())) + " s " + name + ", ";
    cause();
  }

 private:
  // velocity: m/s to the right of the car, upwards and forwards
  void SetVelocity(Vector3 velocity) const { car.Handling()->SetVelocity(car.object->Transform()->Rotation() * velocity); }
  void Turn(Vector3 degrees) const {
    Transform& transform = *car.object->Transform();
    transform.SetRotation(transform.Rotation() * Euler(degrees.x, degrees.y, degrees.z));
  }
  void RespawnTwice() const {
    for (int times = 0; times < 2; ++times) car.Respawn({.enableCameraSequence = true});
  }
  static void PauseForAMoment() {
    GameEngine::Instance()->togglePause(PauseSwitch::On);
    world::Frames(5);
    GameEngine::Instance()->togglePause(PauseSwitch::Off);
  }
};

// Measures for how long the race has been in its current state.
struct StateTimer {
  ENGINESTATE state;
  float time = 0;  // s

  void Update(ENGINESTATE newState, float deltaTime) {
    time = newState == state ? time + deltaTime : 0;
    state = newState;
  }
};
}  // namespace

struct DISABLED_EveryRaceAccidents : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceAccidents, DoNotKeepTheRaceFromEnding) {
  constexpr float step = 1 / 60.f;      // s
  constexpr float lastAccident = 120;   // s; afterwards, the car has no accidents, and the player gives up after a wreck
  constexpr float maxRaceTime = 400;    // s
  constexpr float maxTimeInState = 30;  // s, in all states but running
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  const int seed = SheetRace::RandomSeed();
  ASSERT_TRUE(session.StartAndWait(seed));

  Accidents accidents{.car = session.Player(), .random = RandomGenerator(seed), .history = ""};
  float nextAccident = 2;  // s
  StateTimer timer{session.race->EngineState()};
  for (float time = 0; session.race->EngineState() != ENGINESTATE::suspended; time += step) {
    timer.Update(session.race->EngineState(), step);
    const bool isRunning = timer.state == ENGINESTATE::running;
    ASSERT_LT(timer.time, isRunning ? maxRaceTime : maxTimeInState)
        << session.row.id << " stays " << EnumNames<ENGINESTATE>::Of(timer.state) << " after " << accidents.history;

    const bool hasAccidents = time < lastAccident;
    if (isRunning && hasAccidents && time > nextAccident) {
      nextAccident = time + accidents.random.Range(.1f, 9.f);
      accidents.CauseRandomAccident();
    }
    const bool canContinue = timer.state == ENGINESTATE::playerDied && timer.time > SheetRace::offerDelay;
    if (canContinue && hasAccidents) session.ContinueAfterWreck(/*health=*/.5f);
    if (canContinue && !hasAccidents) session.race->RaceExtenderReject();
    session.BrakeIfAsked();
    world::Frames(1, step);
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceAccidents, SheetRace::Numbers());
