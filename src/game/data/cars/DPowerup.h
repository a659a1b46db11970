#pragma once
#include <string>
#include <vector>
#include "game/data/store/DRewardable.h"

// An item that improves the car for one race.
class DPowerup : public DRewardable {
 public:
  // So far, races apply only the effects that improve the car's abilities: see CarUpgradeData::ApplyPowerupBonus.
  ENUM_IN_CLASS(eEffect, TopSpeedUp, AccelerationUp, HandlingUp, BoostSpeedUp, BoostDurationUp, BoostStartsFull, ArmorUp, DamageUp,
      CashBoost, GoldBoost, HeatDown, GripSnow, GripDirt, GripRoad, NitroFull, Radar)

  eEffect effect = eEffect::TopSpeedUp;
  float effectValue = 0;  // 0.05 improves the car by 5%

  DPowerup() { rewardType = eRewardType::Powerup; }
  std::string GetIcon(IconType) const override { return "powerup/" + std::string(engine::EnumNames<eEffect>::Of(effect)); }
  // Returns the factor by which all power-ups with this effect improve the car together, such as 1.05; 1 if there is none.
  static float GetEffectTotal(eEffect effect, const std::vector<Row<DPowerup>>& powerups);
};
