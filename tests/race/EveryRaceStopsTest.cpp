// A practised player drives every race of the sheets. Prints a line whenever a car is stopped abruptly, with the objects nearby: a
// place that appears repeatedly has an obstacle. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceStops*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// How a car has moved in the last half second.
class Movement {
 public:
  // Call this in each frame.
  void AddFrame(const DriftCar& car) {
    constexpr int skippedFrames = 3;  // after a respawn; the car's speed can still be that before the respawn
    const Vector3 lastPosition = std::exchange(position, PositionOf(car));
    const bool hasRespawned = Distance(lastPosition, position) > maxMovementPerFrame;
    framesSinceRespawn = hasRespawned ? 0 : framesSinceRespawn + 1;
    if (framesSinceRespawn < skippedFrames) return Clear();
    speeds.push_back(car.Handling()->VelocityMagnitude());
    if (speeds.size() > maxFrames) speeds.pop_front();
  }
  bool HasStoppedAbruptly() const {
    constexpr float speedBefore = 60, speedAfter = 25;  // m/s
    return !speeds.empty() && speeds.front() >= speedBefore && speeds.back() <= speedAfter;
  }
  void Clear() { speeds.clear(); }

 private:
  static constexpr size_t maxFrames = 30;
  Vector3 position{0};
  int framesSinceRespawn = 0;
  std::deque<float> speeds;  // m/s
};
}  // namespace

// Returns the names of the objects around the car, without its own parts and the ground.
static std::set<std::string> ObjectsNear(const DriftCar& car) {
  constexpr float radius = 3.5f;  // m
  std::set<std::string> names;
  for (const Ref<Collider>& other : Physics::OverlapSphere(PositionOf(car) + Vector3Up, radius)) {
    const bool isPartOfCar = other->object->Path().starts_with(car.object->Path());
    if (!isPartOfCar && other->object->layer != Layers::EngineGround) names.insert(other->object->name);
  }
  return names;
}

struct DISABLED_EveryRaceStops : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceStops, ReportsEachStop) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  std::map<const DriftCar*, Movement> movements;
  DriveToTheEnd(session, practised, session.MaxTime(), [&] {
    if (session.race->EngineState() != ENGINESTATE::running) return;
    for (const Ref<DriftCar>& car : session.race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car) continue;
      Movement& movement = movements[car.Get()];
      movement.AddFrame(*car);
      if (car->IsDead() || !movement.HasStoppedAbruptly()) continue;
      movement.Clear();  // reports each stop only once
      std::cout << "stopped\t" << rules->id << '\t' << (car->IsPlayer ? "player" : "rival") << '\t' << PlaceOf(*car) << '\t'
                << testing::PrintToString(ObjectsNear(*car)) << std::endl;
    }
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceStops, SheetRace::Numbers());
