#include "game/data/cars/CarUpgradeData.h"
#include "core/QuonLog.h"
#include "game/data/cars/DPowerup.h"
#include "game/data/sheets/upgrades/UpgradeData.h"
#include "game/profile/UserCarData.h"

namespace KovraEngine {

CarUpgradeData CarUpgradeData::ForLevel(Row<DCar> car, int upgradeLevel) {
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  CarUpgradeData stats;
  stats.SetupStats(*upgrades, upgrades->Normalise(engine::Clamp(upgradeLevel, 0, upgrades->maxUpgradeLevel)));
  stats.ApplyGlobalBonuses(car->carType);
  return stats;
}

// Returns 0 for the lower limit and 1 for the upper one. Indices beyond the limits give values below 0 or above 1.
static float PositionWithin(const DUpgradeData::PILimits& limits, int carPI) {
  return limits.max > limits.min ? (float(carPI) - limits.min) / (limits.max - limits.min) : 0;
}

CarUpgradeData CarUpgradeData::ForPerformanceIndex(Row<DCar> car, int carPI) {
  CarUpgradeData stats;
  if (const Row<DUpgradeData> upgrades = Data_Upgrades::UpgradeData().Item(car->id)) {
    const float lowest = float(upgrades->CalculatePI(0)), highest = float(upgrades->CalculatePI(upgrades->maxUpgradeLevel));
    stats.SetupStats(*upgrades, PositionWithin({.min = lowest, .max = highest}, carPI));
    return stats;
  }
  // Without upgrade data, all stats are equal. The rev counter needs no values, since only the player's car has one.
  QuonLog::LogWarning("No upgrade data found for car: " + car->id + ". Defaulting to unified stats");
  const float norm = PositionWithin(DUpgradeData::GetPILimits(), carPI);
  for (float CarUpgradeData::*stat :
      {&CarUpgradeData::TopSpeed, &CarUpgradeData::Acceleration, &CarUpgradeData::Handling, &CarUpgradeData::MaxTurnAngle,
          &CarUpgradeData::BoostSpeed, &CarUpgradeData::BoostDuration, &CarUpgradeData::Armor, &CarUpgradeData::Damage})
    stats.*stat = norm;
  return stats;
}

void CarUpgradeData::SetupStats(const DUpgradeData& upgradeData, float upgradeNorm) {
  auto stat = [&](UpgradeStatType type) { return upgradeData.GetRawUpgradeStat(type, upgradeNorm); };
  TopSpeed = stat(UpgradeStatType::Speed);
  Acceleration = stat(UpgradeStatType::Acceleration);
  Handling = stat(UpgradeStatType::Handling);
  MaxTurnAngle = stat(UpgradeStatType::TurnLimit);
  BoostSpeed = stat(UpgradeStatType::BoostSpeed);
  BoostDuration = stat(UpgradeStatType::BoostTime);
  Armor = stat(UpgradeStatType::Armor);
  Damage = stat(UpgradeStatType::Damage);
  SetupTachoStats(upgradeData, upgradeNorm);
}

void CarUpgradeData::ApplyGlobalBonuses(eCarType carType) {
  const auto addBonus = [&](float& stat, eUpgradeInfoType category) {
    stat = UserCarData::GetGlobalBonusStat(carType, category, stat);
  };
  addBonus(TopSpeed, eUpgradeInfoType::Power);
  addBonus(Acceleration, eUpgradeInfoType::Power);
  addBonus(Handling, eUpgradeInfoType::Handling);
  addBonus(MaxTurnAngle, eUpgradeInfoType::Handling);
  addBonus(BoostSpeed, eUpgradeInfoType::Boost);
  addBonus(BoostDuration, eUpgradeInfoType::Boost);
  addBonus(Armor, eUpgradeInfoType::Armor);
  addBonus(Damage, eUpgradeInfoType::Attack);
}

void CarUpgradeData::SetupTachoStats(const DUpgradeData& upgradeData, float upgradeNorm) {
  for (int property = 0; property < int(std::size(tacho)); ++property)
    tacho[property] = upgradeData.GetTachoStat(TachoProperty(property), upgradeNorm);
}

void CarUpgradeData::ApplyPowerupBonus(const std::vector<Row<DPowerup>>& powerups) {
  using Effect = DPowerup::eEffect;
  const auto addBonus = [&](float& stat, Effect effect) { stat *= DPowerup::GetEffectTotal(effect, powerups); };
  addBonus(TopSpeed, Effect::TopSpeedUp);
  addBonus(Acceleration, Effect::AccelerationUp);
  addBonus(Handling, Effect::HandlingUp);
  addBonus(BoostSpeed, Effect::BoostSpeedUp);
  addBonus(BoostDuration, Effect::BoostDurationUp);
  addBonus(Armor, Effect::ArmorUp);
  addBonus(Damage, Effect::DamageUp);
}

}  // namespace KovraEngine
