// Checks that a car that leaves the road is back soon, only once, and not inside another car. In every race, the player's car and a
// rival are thrown off the road repeatedly, which takes a while:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceReturns*'
// Prints a line for each return: the place, other cars at this place, and the time until the car is fast again.
#include "game/vehicle/physics/CarCollider.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using namespace KovraEngine;

static std::set<std::string> CarsOverlapping(const DriftCar& car) {
  constexpr int cars = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar | LayerMasks::Vehicle;
  std::set<std::string> names;
  for (float offset : {-1.2f, 0.f, 1.2f})
    for (const Ref<Collider>& other :
        Physics::OverlapSphere(PositionOf(car) + Vector3Up + car.object->Transform()->Forward() * offset, .8f, cars))
      if (CarCollider::CarOf(*other).Get() != &car) names.insert(other->object->name);
  return names;
}

namespace {
// The return of one car. All times are in s of the race.
class Return {
 public:
  Return(Ref<DriftCar> car, float side, float time) : car(car), startTime(time) {
    respawnSubscription = car->DidRespawn.Add([this](Vector3) { ++returns; });
    LeaveRoad(*car, side);
  }
  Return(const Return&) = delete;
  void Update(float time) {
    if (!car || !car->object->IsActive() || car->DidGetTakenDown) car = nullptr;  // the car is reused for another target
    if (!car) return;
    if (!crashTime && car->DidCrash) crashTime = time;
    if (!returnTime && returns > 0 && !car->DidCrash) {
      returnTime = time;
      position = PieceUnder(*car);
      overlappingCars = CarsOverlapping(*car);
    }
    constexpr float fastSpeed = 40;  // m/s
    if (returnTime && !fastTime && car->Handling()->VelocityMagnitude() > fastSpeed) fastTime = time;
  }
  bool IsOver(float time) const {
    constexpr float longest = 12;  // s
    return !car || time > startTime + longest;
  }
  void Report(const std::string& race) const {
    if (!car || !crashTime) return;  // without a crash, the car landed on the road
    std::cout << "return\t" << race << '\t' << (car->IsPlayer ? "player" : "rival");
    std::cout << "\tafter " << Between(crashTime, returnTime) << '\t' << position;
    std::cout << "\tin " << testing::PrintToString(overlappingCars);
    std::cout << "\tfast after " << Between(returnTime, fastTime) << std::endl;
    EXPECT_EQ(returns, 1) << race << ' ' << position;
    EXPECT_TRUE(overlappingCars.empty()) << race << ' ' << position;
  }

 private:
  Ref<DriftCar> car;
  static std::string Between(std::optional<float> start, std::optional<float> end) {
    return start && end ? std::to_string(*end - *start) + " s" : "never";
  }

  float startTime;  // when the car was thrown
  std::optional<float> crashTime;
  std::optional<float> returnTime;
  std::optional<float> fastTime;  // when it was fast again
  int returns = 0;
  std::string position;                   // after the return, with the track piece
  std::set<std::string> overlappingCars;  // at this position
  Subscription respawnSubscription;
};
}  // namespace

struct DISABLED_EveryRaceReturns : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceReturns, BringCarsBackToAFreePlace) {
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (GetParam() >= int(races.size())) return;
  constexpr float interval = 13, maxDistance = 300;  // s; m
  SheetRace whole(*races[size_t(GetParam())]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  std::list<Return> returns;
  float time = 0, nextTime = 4;  // s
  float side = 1;
  DriveToTheEnd(whole, practised, 150, [&] {
    time += Timers::GameDT();
    for (Return& each : returns) each.Update(time);
    while (!returns.empty() && returns.front().IsOver(time)) {
      returns.front().Report(whole.row.id);
      returns.pop_front();
    }
    if (time < nextTime || whole.race->EngineState() != ENGINESTATE::running) return;
    nextTime = time + interval;
    side = -side;
    returns.emplace_back(GameEngine::PlayerCar(), side, time);
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || rival->IsDead() || rival->IsReplayMode() || !rival->object->IsActive()) continue;
      if (std::abs(rival->TrackProgress() - whole.Player().TrackProgress()) > maxDistance) continue;
      returns.emplace_back(rival, -side, time);
      break;
    }
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceReturns, SheetRace::Numbers());
