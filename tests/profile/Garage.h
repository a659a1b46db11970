#pragma once
#include <string>
#include <vector>
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// Test fixture: the garage of an existing player, with a civic without upgrades ("g1") and a damaged escort ("g2").
struct Garage : Player {
  Garage() { Start(existingPlayer); }
  static UserGarageData& GarageData() { return User().GarageData(); }
  static engine::Shared<UserCarData> Civic() { return GarageData().GetCar("g1"); }
  static engine::Shared<UserCarData> Escort() { return GarageData().GetCar("g2"); }
  static std::vector<std::string> Models(LoanedCars loaned = LoanedCars::Include) {  // ids such as "civic", in alphabetical order
    return GarageData().ListOfGarage(loaned);
  }

  // Makes the game request the details of all cars, and the server answer with these. Returns the error code.
  int RefreshAll(const Value& answer) { return Refresh(answer, {.forceRefreshAll = true}); }
  // Does the same, but only for cars whose details are missing.
  int RefreshIncomplete(const Value& answer) { return Refresh(answer, {.forceRefreshAll = false}); }

 private:
  int Refresh(const Value& answer, GarageRefreshOptions options) {
    Answer("carGetAllDetails", answer);
    return AwaitAnswer([&](auto callback) { GarageData().GetMyCarsDetails(options, callback); });
  }
};
