#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp;

namespace KovraEngine {

// Smallest damage in % of a hit on a takedown target: by a boosting car, and, before it is divided among the target's hits, by any
// car in a takedown race. A share of the ramming car's hitting power is added.
static constexpr float minTargetDamage = 25.1f;

engine::Static<CarDamageSystem::Rules> CarDamageSystem::rules;

// Despite its name, selects the rules for the damage.
void CarDamageSystem::SetTransformsForRace(Row<DRace> race) {
  rules = race->IsModeAnyTakedown() ? Rules::Takedown : Rules::Standard;
}

// Returns the damage to a rival who races for a position. It is small, so that players win by driving, not by ramming.
static float DamageToRacer(float amount, float hittingPower) {
  constexpr float factor = .25f, minDamage = .01f, maxShareOfPower = .2f;
  return Clamp(amount * factor, minDamage, hittingPower * maxShareOfPower);
}

// The damage is at first a share of the ramming car's hitting power, depending on the impact. Boosting and a hit from above raise
// it, even beyond the hitting power. The rules of the race then decide how much of it counts.
CarDamage CarDamageSystem::CarToCar(const DriftCar& sourceCar, const DriftCar& targetCar, float impactForce) {
  if (rules == Rules::None) return {};
  const DriftHandling& sourceHandling = *sourceCar.Handling();
  const float power = sourceHandling.HittingPower();  // damage in % of a full hit
  // The armour of the ramming car makes up for weak impacts.
  constexpr float minArmourFactor = 1, maxArmourFactor = 2.5f;
  const float armourFactor = Clamp(.5f + .5f * sourceHandling.ArmorVal(), minArmourFactor, maxArmourFactor);
  float amount = Clamp(armourFactor * power * impactForce, 0, power);

  constexpr float boostFactor = 1.25f, fromAboveFactor = 2, boostedShareOfPower = .25f;
  if (sourceHandling.IsBoosting()) {
    const bool isTooWeak = targetCar.isTakedownTarget && amount < minTargetDamage;
    if (isTooWeak) amount = power * boostedShareOfPower + minTargetDamage;
    amount *= boostFactor;
  }
  if (Impacts::Above(sourceCar, targetCar)) amount *= fromAboveFactor;

  if (rules == Rules::Takedown && targetCar.isTakedownTarget) return TakedownDamage(sourceCar, targetCar, amount);
  if (rules == Rules::Standard && !targetCar.isTakedownTarget) return DamageToRacer(amount, power);
  return amount;  // a racer in a takedown race, or a target in another race
}

CarDamage CarDamageSystem::TakedownDamage(const DriftCar& sourceCar, const DriftCar& targetCar, float amount) {
  if (sourceCar.IsInFuryMode()) return {targetCar.Health(), CarDamageFlags::Instakill};

  constexpr float damageFactor = 2, minShareOfPower = .5f;
  const float minDamage = sourceCar.Handling()->HittingPower() * minShareOfPower + minTargetDamage;
  amount = std::max(amount * damageFactor, minDamage);

  // Targets that survive more hits lose less health by each: the damage is divided by 3/4 of the number of hits, but is at least a
  // quarter of 100 % / number of hits. Example: for a target of four hits, the damage is divided by 3, and is at least 6 %.
  constexpr float divisorPerHit = .75f, maxDivisor = 5;
  constexpr float minShareOfHit = .25f;
  const float maxHits = float(std::max(targetCar.maxTakedownHits, 1));
  amount = std::max(amount / Clamp(maxHits * divisorPerHit, 1, maxDivisor), 100 / maxHits * minShareOfHit);

  constexpr float minRemainingHealth = 10;  // %; a target that would continue with less is taken down by this hit
  const bool isNearlyDestroyed = targetCar.Health() - amount < minRemainingHealth;
  return isNearlyDestroyed ? amount + minRemainingHealth : amount;  // enough to cost all of the remaining health
}

}  // namespace KovraEngine
