#include "game/race/setpieces/ExplosionDamage.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

REGISTER(ExplosionDamage);

void ExplosionDamage::EachFrame() {
  age += Timers::GameDT();
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (damage > 0 && radius > 0 && player && !player->invincible) DamagePlayer(*player);
  if (age >= lifespan) SetEnabled(false);  // Explosion enables it again when it is reused
}

void ExplosionDamage::DamagePlayer(KovraEngine::DriftCar& player) {
  constexpr float carExtent = 1.5f;       // m
  constexpr float minHeightFactor = .2f;  // a car above the explosion takes less damage
  const Vector3 position = object->Transform()->Position();
  const Vector3 carPosition = player.object->Transform()->Position();
  if (engine::Distance(position, carPosition) >= radius + carExtent) return;
  const float heightAbove = std::max(carPosition.y - position.y, 0.f);
  const float damageHeight = radius * .5f;  // m over which the damage decreases upwards
  const float heightFactor = engine::Clamp(1 - heightAbove / damageHeight, minHeightFactor, 1);
  // Half of the damage comes at the first hit. Each later frame adds its share of the other half.
  const float now = Timers::GameTime();
  const float amount = damage * .5f * (lastHitTime ? (now - *lastHitTime) / lifespan : 1);
  player.ApplyDamage(heightFactor * amount / (player.Handling()->DamageReduction() + 1));
  lastHitTime = now;
}

void ExplosionDamage::Shockwave() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const float trafficReach = radius * trafficReachFactor, racerReach = radius * racerReachFactor;  // m
  const Vector3 position = object->Transform()->Position();
  const auto strengthAt = [&](const engine::Component& car, float reach) {  // from 1 at the centre to 0 out of reach
    if (reach <= 0) return 0.f;
    const float distanceSqr = engine::SqrMagnitude(car.object->Transform()->Position() - position);
    return 1 - engine::Clamp01(distanceSqr / (reach * reach));
  };

  // Both loops use a copy of the list of cars, since a car that is hit may be removed from the original.
  if (race->Traffic())
    for (const auto& car : std::vector(race->Traffic()->ActiveCars())) {
      const float strength = car ? strengthAt(*car, trafficReach) : 0;
      if (strength <= 0) continue;
      const Vector3 away = engine::Normalized(car->object->Transform()->Position() - position);
      car->SendFlyingFrom(position, away * engine::Lerp(1.f, 3.f, strength), /*magnitude=*/1, /*upModifier=*/strength);
    }

  for (const auto& car : std::vector(race->CarManager()->GetAllCarsNonAlloc())) {
    const float strength = car ? strengthAt(*car, racerReach) : 0;
    if (strength <= 0) continue;
    car->ExplosionHit(strength, position);
  }
}
