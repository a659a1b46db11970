// The damage that cars take from other cars and from walls.
#include <gtest/gtest.h>
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/takedowns/TakedownRace.h"
#include "tests/race/traffic/Street.h"

using namespace engine;
using namespace KovraEngine;

// ---- from other cars

static void SetHealth(DriftCar& car, float percent) { car.AddHealth(percent - car.Health()); }

namespace {
// A race with a target that survives several hits.
struct RaceWithTarget : TakedownRace {
  Ref<DriftCar> target = AddRival("skylineR34", {0, 0, 40}, {.takedownHits = 4});
  // Returns the damage in % that the player's hardest hit does to the target.
  float HardHit() const { return CarDamageSystem::CarToCar(*player, *target, /*impactForce=*/1).Amount; }
};
}  // namespace

TEST(RamDamage, DependsOnTheRaceAndOnTheTarget) {
  const struct {
    const char* description;
    RivalOptions options;
    float force;      // 0 to 1
    float minDamage;  // %
    float maxDamage;  // %
  } cases[] = {
      {.description = "a rival who races for a position",
          .options = {.isTarget = false},
          .force = 1,
          .minDamage = 1,
          .maxDamage = 11},
      {.description = "a target that survives no hit",
          .options = {.takedownHits = 1},
          .force = 1,
          .minDamage = 100,
          .maxDamage = 120},
      {.description = "a target of five hits", .options = {.takedownHits = 5}, .force = 1, .minDamage = 20, .maxDamage = 33},
      {.description = "a light hit", .options = {.takedownHits = 5}, .force = .01f, .minDamage = 10, .maxDamage = 20},
  };
  for (const auto& [description, options, force, minDamage, maxDamage] : cases) {
    SCOPED_TRACE(description);
    Reset();
    TakedownRace race;
    if (!options.isTarget) {
      race.rules.requiredTakedowns = 0;
      CarDamageSystem::SetTransformsForRace(&race.rules);
    }
    const Ref<DriftCar> rival = race.AddRival("skylineR34", {0, 0, 40}, options);
    const float damage = CarDamageSystem::CarToCar(*race.player, *rival, force).Amount;
    EXPECT_GE(damage, minDamage);
    EXPECT_LE(damage, maxDamage);
  }
}

TEST(RamDamage, TakesDownATargetThatWouldKeepAlmostNoHealth) {
  RaceWithTarget race;
  SetHealth(*race.target, race.HardHit() + 5);  // the hit would leave 5 %
  EXPECT_GE(race.HardHit(), race.target->Health());
}

TEST(RamDamage, CountsOnlyOnceInTheSameMoment) {
  RaceWithTarget race;
  race.target->TakeBumpDamage(/*damage=*/5);
  const float health = race.target->Health();
  EXPECT_LT(health, 100);
  race.target->TakeBumpDamage(/*damage=*/5);
  EXPECT_EQ(race.target->Health(), health);
}

TEST(RamDamage, IsHigherFromAbove) {
  RaceWithTarget race;
  const float normalDamage = race.HardHit();
  race.Place(race.player, PositionOf(*race.target) + Vector3(0, 4, 0));
  race.Run(.05f);
  EXPECT_GT(race.HardHit(), 1.5f * normalDamage);
}

TEST(RamDamage, IsHigherWithBoost) {
  RaceWithTarget race;
  const float normalDamage = race.HardHit();
  race.Handling().RefillBoost(1);
  race.Handling().TriggerBoost();
  ASSERT_TRUE(race.Handling().IsBoosting());
  EXPECT_GT(race.HardHit(), normalDamage);
  EXPECT_LT(race.HardHit(), race.target->Health());
}

TEST(RamDamage, TakesDownEachTargetInFuryMode) {
  RaceWithTarget race;
  race.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State().Start(1);
  EXPECT_EQ(race.HardHit(), race.target->Health());
}

TEST(RamDamage, EndsThePlayersBoostAndRefundsTheRest) {
  RaceWithTarget race;
  race.Handling().RefillBoost(1);
  race.Handling().TriggerBoost();
  ASSERT_TRUE(race.Handling().IsBoosting());
  race.target->TakeBumpDamage(/*damage=*/1);
  EXPECT_FALSE(race.Handling().IsBoosting());
  EXPECT_GT(race.Handling().BoostMeter(), .8f);
}

// ---- from walls

// The highest damage in % that a collision with a wall does to the player's car.
static constexpr float maxWallDamage = CarDamageProcessor::_maxDamagePerImpact * CarDamageProcessor::_damageExaggerator;

// Returns the damage in % that a frontal collision with a wall does to the car.
static float DamageOfWall(Ref<DriftCar> car) {
  const float healthBefore = car->Health();
  CarDamageProcessor(car->Handling(), car).processWallDamage(/*angleDifference=*/1, /*velDiffP=*/1);
  return healthBefore - car->Health();
}

TEST(WallDamage, IsLimited) {
  TakedownRace race;
  race.SetSpeed(60);
  EXPECT_FLOAT_EQ(DamageOfWall(race.player), maxWallDamage);
}

TEST(WallDamage, IsLowerSoonAfterAnotherContact) {
  TakedownRace race;
  race.SetSpeed(60);
  CarDamageProcessor damage(race.player->Handling(), race.player);
  const float healthBefore = race.player->Health();
  damage.processWallDamage(/*angleDifference=*/.07f, /*velDiffP=*/.04f);
  EXPECT_EQ(race.player->Health(), healthBefore) << "a light touch causes damage";

  race.Run(1);  // half of the time after which the full damage counts
  damage.processWallDamage(/*angleDifference=*/1, /*velDiffP=*/1);
  EXPECT_NEAR(healthBefore - race.player->Health(), maxWallDamage / 2, .2f);
}

TEST(WallDamage, AffectsOnlyTargetsThatThePlayerHasPushed) {
  TakedownRace race;
  race.SetSpeed(60);
  const Ref<DriftCar> racer = race.AddRival("skylineR34", race.Position() + Vector3(5, 0, 20), {.isTarget = false});
  const Ref<DriftCar> target = race.AddRival("skylineR34", race.Position() + Vector3(-5, 0, 20), {.takedownHits = 4});
  race.Run(.1f);
  EXPECT_EQ(DamageOfWall(target), 0);
  for (const auto& rival : {racer, target}) rival->HitByPlayer();
  EXPECT_EQ(DamageOfWall(racer), 0);
  EXPECT_FLOAT_EQ(DamageOfWall(target), 100 / 4.f);  // counts as one of the four hits that wreck the target
}

TEST(WallDamage, IsSurvivedByBigVehicles) {
  TakedownRace race;
  race.SetSpeed(60);
  const Ref<DriftCar> target = race.AddRival("skylineR34", race.Position() + Vector3(-5, 0, 20), {.takedownHits = 1});
  target->Handling()->isBigVehicle = true;
  race.Run(.1f);
  target->HitByPlayer();
  const float damage = DamageOfWall(target);
  EXPECT_GT(damage, 0);
  EXPECT_LE(damage, 33);
}

// ---- the player's car

namespace {
struct Damages {
  float byWall;     // %
  float byTraffic;  // %
};
}  // namespace

static Damages MeasureDamages(float armour) {
  Reset();
  Stats stats = middling;
  stats.armour = armour;
  Street street("skylineR34", stats);
  street.SetSpeed(60);
  const float byWall = DamageOfWall(street.player);

  const Ref<CivilianCar> civilian = street.AddCivilian(*street.ownSide[2], /*lane=*/0);
  const float healthBefore = street.player->Health();
  CarDamageProcessor(street.player->Handling(), street.player).processCivilianDamage(/*collisionForce=*/.5f, *civilian);
  return {byWall, healthBefore - street.player->Health()};
}

TEST(Damage, IsLowerForArmouredCars) {
  const Damages normal = MeasureDamages(/*armour=*/0);
  const Damages armoured = MeasureDamages(/*armour=*/1);
  EXPECT_GT(armoured.byWall, 0);
  EXPECT_LT(armoured.byWall, normal.byWall * .8f);
  EXPECT_GT(armoured.byTraffic, 0);
  EXPECT_LT(armoured.byTraffic, normal.byTraffic * .8f);
}

TEST(Damage, CrashesTheCarWithoutHealth) {
  for (const CarDamage damage : {CarDamage::Instakill, CarDamage(100)}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer();
    bench.player->ApplyDamage(99);  // %
    EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::running);
    bench.player->ApplyDamage(damage);
    EXPECT_TRUE(bench.player->DidCrash);
    EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::playerDied);
  }
}

TEST(Damage, DoesNotAffectWrecks) {
  for (const CarDamage damage : {CarDamage::Instakill, CarDamage(100)}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer();
    bench.player->ApplyDamage(99);  // %
    bench.player->ApplyDamage(damage);
    ASSERT_TRUE(bench.player->DidCrash);
    const float health = bench.player->Health();
    bench.player->ApplyDamage({.5f, CarDamageFlags::IgnoreCooldown});
    EXPECT_EQ(bench.player->Health(), health);
  }
}
