#pragma once
#include "data/Enums.h"
#include "engine/core/NotBuilt.h"

// A mission as the player has it.
class MissionData {
 public:
  std::string RestrictedCarID() const { return engine::NotBuilt("MissionData::RestrictedCarID"); }
  eCarType RestrictedCarType() const { return engine::NotBuilt("MissionData::RestrictedCarType"), eCarType::None; }
  eCarTier RestrictedCarTier() const { return engine::NotBuilt("MissionData::RestrictedCarTier"); }
};
