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
// Limit in percent, and the factor by which the limited damage is then multiplied.
static constexpr float _maxDamagePerImpact = 9.1f, _damageExaggerator = 1.25f;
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
  // Heavy traffic cars cause more damage.
  const float amount = UpdateRepetitionFactor() * collisionForce * 5 * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  // Light scrapes cause no damage. The rest grows with the speed, up to 20 %.
  const float severity = std::max(Clamp01(angleDifference - .075f), Clamp01(velDiffP - .05f)),
              repetitionFactor = UpdateRepetitionFactor();
  const float damage = Clamp(severity * .33f * handling->VelocityMagnitude() * 1.5f, 0, 20) / (handling->DamageReduction() + 1);
  if (car->IsPlayer) {
    if (damage >= 1) car->ApplyDamage(repetitionFactor * std::min(damage, _maxDamagePerImpact) * _damageExaggerator);
    return;
  }
  // Other cars are only damaged if they are targets that the player has just pushed into the wall.
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!car->isTakedownTarget || !car->HasBeenHitByPlayer() || !player) return;
  if (engine::Distance(car->object->Transform()->Position(), player->object->Transform()->Position()) > targetWallDamageRange)
    return;
  // One slam costs a car more than half of its health, and a big vehicle at most a third, but never more than one of the target's
  // hits.
  const float slamDamage = handling->isBigVehicle ? Clamp(damage * 25, 20, 33) : Clamp(damage * 25, 51, 101);
  car->ApplyDamage(Clamp(slamDamage, 10, 100.f / std::max(car->maxTakedownHits, 1)));
}

void CarDamageProcessor::processDamageAgainstRivalCar(float collisionForce, Ref<DriftCar> otherCar) {
  Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if ((sequence && sequence->IsIngameCinematicCutScene) || otherCar->IsPlayer) return;
  const CarDamage damage = CarDamageSystem::CarToCar(*car, *otherCar, collisionForce);
  otherCar->TakeBumpDamage(damage);
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(2 * damage.Amount);
}

}  // namespace KovraEngine
