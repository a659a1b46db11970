#include "core/QuonLog.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;
using Importance = QuonLog::Importance;

// ---- responses

void UserGarageData::ParseServerGarageData(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return;
  const Value& data = item->GetData();
  bool isNewCar = false;
  std::vector<std::string> incoming;
  for (auto& [guid, car] : data["cars"].AsMap()) {
    if (!car.IsMap()) continue;
    if (car["name"].IsText()) incoming.push_back(car["name"].AsText());
    ParseCar(guid, car, isNewCar);
  }
  if (!item->PassedData().Has("carIDs"))
    RemoveMissing(incoming, LoanedCars::Include);  // with carIDs, only some cars were requested
  if (isNewCar) SetGarageCache();
  UserCarData::ForceRefreshAllGlobalBonuses();
  if (data["bonusUpgradePoints"].IsNumber()) {
    Storage::User().SetBonusUpgradePoints(data["bonusUpgradePoints"].AsInt());
    QuonLog::Log(
        "ParseServerGarageData - bonusUpgradePoints found " + data["bonusUpgradePoints"].ToText(), Importance::Development);
  }
  ParseCustomiseParts(item);
}

void UserGarageData::ParseCar(const std::string& carGUID, const Value& data, bool& isNewCar) {
  const std::string& name = data["name"].AsText();
  if (!Data_Cars::car().Item(name)) return QuonLog::LogError("Car data for an unknown car. Ignoring from garage. Data = " + name);
  const bool isOnLoan = data.Has("loanExpires");
  CarSet& target = isOnLoan ? special : stored;
  CarSet& other = isOnLoan ? stored : special;
  Car car = other.Remove(carGUID);
  const bool hasMoved = bool(car);
  if (!car) car = target.Find(carGUID);
  if (!car) {
    car = engine::MakeShared<UserCarData>(carGUID, name);
    isNewCar = true;
  }
  car->ParseServerCarData(data);
  target.Add(car);
  if (hasMoved) SetGarageCache();
}

void UserGarageData::RemoveMissing(const std::vector<std::string>& incomingCars, LoanedCars loaned) {
  if (incomingCars.empty()) return;
  for (const Car& car : AllCars(loaned)) {
    if (std::ranges::count(incomingCars, car->CarID())) continue;
    QuonLog::Log("UserGarageData::RemoveMissing:: CarName missing incoming: Removing:" + car->GUID(), Importance::Development);
    ForceCarRemove(car->GUID(), LoanedCars::Include);
  }
}

void UserGarageData::ParseNewCars(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return;
  const Value& added = item->GetData()["carsAdd"];
  bool isNewCar = false;
  for (const Value& car : added["success"].AsList())
    if (car.IsMap()) ParseCar(car["id"].ToText(), car, isNewCar);
  if (isNewCar) SetGarageCache();
  std::string failed;
  for (const Value& car : added["failed"].AsList()) {
    if (!car.Has("carName")) continue;
    failed += "\n CAR: " + car["carName"].ToText();
    if (car.Has("reason")) failed += ". REASON: " + car["reason"].ToText();
  }
  if (!failed.empty()) QuonLog::LogError("Cars could not be added to garage:\n" + failed);
}

void UserGarageData::ParseDeprecatedCars(const Value& data) {
  if (!data.IsMap()) return QuonLog::LogError("Could not parse Deprecated Cars data correctly from SessionInit");
  deprecatedCarsData = engine::MakeShared<::DeprecatedCarsData>();
  deprecatedCarsData->Parse(data);
}

// ---- requests

void UserGarageData::Call(Row<DServerCall> call, Value::List values, const Callback& callback, ResponseHandler handler) {
  call->Call(std::move(values), engine::To(this, [this, callback, handler](Row<DServerCall> item, int error) {
    if (Storage::User().InventoryData().ParseInventoryItemsChanged(item, error)) (this->*handler)(item, error, callback);
  }));
}

Row<DServerCall> UserGarageData::GetMyCarsDetails(GarageRefreshOptions options, const Callback& callback) {
  Value::List values;
  if (!options.forceRefreshAll) {
    const std::vector<std::string> unknown = GetCarsThatRequireRefresh();
    if (unknown.empty()) {
      callback(nullptr, ErrorCode::SUCCESS);
      return nullptr;
    }
    values.push_back(Value::List(unknown.begin(), unknown.end()));
  }
  const Row<DServerCall> call = Data_Common::ServerCalls().carGetAllDetails();
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseServerGarageData(item, error);
    Storage::User().CalculateUserLevel();
    callback(item, error);
  }));
  return call;
}

static Value PartsOf(Row<DCar> car, const DCar::Descriptor& look) {
  const std::vector<std::string> parts = DCar::GetCosmeticPartsFromCar(&look);
  return Value::Map{{car->id, Value::List(parts.begin(), parts.end())}};
}

void UserGarageData::AddCar(Row<DCar> carData, const Callback& callback) {
  if (!carData) {
    QuonLog::LogError("A car can't be added to the garage: it is null");
    return callback(nullptr, ErrorCode::GARAGE_CAR_INVALID);
  }
  int preset = 0;
  const auto look = carData->GetRandomPresetDescriptor(preset);
  Call(Data_Common::ServerCalls().carAdd(),
      {/*items=*/nullptr, carData->id, look->Serialize(), PartsOf(carData, *look),
          DUpgradeData::GetUpgradeData(carData)->CalculatePI(/*level=*/0), preset + 1},
      callback, &UserGarageData::OnCarAdded);
}

void UserGarageData::AddCars(const std::vector<Row<DCar>>& cars, const Callback& callback) {
  if (cars.empty()) return AddCar(nullptr, callback);
  Value newCars, carParts;
  RewardData::CompileNewCarsForServer(cars, newCars, carParts);
  Call(
      Data_Common::ServerCalls().carsAdd(), {/*items=*/nullptr, newCars, carParts}, callback, &UserGarageData::OnMultipleCarsAdded);
}

void UserGarageData::UnlockSpecialEventCar(engine::Shared<SpecialEventInfo> specialEventInfo, const Callback& callback) {
  const Row<DCar> car = Data_Cars::car().Item(specialEventInfo->SpecialEvent()->eventCar);
  if (!car) return AddCar(nullptr, callback);
  Call(Data_Common::ServerCalls().carAddSpecialEvent(), {specialEventInfo->ID(), PartsOf(car, *car->GetDefaultDescriptor())},
      callback, &UserGarageData::OnCarAdded);
}

void UserGarageData::OnCarAdded(Row<DServerCall> item, int error, const Callback& callback) {
  if (error == ErrorCode::CAR_ALREADY_OWNED) GetMyCarsDetails({.forceRefreshAll = true});
  if (error == ErrorCode::SUCCESS) {
    const std::string guid = item->GetItem("carID").ToText();
    bool isNewCar = false;
    ParseCar(guid, item->GetData()["carDetails"], isNewCar);
    if (isNewCar) {
      const Car car = stored.Find(guid) ? stored.Find(guid) : special.Find(guid);
      car->SetNew(true);
      car->SetNewCarVisualsFromServer(car->CarCustomiseData(), nullptr);
    }
    SetGarageCache();
    Storage::User().ProgressData().ParseServerSpecialEventData(item, error);
  }
  callback(item, error);
}

void UserGarageData::OnMultipleCarsAdded(Row<DServerCall> item, int error, const Callback& callback) {
  if (error == ErrorCode::CAR_ALREADY_OWNED) GetMyCarsDetails({.forceRefreshAll = true});
  callback(item, error);  // the inventory has already passed the cars to ParseNewCars
}

void UserGarageData::RemoveCar(const std::string& GUID, const Callback& callback) {
  if (!IsCarInGarage(GUID)) return callback(nullptr, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  Call(Data_Common::ServerCalls().carSell(), {/*items=*/nullptr, GUID, /*canRemoveLastCar=*/1}, callback,
      &UserGarageData::OnCarRemoved);
}

void UserGarageData::OnCarRemoved(Row<DServerCall> item, int error, const Callback& callback) {
  if (error == ErrorCode::SUCCESS || error == ErrorCode::GARAGE_CAR_DOES_NOT_EXIST) {
    const Value& sold = item->GetData()["soldCarID"];  // missing if the server refused
    const Value& removed = sold.IsNone() ? item->PassedData()["carID"] : sold;
    ForceCarRemove(removed.ToText(), LoanedCars::Exclude);
  }
  callback(item, error);
}

void UserGarageData::RemoveAllCars() {
  if (!inRemoveSequence && GetNumberOfCarsInGarage(LoanedCars::Include)) ProfileRoutines::Start(RemoveAllCarsRoutine());
}

engine::Routine UserGarageData::RemoveAllCarsRoutine() {
  constexpr float pauseBetweenCars = .0522f;  // s
  inRemoveSequence = true;
  const Row<DServerCall> call = Data_Common::ServerCalls().carSell();
  for (const Car& car : AllCars(LoanedCars::Exclude)) {
    co_await engine::Until([call] { return call->CanStartCall(); });  // the call handles one car at a time
    RemoveCar(car->GUID(), {});
    ForceCarRemove(car->GUID(), LoanedCars::Include);
    co_await engine::Seconds(pauseBetweenCars);
  }
  inRemoveSequence = false;
}
