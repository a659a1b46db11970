#pragma once
#include "data/DData.h"
#include "data/Enums.h"

// What a car can do at each upgrade level: every stat runs from its Min at level 0 to its Max along its curve. Its id is
// the id of the car.
class DUpgradeData : public DData {
 public:
  ENUM_IN_CLASS(eUpgradeCurve, NULL_ = 0, Linear = 0, Quadratic, Exponential)

  int maxUpgradeLevel = 0;
  float speedMin = 0, speedMax = 0;
  eUpgradeCurve speedCurve = eUpgradeCurve::Linear;
  float accelMin = 0, accelMax = 0;
  eUpgradeCurve accelCurve = eUpgradeCurve::Linear;
  float handlingMin = 0, handlingMax = 0;
  eUpgradeCurve handlingCurve = eUpgradeCurve::Linear;
  float turnLimitMin = 0, turnLimitMax = 0;
  eUpgradeCurve turnLimitCurve = eUpgradeCurve::Linear;
  float boostSpeedMin = 0, boostSpeedMax = 0;
  eUpgradeCurve boostSpeedCurve = eUpgradeCurve::Linear;
  float boostTimeMin = 0, boostTimeMax = 0;
  eUpgradeCurve boostTimeCurve = eUpgradeCurve::Linear;
  float armorMin = 0, armorMax = 0;
  eUpgradeCurve armorCurve = eUpgradeCurve::Linear;
  float damageMin = 0, damageMax = 0;
  eUpgradeCurve damageCurve = eUpgradeCurve::Linear;

  // What owning this car adds to the other cars of the player.
  eUpgradeInfoType globalBonusCategory = eUpgradeInfoType::None;
  eCarType globalBonusCars = eCarType::None;           // None: all of them
  float globalBonusMin = 0, globalBonusMax = 0;
  eUpgradeCurve globalBonusCurve = eUpgradeCurve::Linear;

  // The gauge at the start of a race.
  float tachoAccelMin = 0, tachoAccelMax = 0;
  eUpgradeCurve tachoAccelCurve = eUpgradeCurve::Linear;
  float tachoDecelMin = 0, tachoDecelMax = 0;
  eUpgradeCurve tachoDecelCurve = eUpgradeCurve::Linear;
  float tachoGreenStartMin = 0, tachoGreenStartMax = 0;
  eUpgradeCurve tachoGreenStartCurve = eUpgradeCurve::Linear;
  float tachoGreenSizeMin = 0, tachoGreenSizeMax = 0;
  eUpgradeCurve tachoGreenSizeCurve = eUpgradeCurve::Linear;
  float tachoRedSizeLeftMin = 0, tachoRedSizeLeftMax = 0;
  eUpgradeCurve tachoRedSizeLeftCurve = eUpgradeCurve::Linear;
  float tachoRedSizeRightMin = 0, tachoRedSizeRightMax = 0;
  eUpgradeCurve tachoRedSizeRightCurve = eUpgradeCurve::Linear;

  float costMultiplier = 0;                            // on the cash that an upgrade costs in the car's tier
};
