// Checks that every race of the sheets comes to its end, whatever happens to the player's car. Runs only on request, see
// tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceAccidents*'
#include "tests/race/DriveToTheEnd.h"

using namespace engine;
using namespace KovraEngine;

// Random accidents of the player's car. Each of them can happen at any time while the race runs.
struct Accidents {
  DriftCar& car;
  RandomGenerator random;
  std::string history;  // the accidents so far, with their times

  // velocity: m/s, relative to the car
  void SetVelocity(Vector3 velocity) { car.Handling()->SetVelocity(car.object->Transform()->Rotation() * velocity); }
  void Turn(Vector3 degrees) {
    Transform& transform = *car.object->Transform();
    transform.SetRotation(transform.Rotation() * Euler(degrees.x, degrees.y, degrees.z));
  }
  void RespawnTwice() {
    for (int times = 0; times < 2; ++times) car.Respawn({.enableCameraSequence = true});
  }
  static void PauseForAMoment() {
    GameEngine::Instance()->togglePause(PauseSwitch::On);
    world::Frames(5);
    GameEngine::Instance()->togglePause(PauseSwitch::Off);
  }
  void CauseRandomAccident() {
    const float side = random.Next() % 2 ? 1 : -1;
    const std::pair<const char*, std::function<void()>> accidents[] = {
        {"wrecked", [&] { car.Crash(); }},
        {"thrown off the road", [&] { SetVelocity(Vector3(40 * side, 30, 30)); }},
        {"pushed aside", [&] { SetVelocity(Vector3(50 * side, 0, 0)); }},
        {"turned over", [&] { Turn(Vector3(0, 0, 180)); }},
        {"turned round", [&] { Turn(Vector3(0, 180, 0)); }},
        {"put back twice", [&] { RespawnTwice(); }},
        {"hit by an explosion", [&] { car.ExplosionHit(30, PositionOf(car) + Vector3(side, -1, 1)); }},
        {"paused for a moment", [&] { PauseForAMoment(); }},
    };
    const auto& [name, cause] = accidents[random.Next() % std::size(accidents)];
    history += std::to_string(int(GameEngine::Instance()->TimeElapsed())) + " s " + name + ", ";
    cause();
  }
};

// Continues after a wreck, or ends the race.
static void AnswerOffer(const SheetRace& session, bool continues) {
  if (continues) session.ContinueAfterWreck(/*health=*/.5f);
  else session.race->RaceExtenderReject();
}

struct DISABLED_EveryRaceAccidents : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceAccidents, DoNotKeepTheRaceFromEnding) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  const int seed = SheetRace::RandomSeed();
  ASSERT_TRUE(session.StartAndWait(seed));
  Accidents accidents{session.Player(), RandomGenerator(seed), ""};
  constexpr float step = 1 / 60.f;      // s
  constexpr float lastAccident = 120;   // s; afterwards, the test causes no accidents, and doesn't continue after a wreck
  constexpr float maxRaceTime = 400;    // s
  constexpr float maxTimeInState = 30;  // s, in all states but running
  ENGINESTATE lastState = session.race->EngineState();
  float nextAccident = 2;  // s
  float timeInState = 0;   // s
  for (float time = 0; session.race->EngineState() != ENGINESTATE::suspended; time += step) {
    const ENGINESTATE state = session.race->EngineState();
    timeInState = state == lastState ? timeInState + step : 0;
    lastState = state;
    const bool isRunning = state == ENGINESTATE::running;
    ASSERT_LT(timeInState, isRunning ? maxRaceTime : maxTimeInState)
        << session.row.id << " stays " << EnumNames<ENGINESTATE>::Of(state) << " after " << accidents.history;
    const bool hasAccidents = time < lastAccident;
    const bool isOffered = state == ENGINESTATE::playerDied && timeInState > SheetRace::offerDelay;
    if (isOffered) AnswerOffer(session, /*continues=*/hasAccidents);
    if (isRunning && hasAccidents && time > nextAccident) {
      nextAccident = time + accidents.random.Range(.1f, 9.f);
      accidents.CauseRandomAccident();
    }
    session.BrakeIfAsked();
    world::Frames(1, step);
  }
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceAccidents, SheetRace::Numbers());
