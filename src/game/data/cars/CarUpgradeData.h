#pragma once
#include "game/data/cars/DUpgradeData.h"
#include "game/race/session/ITachoDataProvider.h"

class DPowerup;

namespace KovraEngine {

// What one car can do in one race, each as a share of the scale: 0 its foot, 1 its top. Of the player's car from its upgrade
// level, of others from their performance index.
class CarUpgradeData : public ITachoDataProvider {
 public:
  CarUpgradeData() = default;
  CarUpgradeData(Row<DCar> car, int upgradeLevel);  // with what the player's other cars add
  CarUpgradeData(int carPI, Row<DCar> car);

  float Upgraded = 0;  // 0 to 1: none of its upgrades, all of them
  float TopSpeed = 0, Acceleration = 0, Handling = 0, MaxTurnAngle = 0, BoostSpeed = 0, BoostDuration = 0, Armor = 0, Damage = 0;

  void ApplyPowerupBonus(const std::vector<Row<DPowerup>>& powerups);

  void SetupTachoStats(const DUpgradeData& upgradeData, float upgradeNorm);
  float TachoGreenStart() const override { return tacho[int(TachoProperty::GreenZoneStart)]; }
  float TachoGreenSize() const override { return tacho[int(TachoProperty::GreenZoneSize)]; }
  float TachoRedLeftSize() const override { return tacho[int(TachoProperty::RedZoneSizeLeft)]; }
  float TachoRedRightSize() const override { return tacho[int(TachoProperty::RedZoneSizeRight)]; }
  float TachoAcceleration() const override { return tacho[int(TachoProperty::NeedleAccel)]; }
  float TachoDeceleration() const override { return tacho[int(TachoProperty::NeedleDecel)]; }

 private:
  void SetupStats(const DUpgradeData& upgradeData, float upgradeNorm);
  void ApplyGlobalBonuses(eCarType carType);

  float tacho[6] = {};  // by TachoProperty
};

}  // namespace KovraEngine
