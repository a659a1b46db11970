// A practised player drives every race of the sheets. Prints a line whenever a car is stopped abruptly, with the objects nearby: a
// place that appears repeatedly has an obstacle. Runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceStops*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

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

namespace {
// How a car has moved in the last frames.
class Movement {
 public:
  // Call this in each frame. Returns true if the car has stopped abruptly, within half a second.
  bool AddFrame(const DriftCar& car) {
    constexpr float speedBefore = 60;  // m/s
    constexpr float speedAfter = 25;   // m/s
    constexpr size_t maxFrames = 30;   // the car has to slow down within this many frames
    constexpr int framesAfterRespawn = 3;
    const Vector3 lastPosition = std::exchange(position, PositionOf(car));
    // The car has respawned. Some frames are skipped, since it starts slowly.
    if (Distance(lastPosition, position) > maxMovementPerFrame) framesToSkip = framesAfterRespawn;
    if (framesToSkip > 0) {
      --framesToSkip;
      speeds.clear();
      return false;
    }
    speeds.push_back(car.Handling()->VelocityMagnitude());
    if (speeds.size() > maxFrames) speeds.pop_front();
    const bool hasStopped = speeds.front() >= speedBefore && speeds.back() <= speedAfter && !car.IsDead();
    if (hasStopped) speeds.clear();
    return hasStopped;
  }

 private:
  Vector3 position{0};
  int framesToSkip = 0;
  std::deque<float> speeds;  // m/s
};
}  // namespace

TEST_P(DISABLED_EveryRaceStops, ReportsEachStop) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  std::map<const DriftCar*, Movement> movements;
  DriveToTheEnd(session, practised, session.MaxTime(), [&] {
    if (session.race->EngineState() != ENGINESTATE::running) return;
    for (const Ref<DriftCar>& car : session.race->CarManager()->GetAllCarsNonAlloc()) {
      if (!car || !movements[car.Get()].AddFrame(*car)) continue;
      std::cout << "stopped\t" << session.row.id << '\t' << (car->IsPlayer ? "player" : "rival") << '\t' << PlaceOf(*car) << '\t'
                << ObjectsNear(*car) << std::endl;
    }
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceStops, SheetRace::Numbers());
