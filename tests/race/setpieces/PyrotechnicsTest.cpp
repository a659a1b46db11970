// Explosions that damage the player, push cars and shake the camera.
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// A car that stands on a road.
struct StandingPlayer : RaceBench {
  StandingPlayer() {
    AddRoad(400);
    AddPlayer("civic");
    Handling().SetVelocity(Vector3Zero);
    world::Play(1);  // the car comes to rest on its wheels
  }
  // offset: m from the player
  void Explode(Vector3 offset, const ExplosionData& settings) const {
    PyrotechnicsManager::Instance()->CreateExplosion(nullptr, Position() + offset, settings);
  }
};
}  // namespace

TEST(Pyrotechnics, ExplosionsDamageThePlayerLessFromBelow) {
  constexpr float fullDamage = 30;  // percent
  const struct {
    const char* description;
    Vector3 offset;  // m from the player
    float damage;    // percent
  } cases[] = {
      {.description = "at the player", .offset = {0, 0, 0}, .damage = fullDamage},
      {.description = "far below", .offset = {0, -10, 0}, .damage = fullDamage / 5},  // the smallest damage within reach
      {.description = "out of reach", .offset = {0, 0, -13}, .damage = 0},
  };
  for (const auto& [description, offset, damage] : cases) {
    SCOPED_TRACE(description);
    Reset();
    StandingPlayer bench;
    const float health = bench.player->Health();
    bench.Explode(offset, {.Damage = fullDamage, .DamageRadius = 10, .Shockwave = false, .Shake = false, .Lifespan = 2});
    world::Play(.5);  // the explosion causes damage for a fifth of its lifespan

    const float damageDivisor = bench.Handling().DamageReduction() + 1;  // for the armour of the player's car
    constexpr float tolerance = 1.5f;  // percent; the damage comes in small steps, one for each frame of the fire
    EXPECT_NEAR((health - bench.player->Health()) * damageDivisor, damage, tolerance);
  }
}

TEST(Pyrotechnics, ShockwavesPushRivals) {
  StandingPlayer bench;
  const Ref<DriftCar> rival = bench.AddRival("gtx", {0, 0, 20}, {.isTarget = false});
  world::Frames(10);  // the rival settles on the road
  const float speed = rival->Handling()->velocity().z;
  bench.Explode({0, 0, 0}, {.Damage = 0, .DamageRadius = 10, .Shockwave = true, .Shake = false, .Lifespan = 2});
  world::Frames();
  EXPECT_GT(rival->Handling()->velocity().z, speed + 2) << "the rival isn't pushed away from the explosion";
}

TEST(Pyrotechnics, ExplosionsEnd) {
  const StandingPlayer bench;
  bench.Explode({0, 0, 0}, {.Damage = 0, .DamageRadius = 0, .Shockwave = false, .Shake = false, .Lifespan = 2});
  world::Play(.5);
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1);
  world::Play(6);  // longer than the smoke
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 0);
}

// Returns the greatest distance in m of the camera from its usual position within a second.
static float MaxShake(const CarCamera& camera) {
  float maxDistance = 0;
  for (int frame = 0; frame < 60; ++frame) {
    world::Frames(1, 1 / 60.);
    maxDistance = std::max(maxDistance, Distance(PositionOf(*camera.Camera()), camera.NormalGameplayPosition()));
  }
  return maxDistance;
}

TEST(Pyrotechnics, ExplosionsShakeTheCamera) {
  const StandingPlayer bench;
  const CarCamera& camera = *bench.race->Camera();
  const float shakeWithoutExplosion = MaxShake(camera);
  bench.Explode({0, 0, 70}, {.Damage = 0, .DamageRadius = 0, .Shockwave = false, .Shake = true, .Lifespan = 0});
  EXPECT_GT(MaxShake(camera), shakeWithoutExplosion + .05f);
}
