#pragma once
#include <string>
#include <vector>
#include "game/data/store/DRewardable.h"

// An item that improves the car for one race.
class DPowerup : public DRewardable {
 public:
  ENUM_IN_CLASS(eEffect, TopSpeedUp, AccelerationUp, HandlingUp, BoostSpeedUp, BoostDurationUp, BoostStartsFull, ArmorUp, DamageUp,
      CashBoost, GoldBoost, HeatDown, GripSnow, GripDirt, GripRoad, NitroFull, Radar)

  eEffect effect = eEffect::TopSpeedUp;
  float effectValue = 0;  // 0.05 improves the car by 5%; several power-ups add up

  DPowerup() { rewardType = eRewardType::Powerup; }
  std::string GetIcon(IconType) const override { return "powerup/" + std::string(engine::EnumNames<eEffect>::Of(effect)); }
  static float GetEffectTotal(eEffect effect, const std::vector<Row<DPowerup>>& powerups);  // a factor; 1: no effect
};
