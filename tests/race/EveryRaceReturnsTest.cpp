// Checks that a car that leaves the road is back soon, only once, and not inside another car. In every race, the player's car and a
// rival are thrown off the road repeatedly, which takes a while:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceReturns*'
// Prints a line for each return: the place, other cars at this place, and the time until the car is fast again.
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using namespace KovraEngine;

static std::set<std::string> CarsIn(const DriftCar& car) {
  constexpr int cars = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar | LayerMasks::Vehicle;
  std::set<std::string> names;
  for (float along : {-1.2f, 0.f, 1.2f})
    for (const Ref<Collider>& other :
        Physics::OverlapSphere(PositionOf(car) + Vector3Up + car.object->Transform()->Forward() * along, .8f, cars))
      if (CarCollider::CarOf(*other).Get() != &car) names.insert(other->object->name);
  return names;
}

namespace {
// The return of one car. All times are in s of the race.
class Return {
 public:
  Return(Ref<DriftCar> car, float side, float now) : car(car), thrown(now) {
    ofReturns = car->DidRespawn.Add([this](Vector3) { ++returns; });
    LeaveRoad(*car, side);
  }
  Return(const Return&) = delete;
  void Look(float now) {
    if (!car || !car->object->IsActive() || car->DidGetTakenDown) car = nullptr;  // the car is reused for another target
    if (!car) return;
    if (out < 0 && car->DidCrash) out = now;
    if (back < 0 && returns > 0 && !car->DidCrash) {
      back = now;
      place = PieceUnder(*car);
      within = CarsIn(*car);
    }
    if (back >= 0 && fast < 0 && car->Handling()->VelocityMagnitude() > 40) fast = now;
  }
  bool IsOver(float now) const { return !car || now > thrown + 12; }
  void Tell(const std::string& race) const {
    if (!car || out < 0) return;  // out < 0: the car landed on the road
    std::cout << "return\t" << race << '\t' << (car->IsPlayer ? "player" : "rival") << "\tafter " << back - out << " s\t" << place
              << "\tin " << testing::PrintToString(within) << "\tfast after " << fast - back << " s" << std::endl;
    EXPECT_EQ(returns, 1) << race << ' ' << place;
    EXPECT_TRUE(within.empty()) << race << ' ' << place;
  }

 private:
  Ref<DriftCar> car;
  float thrown, out = -1, back = -1, fast = -1;  // negative until it happens
  int returns = 0;
  std::string place;  // the track piece, and the place on it
  std::set<std::string> within;
  Subscription ofReturns;
};
}  // namespace

struct DISABLED_EveryRaceReturns : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRaceReturns, BringCarsBackToAFreePlace) {
  const std::vector<Row<DRace>> all = SheetRace::All();
  if (GetParam() >= int(all.size())) return;
  constexpr float interval = 13, near = 300;  // s, m
  SheetRace whole(*all[size_t(GetParam())]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());
  std::list<Return> returns;
  float now = 0, next = 4, side = 1;
  DriveToTheEnd(whole, practised, 150, [&] {
    now += Timers::GameDT();
    for (Return& each : returns) each.Look(now);
    while (!returns.empty() && returns.front().IsOver(now)) {
      returns.front().Tell(whole.row.id);
      returns.pop_front();
    }
    if (now < next || whole.race->EngineState() != ENGINESTATE::running) return;
    next = now + interval;
    side = -side;
    returns.emplace_back(GameEngine::PlayerCar(), side, now);
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || rival->IsDead() || rival->IsReplayMode() || !rival->object->IsActive()) continue;
      if (std::abs(rival->TrackProgress() - whole.Player().TrackProgress()) > near) continue;
      returns.emplace_back(rival, -side, now);
      break;
    }
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceReturns, SheetRace::Numbers());
