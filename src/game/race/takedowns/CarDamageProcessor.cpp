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
static constexpr float _damageExaggerator = 1.25f;  // factor on all damage to the player's car

float CarDamageProcessor::UpdateRepetitionFactor() {
  constexpr float secondsBetweenFullDamageReceivable = 2;
  const float now = Timers::GameTime();
  const float timeSinceLastDamage = now - _lastDamageTime;
  _lastDamageTime = now;
  return std::min(timeSinceLastDamage / secondsBetweenFullDamageReceivable, 1.f);
}

void CarDamageProcessor::processCivilianDamage(float collisionForce, const CivilianCar& civilian) {
  constexpr float damagePerForce = 5;
  const float repetitionFactor = UpdateRepetitionFactor();
  // Heavy traffic cars cause more damage.
  const float amount =
      repetitionFactor * collisionForce * damagePerForce * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

// Returns true for a takedown target that the player has just pushed. Walls damage no other opponents.
static bool HasPlayerPushedIntoWall(DriftCar& car) {
  constexpr float maxDistance = 50;  // m from the player
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  return car.isTakedownTarget && car.HasBeenHitByPlayer() && player &&
      engine::Distance(engine::PositionOf(car), engine::PositionOf(*player)) <= maxDistance;
}

// Returns the damage in % to a target that the player has pushed into a wall: more than half of its health for a car, and 20 to 33
// % for a big vehicle, even if the contact itself is light. "damage", which a player's car would take, only decides within this
// range. A target that can take several hits never loses more than one hit's share of its health.
static float SlamDamage(const DriftCar& target, float damage) {
  constexpr float slamFactor = 25;
  constexpr float minCarDamage = 51, maxCarDamage = 101, minBigVehicleDamage = 20, maxBigVehicleDamage = 33;  // %
  const float slamDamage = target.Handling()->isBigVehicle ? Clamp(damage * slamFactor, minBigVehicleDamage, maxBigVehicleDamage)
                                                           : Clamp(damage * slamFactor, minCarDamage, maxCarDamage);
  const float damagePerHit = 100.f / std::max(target.maxTakedownHits, 1);
  return std::min(slamDamage, damagePerHit);
}

// Damages a car that has hit a wall; a rival only if the player has pushed it. Example: a frontal crash at 40 m/s would cost 19 %
// of the health; for the player, the limits above reduce this to 11 %.
void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  constexpr float harmlessAngle = .075f, harmlessVelDiff = .05f;  // light scrapes; share of a right angle, share of a crash
  constexpr float severityFactor = .33f, speedFactor = 1.5f;      // % per m/s: the product of both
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
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(2 * damage.Amount);
}

}  // namespace KovraEngine
