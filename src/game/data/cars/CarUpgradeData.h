#pragma once
#include <vector>
#include "game/data/cars/DUpgradeData.h"
#include "game/race/session/ITachoDataProvider.h"

class DPowerup;

namespace KovraEngine {

// The abilities of a car in a race, from 0 to 1: the range of all cars. Bonuses can exceed it. The abilities are derived from the
// upgrade level for cars that the player drives, and from the performance index for others.
class CarUpgradeData : public ITachoDataProvider {
 public:
  static CarUpgradeData ForLevel(Row<DCar> car, int upgradeLevel);  // includes the bonuses from the player's other cars
  static CarUpgradeData ForPerformanceIndex(Row<DCar> car, int carPI);

  float TopSpeed = 0;
  float Acceleration = 0;
  float Handling = 0;
  float MaxTurnAngle = 0;  // of the front wheels
  float BoostSpeed = 0;
  float BoostDuration = 0;
  float Armor = 0;
  float Damage = 0;  // damage that the car does to other cars

  void ApplyPowerupBonus(const std::vector<Row<DPowerup>>& powerups);

  float TachoGreenStart() const override { return tacho[int(TachoProperty::GreenZoneStart)]; }
  float TachoGreenSize() const override { return tacho[int(TachoProperty::GreenZoneSize)]; }
  float TachoRedLeftSize() const override { return tacho[int(TachoProperty::RedZoneSizeLeft)]; }
  float TachoRedRightSize() const override { return tacho[int(TachoProperty::RedZoneSizeRight)]; }
  float TachoAcceleration() const override { return tacho[int(TachoProperty::NeedleAccel)]; }
  float TachoDeceleration() const override { return tacho[int(TachoProperty::NeedleDecel)]; }

 private:
  // upgradeNorm: the upgrade level from 0 to 1. Beyond that range, the stats are extrapolated.
  void SetupStats(const DUpgradeData& upgradeData, float upgradeNorm);
  void SetupTachoStats(const DUpgradeData& upgradeData, float upgradeNorm);
  void ApplyGlobalBonuses(eCarType carType);

  float tacho[6] = {};  // by TachoProperty
};

}  // namespace KovraEngine
