#pragma once
#include <string>
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// The garage of an existing player, who has a civic without upgrades and a damaged escort.
struct Garage : Player {
  Garage() { Start(existingPlayer); }
  static UserGarageData& GarageData() { return User().GarageData(); }
  static engine::Shared<UserCarData> Civic() { return GarageData().GetCar("g1"); }
  static engine::Shared<UserCarData> Escort() { return GarageData().GetCar("g2"); }
  static std::string CarNames(LoanedCars loaned = LoanedCars::Include) {  // "civic escort "
    std::string names;
    for (auto& name : GarageData().ListOfGarage(loaned)) names += name + " ";
    return names;
  }
  // Has the game request the details of all cars. answer: what the server sends
  int RefreshAll(const Value& answer) { return Refresh(answer, {.forceRefreshAll = true}); }
  // Does the same, but only for cars whose details are missing.
  int RefreshIncomplete(const Value& answer) { return Refresh(answer, {.forceRefreshAll = false}); }

 private:
  int Refresh(const Value& answer, GarageRefreshOptions options) {
    Answer("carGetAllDetails", answer);
    return AwaitAnswer([&](auto callback) { GarageData().GetMyCarsDetails(options, callback); });
  }
};
