#pragma once
#include "game/data/DData.h"
#include "game/data/Enums.h"

class DCar;

// A group of cars, for the range of their performance indices. Criteria that are null or None don't restrict it.
struct CarGroup {
  Row<DCar> car;
  eCarTier tier = eCarTier::None;
  eCarType type = eCarType::None;
  eCarType ignoredType = eCarType::None;
  bool Contains(const DCar& other) const;
};

// The abilities of a car at each upgrade level. Every stat rises from its Min at level 0 to its Max at the highest level, along its
// curve. The id is the car's id.
class DUpgradeData : public DData {
 public:
  ENUM_IN_CLASS(eUpgradeCurve, NULL_ = 0, Linear = 0, Quadratic, Exponential)  // NULL_: an empty cell, which counts as Linear

  int maxUpgradeLevel = 0;

  // Stats from 0 to 1, the range of all cars. turnLimit is how far the front wheels turn; damage is what the car does to others.
  float speedMin = 0;
  float speedMax = 0;
  eUpgradeCurve speedCurve = eUpgradeCurve::Linear;
  float accelMin = 0;
  float accelMax = 0;
  eUpgradeCurve accelCurve = eUpgradeCurve::Linear;
  float handlingMin = 0;
  float handlingMax = 0;
  eUpgradeCurve handlingCurve = eUpgradeCurve::Linear;
  float turnLimitMin = 0;
  float turnLimitMax = 0;
  eUpgradeCurve turnLimitCurve = eUpgradeCurve::Linear;
  float boostSpeedMin = 0;
  float boostSpeedMax = 0;
  eUpgradeCurve boostSpeedCurve = eUpgradeCurve::Linear;
  float boostTimeMin = 0;
  float boostTimeMax = 0;
  eUpgradeCurve boostTimeCurve = eUpgradeCurve::Linear;
  float armorMin = 0;
  float armorMax = 0;
  eUpgradeCurve armorCurve = eUpgradeCurve::Linear;
  float damageMin = 0;
  float damageMax = 0;
  eUpgradeCurve damageCurve = eUpgradeCurve::Linear;

  // The bonus that owning this car gives to the player's other cars.
  eUpgradeInfoType globalBonusCategory = eUpgradeInfoType::None;  // the stat that it improves
  eCarType globalBonusCars = eCarType::None;                      // None: all types
  float globalBonusMin = 0;
  float globalBonusMax = 0;
  eUpgradeCurve globalBonusCurve = eUpgradeCurve::Linear;

  // The rev counter at the start of a race: how fast its needle moves, and the position and size of its coloured zones.
  float tachoAccelMin = 0;
  float tachoAccelMax = 0;
  eUpgradeCurve tachoAccelCurve = eUpgradeCurve::Linear;
  float tachoDecelMin = 0;
  float tachoDecelMax = 0;
  eUpgradeCurve tachoDecelCurve = eUpgradeCurve::Linear;
  float tachoGreenStartMin = 0;
  float tachoGreenStartMax = 0;
  eUpgradeCurve tachoGreenStartCurve = eUpgradeCurve::Linear;
  float tachoGreenSizeMin = 0;
  float tachoGreenSizeMax = 0;
  eUpgradeCurve tachoGreenSizeCurve = eUpgradeCurve::Linear;
  float tachoRedSizeLeftMin = 0;
  float tachoRedSizeLeftMax = 0;
  eUpgradeCurve tachoRedSizeLeftCurve = eUpgradeCurve::Linear;
  float tachoRedSizeRightMin = 0;
  float tachoRedSizeRightMax = 0;
  eUpgradeCurve tachoRedSizeRightCurve = eUpgradeCurve::Linear;

  float costMultiplier = 0;  // how many times the normal price of its tier an upgrade of this car costs

  static Row<DUpgradeData> GetUpgradeData(Row<DCar> car);  // the default car's data if the car has none

  // ---- upgrade levels, from 0 to maxUpgradeLevel
  bool IsMaxLevel(int level) const { return level >= maxUpgradeLevel; }
  float Normalise(int level) const { return maxUpgradeLevel > 0 ? float(level) / float(maxUpgradeLevel) : 0; }  // 1: the highest
  // Despite the names, these functions use hundredths of a percent: the server stores levels as such fractions of the highest one.
  int LevelToPercent(int level) const;    // rounds down
  int PercentToLevel(int percent) const;  // rounds up, and so returns the level that was given to LevelToPercent

  // ---- stats. `normalised` is a level as returned by Normalise; the curves extrapolate below 0 and above 1.
  static float EvaluateCurve(eUpgradeCurve curve, float normalised, float min, float max);
  float GetRawUpgradeStat(UpgradeStatType statType, float normalised) const;  // the detailed stats, which races use
  float GetUpgradeStat(eUpgradeInfoType infoType, int level) const;           // the stats that players see
  float GetUpgradeWithGlobalBonus(eUpgradeInfoType infoType, eCarType carType, int level) const;
  float GetTachoStat(TachoProperty property, float normalised) const;

  // ---- the bonus for the player's other cars
  bool HasGlobalBuff() const { return globalBonusMax > 0 && globalBonusCategory != eUpgradeInfoType::None; }
  bool HasGlobalBuffForAllCars() const { return HasGlobalBuff() && globalBonusCars == eCarType::None; }
  float GetGlobalBonusAmount(int level) const;  // 0.05 improves the other cars by 5%

  // ---- performance index: a car's strength as one number
  int CalculatePI(int level) const;
  int CalculatePIForNextLevel(int level) const { return CalculatePI(level < maxUpgradeLevel ? level + 1 : level); }
  // The lowest performance index without upgrades, and the highest one with all upgrades, among the playable cars of the group.
  struct PILimits {
    float min = 0;
    float max = 0;
  };
  static PILimits GetPILimits(const CarGroup& cars = {});  // max is 0 if there is no such car

  // ---- repairs and upgrades. Their sheets, such as upgrades/UpgradeCosts.tsv, have a list by level for each tier or rarity. The
  // last entry of a list also applies to all higher levels.
  static float GetRepairTime(Row<DCar> car, int level);        // min, at full damage
  static int GertRepairCost(Row<DCar> car, int level);         // cash, at full damage
  static int GetUpgradeCost(Row<DCar> car, int currentLevel);  // cash
  static int GetUpgradeCardsRequired(Row<DCar> car, int currentLevel);
};
