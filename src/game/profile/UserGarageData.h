#pragma once
#include <set>
#include "engine/core/OrderedMap.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"

class DeprecatedCarsData;
class SpecialEventInfo;

// The cars that the player has: those owned, and special ones on loan for an event; and which parts they may wear. It reads
// what the server says of them, and asks it to add, sell and tell of cars.
//   UserGarageData.cpp          what is there, and what the device remembers
//   UserGarageDataParts.cpp     parts, unlocked and new
//   UserGarageDataServer.cpp    answers and requests
class UserGarageData : public Storage {
 public:
  using Car = engine::Shared<UserCarData>;
  using Cars = engine::OrderedMap<std::string, Car>;  // by their own ids
  using Callback = delegateLoaded;                    // the call or none; -1, or what went wrong

  // ---- what is there; none when it isn't
  const Cars& StoredCars() const { return stored.byGuid; }
  const Cars& SpecialCars() const { return special.byGuid; }
  Car GetCar(const std::string& carGUID) const { return stored.Find(carGUID); }
  Car GetSpecialCar(const std::string& carGUID) const { return special.Find(carGUID); }
  Car GetTypeOfCarFromGarage(Row<DCar> car, bool includeSpecialCars) const;
  Car GetTypeOfCarFromGarage(Row<DCar> car, bool* isSpecialCar = nullptr) const;  // owned or special
  Car GetTypeOfCarFromGarage(const std::string& carId, bool* isSpecialCar = nullptr) const;
  int GetNumberOfCarsInGarage(bool includeSpecialCars) const;

  bool IsCarInGarage(const std::string& GUID) const { return bool(GetCar(GUID)); }
  bool IsCarInGarage(const UserCarData* car) const { return car && IsCarInGarage(car->GUID()); }
  bool IsCarInGarage(Row<DCar> car, bool includeSpecialCars) const { return bool(GetTypeOfCarFromGarage(car, includeSpecialCars)); }
  bool IsCarInGarage(Row<DCar> car, bool* isSpecialCar) const { return bool(GetTypeOfCarFromGarage(car, isSpecialCar)); }
  bool IsCarInGarage(const std::string& carID, bool includeSpecialCars) const;
  bool IsCarInGarage(eCarType carType, bool includeSpecialCars) const;
  bool IsCarInGarage(eCarTier carTier, bool includeSpecialCars) const;
  bool HasAnyCarsOfRarity(eRarity rarity, bool includeSpecialCars = false) const;
  bool IsSpecialCarInGarage(const UserCarData* car) const { return car && GetSpecialCar(car->GUID()); }
  bool IsSpecialCarInGarage(Row<DCar> car) const { return special.byDCar.contains(car); }
  bool IsAnyCarNew() const;
  bool IsAnyCarUpgradeable() const;
  bool IsAnyCarUpgradeableAndCanAfford() const;
  std::vector<std::string> GetCarsThatRequireRefresh() const;            // own ids
  std::vector<std::string> ListOfGarage(bool includeSpecialCars) const;  // ids of definitions, sorted
  std::vector<std::string> GetCarGUIDs(const std::vector<std::string>& listOfNames, bool includeSpecialCars) const;
  std::string HashOfGarage(bool includeSpecialCars) const;   // of all ids of definitions; "": no cars
  bool IsHashOfGarage(const std::string& serverHash) const;  // false: this device knows of other cars than the server

  // ---- parts
  using Parts = std::set<std::string>;
  bool IsCustomisePartUnlocked(Row<DCar> car, Row<DPart> part) const;
  bool IsCustomisePartNew(Row<DCar> car, Row<DPart> part) const;
  const Parts* GetPurchasesForCar(Row<DCar> car) const;
  void SetPartAsNotNew(Row<DCar> car, Row<DPart> part);
  void SetAllPartForLevelNew(Row<DCar> car, int level);

  // ---- what the server says
  void ParseServerGarageData(Row<DServerCall> item, int error);
  void ParseCar(const std::string& carGUID, const engine::Value& data, bool& isNewCar);
  void ParseNewCars(Row<DServerCall> item, int error);
  void ParseCustomiseParts(Row<DServerCall> item);
  void ParseDeprecatedCars(const engine::Value& data);
  engine::Shared<::DeprecatedCarsData> DeprecatedCarsData() const { return deprecatedCarsData; }  // cars withdrawn from the game

  // ---- requests
  // of those not known yet, or all; none: nothing to ask
  Row<DServerCall> GetMyCarsDetails(bool forceRefreshAll, const Callback& callback);
  void AddCar(Row<DCar> carData, const Callback& callback);
  void AddMissingDefaultCar(Row<DCar> carData, const Callback& callback) { AddCar(carData, callback); }
  void AddCars(const std::vector<Row<DCar>>& cars, const Callback& callback);
  void UnlockSpecialEventCar(engine::Shared<SpecialEventInfo> specialEventInfo, const Callback& callback);
  void RemoveCar(const std::string& GUID, const Callback& callback);
  void RemoveAllCars();
  void MigrateSpecialCarToGarage(const std::string& carGUID);                // its event was won
  void RemoveFailedSpecialCar(const std::string& carGUID);                   // lost
  void ForceCarRemove(const std::string& carGUID, bool includeSpecialCars);  // on this device only

  void ForceSaveGarageCache() const;
  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  struct Set {
    Cars byGuid;
    engine::OrderedMap<Row<DCar>, Car> byDCar;  // the latest of each
    Car Find(const std::string& guid) const;
    Car Find(Row<DCar> car) const;
    void Put(const Car& car);
    Car Remove(const std::string& guid);  // none: it wasn't there
    void Load(const std::string& key);
    void Save(const std::string& key) const;
  };
  std::vector<Car> AllCars(bool includeSpecialCars) const;
  template <class Fits> bool AnyCar(bool includeSpecialCars, Fits fits) const {
    return std::ranges::any_of(AllCars(includeSpecialCars), fits);
  }
  void RemoveMissing(const std::vector<std::string>& incomingCars, bool includeSpecialCars);
  void SetGarageCache() const;
  bool ParseParts(const std::string& carID, const engine::Value& parts);  // true: there are new ones
  void LoadParts();
  void DeleteParts();
  void SetPartsCache(const std::string& carID, bool setOwnedParts, bool setNewParts) const;
  // Asks the server. Its answer goes to the inventory first, which may take it over, then to one of the operations below.
  using Answer = void (UserGarageData::*)(Row<DServerCall> item, int error, const Callback& callback);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback, Answer answer);
  void OnCarAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnMultipleCarsAdded(Row<DServerCall> item, int error, const Callback& callback);
  void OnCarRemoved(Row<DServerCall> item, int error, const Callback& callback);
  engine::Routine RemoveAllCarsRoutine();

  Set stored, special;
  using PartsOfCars = std::map<std::string, Parts>;  // by ids of definitions
  PartsOfCars unlockedCarParts, newCarParts;
  bool inRemoveSequence = false;
  engine::Shared<::DeprecatedCarsData> deprecatedCarsData;
};
