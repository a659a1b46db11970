#include "game/race/takedowns/CarDamageProcessor.h"
#include "core/Timers.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PlayersWay.h"
#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref;

namespace KovraEngine {

static constexpr float secondsBetweenFullDamageReceivable = 2;
static constexpr float _maxDamagePerImpact = 9.1f, _damageExaggerator = 1.25f;  // of the player's car
static constexpr float sameSlam = .4f;                                          // s in which a target feels a wall once
static constexpr float targetWallRange = 50;                                    // m from the player in which walls hurt a target

// Whoever has let go of the wheel takes nobody down who happens to be in the way. A lorry is hit on purpose all the same, and so is
// whoever is rammed with a boost at the end of a long straight.
static bool IsHarmlessTo(const DriftCar& target) {
  const bool isMeant = target.Handling()->isBigVehicle || GameEngine::PlayerCar()->Handling()->IsBoosting();
  return target.isTakedownTarget && !isMeant && HandsOffFor() > TakedownTargetTuning().mostHandsOff;
}

// A target that is on its guard shrugs off a push, but no wall. Who is caught off it feels each blow as a whole hit.
static float Felt(float damage, const DriftCar& target) {
  if (!target.TDLogic) return damage;
  if (IsHarmlessTo(target)) return 0;
  if (target.TDLogic->Cornered() >= 1) damage = std::max(damage, 100.f / float(std::max(target.maxTakedownHits, 1)));
  damage = std::min(damage, target.TDLogic->MostDamage(target.SkillOfLastHit()));
  if (target.TDLogic->Cornered() >= 1) return damage;
  return damage * (1 - target.TDLogic->ShrugsOff());
}

float CarDamageProcessor::getDamageRepetitionMultiplier(float timeSinceLastDamage) {
  return std::min(timeSinceLastDamage / secondsBetweenFullDamageReceivable, 1.f);
}
float CarDamageProcessor::TakeRepetition() {
  const float now = Timers::GameTime();
  return getDamageRepetitionMultiplier(now - std::exchange(_lastDamageTime, now));
}

void CarDamageProcessor::processCivilianDamage(float collisionForce, const CivilianCar& civilian) {
  const float amount = TakeRepetition() * collisionForce * 5 * civilian.RB()->Mass() / (handling->DamageReduction() + 1);
  car->ApplyDamage(_damageExaggerator * std::min(amount, _maxDamagePerImpact));
}

void CarDamageProcessor::processWallDamage(float angleDifference, float velDiffP) {
  const float severity = std::max(Clamp01(angleDifference - .075f), Clamp01(velDiffP - .05f)), repetition = TakeRepetition();
  const float damage = Clamp(severity * .33f * handling->VelocityMagnitude() * 1.5f, 0, 20) / (handling->DamageReduction() + 1);
  if (car->IsPlayer) {
    if (damage >= 1) car->ApplyDamage(repetition * std::min(damage, _maxDamagePerImpact) * _damageExaggerator);
    return;
  }
  // Others only as targets that the player has just pushed into it
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!car->isTakedownTarget || !car->HasBeenHitByPlayer() || !player || IsHarmlessTo(*car)) return;
  if (engine::Distance(car->object->Transform()->Position(), player->object->Transform()->Position()) > targetWallRange) return;
  if (_lastDamageTime - _lastSlam < sameSlam) return;
  _lastSlam = _lastDamageTime;
  const float slam = handling->isBigVehicle ? Clamp(damage * 25, 20, 33) : Clamp(damage * 25, 51, 101);
  const float most = std::min(100.f / float(std::max(car->maxTakedownHits, 1)),
      car->TDLogic ? car->TDLogic->MostDamage(car->SkillOfLastHit()) : engine::Infinity);
  car->ApplyDamage(Clamp(slam, 10, most));
}

void CarDamageProcessor::processDamageAgainstRivalCar(float collisionForce, Ref<DriftCar> otherCar) {
  Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if ((sequence && sequence->IsIngameCinematicCutScene) || otherCar->IsPlayer) return;
  CarDamage damage = CarDamageSystem::CarToCar(*car, *otherCar, collisionForce);
  if (!damage.HasFlag(CarDamageFlags::Instakill)) damage.Amount = Felt(damage.Amount, *otherCar);
  otherCar->TakeBumpDamage(damage);
  if (!otherCar->isTakedownTarget && otherCar->ROLogic) otherCar->ROLogic->Agitate(2 * damage.Amount);
}

}  // namespace KovraEngine
