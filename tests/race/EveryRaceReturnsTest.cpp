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

static std::set<std::string> CarsOverlapping(const DriftCar& car) {
  constexpr int cars = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar | LayerMasks::Vehicle;
  constexpr float radius = .8f;  // m, of three spheres along the car
  std::set<std::string> names;
  for (const float offset : {-1.2f, 0.f, 1.2f}) {  // m
    const Vector3 center = PositionOf(car) + Vector3Up + car.object->Transform()->Forward() * offset;
    for (const Ref<Collider>& other : Physics::OverlapSphere(center, radius, cars))
      if (CarCollider::CarOf(*other).Get() != &car) names.insert(other->object->name);
  }
  return names;
}

namespace {
// What happens to a car that is thrown off the road. It crashes, unless it lands on the road again. All times are in s since the
// start of the test's drive.
class Incident {
 public:
  static constexpr float maxTime = 12;  // s

  Incident(Ref<DriftCar> car, float side, float time) : car(car), startTime(time) {
    respawnSubscription = car->DidRespawn.Add([this](Vector3) { ++respawns; });
    LeaveRoad(*car, side);
  }
  Incident(const Incident&) = delete;  // the subscription's callback refers to this object

  void Update(float time) {
    if (!car) return;
    // Once a car is removed or taken down, the game may use it again as another target.
    const bool isTakenAway = !car->object->IsActive() || car->DidGetTakenDown;
    if (isTakenAway) {
      car = nullptr;
      return;
    }
    if (!crashTime && car->DidCrash) crashTime = time;
    if (!returnTime && respawns > 0 && !car->DidCrash) {
      returnTime = time;
      place = PlaceOf(*car);
      overlappingCars = CarsOverlapping(*car);
    }
    constexpr float fastSpeed = 40;  // m/s
    if (returnTime && !fastTime && car->Handling()->VelocityMagnitude() > fastSpeed) fastTime = time;
  }
  bool IsOver(float time) const { return !car || time > startTime + maxTime; }
  void PrintAndCheck(const std::string& race, float time) const {
    if (!car || !crashTime) return;
    std::cout << "return\t" << race << '\t' << (car->IsPlayer ? "player" : "rival");
    std::cout << "\tafter " << Between(crashTime, returnTime) << '\t' << place;
    std::cout << "\tin " << testing::PrintToString(overlappingCars);
    std::cout << "\tfast after " << Between(returnTime, fastTime) << std::endl;
    constexpr float maxReturnTime = 8;  // s after the crash; if the race ends earlier, the car needn't have returned
    const bool mustHaveReturned = time - *crashTime > maxReturnTime;
    EXPECT_LE(respawns, 1) << race << ' ' << place;
    EXPECT_TRUE(respawns > 0 || !mustHaveReturned) << race << ": the car never returns";
    EXPECT_TRUE(overlappingCars.empty()) << race << ' ' << place;
  }

 private:
  static std::string Between(std::optional<float> start, std::optional<float> end) {
    return start && end ? std::to_string(*end - *start) + " s" : "never";
  }

  Ref<DriftCar> car;  // null once the game has taken it away
  float startTime;    // when the car was thrown
  std::optional<float> crashTime;
  std::optional<float> returnTime;
  std::optional<float> fastTime;  // when the car was fast again
  int respawns = 0;
  std::string place;                      // where the car respawned
  std::set<std::string> overlappingCars;  // other cars that stood at this place
  Subscription respawnSubscription;
};
}  // namespace

// Throws the player and a rival nearby off the road, to opposite sides. side: 1 for right, -1 for left
static void ThrowCars(const SheetRace& session, float side, float time, std::list<Incident>& incidents) {
  constexpr float maxDistance = 300;  // m from the player to the rival
  incidents.emplace_back(GameEngine::PlayerCar(), side, time);
  for (auto& rival : session.race->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival->IsDead() || rival->IsReplayMode() || !rival->object->IsActive()) continue;
    if (std::abs(rival->TrackProgress() - session.Player().TrackProgress()) > maxDistance) continue;
    incidents.emplace_back(rival, -side, time);
    return;
  }
}

struct DISABLED_EveryRaceReturns : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceReturns, BringCarsBackToAFreePlace) {
  const Row<DRace> rules = SheetRace::Numbered(GetParam());
  if (!rules) GTEST_SKIP();
  constexpr float interval = Incident::maxTime + 1;  // s
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());
  std::list<Incident> incidents;
  float time = 0;      // s; unlike the race's clock, it isn't set back by returns
  float nextTime = 4;  // s
  float side = 1;      // side to which the player is thrown; alternates
  DriveToTheEnd(session, practised, /*timeLimit=*/150, [&] {
    time += Timers::GameDT();
    for (Incident& incident : incidents) incident.Update(time);
    while (!incidents.empty() && incidents.front().IsOver(time)) {
      incidents.front().PrintAndCheck(session.row.id, time);
      incidents.pop_front();
    }
    if (time < nextTime || session.race->EngineState() != ENGINESTATE::running) return;
    nextTime = time + interval;
    side = -side;
    ThrowCars(session, side, time, incidents);
  });
  for (const Incident& incident : incidents) incident.PrintAndCheck(session.row.id, time);
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceReturns, SheetRace::Numbers());
