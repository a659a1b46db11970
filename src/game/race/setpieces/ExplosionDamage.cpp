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
  const Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  if (damage > 0 && radius > 0 && car && !car->invincible) {
    const Vector3 position = object->Transform()->Position(), carPosition = car->object->Transform()->Position();
    if (engine::Distance(position, carPosition) < radius + 1.5f) {
      const float heightFactor =
          engine::Clamp(1 - std::max(carPosition.y - position.y, 0.f) / (radius * .5f), .2f, 1);  // less damage above it
      const float now = Timers::GameTime(), amount = damage * .5f * (lastHitTime < 0 ? 1 : (now - lastHitTime) / lifespan);
      car->ApplyDamage(heightFactor * amount / (car->Handling()->DamageReduction() + 1));
      lastHitTime = now;
    }
  }
  if (age >= lifespan) SetEnabled(false);
}

void ExplosionDamage::Shockwave() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const Vector3 position = object->Transform()->Position();
  const auto strengthAt = [&](const engine::Component& car, float maxDistance) {  // 0: out of reach
    return maxDistance > 0
        ? 1 - engine::Clamp01(engine::SqrMagnitude(car.object->Transform()->Position() - position) / (maxDistance * maxDistance))
        : 0;
  };
  if (race->Traffic())
    for (const auto& car : std::vector(race->Traffic()->ActiveCars())) {
      const float strength = car ? strengthAt(*car, radius * 1.5f) : 0;
      if (strength <= 0) continue;
      const Vector3 away = engine::Normalized(car->object->Transform()->Position() - position);
      car->SendFlyingFrom(position, away * engine::Lerp(1.f, 3.f, strength), /*magnitude=*/1, /*upModifier=*/strength);
    }
  for (const auto& car : CarManager::Cars(race->CarManager()->GetAllCarsNonAlloc())) {
    const float strength = car ? strengthAt(*car, radius * 4) : 0;
    if (strength > 0) car->ExplosionHit(strength, position);
  }
}
