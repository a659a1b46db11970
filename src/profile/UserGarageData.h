#pragma once
#include "profile/UserCarData.h"

// The cars that the player has: those owned, and special ones on loan for an event.
class UserGarageData {
 public:
  engine::Shared<UserCarData> GetTypeOfCarFromGarage(Row<DCar>, bool) const {
    return engine::NotBuilt("UserGarageData::GetTypeOfCarFromGarage");
  }
  bool IsCarInGarage(Row<DCar> car, bool includeSpecialCars) const { return bool(GetTypeOfCarFromGarage(car, includeSpecialCars)); }
};
