#pragma once
#include "data/DCopy.h"
#include "data/Enums.h"
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"

// A way to play: what owns races, and carries one of them from the choice of a car to its result.
class DGameMode : public DCopy {
 public:
  std::vector<Row<DRace>> races;
  bool visible = true;
  int priority = 1;
  int userLevelRequired = 0, maxLevel = 0;             // open from the first on, closed from the second on
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;         // or better
  eRarity restrictedCarRarity = eRarity::None;         // or better
  std::string restrictedCar;                           // id

  virtual eGameMode GameMode() const { return engine::NotBuilt("DGameMode::GameMode"), eGameMode::None; }
  virtual void SetAsCurrent(Row<DRace>) { engine::NotBuilt("DGameMode::SetAsCurrent"); }
  virtual int GetPlayerCarPI(Row<DRace>) const { return engine::NotBuilt("DGameMode::GetPlayerCarPI"); }
  virtual bool IsInLevelRange() const { return engine::NotBuilt("DGameMode::IsInLevelRange"); }
  bool HasCarRestriction() const {
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None ||
           restrictedCarRarity != eRarity::None;
  }
};
