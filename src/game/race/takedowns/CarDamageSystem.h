#pragma once
#include "engine/core/Static.h"
#include "game/data/races/DRace.h"
#include "game/race/takedowns/CarDamage.h"

namespace KovraEngine {

class DriftCar;

// What one car does to another by ramming it. Races for takedowns have rules of their own, by which a target lasts a number
// of hits.
class CarDamageSystem {
 public:
  static void SetTransformsForRace(Row<DRace> race);
  // 0 to 1; before any race: none
  static CarDamage CarToCar(const DriftCar& sourceCar, const DriftCar& targetCar, float impactForce);

 private:
  enum class Rules { None, Standard, Takedown };
  static engine::Static<Rules> rules;
  static CarDamage TakedownDamage(const DriftCar& sourceCar, const DriftCar& targetCar, float amount);
};

}  // namespace KovraEngine
