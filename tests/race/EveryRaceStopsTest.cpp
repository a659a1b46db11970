// Prints a line whenever a car is stopped abruptly, with the objects nearby. A place that appears repeatedly has an obstacle. A
// practised player drives every race of the sheets. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceStops*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"

using namespace engine;
using namespace KovraEngine;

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
  constexpr float speedBefore = 60;  // m/s
  constexpr float speedAfter = 25;   // m/s
  constexpr size_t maxFrames = 30;
  constexpr float maxStep = 10;  // m per frame; after a larger step, a target has respawned and starts slowly
  struct Movement {
    Vector3 position{0};
    int framesToSkip = 0;
    std::deque<float> speeds;  // in the last frames, in m/s
  };
  SheetRace whole(*SheetRace::All()[size_t(GetParam())]);
  std::map<const DriftCar*, Movement> movements;
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  DriveToTheEnd(whole, practised, whole.row.IsModeEndlessDistance() ? 600 : 200, [&] {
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
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceStops, SheetRace::Numbers());
