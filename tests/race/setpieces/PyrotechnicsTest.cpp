// Explosions that damage cars, push them and shake the camera.
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

TEST(ExplosionDamage, IsLowerAboveTheExplosionAndRivalsArePushed) {
  const struct {
    Vector3 offsetToCar;  // m
    float damage;         // percent
  } cases[] = {
      {.offsetToCar = {0, 0, 0}, .damage = 30}, {.offsetToCar = {0, 10, 0}, .damage = 6}, {.offsetToCar = {0, 0, 13}, .damage = 0}};
  for (const auto& [offsetToCar, damage] : cases) {
    SCOPED_TRACE(testing::PrintToString(damage));
    Reset();
    RaceBench bench;
    bench.AddRoad(400);
    bench.AddPlayer("civic");
    bench.Handling().SetVelocity(Vector3Zero);
    const float health = bench.player->Health();
    const Ref<DriftCar> rival = bench.AddRival("gtx", {0, 0, 20}, {.isTarget = false});
    world::Frames(10);

    const float rivalSpeed = rival->Handling()->velocity().z;
    PyrotechnicsManager::Instance()->CreateExplosion(nullptr, bench.Position() - offsetToCar,
        {.Damage = 30, .DamageRadius = 10, .Shockwave = true, .Shake = false, .Lifespan = 2});
    world::Frames();
    EXPECT_GT(rival->Handling()->velocity().z, rivalSpeed + 2) << "the explosion doesn't push the rival";
    world::Frames(29);
    const float damageBeforeReduction = (health - bench.player->Health()) * (bench.Handling().DamageReduction() + 1);
    EXPECT_NEAR(damageBeforeReduction, damage, damage * .35f);
    EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1);
    world::Frames(300);
    EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 0) << "the explosion doesn't end";
  }
}

TEST(Pyrotechnics, ExplosionsShakeTheCamera) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  bench.Handling().SetVelocity(Vector3Zero);
  world::Play(1);
  const auto maxShake = [&] {  // m by which the camera leaves its usual position within a second
    const CarCamera& camera = *bench.race->Camera();
    float distance = 0;
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      distance = std::max(distance, Distance(PositionOf(*camera.Camera()), camera.NormalGameplayPosition()));
    }
    return distance;
  };
  const float shakeWithoutExplosion = maxShake();
  PyrotechnicsManager::Instance()->CreateExplosion(nullptr, bench.Position() + Vector3(0, 0, 70),
      {.Damage = 0, .DamageRadius = 0, .Shockwave = false, .Shake = true, .Lifespan = 0});
  EXPECT_GT(maxShake(), shakeWithoutExplosion + .05f);
}
