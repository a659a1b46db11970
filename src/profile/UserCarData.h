#pragma once
#include "data/cars/DCar.h"
#include "engine/core/NotBuilt.h"
#include "vehicle/assembly/VehicleDescriptor.h"

// A car that the player owns or has on loan.
class UserCarData {
 public:
  Row<::DCar> DCar() const { return engine::NotBuilt("UserCarData::DCar"); }
  const KovraEngine::Vehicles::VehicleDescriptor& CarCustomiseData() const { return carCustomiseData; }
  bool IsSpecialCar() const { return engine::NotBuilt("UserCarData::IsSpecialCar"); }
  bool CanCarBeUpgraded() const { return engine::NotBuilt("UserCarData::CanCarBeUpgraded"); }
  int CurrentPerformanceIndex() const { return engine::NotBuilt("UserCarData::CurrentPerformanceIndex"); }

  // The stat with what the player's other cars add to it.
  static float GetGlobalBonusStat(eCarType, eUpgradeInfoType, float currentStatAmount) {
    return engine::NotBuilt("UserCarData::GetGlobalBonusStat"), currentStatAmount;
  }

 private:
  KovraEngine::Vehicles::VehicleDescriptor carCustomiseData;
};
