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
    const Vector3 place = object->Transform()->Position(), there = car->object->Transform()->Position();
    if (engine::Distance(place, there) < radius + 1.5f) {
      const float height = engine::Clamp(1 - std::max(there.y - place.y, 0.f) / (radius * .5f), .2f, 1);  // less damage above it
      const float now = Timers::GameTime(), amount = damage * .5f * (lastHit < 0 ? 1 : (now - lastHit) / lifespan);
      car->ApplyDamage(height * amount / (car->Handling()->DamageReduction() + 1));
      lastHit = now;
    }
  }
  if (age >= lifespan) SetEnabled(false);
}

void ExplosionDamage::Shockwave() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  const Vector3 place = object->Transform()->Position();
  const auto strength = [&](const engine::Component& car, float reach) {  // 0: out of reach
    return reach > 0 ? 1 - engine::Clamp01(engine::SqrMagnitude(car.object->Transform()->Position() - place) / (reach * reach)) : 0;
  };
  if (race->Traffic())
    for (const auto& car : std::vector(race->Traffic()->ActiveCars()))
      if (const float t = car ? strength(*car, radius * 1.5f) : 0; t > 0)
        car->SendFlyingFrom(
            place, engine::Normalized(car->object->Transform()->Position() - place) * engine::Lerp(1.f, 3.f, t), 1, t);
  for (const auto& car : CarManager::Cars(race->CarManager()->GetAllCarsNonAlloc()))
    if (const float t = car ? strength(*car, radius * 4) : 0; t > 0) car->ExplosionHit(t, place);
}
