#include "game/data/cars/DUpgradeData.h"
#include <cmath>
#include <limits>
#include "core/QuonLog.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/upgrades/PIWeights.h"
#include "game/data/sheets/upgrades/RepairCosts.h"
#include "game/data/sheets/upgrades/RepairTimes.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/sheets/upgrades/UpgradeCards.h"
#include "game/data/sheets/upgrades/UpgradeCosts.h"
#include "game/data/sheets/upgrades/UpgradeData.h"
#include "game/data/store/Prices.h"
#include "game/profile/UserCarData.h"

bool CarGroup::Contains(const DCar& other) const {
  if (car && &other != car) return false;
  if (tier != eCarTier::None && other.tier != tier) return false;
  if (type != eCarType::None && other.carType != type) return false;
  return ignoredType == eCarType::None || other.carType != ignoredType;
}

Row<DUpgradeData> DUpgradeData::GetUpgradeData(Row<DCar> car) {
  auto& sheet = Data_Upgrades::UpgradeData();
  const Row<DUpgradeData> upgrades = car ? sheet.Item(car->id) : nullptr;
  if (upgrades) return upgrades;
  QuonLog::LogError("Upgrade data does not exist for " + (car ? car->id : "NULL car"));
  return sheet.Item(Data_Cars::Settings().Globals()->defaultCar);
}

// ---- upgrade levels

static constexpr int hundredPercent = 10000;  // in hundredths of a percent

int DUpgradeData::LevelToPercent(int level) const { return maxUpgradeLevel > 0 ? level * hundredPercent / maxUpgradeLevel : 0; }

int DUpgradeData::PercentToLevel(int percent) const {
  const int64_t levels = int64_t(percent) * maxUpgradeLevel;  // in hundredths of a percent of a level
  return int((levels + hundredPercent - 1) / hundredPercent);
}

// ---- stats

// Returns how far a stat has risen at n, the upgrade level from 0 to 1: 0 stands for its min, 1 for its max.
static float RiseAlongCurve(DUpgradeData::eUpgradeCurve curve, float n) {
  using Curve = DUpgradeData::eUpgradeCurve;
  switch (curve) {
    // Despite its name, a cubic curve. It rises slowly at first, then faster, and ends just below 1.
    case Curve::Quadratic: return .568149f * n - .001689132f * n * n + .4297903f * n * n * n;
    // Doubles with each tenth of n, and so begins just above 0.
    case Curve::Exponential: return std::exp2((n - 1) * 10);
    default: return n;
  }
}

float DUpgradeData::EvaluateCurve(eUpgradeCurve curve, float n, float min, float max) {
  return min + (max - min) * RiseAlongCurve(curve, n);
}

float DUpgradeData::GetRawUpgradeStat(UpgradeStatType statType, float n) const {
  switch (statType) {
    case UpgradeStatType::Speed: return EvaluateCurve(speedCurve, n, speedMin, speedMax);
    case UpgradeStatType::Acceleration: return EvaluateCurve(accelCurve, n, accelMin, accelMax);
    case UpgradeStatType::Handling: return EvaluateCurve(handlingCurve, n, handlingMin, handlingMax);
    case UpgradeStatType::TurnLimit: return EvaluateCurve(turnLimitCurve, n, turnLimitMin, turnLimitMax);
    case UpgradeStatType::BoostSpeed: return EvaluateCurve(boostSpeedCurve, n, boostSpeedMin, boostSpeedMax);
    case UpgradeStatType::BoostTime: return EvaluateCurve(boostTimeCurve, n, boostTimeMin, boostTimeMax);
    case UpgradeStatType::Armor: return EvaluateCurve(armorCurve, n, armorMin, armorMax);
    case UpgradeStatType::Damage: return EvaluateCurve(damageCurve, n, damageMin, damageMax);
    default: return 0;
  }
}

float DUpgradeData::GetUpgradeStat(eUpgradeInfoType infoType, int level) const {
  const auto stat = [&](UpgradeStatType type) { return GetRawUpgradeStat(type, Normalise(level)); };
  switch (infoType) {
    case eUpgradeInfoType::Power:  // players see the average of speed and acceleration as power
      return (stat(UpgradeStatType::Speed) + stat(UpgradeStatType::Acceleration)) * .5f;
    case eUpgradeInfoType::Handling: return stat(UpgradeStatType::Handling);
    case eUpgradeInfoType::Boost: return stat(UpgradeStatType::BoostSpeed);
    case eUpgradeInfoType::Armor: return stat(UpgradeStatType::Armor);
    case eUpgradeInfoType::Attack: return stat(UpgradeStatType::Damage);
    default: return 0;
  }
}

float DUpgradeData::GetUpgradeWithGlobalBonus(eUpgradeInfoType infoType, eCarType carType, int level) const {
  return UserCarData::GetGlobalBonusStat(carType, infoType, GetUpgradeStat(infoType, level));
}

float DUpgradeData::GetTachoStat(TachoProperty property, float n) const {
  switch (property) {
    case TachoProperty::NeedleAccel: return EvaluateCurve(tachoAccelCurve, n, tachoAccelMin, tachoAccelMax);
    case TachoProperty::NeedleDecel: return EvaluateCurve(tachoDecelCurve, n, tachoDecelMin, tachoDecelMax);
    case TachoProperty::GreenZoneStart: return EvaluateCurve(tachoGreenStartCurve, n, tachoGreenStartMin, tachoGreenStartMax);
    case TachoProperty::GreenZoneSize: return EvaluateCurve(tachoGreenSizeCurve, n, tachoGreenSizeMin, tachoGreenSizeMax);
    case TachoProperty::RedZoneSizeLeft: return EvaluateCurve(tachoRedSizeLeftCurve, n, tachoRedSizeLeftMin, tachoRedSizeLeftMax);
    case TachoProperty::RedZoneSizeRight:
      return EvaluateCurve(tachoRedSizeRightCurve, n, tachoRedSizeRightMin, tachoRedSizeRightMax);
    default: return 0;
  }
}

// ---- the bonus for the player's other cars

float DUpgradeData::GetGlobalBonusAmount(int level) const {
  return HasGlobalBuff() ? EvaluateCurve(globalBonusCurve, Normalise(level), globalBonusMin, globalBonusMax) : 0;
}

// ---- performance index

int DUpgradeData::CalculatePI(int level) const {
  level = engine::Clamp(level, 0, maxUpgradeLevel);
  float index = Data_Upgrades::Settings().Globals()->basePI;
  // The sheet has a row for each eUpgradeInfoType, in that order.
  for (int category = 0; category < Data_Upgrades::PIWeights().Length(); ++category)
    index += GetUpgradeStat(eUpgradeInfoType(category), level) * Data_Upgrades::PIWeights().Item(category)->formulaWeight;
  return int(std::floor(index));
}

DUpgradeData::PILimits DUpgradeData::GetPILimits(const CarGroup& cars) {
  constexpr float aboveAnyPI = float(std::numeric_limits<int>::max());
  PILimits limits{.min = aboveAnyPI, .max = 0};
  for (Row<DCar> car : Data_Cars::car()) {
    if (!car->IsPlayable || !cars.Contains(*car)) continue;
    const Row<DUpgradeData> upgrades = GetUpgradeData(car);
    limits.min = std::min(limits.min, float(upgrades->CalculatePI(0)));
    limits.max = std::max(limits.max, float(upgrades->CalculatePI(upgrades->maxUpgradeLevel)));
  }
  return limits;
}

// ---- repairs and upgrades

template <class T> static T AtLevel(const std::vector<T>& table, int level) {
  return table.at(std::min(size_t(level), table.size() - 1));
}

static int TierIndex(eCarTier tier) { return int(tier) - int(eCarTier::Tier1); }

float DUpgradeData::GetRepairTime(Row<DCar> car, int level) {
  if (!car || level < 0) return 0;
  return AtLevel(Data_Upgrades::RepairTimes().Item(TierIndex(car->tier))->times, level);
}

int DUpgradeData::GertRepairCost(Row<DCar> car, int level) {
  if (!car || level < 0) return 0;
  return AtLevel(Data_Upgrades::RepairCosts().Item(TierIndex(car->tier))->costs, level);
}

int DUpgradeData::GetUpgradeCardsRequired(Row<DCar> car, int level) {
  if (!car || level < 0 || car->rarity < eRarity::Common) return 0;
  return AtLevel(Data_Upgrades::UpgradeCards().Item(int(car->rarity))->cards, level);
}

int DUpgradeData::GetUpgradeCost(Row<DCar> car, int level) {
  if (!car || level < 0) return 0;
  // Doesn't use GetUpgradeData, since a car without a row of its own has the normal price, not that of the default car.
  const Row<DUpgradeData> upgrades = Data_Upgrades::UpgradeData().Item(car->id);
  const int cost = AtLevel(Data_Upgrades::UpgradeCosts().Item(TierIndex(car->tier))->costs, level);
  return Prices::Upgrade(cost, upgrades ? upgrades->costMultiplier : 1);
}
