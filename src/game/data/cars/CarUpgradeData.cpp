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

// Returns the position of an index within its limits, from 0 to 1.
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
  // Without such data, all stats are equal. The rev counter needs no values, since only the player's car has one.
  QuonLog::LogWarning("No upgrade data found for car: " + car->id + ". Defaulting to unified stats");
  const float norm = PositionWithin(DUpgradeData::GetPILimits(), carPI);
  for (float CarUpgradeData::*stat :
      {&CarUpgradeData::TopSpeed, &CarUpgradeData::Acceleration, &CarUpgradeData::Handling, &CarUpgradeData::MaxTurnAngle,
          &CarUpgradeData::BoostSpeed, &CarUpgradeData::BoostDuration, &CarUpgradeData::Armor, &CarUpgradeData::Damage})
    stats.*stat = norm;
  return stats;
}

void CarUpgradeData::SetupStats(const DUpgradeData& upgradeData, float upgradeNorm) {
  Upgraded = engine::Clamp01(upgradeNorm);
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
  const std::pair<float&, eUpgradeInfoType> stats[] = {{TopSpeed, eUpgradeInfoType::Power}, {Acceleration, eUpgradeInfoType::Power},
      {Handling, eUpgradeInfoType::Handling}, {MaxTurnAngle, eUpgradeInfoType::Handling}, {BoostSpeed, eUpgradeInfoType::Boost},
      {BoostDuration, eUpgradeInfoType::Boost}, {Armor, eUpgradeInfoType::Armor}, {Damage, eUpgradeInfoType::Attack}};
  for (auto& [stat, category] : stats) stat = UserCarData::GetGlobalBonusStat(carType, category, stat);
}

void CarUpgradeData::SetupTachoStats(const DUpgradeData& upgradeData, float upgradeNorm) {
  for (int property = 0; property < int(std::size(tacho)); ++property)
    tacho[property] = upgradeData.GetTachoStat(TachoProperty(property), upgradeNorm);
}

void CarUpgradeData::ApplyPowerupBonus(const std::vector<Row<DPowerup>>& powerups) {
  using Effect = DPowerup::eEffect;
  const std::pair<float&, Effect> stats[] = {{TopSpeed, Effect::TopSpeedUp}, {Acceleration, Effect::AccelerationUp},
      {Handling, Effect::HandlingUp}, {BoostSpeed, Effect::BoostSpeedUp}, {BoostDuration, Effect::BoostDurationUp},
      {Armor, Effect::ArmorUp}, {Damage, Effect::DamageUp}};
  for (auto& [stat, effect] : stats) stat *= DPowerup::GetEffectTotal(effect, powerups);
}

}  // namespace KovraEngine
