// Reports how far a player gets on an endurance run before the damage exceeds what missions allow, and the cause of each scratch.
// The player is careful, unless VEXA_ROAD_SKILL names another. Runs only on request:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*Endurance*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"

using namespace engine;
using namespace KovraEngine;

// Returns what the car has touched: the nearest crashed car, or else a wall. wrecks: the cars that had crashed before.
static std::string Touched(const DriftCar& car, const std::set<const CivilianCar*>& wrecks) {
  float minDistance = 8;  // m
  std::string kind = "wall";
  for (const Ref<CivilianCar>& other : SceneObject::AllInScenes<CivilianCar>()) {
    const float distance = Distance(PositionOf(*other), PositionOf(car));
    if (!other->object->IsActive() || !other->IsCrashed() || distance > minDistance) continue;
    minDistance = distance;
    const bool comesTowards = Dot(other->object->Transform()->Forward(), car.object->Transform()->Forward()) < 0;
    if (wrecks.contains(other.Get())) kind = "wreck";
    else if (other->m_AlwaysStationary) kind = "parked";
    else kind = comesTowards ? "oncoming" : "traffic";
  }
  return kind;
}
static std::set<const CivilianCar*> Wrecks() {
  std::set<const CivilianCar*> all;
  for (const Ref<CivilianCar>& car : SceneObject::AllInScenes<CivilianCar>())
    if (car->object->IsActive() && car->IsCrashed()) all.insert(car.Get());
  return all;
}

struct DISABLED_Endurance : testing::TestWithParam<int> {};

TEST_P(DISABLED_Endurance, PrintsAReport) {
  constexpr float longest = 600;  // s
  const char* const wanted = getenv("VEXA_ROAD_SKILL");
  const std::string skillName = wanted ? wanted : "careful";
  SheetRace whole(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(whole.StartForSimulatedPlayer(3 + GetParam() + testing::UnitTest::GetInstance()->random_seed()));
  const DriftCar& car = whole.Player();
  float damage = 0;               // %
  float distanceTo10Percent = 0;  // m driven until the damage exceeded 10 %
  float distanceTo30Percent = 0;  // m
  std::set<const CivilianCar*> wrecks;
  DriveToTheEnd(whole, SkillNamed(skillName), longest, [&] {
    const float newDamage = LevelGoalCheck::PlayerDamageTaken();
    if (newDamage > damage)
      std::cout << "scratch\t" << GetParam() << '\t' << car.TrackProgress() << " m\t" << newDamage - damage << " %\t"
                << Touched(car, wrecks) << '\t' << car.Handling()->VelocityMagnitude() << " m/s\t" << PieceUnder(car) << std::endl;
    damage = newDamage;
    if (damage <= 10) distanceTo10Percent = car.TrackProgress();
    if (damage <= 30) distanceTo30Percent = car.TrackProgress();
    wrecks = Wrecks();
  });
  std::cout << "run\t" << GetParam() << '\t' << skillName;
  std::cout << '\t' << car.TrackProgress() << " m in " << whole.race->TimeElapsed() << " s";
  std::cout << '\t' << LevelGoalCheck::NumCheckpointsHit() << " checkpoints, then " << (car.DidCrash ? "a wreck" : "no time left");
  std::cout << "\t10 % after " << distanceTo10Percent << " m\t30 % after " << distanceTo30Percent << " m";
  std::cout << "\tin all " << damage << " %" << std::endl;
}

INSTANTIATE_TEST_SUITE_P(Runs, DISABLED_Endurance, testing::Range(0, 24));
