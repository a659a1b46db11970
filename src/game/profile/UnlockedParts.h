#pragma once
#include <map>
#include <set>
#include <string>
#include "engine/core/Value.h"
#include "game/data/cars/DCar.h"
#include "game/profile/server/DServerCall.h"

// The parts that the player may install, for each car model, and which of them are new to the player. Part of UserGarageData.
class UnlockedParts {
 public:
  using Parts = std::set<std::string>;  // ids

  bool IsCustomisePartUnlocked(Row<DCar> car, Row<DPart> part) const { return ContainsPart(unlockedCarParts, car, part); }
  bool IsCustomisePartNew(Row<DCar> car, Row<DPart> part) const { return ContainsPart(newCarParts, car, part); }
  void SetPartAsNotNew(Row<DCar> car, Row<DPart> part);
  void SetAllPartForLevelNew(Row<DCar> car, int level);  // unlocks the parts of this upgrade level, and marks them as new
  void ParseCustomiseParts(Row<DServerCall> item);       // unlocks the parts in any response that has some

  // ---- not called by the game yet
  const Parts* GetPurchasesForCar(Row<DCar> car) const;  // its unlocked parts; null: none

 protected:
  void LoadParts();
  void DeleteParts();

 private:
  using PartsOfCars = std::map<std::string, Parts>;  // by car id
  static bool ContainsPart(const PartsOfCars& parts, Row<DCar> car, Row<DPart> part);
  void ParsePartStates(const std::string& carID, const engine::Value::Map& states);
  static PartsOfCars ReadParts(const char* keyPrefix);
  static void SaveParts(const char* keyPrefix, const PartsOfCars& parts, const std::string& carID);
  void SaveAllParts(const std::string& carID) const;  // saves the unlocked and the new parts

  PartsOfCars unlockedCarParts;
  PartsOfCars newCarParts;  // parts that the player hasn't looked at
};
