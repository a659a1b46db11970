#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "game/profile/GarageCars.h"
#include "game/profile/Storage.h"
#include "game/profile/UnlockedParts.h"
#include "game/profile/UserCarData.h"

class DeprecatedCarsData;
class SpecialEventInfo;

struct GarageRefreshOptions {
  bool forceRefreshAll = false;  // all cars instead of those whose details are missing
};

// The player's cars. Parses the server's data of cars, and sends the calls that add, sell and refresh them. "Stored" cars are the
// player's own; "special" cars are on loan, for a special event. UnlockedParts is a base class, so that callers can reach both
// topics as GarageData().
//   UserGarageData.cpp          lookups and local cache
//   UserGarageDataServer.cpp    server calls and responses
class UserGarageData : public Storage, public UnlockedParts {
 public:
  using Car = GarageCars::Car;
  using Cars = GarageCars::Cars;    // by guid
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  // ---- one particular car, identified by its guid; null if there is no such car
  const Cars& StoredCars() const { return stored.ByGuid(); }
  Car GetCar(const std::string& carGUID) const { return stored.Find(carGUID); }
  Car GetSpecialCar(const std::string& carGUID) const { return special.Find(carGUID); }
  bool IsCarInGarage(const std::string& carGUID) const { return bool(GetCar(carGUID)); }
  bool IsCarInGarage(const UserCarData* car) const { return car && IsCarInGarage(car->GUID()); }

  // ---- any car of a model, type, tier or rarity. LoanedCars::Include: also among the cars on loan
  Car GetTypeOfCarFromGarage(Row<DCar> model, LoanedCars loaned) const;  // the player's car of that model; null: none
  bool IsCarInGarage(Row<DCar> model, LoanedCars loaned) const { return bool(GetTypeOfCarFromGarage(model, loaned)); }
  bool IsCarInGarage(const std::string& carID, LoanedCars loaned) const;  // carID: of the model, such as "civic", not a guid
  bool IsCarInGarage(eCarType carType, LoanedCars loaned) const;
  bool IsCarInGarage(eCarTier carTier, LoanedCars loaned) const;
  bool HasAnyCarsOfRarity(eRarity rarity, LoanedCars loaned = LoanedCars::Exclude) const;

  // ---- all cars
  int GetNumberOfCarsInGarage(LoanedCars loaned) const;
  bool IsAnyCarNew() const;  // among the player's own cars
  bool IsAnyCarUpgradeable() const;
  bool IsAnyCarUpgradeableAndCanAfford() const;
  std::vector<std::string> GetCarsThatRequireRefresh() const;      // guids of cars whose details the server hasn't sent yet
  std::vector<std::string> ListOfGarage(LoanedCars loaned) const;  // ids of their models, sorted
  // By this hash of ListOfGarage, the game finds out whether the server knows the same cars. "": no cars.
  std::string HashOfGarage(LoanedCars loaned) const;
  bool IsHashOfGarage(const std::string& serverHash) const;

  // ---- server responses
  void ParseServerGarageData(Row<DServerCall> item, int error);  // all cars, or those that the game has requested
  // Creates or updates a car. Returns true if it is new: then the caller has to store the list of cars, at the end of the response.
  bool ParseCar(const std::string& carGUID, const engine::Value& data);
  void ParseNewCars(Row<DServerCall> item, int error);  // cars that were won or bought
  void ParseDeprecatedCars(const engine::Value& data);
  engine::Shared<::DeprecatedCarsData> DeprecatedCarsData() const { return deprecatedCarsData; }  // cars withdrawn from the game

  // ---- requests
  // Requests the details of cars. Returns null if there is nothing to request.
  Row<DServerCall> GetMyCarsDetails(GarageRefreshOptions options = {}, const Callback& callback = {});
  void AddCar(Row<DCar> carData, const Callback& callback);
  // The same as AddCar, for the first car of a new player.
  void AddMissingDefaultCar(Row<DCar> carData, const Callback& callback) { AddCar(carData, callback); }
  void UnlockSpecialEventCar(engine::Shared<SpecialEventInfo> specialEventInfo, const Callback& callback);

  // ---- changes on this device only
  void MigrateSpecialCarToGarage(const std::string& carGUID);  // the player keeps the car after winning its event
  void RemoveFailedSpecialCar(const std::string& carGUID);     // removes a car on loan after the player has lost its event

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  const Cars& SpecialCars() const { return special.ByGuid(); }
  bool IsSpecialCarInGarage(const UserCarData* car) const { return car && GetSpecialCar(car->GUID()); }
  bool IsSpecialCarInGarage(Row<DCar> model) const { return bool(special.Find(model)); }
  std::vector<std::string> GetCarGUIDs(const std::vector<std::string>& listOfNames, LoanedCars loaned) const;
  void AddCars(const std::vector<Row<DCar>>& cars, const Callback& callback);
  void RemoveCar(const std::string& GUID, const Callback& callback);  // sells an owned car
  void RemoveAllCars();
  void ForceSaveGarageCache() const;

 private:
  // ---- cars
  std::vector<Car> AllCars(LoanedCars loaned) const;
  template <class Predicate> bool AnyCar(LoanedCars loaned, Predicate predicate) const {
    return std::ranges::any_of(AllCars(loaned), predicate);
  }
  void RemoveMissing(const engine::Value::Map& incomingCars);          // removes all cars but these, which are listed by guid
  void ForceCarRemove(const std::string& carGUID, LoanedCars loaned);  // removes the car only on this device
  void SetGarageCache() const;
  GarageCars stored;   // the player's own cars
  GarageCars special;  // cars on loan
  engine::Shared<::DeprecatedCarsData> deprecatedCarsData;

  // ---- requests
  // Sends a server call. The inventory parses the response first and may end its processing; otherwise `handler` handles it.
  using ResponseHandler = void (UserGarageData::*)(Row<DServerCall> item, int error, const Callback& callback);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback, ResponseHandler handler);
  void OnCarAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnMultipleCarsAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnCarRemoved(Row<DServerCall> item, int error, const Callback& callback);
  engine::Routine RemoveAllCarsRoutine();
  bool inRemoveSequence = false;  // RemoveAllCars is running
};
