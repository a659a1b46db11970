#include "game/data/cars/CarUpgradeData.h"
#include "core/QuonLog.h"
#include "game/data/cars/DPowerup.h"
#include "game/data/sheets/upgrades/UpgradeData.h"
#include "game/profile/UserCarData.h"

namespace KovraEngine {

CarUpgradeData::CarUpgradeData(Row<DCar> car, int upgradeLevel) {
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  SetupStats(*upgrades, upgrades->Normalise(engine::Clamp(upgradeLevel, 0, upgrades->maxUpgradeLevel)));
  ApplyGlobalBonuses(car->carType);
}

CarUpgradeData::CarUpgradeData(int carPI, Row<DCar> car) {
  const Row<DUpgradeData> upgrades = Data_Upgrades::UpgradeData().Item(car->id);
  DUpgradeData::PILimits limits;
  if (upgrades) {
    limits = {.min = float(upgrades->CalculatePI(0)), .max = float(upgrades->CalculatePI(upgrades->maxUpgradeLevel))};
  } else {
    QuonLog::LogWarning("No upgrade data found for car: " + car->id + ". Defaulting to unified stats");
    limits = DUpgradeData::GetPILimits();
  }
  const float norm = limits.max > limits.min ? (float(carPI) - limits.min) / (limits.max - limits.min) : 0;
  if (upgrades) SetupStats(*upgrades, norm);
  else TopSpeed = Acceleration = Handling = MaxTurnAngle = BoostSpeed = BoostDuration = Armor = Damage = norm;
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
