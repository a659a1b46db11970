#pragma once
#include <string>
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// The garage of an existing player, who has a civic without upgrades and a damaged escort.
struct Garage : Player {
  Garage() { Start(existingPlayer); }
  static UserGarageData& garage() { return user().GarageData(); }
  static engine::Shared<UserCarData> civic() { return garage().GetCar("g1"); }
  static engine::Shared<UserCarData> escort() { return garage().GetCar("g2"); }
  static std::string CarNames(LoanedCars loaned = LoanedCars::Include) {
    std::string ids;
    for (auto& id : garage().ListOfGarage(loaned)) ids += id + " ";
    return ids;
  }
  // Has the game request the details of all cars, and the server answer with this.
  int RefreshAll(const std::string& json) { return Refresh(json, {.forceRefreshAll = true}); }
  // The same, but only for cars whose details are missing.
  int RefreshIncomplete(const std::string& json) { return Refresh(json, {.forceRefreshAll = false}); }

 private:
  int Refresh(const std::string& json, GarageRefreshOptions options) {
    Answer("carGetAllDetails", json.c_str());
    return AwaitAnswer([&](auto callback) { garage().GetMyCarsDetails(options, callback); });
  }
};
