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

static constexpr float _maxDamagePerImpact = 9.1f;  // % of the player's health, before _damageExaggerator
static constexpr float _damageExaggerator = 1.25f;  // factor on the damage to the player's car by traffic and walls

float CarDamageProcessor::UpdateRepetitionFactor() {
  constexpr float fullDamageInterval = 2;  // s
  const float now = Timers::GameTime();
  const float timeSinceLastDamage = now - _lastDamageTime;
  _lastDamageTime = now;
  return std::min(timeSinceLastDamage / fullDamageInterval, 1.f);
}

void CarDamageProcessor::processCivilianDamage(float collisionForce, const CivilianCar& civilian) {
  constexpr float damageFactor = 5;  // % for each unit of force and of mass
  const float repetitionFactor = UpdateRepetitionFactor();
  // Heavy traffic cars cause more damage.
  const float amount = repetitionFactor * collisionForce * damageFactor * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

// Returns true for a takedown target that the player has just pushed. Walls damage no other opponents.
static bool HasPlayerPushedIntoWall(DriftCar& car) {
  constexpr float maxDistance = 50;  // m from the player
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  return car.isTakedownTarget && car.HasBeenHitByPlayer() && player &&
      engine::Distance(engine::PositionOf(car), engine::PositionOf(*player)) <= maxDistance;
}

// Returns the damage in % to a target that the player has pushed into a wall: 51 to 101 for a car, and 20 to 33 for a big vehicle,
// but never more than 100 / number of hits that the target can take. damage: what the same crash would cost the player's car; it
// decides within the range.
static float SlamDamage(const DriftCar& target, float damage) {
  constexpr float slamFactor = 25;
  constexpr float minCarDamage = 51, maxCarDamage = 101, minBigVehicleDamage = 20, maxBigVehicleDamage = 33;  // %
  const float slamDamage = target.Handling()->isBigVehicle ? Clamp(damage * slamFactor, minBigVehicleDamage, maxBigVehicleDamage)
                                                           : Clamp(damage * slamFactor, minCarDamage, maxCarDamage);
  const float damagePerHit = 100.f / std::max(target.maxTakedownHits, 1);
  return std::min(slamDamage, damagePerHit);
}

// Damages a car that has hit a wall: the player's car, or a takedown target that the player has just pushed. Example: a frontal
// crash at 40 m/s would cost 19 % of the health; for the player, the limits above reduce this to 11 %.
void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  constexpr float harmlessAngle = .075f, harmlessVelDiff = .05f;  // light scrapes cause no damage
  constexpr float severityFactor = .33f, speedFactor = 1.5f;      // their product is the damage in % per m/s of a frontal crash
  constexpr float maxDamage = 20;                                 // %
  const float severity = std::max(Clamp01(angleDifference - harmlessAngle), Clamp01(velDiffP - harmlessVelDiff));
  const float damage = Clamp(severity * severityFactor * handling->VelocityMagnitude() * speedFactor, 0, maxDamage) /
      (handling->DamageReduction() + 1);
  const float repetitionFactor = UpdateRepetitionFactor();  // called in any case, since harmless contacts count as hits, too
  if (car->IsPlayer) {
    if (damage >= 1) car->ApplyDamage(repetitionFactor * std::min(damage, _maxDamagePerImpact) * _damageExaggerator);
    return;
  }
  if (HasPlayerPushedIntoWall(*car)) car->ApplyDamage(SlamDamage(*car, damage));
}

void CarDamageProcessor::processDamageAgainstRivalCar(float collisionForce, Ref<DriftCar> otherCar) {
  if (otherCar->IsPlayer) return;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if (sequence && sequence->IsIngameCinematicCutScene) return;  // no sequence sets this yet

  const CarDamage damage = CarDamageSystem::CarToCar(*car, *otherCar, collisionForce);
  otherCar->TakeBumpDamage(damage);
  constexpr float agitationPerDamage = 2;  // rivals that race for a position get faster after a hit
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(agitationPerDamage * damage.Amount);
}

}  // namespace KovraEngine
