#include "game/race/takedowns/CarDamageProcessor.h"
#include "core/Ranges.h"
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

float CarDamageProcessor::getDamageRepetitionMultiplier(float timeSinceLastDamage) {
  constexpr float secondsBetweenFullDamageReceivable = 2;
  return std::min(timeSinceLastDamage / secondsBetweenFullDamageReceivable, 1.f);
}

float CarDamageProcessor::UpdateRepetitionFactor() {
  const float now = Timers::GameTime();
  const float timeSinceLastDamage = now - _lastDamageTime;
  _lastDamageTime = now;
  return getDamageRepetitionMultiplier(timeSinceLastDamage);
}

void CarDamageProcessor::processCivilianDamage(float collisionForce, const CivilianCar& civilian) {
  constexpr float damageFactor = 5;  // % for each unit of force and of mass, so heavy vehicles cause more damage
  const float repetitionFactor = UpdateRepetitionFactor();
  const float amount = repetitionFactor * collisionForce * damageFactor * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

// Returns whether the car is a takedown target that the player has just pushed. Walls damage no other opponents.
static bool HasPlayerPushedIntoWall(DriftCar& car) {
  constexpr float maxDistance = 50;  // m from the player
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  return car.isTakedownTarget && car.HasBeenHitByPlayer() && player &&
      engine::Distance(engine::PositionOf(car), engine::PositionOf(*player)) <= maxDistance;
}

// Returns the damage in % to a target that the player has pushed into a wall: at most 100 % / target.maxTakedownHits.
//   wallDamage   result of WallDamage(); a higher value causes more damage, within the range for this kind of vehicle
static float SlamDamage(const DriftCar& target, float wallDamage) {
  constexpr float slamFactor = 25;
  constexpr FloatRange carDamage{51, 101}, bigVehicleDamage{20, 33};  // %
  const FloatRange& range = target.Handling()->isBigVehicle ? bigVehicleDamage : carDamage;
  const float damagePerHit = 100.f / std::max(target.maxTakedownHits, 1);
  return std::min(range.Clamp(wallDamage * slamFactor), damagePerHit);
}

// Returns the damage in % of a collision with a wall, before the limits for the player's car. Example: a frontal crash at 40 m/s
// costs a car without damage reduction 19 %. For the parameters, see processWallDamage.
static float WallDamage(const DriftHandling& handling, float angleDifference, float velDiffP) {
  constexpr float harmlessAngle = .075f, harmlessVelDiff = .05f;  // light scrapes cause no damage
  constexpr float severityFactor = .33f, speedFactor = 1.5f;      // their product is the damage in % per m/s of a frontal crash
  constexpr float maxDamage = 20;                                 // %
  const float severity = std::max(Clamp01(angleDifference - harmlessAngle), Clamp01(velDiffP - harmlessVelDiff));
  const float damage = Clamp(severity * severityFactor * handling.VelocityMagnitude() * speedFactor, 0, maxDamage);
  return damage / (handling.DamageReduction() + 1);
}

void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  constexpr float minPlayerDamage = 1;  // %; the player's car withstands weaker collisions
  const float damage = WallDamage(*handling, angleDifference, velDiffP);
  const float repetitionFactor = UpdateRepetitionFactor();  // called in any case, since harmless contacts count as hits, too
  if (car->IsPlayer) {
    if (damage < minPlayerDamage) return;
    car->ApplyDamage(repetitionFactor * std::min(damage, _maxDamagePerImpact) * _damageExaggerator);
  } else if (HasPlayerPushedIntoWall(*car)) {
    car->ApplyDamage(SlamDamage(*car, damage));
  }
}

void CarDamageProcessor::processDamageAgainstRivalCar(float collisionForce, Ref<DriftCar> otherCar) {
  if (otherCar->IsPlayer) return;
  const Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if (sequence && sequence->IsIngameCinematicCutScene) return;  // no sequence sets this yet

  const CarDamage damage = CarDamageSystem::CarToCar(*car, *otherCar, collisionForce);
  otherCar->TakeBumpDamage(damage);

  // Rivals that race for a position get faster after a hit.
  constexpr float agitationPerDamage = 2;
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(agitationPerDamage * damage.Amount);
}

}  // namespace KovraEngine
