#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"

class DeprecatedCarsData;
class SpecialEventInfo;

struct GarageRefreshOptions {
  bool forceRefreshAll = false;  // all cars instead of those whose details are missing
};

// The player's cars, both owned and on loan for a special event, and the parts unlocked for them. Parses the server's data of cars,
// and sends the calls that add, sell and refresh them.
//   UserGarageData.cpp          lookups and local cache
//   UserGarageDataParts.cpp     unlocked and new parts
//   UserGarageDataServer.cpp    server calls and responses
class UserGarageData : public Storage {
 public:
  using Car = engine::Shared<UserCarData>;
  using Cars = engine::OrderedMap<std::string, Car>;  // by guid
  using Callback = delegateLoaded;                    // takes the call or null, and ErrorCode::SUCCESS or the error

  // ---- lookups, which return null if there is no such car. StoredCars are the player's own, SpecialCars those on loan.
  // GetTypeOfCarFromGarage returns the player's car of that model.
  const Cars& StoredCars() const { return stored.byGuid; }
  const Cars& SpecialCars() const { return special.byGuid; }
  Car GetCar(const std::string& carGUID) const { return stored.Find(carGUID); }
  Car GetSpecialCar(const std::string& carGUID) const { return special.Find(carGUID); }
  Car GetTypeOfCarFromGarage(Row<DCar> car, LoanedCars loaned) const;
  Car GetTypeOfCarFromGarage(Row<DCar> car, bool* isSpecialCar = nullptr) const;  // owned or special
  Car GetTypeOfCarFromGarage(const std::string& carId, bool* isSpecialCar = nullptr) const;
  int GetNumberOfCarsInGarage(LoanedCars loaned) const;

  bool IsCarInGarage(const std::string& GUID) const { return bool(GetCar(GUID)); }
  bool IsCarInGarage(const UserCarData* car) const { return car && IsCarInGarage(car->GUID()); }
  bool IsCarInGarage(Row<DCar> car, LoanedCars loaned) const { return bool(GetTypeOfCarFromGarage(car, loaned)); }
  bool IsCarInGarage(Row<DCar> car, bool* isSpecialCar) const { return bool(GetTypeOfCarFromGarage(car, isSpecialCar)); }
  bool IsCarInGarage(const std::string& carID, LoanedCars loaned) const;
  bool IsCarInGarage(eCarType carType, LoanedCars loaned) const;
  bool IsCarInGarage(eCarTier carTier, LoanedCars loaned) const;
  bool HasAnyCarsOfRarity(eRarity rarity, LoanedCars loaned = LoanedCars::Exclude) const;
  bool IsSpecialCarInGarage(const UserCarData* car) const { return car && GetSpecialCar(car->GUID()); }
  bool IsSpecialCarInGarage(Row<DCar> car) const { return special.byDCar.contains(car); }
  bool IsAnyCarNew() const;
  bool IsAnyCarUpgradeable() const;
  bool IsAnyCarUpgradeableAndCanAfford() const;
  std::vector<std::string> GetCarsThatRequireRefresh() const;      // guids
  std::vector<std::string> ListOfGarage(LoanedCars loaned) const;  // car ids, sorted
  std::string HashOfGarage(LoanedCars loaned) const;               // of all car ids; "": no cars
  bool IsHashOfGarage(const std::string& serverHash) const;        // false: the server has other cars than this device

  // ---- parts
  using Parts = std::set<std::string>;
  bool IsCustomisePartUnlocked(Row<DCar> car, Row<DPart> part) const;
  bool IsCustomisePartNew(Row<DCar> car, Row<DPart> part) const;
  void SetPartAsNotNew(Row<DCar> car, Row<DPart> part);
  void SetAllPartForLevelNew(Row<DCar> car, int level);

  // ---- server responses
  void ParseServerGarageData(Row<DServerCall> item, int error);
  void ParseCar(const std::string& carGUID, const engine::Value& data, bool& isNewCar);  // sets isNewCar if it adds the car
  void ParseNewCars(Row<DServerCall> item, int error);
  void ParseCustomiseParts(Row<DServerCall> item);
  void ParseDeprecatedCars(const engine::Value& data);
  engine::Shared<::DeprecatedCarsData> DeprecatedCarsData() const { return deprecatedCarsData; }  // cars withdrawn from the game

  // ---- requests
  // Requests the details of cars. Returns null if there is nothing to request.
  Row<DServerCall> GetMyCarsDetails(GarageRefreshOptions options = {}, const Callback& callback = {});
  void AddCar(Row<DCar> carData, const Callback& callback);
  void AddMissingDefaultCar(Row<DCar> carData, const Callback& callback) { AddCar(carData, callback); }
  void AddCars(const std::vector<Row<DCar>>& cars, const Callback& callback);
  void UnlockSpecialEventCar(engine::Shared<SpecialEventInfo> specialEventInfo, const Callback& callback);
  void RemoveCar(const std::string& GUID, const Callback& callback);
  void RemoveAllCars();
  void MigrateSpecialCarToGarage(const std::string& carGUID);          // after winning its event
  void RemoveFailedSpecialCar(const std::string& carGUID);             // after losing its event
  void ForceCarRemove(const std::string& carGUID, LoanedCars loaned);  // only on this device

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  std::vector<std::string> GetCarGUIDs(const std::vector<std::string>& listOfNames, LoanedCars loaned) const;
  const Parts* GetPurchasesForCar(Row<DCar> car) const;
  void ForceSaveGarageCache() const;

 private:
  // Either the owned cars, or those on loan.
  struct CarSet {
    Cars byGuid;
    engine::OrderedMap<Row<DCar>, Car> byDCar;  // the latest car of each type
    Car Find(const std::string& guid) const;
    Car Find(Row<DCar> car) const;
    void Add(const Car& car);
    Car Remove(const std::string& guid);  // null if there was no such car
    void Load(const std::string& key);
    void Save(const std::string& key) const;
  };
  std::vector<Car> AllCars(LoanedCars loaned) const;
  template <class Predicate> bool AnyCar(LoanedCars loaned, Predicate predicate) const {
    return std::ranges::any_of(AllCars(loaned), predicate);
  }
  void RemoveMissing(const std::vector<std::string>& incomingCars, LoanedCars loaned);
  void SetGarageCache() const;
  bool ParseParts(const std::string& carID, const engine::Value& parts);  // true if any part is new
  void LoadParts();
  void DeleteParts();
  void SetPartsCache(const std::string& carID) const;
  // Sends a server call. The inventory parses the response first and may end its processing; otherwise `handler` handles it.
  using ResponseHandler = void (UserGarageData::*)(Row<DServerCall> item, int error, const Callback& callback);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback, ResponseHandler handler);
  void OnCarAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnMultipleCarsAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnCarRemoved(Row<DServerCall> item, int error, const Callback& callback);
  engine::Routine RemoveAllCarsRoutine();

  CarSet stored;                                     // the player's own cars
  CarSet special;                                    // cars on loan
  using PartsOfCars = std::map<std::string, Parts>;  // by car id
  static void SaveParts(const char* prefix, const PartsOfCars& parts, const std::string& carID);
  PartsOfCars unlockedCarParts;
  PartsOfCars newCarParts;
  bool inRemoveSequence = false;
  engine::Shared<::DeprecatedCarsData> deprecatedCarsData;
};
