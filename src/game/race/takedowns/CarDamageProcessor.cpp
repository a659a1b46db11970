#include "game/race/takedowns/CarDamageProcessor.h"
#include "core/Timers.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref;

namespace KovraEngine {

static constexpr float secondsBetweenFullDamageReceivable = 2;
static constexpr float _maxDamagePerImpact = 9.1f;  // %
static constexpr float _damageExaggerator = 1.25f;  // multiplies the limited damage
static constexpr float targetWallDamageRange = 50;  // m from the player within which walls damage a target

float CarDamageProcessor::getDamageRepetitionMultiplier(float timeSinceLastDamage) {
  return std::min(timeSinceLastDamage / secondsBetweenFullDamageReceivable, 1.f);
}
float CarDamageProcessor::UpdateRepetitionFactor() {
  const float now = Timers::GameTime();
  const float timeSinceLastDamage = now - _lastDamageTime;
  _lastDamageTime = now;
  return getDamageRepetitionMultiplier(timeSinceLastDamage);
}

void CarDamageProcessor::processCivilianDamage(float collisionForce, const CivilianCar& civilian) {
  constexpr float damagePerForce = 5;
  const float repetitionFactor = UpdateRepetitionFactor();
  // Heavy traffic cars cause more damage.
  const float amount =
      repetitionFactor * collisionForce * damagePerForce * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

// Walls damage other cars only if these are targets that the player has just pushed.
static bool HasPlayerPushedIntoWall(DriftCar& car) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  return car.isTakedownTarget && car.HasBeenHitByPlayer() && player &&
      engine::Distance(engine::PositionOf(car), engine::PositionOf(*player)) <= targetWallDamageRange;
}

// One slam costs a car more than half of its health, and a big vehicle at most a third, but never more than one of the target's
// hits.
static float SlamDamage(const DriftCar& target, float damage) {
  constexpr float slamFactor = 25, minSlamDamage = 10;
  const bool isBigVehicle = target.Handling()->isBigVehicle;
  const float slamDamage = isBigVehicle ? Clamp(damage * slamFactor, 20, 33) : Clamp(damage * slamFactor, 51, 101);
  const float damagePerHit = 100.f / std::max(target.maxTakedownHits, 1);
  return Clamp(slamDamage, minSlamDamage, damagePerHit);
}

void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  constexpr float harmlessAngle = .075f, harmlessVelDiff = .05f;  // light scrapes cause no damage
  constexpr float severityFactor = .33f, speedFactor = 1.5f;
  constexpr float maxDamage = 20;  // %
  const float severity = std::max(Clamp01(angleDifference - harmlessAngle), Clamp01(velDiffP - harmlessVelDiff));
  const float repetitionFactor = UpdateRepetitionFactor();
  const float damage = Clamp(severity * severityFactor * handling->VelocityMagnitude() * speedFactor, 0, maxDamage) /
      (handling->DamageReduction() + 1);
  if (car->IsPlayer) {
    if (damage >= 1) car->ApplyDamage(repetitionFactor * std::min(damage, _maxDamagePerImpact) * _damageExaggerator);
    return;
  }
  if (HasPlayerPushedIntoWall(*car)) car->ApplyDamage(SlamDamage(*car, damage));
}

void CarDamageProcessor::processDamageAgainstRivalCar(float collisionForce, Ref<DriftCar> otherCar) {
  Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if ((sequence && sequence->IsIngameCinematicCutScene) || otherCar->IsPlayer) return;
  const CarDamage damage = CarDamageSystem::CarToCar(*car, *otherCar, collisionForce);
  otherCar->TakeBumpDamage(damage);
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(2 * damage.Amount);
}

}  // namespace KovraEngine
