#pragma once
#include "engine/core/Static.h"
#include "game/data/races/DRace.h"
#include "game/race/takedowns/CarDamage.h"

namespace KovraEngine {

class DriftCar;

// Calculates the damage that a car does to another by ramming it. Takedown races have their own rules, in which a target survives a
// certain number of hits.
class CarDamageSystem {
 public:
  static void SetTransformsForRace(Row<DRace> race);  // despite its name, selects the rules for the damage
  // Returns the damage in % of the target's health. impactForce: 0 to 1.
  static CarDamage CarToCar(const DriftCar& sourceCar, const DriftCar& targetCar, float impactForce);

 private:
  enum class Rules { None, Standard, Takedown };  // None: before the first race; there is no damage
  static engine::Static<Rules> rules;
};

}  // namespace KovraEngine
