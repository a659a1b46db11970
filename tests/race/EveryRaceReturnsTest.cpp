// Checks that a car that leaves the road is back soon, only once, and not inside another car. In every race, the player's car and a
// rival are thrown off the road repeatedly, which takes a while:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceReturns*'
// Prints a line for each return: the place, other cars at this place, and the time until the car is fast again.
#include "game/vehicle/physics/CarCollider.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using namespace KovraEngine;

// Returns the names of other cars that overlap three spheres along the car.
static std::set<std::string> CarsOverlapping(const DriftCar& car) {
  constexpr int cars = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar | LayerMasks::Vehicle;
  constexpr float radius = .8f, spacing = 1.2f;  // m
  std::set<std::string> names;
  for (const float offset : {-spacing, 0.f, spacing}) {
    const Vector3 center = PositionOf(car) + Vector3Up + car.object->Transform()->Forward() * offset;
    for (const Ref<Collider>& other : Physics::OverlapSphere(center, radius, cars))
      if (CarCollider::CarOf(*other).Get() != &car) names.insert(other->object->name);
  }
  return names;
}

namespace {
// What happens to a car that is thrown off the road: it crashes, respawns and gains speed again. Not all cars crash, since some
// land on the road.
class Incident {
 public:
  explicit Incident(const Ref<DriftCar>& car) : car(car) {}
  Incident(const Incident&) = delete;  // the subscription's callback refers to this object

  // Call this in each frame. deltaTime: s since the last call
  void Update(float deltaTime) {
    if (!car) return;
    // Once a car is removed or taken down, the game may use it again as another target.
    const bool isTakenAway = !car->object->IsActive() || car->DidGetTakenDown;
    if (isTakenAway) {
      car = nullptr;
      return;
    }

    switch (phase) {
      case Phase::Flying:
        if (car->DidCrash) phase = Phase::Crashed;
        break;
      case Phase::Crashed:
        timeUntilReturn += deltaTime;
        if (respawns > 0 && !car->DidCrash) RecordReturn();
        break;
      case Phase::Returned:
        timeUntilFast += deltaTime;
        if (car->Handling()->VelocityMagnitude() > fastSpeed) phase = Phase::Fast;
        break;
      case Phase::Fast: break;
    }
  }

  void PrintAndCheck(const std::string& race) const {
    if (!car || phase == Phase::Flying) return;
    const bool hasReturned = phase != Phase::Crashed;
    std::cout << "return\t" << race << '\t' << (car->IsPlayer ? "player" : "rival");
    std::cout << (hasReturned ? "\tafter " : "\tnot yet after ") << timeUntilReturn << " s\t" << place;
    std::cout << "\tin " << testing::PrintToString(overlappingCars);
    std::cout << (phase == Phase::Fast ? "\tfast after " : "\tnot yet fast after ") << timeUntilFast << " s" << std::endl;

    constexpr float maxTime = 8;  // s
    EXPECT_TRUE(hasReturned || timeUntilReturn <= maxTime) << race << ": the car doesn't return";
    EXPECT_LE(respawns, 1) << race << ' ' << place;
    EXPECT_TRUE(overlappingCars.empty()) << race << ' ' << place;
  }

 private:
  enum class Phase { Flying, Crashed, Returned, Fast };
  static constexpr float fastSpeed = 40;  // m/s

  void RecordReturn() {
    phase = Phase::Returned;
    place = PlaceOf(*car);
    overlappingCars = CarsOverlapping(*car);
  }

  Ref<DriftCar> car;  // null once the game has taken it away
  Phase phase = Phase::Flying;
  float timeUntilReturn = 0;              // s after the crash
  float timeUntilFast = 0;                // s after the return
  std::string place;                      // where the car respawned
  std::set<std::string> overlappingCars;  // other cars at this place
  int respawns = 0;
  const Subscription respawnSubscription = car->DidRespawn.Add([this](Vector3) { ++respawns; });
};
}  // namespace

// Returns the first rival that drives near the player, or null.
static Ref<DriftCar> FindRivalNearPlayer(const SheetRace& session) {
  constexpr float maxDistance = 300;  // m along the road
  for (const Ref<DriftCar>& rival : session.race->CarManager()->GetRivalCarsNonAlloc()) {
    const bool isDriving = rival && rival->object->IsActive() && !rival->IsDead() && !rival->IsReplayMode();
    if (isDriving && std::abs(rival->TrackProgress() - session.Player().TrackProgress()) <= maxDistance) return rival;
  }
  return nullptr;
}

struct DISABLED_EveryRaceReturns : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceReturns, BringCarsBackToAFreePlace) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());

  std::list<Incident> incidents;  // since the last throw
  const auto throwCar = [&](const Ref<DriftCar>& car, float side) {
    incidents.emplace_back(car);
    LeaveRoad(*car, side);
  };
  const auto finishIncidents = [&] {
    for (const Incident& incident : incidents) incident.PrintAndCheck(rules->id);
    incidents.clear();
  };

  constexpr float throwInterval = 13;  // s; enough for a car to return and to gain speed
  float timeUntilThrow = 4;            // s; the cars have gained speed after the start
  float side = -1;                     // where the player is thrown: -1 to the left, 1 to the right; rivals to the other side
  DriveToTheEnd(session, practised, /*timeLimit=*/150, [&] {
    for (Incident& incident : incidents) incident.Update(Timers::GameDT());
    timeUntilThrow -= Timers::GameDT();
    if (timeUntilThrow > 0 || session.race->EngineState() != ENGINESTATE::running) return;
    timeUntilThrow = throwInterval;
    finishIncidents();
    throwCar(GameEngine::PlayerCar(), side);
    if (const Ref<DriftCar> rival = FindRivalNearPlayer(session)) throwCar(rival, -side);
    side = -side;
  });
  finishIncidents();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceReturns, SheetRace::Numbers());
