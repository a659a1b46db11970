/*
 * Answers questions about the player's cars and changes the collections behind them on this
 * device. Many lookups go through AllCars or AnyCar, which read the player's own cars and, on
 * request, those on loan. The methods that add or remove a car call SetGarageCache, which writes
 * both collections to storage and refreshes the bonuses. LoadLocalCache reads the same two entries
 * back, and DeleteLocalCache deletes them and then loads again.
 */
#include "game/profile/UserGarageData.h"
#include "core/QuonLog.h"
#include "engine/net/Ciphers.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"

using Car = UserGarageData::Car;

// ---- lookups

std::vector<Car> UserGarageData::AllCars(LoanedCars loaned) const {
  // Builds a separate list, so callers such as RemoveMissing can remove cars from the collections
  // while they go through it.
  std::vector<Car> cars;
  for (auto& [guid, car] : stored.ByGuid()) cars.push_back(car);
  if (loaned == LoanedCars::Include)
    for (auto& [guid, car] : special.ByGuid()) cars.push_back(car);
  return cars;
}

Car UserGarageData::GetTypeOfCarFromGarage(Row<DCar> model, LoanedCars loaned) const {
  // The player's own car wins over one of the same model on loan.
  if (const Car owned = stored.Find(model)) return owned;
  return loaned == LoanedCars::Include ? special.Find(model) : nullptr;
}

int UserGarageData::GetNumberOfCarsInGarage(LoanedCars loaned) const { return int(AllCars(loaned).size()); }
bool UserGarageData::IsCarInGarage(const std::string& carID, LoanedCars loaned) const {
  return AnyCar(loaned, [&](const Car& car) { return car->CarID() == carID; });
}
bool UserGarageData::IsCarInGarage(eCarType carType, LoanedCars loaned) const {
  return AnyCar(loaned, [&](const Car& car) { return car->DCar()->carType == carType; });
}
bool UserGarageData::IsCarInGarage(eCarTier carTier, LoanedCars loaned) const {
  return AnyCar(loaned, [&](const Car& car) { return car->DCar()->tier == carTier; });
}
bool UserGarageData::HasAnyCarsOfRarity(eRarity rarity, LoanedCars loaned) const {
  return AnyCar(loaned, [&](const Car& car) { return car->DCar()->rarity == rarity; });
}
bool UserGarageData::IsAnyCarNew() const {
  return AnyCar(LoanedCars::Exclude, [](const Car& car) { return car->IsNew(); });
}
bool UserGarageData::IsAnyCarUpgradeable() const {
  return AnyCar(LoanedCars::Include, [](const Car& car) { return car->CanCarBeUpgraded(); });
}
bool UserGarageData::IsAnyCarUpgradeableAndCanAfford() const {
  const int cash = Storage::User().Cash();
  return AnyCar(LoanedCars::Include, [&](const Car& car) {
    // The cost is looked up only if the car can be upgraded. Cash equal to the cost is enough: 500
    // for an upgrade of 500 gives true.
    return car->CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car->DCar(), car->GetUpgradeLevel()) <= cash;
  });
}

std::vector<std::string> UserGarageData::GetCarsThatRequireRefresh() const {
  std::vector<std::string> guids;
  for (const Car& car : AllCars(LoanedCars::Include))
    if (!car->IsDataInitialised()) guids.push_back(car->GUID());
  return guids;
}
std::vector<std::string> UserGarageData::ListOfGarage(LoanedCars loaned) const {
  std::vector<std::string> ids;
  for (const Car& car : AllCars(loaned)) ids.push_back(car->CarID());
  // Sorted, the same models give the same hash, whatever the order of the cars in the collections.
  // Two cars of one model leave its id in the list twice.
  std::ranges::sort(ids);
  return ids;
}
std::string UserGarageData::HashOfGarage(LoanedCars loaned) const {
  std::string ids;  // in the same format as in HashOfModels in server/calls/Garage.cpp
  // Joined without separators: a "suv" and a "civic" give "civicsuv", whose MD5 is the hash.
  for (auto& id : ListOfGarage(loaned)) ids += id;
  return ids.empty() ? "" : engine::ToHex(engine::Md5(ids));
}
bool UserGarageData::IsHashOfGarage(const std::string& serverHash) const {
  const std::string hash = HashOfGarage(LoanedCars::Include);
  const std::string hashes = "current:[" + hash + "] server:[" + serverHash + "]";
  const bool isSame = hash == serverHash;
  if (isSame) QuonLog::Log("Hash is the same: " + hashes, QuonLog::Importance::Development);
  else QuonLog::LogWarning("UserAccountData::carData Hash is NOT the same: " + hashes);
  return isSame;
}

// ---- adding and removing cars

void UserGarageData::ForceCarRemove(const std::string& carGUID, LoanedCars loaned) {
  Car car = stored.Remove(carGUID);
  if (!car && loaned == LoanedCars::Include) car = special.Remove(carGUID);
  // An unknown guid changes and saves nothing. RemoveAllCarsRoutine relies on this, as the
  // response to each sale asks to remove the car again.
  if (!car) return;
  car->DeleteCache();
  SetGarageCache();
}

void UserGarageData::MigrateSpecialCarToGarage(const std::string& carGUID) {
  const Car car = special.Remove(carGUID);
  if (!car) return;
  if (stored.Find(car->DCar())) {  // bought in the meantime: the bought car stays, and may have a higher level now
    // Here the car on loan is simply dropped. The response to the refresh calculates the user
    // level once more.
    GetMyCarsDetails({.forceRefreshAll = true});
  } else {
    stored.Add(car);
    car->CarNoLongerOnLoan();
  }
  // Needed in both cases, since the car has left the special cars.
  SetGarageCache();
  Storage::User().CalculateUserLevel();
}

void UserGarageData::RemoveFailedSpecialCar(const std::string& carGUID) {
  if (special.Remove(carGUID)) SetGarageCache();
}

// ---- local cache

void UserGarageData::SetGarageCache() const {
  stored.Save("garage_standard");
  special.Save("garage_special");
  UserCarData::ForceRefreshAllGlobalBonuses();  // global bonuses depend on the cars in the garage
}

void UserGarageData::LoadLocalCache() {
  stored.Load("garage_standard");
  special.Load("garage_special");
  UserCarData::ForceRefreshAllGlobalBonuses();
  LoadParts();
  Storage::User().CalculateUserLevel();
}

void UserGarageData::DeleteLocalCache() {
  UserCarData::DeleteAllFavourites();
  // Comes before the reload, while the lists in memory still tell which cars have a cache to
  // delete.
  for (const Car& car : AllCars(LoanedCars::Include)) car->DeleteCache();
  DeleteDict("garage_standard");
  DeleteDict("garage_special");
  DeleteParts();
  deprecatedCarsData = nullptr;
  // Reads storage after the deletions, so that memory follows it. LoadParts, for one, clears both
  // maps of parts before it reads.
  LoadLocalCache();
}

// ---- not called by the game yet

std::vector<std::string> UserGarageData::GetCarGUIDs(const std::vector<std::string>& listOfNames, LoanedCars loaned) const {
  const std::vector<Car> cars = AllCars(loaned);
  std::vector<std::string> guids;
  // The guids follow the order of the names. A name given twice gives its cars twice, and two cars
  // of one model both appear.
  for (auto& name : listOfNames)
    for (const Car& car : cars)
      if (car->CarID() == name) guids.push_back(car->GUID());
  return guids;
}

void UserGarageData::ForceSaveGarageCache() const {
  QuonLog::Log("UserGarageData::ForceSaveGarageCache", QuonLog::Importance::Development);
  SetGarageCache();
}
