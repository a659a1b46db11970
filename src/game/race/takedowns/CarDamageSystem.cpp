#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp;

namespace KovraEngine {

// Part of the smallest damage to a takedown target, in %. A share of the ramming car's hitting power is added to it.
static constexpr float minTargetDamage = 25.1f;

engine::Static<CarDamageSystem::Rules> CarDamageSystem::rules;

void CarDamageSystem::SetTransformsForRace(Row<DRace> race) {
  rules = race->IsModeAnyTakedown() ? Rules::Takedown : Rules::Standard;
}

// ---- the damage before the rules of the race. hittingPower: damage in % of a full hit by the ramming car

// Returns the share of the hitting power that depends on the impact. The armour of the ramming car makes up for weak impacts.
static float ImpactDamage(float hittingPower, float armour, float impactForce) {
  constexpr float minArmourFactor = 1, maxArmourFactor = 2.5f;
  const float armourFactor = Clamp(.5f + .5f * armour, minArmourFactor, maxArmourFactor);
  return Clamp(armourFactor * hittingPower * impactForce, 0, hittingPower);
}

// Returns the damage by a boosting car. It can exceed the hitting power.
static float BoostedDamage(float amount, float hittingPower, const DriftCar& targetCar) {
  constexpr float boostFactor = 1.25f, minShareOfPower = .25f;
  const bool isTooWeak = targetCar.isTakedownTarget && amount < minTargetDamage;
  if (isTooWeak) amount = hittingPower * minShareOfPower + minTargetDamage;
  return amount * boostFactor;
}

// ---- the rules of the race

// Returns the damage to a rival who races for a position. It is small, so that players win by driving, not by ramming.
static float DamageToRacer(float amount, float hittingPower) {
  constexpr float factor = .25f, minDamage = .01f, maxShareOfPower = .2f;
  return Clamp(amount * factor, minDamage, hittingPower * maxShareOfPower);
}

// Returns the damage of a single hit to a target that survives `maxHits` hits: amount / (3/4 * maxHits), but at least a quarter of
// 100 % / maxHits. Example: if maxHits is 4, the damage is amount / 3, but at least 6 %.
static float DivideAmongHits(float amount, float maxHits) {
  constexpr float divisorPerHit = .75f, maxDivisor = 5;
  constexpr float minShareOfHit = .25f;
  return std::max(amount / Clamp(maxHits * divisorPerHit, 1, maxDivisor), 100 / maxHits * minShareOfHit);
}

// Returns the damage to a target in a takedown race.
static CarDamage TakedownDamage(const DriftCar& sourceCar, const DriftCar& targetCar, float amount) {
  if (sourceCar.IsInFuryMode()) return {targetCar.Health(), CarDamageFlags::Instakill};

  constexpr float damageFactor = 2, minShareOfPower = .5f;
  const float minDamage = sourceCar.Handling()->HittingPower() * minShareOfPower + minTargetDamage;
  const float maxHits = float(std::max(targetCar.maxTakedownHits, 1));
  amount = DivideAmongHits(std::max(amount * damageFactor, minDamage), maxHits);

  constexpr float minRemainingHealth = 10;  // %; a target that would continue with less is taken down by this hit
  const bool isNearlyDestroyed = targetCar.Health() - amount < minRemainingHealth;
  return isNearlyDestroyed ? amount + minRemainingHealth : amount;  // enough to cost all of the remaining health
}

CarDamage CarDamageSystem::CarToCar(const DriftCar& sourceCar, const DriftCar& targetCar, float impactForce) {
  if (rules == Rules::None) return {};
  const DriftHandling& sourceHandling = *sourceCar.Handling();
  const float hittingPower = sourceHandling.HittingPower();
  float amount = ImpactDamage(hittingPower, sourceHandling.ArmorVal(), impactForce);
  if (sourceHandling.IsBoosting()) amount = BoostedDamage(amount, hittingPower, targetCar);
  constexpr float fromAboveFactor = 2;
  if (Impacts::Above(sourceCar, targetCar)) amount *= fromAboveFactor;

  if (rules == Rules::Takedown && targetCar.isTakedownTarget) return TakedownDamage(sourceCar, targetCar, amount);
  if (rules == Rules::Standard && !targetCar.isTakedownTarget) return DamageToRacer(amount, hittingPower);
  return amount;  // a racer in a takedown race, or a target in another race
}

}  // namespace KovraEngine
