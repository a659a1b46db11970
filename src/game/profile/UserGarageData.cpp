#include "game/profile/UserGarageData.h"
#include "core/QuonLog.h"
#include "engine/net/Ciphers.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"

using Car = UserGarageData::Car;

// ---- a set of cars, owned or on loan

Car UserGarageData::CarSet::Find(const std::string& guid) const {
  const auto found = byGuid.find(guid);
  return found == byGuid.end() ? nullptr : found->second;
}
Car UserGarageData::CarSet::Find(Row<DCar> car) const {
  const auto found = latestByModel.find(car);
  return found == latestByModel.end() ? nullptr : found->second;
}
void UserGarageData::CarSet::Add(const Car& car) {
  byGuid[car->GUID()] = car;
  latestByModel[car->DCar()] = car;
}
Car UserGarageData::CarSet::Remove(const std::string& guid) {
  const Car removed = Find(guid);
  if (!removed) return nullptr;
  byGuid.erase(guid);
  latestByModel.erase(removed->DCar());
  // If the player has other cars of this model, the latest of them takes its place.
  for (auto& [id, other] : byGuid)
    if (other->DCar() == removed->DCar()) latestByModel[other->DCar()] = other;
  return removed;
}
void UserGarageData::CarSet::Load(const std::string& key) {
  byGuid.clear();
  latestByModel.clear();
  for (auto& [guid, carID] : GetDict<engine::OrderedMap<std::string, std::string>>(key)) {
    const Car car = engine::MakeShared<UserCarData>(guid, carID);
    if (!car->DCar()) continue;
    car->LoadCache();
    Add(car);
  }
}
void UserGarageData::CarSet::Save(const std::string& key) const {
  engine::OrderedMap<std::string, std::string> ids;
  for (auto& [guid, car] : byGuid) ids[guid] = car->CarID();
  SetDict(key, ids);
}

// ---- lookups

std::vector<Car> UserGarageData::AllCars(LoanedCars loaned) const {
  std::vector<Car> cars;
  for (auto& [guid, car] : stored.byGuid) cars.push_back(car);
  if (loaned == LoanedCars::Include)
    for (auto& [guid, car] : special.byGuid) cars.push_back(car);
  return cars;
}

Car UserGarageData::GetTypeOfCarFromGarage(Row<DCar> model, LoanedCars loaned) const {
  if (const Car owned = stored.Find(model)) return owned;
  return loaned == LoanedCars::Include ? special.Find(model) : nullptr;
}

int UserGarageData::GetNumberOfCarsInGarage(LoanedCars loaned) const {
  return int(stored.byGuid.size() + (loaned == LoanedCars::Include ? special.byGuid.size() : 0));
}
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
// Ignores cars on loan, unlike IsAnyCarUpgradeable.
bool UserGarageData::IsAnyCarNew() const {
  return AnyCar(LoanedCars::Exclude, [](const Car& car) { return car->IsNew(); });
}
bool UserGarageData::IsAnyCarUpgradeable() const {
  return AnyCar(LoanedCars::Include, [](const Car& car) { return car->CanCarBeUpgraded(); });
}
bool UserGarageData::IsAnyCarUpgradeableAndCanAfford() const {
  const int cash = Storage::User().Cash();
  return AnyCar(LoanedCars::Include, [&](const Car& car) {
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
  std::ranges::sort(ids);
  return ids;
}
std::string UserGarageData::HashOfGarage(LoanedCars loaned) const {
  std::string ids;
  for (auto& id : ListOfGarage(loaned)) ids += id;  // same format as in HashOfModels in server/calls/Garage.cpp
  return ids.empty() ? "" : engine::ToHex(engine::Md5(ids));
}
bool UserGarageData::IsHashOfGarage(const std::string& serverHash) const {
  const std::string hash = HashOfGarage(LoanedCars::Include);
  const std::string hashes = "current:[" + hash + "] server:[" + serverHash + "]";
  const bool isSame = hash == serverHash;
  if (isSame) QuonLog::Log("Hash is the same: " + hashes, QuonLog::Importance::Development);
  else QuonLog::LogWarning("The server's cars differ from those of the garage. Hashes: " + hashes);
  return isSame;
}

// ---- adding and removing cars

void UserGarageData::ForceCarRemove(const std::string& carGUID, LoanedCars loaned) {
  Car removed = stored.Remove(carGUID);
  if (!removed && loaned == LoanedCars::Include) removed = special.Remove(carGUID);
  if (!removed) return;
  removed->DeleteCache();
  SetGarageCache();
}

void UserGarageData::MigrateSpecialCarToGarage(const std::string& carGUID) {
  const Car car = special.Remove(carGUID);
  if (!car) return;
  if (stored.Find(car->DCar())) {  // bought in the meantime: the bought car stays, and may have a higher level now
    GetMyCarsDetails({.forceRefreshAll = true});
  } else {
    stored.Add(car);
    car->CarNoLongerOnLoan();
  }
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
  for (const Car& car : AllCars(LoanedCars::Include)) car->DeleteCache();
  DeleteDict("garage_standard");
  DeleteDict("garage_special");
  DeleteParts();
  deprecatedCarsData = nullptr;
  LoadLocalCache();
}

// ---- not called by the game yet

std::vector<std::string> UserGarageData::GetCarGUIDs(const std::vector<std::string>& listOfNames, LoanedCars loaned) const {
  const std::vector<Car> cars = AllCars(loaned);
  std::vector<std::string> guids;
  for (auto& name : listOfNames)
    for (const Car& car : cars)
      if (car->CarID() == name) guids.push_back(car->GUID());
  return guids;
}

void UserGarageData::ForceSaveGarageCache() const {
  QuonLog::Log("UserGarageData::ForceSaveGarageCache", QuonLog::Importance::Development);
  SetGarageCache();
}
