// Reports how far a player gets on an endurance run before the damage exceeds what missions allow, and the cause of each scratch.
// The player is careful, unless VEXA_ROAD_SKILL names another. Runs only on request:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*Endurance*'
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"

using namespace engine;
using namespace KovraEngine;

using Wrecks = std::set<const CivilianCar*>;

static Wrecks FindWrecks() {
  Wrecks wrecks;
  for (const Ref<CivilianCar>& car : SceneObject::AllInScenes<CivilianCar>())
    if (car->object->IsActive() && car->IsCrashed()) wrecks.insert(car.Get());
  return wrecks;
}

// Returns the cause of a scratch in this frame: "wall" if no wreck is near, or else what the nearest wreck was before the contact:
// "wreck", "parked", "oncoming" or "traffic". wrecksBefore: all wrecks before the contact
static std::string CauseOfScratch(const DriftCar& car, const Wrecks& wrecksBefore) {
  constexpr float maxDistance = 8;  // m
  const auto distance = [&](const CivilianCar* wreck) { return Distance(PositionOf(*wreck), PositionOf(car)); };
  const Wrecks wrecks = FindWrecks();
  const auto nearest = std::ranges::min_element(wrecks, {}, distance);
  if (nearest == wrecks.end() || distance(*nearest) > maxDistance) return "wall";
  const CivilianCar& other = **nearest;
  if (wrecksBefore.contains(&other)) return "wreck";
  if (other.m_AlwaysStationary) return "parked";
  const bool comesTowards = Dot(other.object->Transform()->Forward(), car.object->Transform()->Forward()) < 0;
  return comesTowards ? "oncoming" : "traffic";
}

namespace {
// Prints each scratch, and records how far the car gets with little damage.
struct DamageLog {
  const DriftCar& car;
  const int run;                      // number of the run, for the report
  float damage = 0;                   // %
  float distanceWithin10Percent = 0;  // m driven until the damage exceeded 10 %
  float distanceWithin30Percent = 0;  // m
  Wrecks wrecks{};                    // after the last frame

  void Update() {  // after each frame
    const float newDamage = LevelGoalCheck::PlayerDamageTaken();
    if (newDamage > damage) PrintScratch(newDamage - damage);
    damage = newDamage;
    if (damage <= 10) distanceWithin10Percent = car.TrackProgress();
    if (damage <= 30) distanceWithin30Percent = car.TrackProgress();
    wrecks = FindWrecks();
  }
  void PrintScratch(float addedDamage) const {
    std::cout << "scratch\t" << run << '\t' << car.TrackProgress() << " m\t" << addedDamage << " %\t";
    std::cout << CauseOfScratch(car, /*wrecksBefore=*/wrecks) << '\t' << car.Handling()->VelocityMagnitude() << " m/s\t";
    std::cout << PlaceOf(car) << std::endl;
  }
};
}  // namespace

struct DISABLED_Endurance : testing::TestWithParam<int> {};

TEST_P(DISABLED_Endurance, PrintsAReport) {
  const int run = GetParam();
  const std::string skillName = TextVariable("SKILL", "careful");
  SheetRace session(SheetRace::Named("Daily_Distance_Race01"));
  ASSERT_TRUE(session.StartForSimulatedPlayer(SheetRace::RandomSeed() + run));
  const DriftCar& car = session.Player();
  DamageLog log{.car = car, .run = run};
  DriveToTheEnd(session, SkillNamed(skillName), session.MaxTime(), [&] { log.Update(); });

  std::cout << "run\t" << run << '\t' << skillName;
  std::cout << '\t' << car.TrackProgress() << " m in " << session.race->TimeElapsed() << " s";
  std::cout << '\t' << LevelGoalCheck::NumCheckpointsHit() << " checkpoints, then " << (car.DidCrash ? "a wreck" : "no time left");
  std::cout << "\t10 % after " << log.distanceWithin10Percent << " m\t30 % after " << log.distanceWithin30Percent << " m";
  std::cout << "\tin all " << log.damage << " %" << std::endl;
}

INSTANTIATE_TEST_SUITE_P(Runs, DISABLED_Endurance, testing::Range(0, 24));
