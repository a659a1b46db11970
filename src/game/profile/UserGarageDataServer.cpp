/*
 * Sends the garage's requests to the server and applies the responses to the stored and special
 * cars. Requests that add or sell cars go through Call, which lets the inventory read the response
 * first and then runs a handler such as OnCarAdded; GetMyCarsDetails calls the server directly and
 * passes the response to ParseServerGarageData. Either way, the data of a single car ends up in
 * ParseCar, which updates the collections and reports whether the car is new. The callers save the
 * garage after new cars, and the requester's callback comes last, when the garage is up to date
 * with the response.
 */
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

// ---- responses

void UserGarageData::ParseServerGarageData(Row<DServerCall> item, int error) {
  // After an error, the cars, parts and points stay as they were.
  if (error != ErrorCode::SUCCESS) return;
  const Value& data = item->GetData();
  const Value::Map& cars = data["cars"].AsMap();
  bool isAnyNew = false;
  for (auto& [guid, car] : cars)
    if (car.IsMap() && ParseCar(guid, car)) isAnyNew = true;
  const bool hasAllCars = !item->PassedData().Has("carIDs");  // without "carIDs", the game has requested all cars
  // A response to a request for certain guids lacks the other cars only because nobody asked for
  // them. With cars A, B and C and a request for B, removing the missing ones would delete A and
  // C.
  if (hasAllCars) RemoveMissing(cars);
  // Removed and moved cars have been saved already, by ForceCarRemove and ParseCar.
  if (isAnyNew) SetGarageCache();
  // Runs even if nothing was saved, because the details of known cars may have changed.
  UserCarData::ForceRefreshAllGlobalBonuses();
  if (const Value& points = data["bonusUpgradePoints"]; points.IsNumber()) {
    Storage::User().SetBonusUpgradePoints(points.AsInt());
    QuonLog::Log("ParseServerGarageData - bonusUpgradePoints found " + points.ToText(), QuonLog::Importance::Development);
  }
  ParseCustomiseParts(item);
}

// A car on loan is among the special cars, any other car among the stored cars. It moves when its loan begins or ends.
bool UserGarageData::ParseCar(const std::string& carGUID, const Value& data) {
  const std::string& model = data["name"].AsText();
  // Returns before either collection is touched, so a car that already has this guid stays as it
  // is.
  if (!Data_Cars::car().Item(model)) {
    QuonLog::LogError("Car data for an unknown car. Ignoring from garage. Data = " + model);
    return false;
  }
  // The presence of the key decides, not its value.
  const bool isOnLoan = data.Has("loanExpires");
  GarageCars& target = isOnLoan ? special : stored;
  GarageCars& other = isOnLoan ? stored : special;
  // Taking the car out of the other collection first keeps a guid from being in both. When a loan
  // ends, the data has no "loanExpires": the car leaves the special cars, and the same object is
  // updated and added to the stored ones.
  const Car moved = other.Remove(carGUID);
  Car car = moved ? moved : target.Find(carGUID);
  const bool isNew = !car;
  if (isNew) car = engine::MakeShared<UserCarData>(carGUID, model);
  car->ParseServerCarData(data);
  target.Add(car);
  // A moved car isn't new, so the return value wouldn't make the caller save it.
  if (moved) SetGarageCache();
  return isNew;
}

void UserGarageData::RemoveMissing(const Value::Map& incomingCars) {
  if (incomingCars.empty()) return;  // every player has a car, so an empty map means that the response has no list of cars
  // AllCars returns a copy, which the removals inside the loop don't affect.
  for (const Car& car : AllCars(LoanedCars::Include)) {
    if (incomingCars.contains(car->GUID())) continue;
    QuonLog::Log(
        "UserGarageData::RemoveMissing:: CarName missing incoming: Removing:" + car->GUID(), QuonLog::Importance::Development);
    ForceCarRemove(car->GUID(), LoanedCars::Include);
  }
}

void UserGarageData::ParseNewCars(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return;
  const Value& added = item->GetData()["carsAdd"];
  bool isAnyNew = false;
  for (const Value& car : added["success"].AsList())
    if (car.IsMap() && ParseCar(car["id"].ToText(), car)) isAnyNew = true;
  // One save after the loop covers all new cars.
  if (isAnyNew) SetGarageCache();

  std::string failed;
  // Gathers the refusals into a single log entry. A car "civic" with the reason "owned" adds the
  // line "CAR: civic. REASON: owned"; an entry without a name is skipped.
  for (const Value& car : added["failed"].AsList()) {
    if (!car.Has("carName")) continue;
    failed += "\n CAR: " + car["carName"].ToText();
    if (car.Has("reason")) failed += ". REASON: " + car["reason"].ToText();
  }
  if (!failed.empty()) QuonLog::LogError("Cars could not be added to garage:\n" + failed);
}

void UserGarageData::ParseDeprecatedCars(const Value& data) {
  if (!data.IsMap()) return QuonLog::LogError("Could not parse Deprecated Cars data correctly from SessionInit");
  // A new object replaces the previous one, so whoever still holds that one doesn't see it change.
  // Data that isn't a map leaves the previous object in place.
  deprecatedCarsData = engine::MakeShared<::DeprecatedCarsData>();
  deprecatedCarsData->Parse(data);
}

// ---- requests

void UserGarageData::Call(Row<DServerCall> call, Value::List values, const Callback& callback, ResponseHandler handler) {
  // The callback is captured by value, because the response may come after the caller's own has
  // gone.
  call->Call(std::move(values), engine::To(this, [this, callback, handler](Row<DServerCall> item, int error) {
    const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
    // For a repeated call, neither the handler nor the callback runs at this point.
    if (!isRepeated) (this->*handler)(item, error, callback);  // otherwise a popup offers the missing currency first
  }));
}

Row<DServerCall> UserGarageData::GetMyCarsDetails(GarageRefreshOptions options, const Callback& callback) {
  Value::List values;
  if (!options.forceRefreshAll) {
    const std::vector<std::string> unknown = GetCarsThatRequireRefresh();
    if (unknown.empty()) {
      // Nothing is missing, so the callback runs at once, before this method returns, and gets
      // null instead of a call.
      callback(nullptr, ErrorCode::SUCCESS);
      return nullptr;
    }
    // The guids are one value, a list within the list. With forceRefreshAll it is left out, and
    // ParseServerGarageData then also removes cars that the response lacks.
    values.push_back(Value::List(unknown.begin(), unknown.end()));
  }
  const Row<DServerCall> call = Data_Common::ServerCalls().carGetAllDetails();
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseServerGarageData(item, error);
    // Comes before the callback, which can thus rely on the new level. Both run after an error
    // too.
    Storage::User().CalculateUserLevel();
    callback(item, error);
  }));
  return call;
}

static Value PartsOf(Row<DCar> car, const DCar::Descriptor& look) {
  const std::vector<std::string> parts = DCar::GetCosmeticPartsFromCar(&look);
  // Gives a map with the car's id as its only key, such as {"suv": ["rimHyper", "none"]}.
  // ParseCustomiseParts reads the same shape from responses.
  return Value::Map{{car->id, Value::List(parts.begin(), parts.end())}};
}

static void RefuseMissingCar(const UserGarageData::Callback& callback) {
  QuonLog::LogError("Car data is empty. Please pass valid car data");
  // No request is sent, and the callback gets null as the call, so it has to check the error
  // before it uses the call.
  callback(nullptr, ErrorCode::GARAGE_CAR_INVALID);
}

void UserGarageData::AddCar(Row<DCar> carData, const Callback& callback) {
  if (!carData) return RefuseMissingCar(callback);
  const auto [preset, look] = carData->GetRandomPresetDescriptor();
  const int presetNumber = preset + 1;  // the server counts presets from 1
  // Level 0, as a car that has just been added has no upgrades.
  const int performanceIndex = DUpgradeData::GetUpgradeData(carData)->CalculatePI(/*level=*/0);
  Call(Data_Common::ServerCalls().carAdd(),
      {/*items=*/nullptr, carData->id, look->Serialize(), PartsOf(carData, *look), performanceIndex, presetNumber}, callback,
      &UserGarageData::OnCarAdded);
}

void UserGarageData::UnlockSpecialEventCar(engine::Shared<SpecialEventInfo> specialEventInfo, const Callback& callback) {
  // The event must not be null. Its car gets the default look, not a random preset as in AddCar.
  const Row<DCar> car = Data_Cars::car().Item(specialEventInfo->SpecialEvent()->eventCar);
  if (!car) return RefuseMissingCar(callback);
  Call(Data_Common::ServerCalls().carAddSpecialEvent(), {specialEventInfo->ID(), PartsOf(car, *car->GetDefaultDescriptor())},
      callback, &UserGarageData::OnCarAdded);
}

void UserGarageData::OnCarAdded(Row<DServerCall> item, int error, const Callback& callback) {
  // The server has a car that this device may lack, hence the refresh of all cars. The callback
  // doesn't wait for it and gets the error right away.
  if (error == ErrorCode::CAR_ALREADY_OWNED) GetMyCarsDetails({.forceRefreshAll = true});
  if (error != ErrorCode::SUCCESS) return callback(item, error);

  const std::string guid = item->GetItem("carID").ToText();
  const bool isNew = ParseCar(guid, item->GetData()["carDetails"]);  // false if the garage has the car already
  if (isNew) {
    const Car owned = GetCar(guid);
    // ParseCar has just put the new car into one of the two collections, depending on its loan, so
    // one of these lookups finds it.
    const Car car = owned ? owned : GetSpecialCar(guid);
    car->SetNew(true);
    car->SetNewCarVisualsFromServer(car->CarCustomiseData(), nullptr);  // adds the types of parts that the look doesn't mention
  }
  // Saves even if the car isn't new, after its details or its look may have changed.
  SetGarageCache();
  Storage::User().ProgressData().ParseServerSpecialEventData(item, error);
  callback(item, error);
}

// ---- not called by the game yet

void UserGarageData::AddCars(const std::vector<Row<DCar>>& cars, const Callback& callback) {
  if (cars.empty()) return RefuseMissingCar(callback);
  const auto added = RewardData::CompileNewCarsForServer(cars);
  Call(Data_Common::ServerCalls().carsAdd(), {added.items, added.newCars, added.carParts}, callback,
      &UserGarageData::OnMultipleCarsAdded);
}

void UserGarageData::OnMultipleCarsAdded(Row<DServerCall> item, int error, const Callback& callback) {
  if (error == ErrorCode::CAR_ALREADY_OWNED) GetMyCarsDetails({.forceRefreshAll = true});
  callback(item, error);  // the inventory has already passed the cars to ParseNewCars
}

void UserGarageData::RemoveCar(const std::string& GUID, const Callback& callback) {
  // Looks only among the player's own cars, so a car on loan is refused without a server call.
  if (!IsCarInGarage(GUID)) return callback(nullptr, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  constexpr int canRemoveLastCar = 1;
  Call(Data_Common::ServerCalls().carSell(), {/*items=*/nullptr, GUID, canRemoveLastCar}, callback, &UserGarageData::OnCarRemoved);
}

void UserGarageData::OnCarRemoved(Row<DServerCall> item, int error, const Callback& callback) {
  // If the server doesn't know the car, the copy on this device has to go as well.
  if (error == ErrorCode::SUCCESS || error == ErrorCode::GARAGE_CAR_DOES_NOT_EXIST) {
    const Value& sold = item->GetData()["soldCarID"];
    const Value& removed = sold.IsNone() ? item->PassedData()["carID"] : sold;  // a refusal doesn't repeat the id
    ForceCarRemove(removed.ToText(), LoanedCars::Exclude);
  }
  callback(item, error);
}

void UserGarageData::RemoveAllCars() {
  // The flag keeps a second sequence from starting while one is running.
  if (!inRemoveSequence && GetNumberOfCarsInGarage(LoanedCars::Include)) ProfileRoutines::Start(RemoveAllCarsRoutine());
}

engine::Routine UserGarageData::RemoveAllCarsRoutine() {
  constexpr float pauseBetweenCars = .0522f;  // s; spares the server
  inRemoveSequence = true;
  const Row<DServerCall> call = Data_Common::ServerCalls().carSell();
  // Goes through a copy of the list, since each round removes a car from the collection.
  for (const Car& car : AllCars(LoanedCars::Exclude)) {
    co_await engine::Until([call] { return call->CanStartCall(); });  // the call handles one car at a time
    // Has to come before ForceCarRemove: once the car is gone from this device, RemoveCar would
    // refuse the guid and send nothing.
    RemoveCar(car->GUID(), {});
    ForceCarRemove(car->GUID(), LoanedCars::Include);  // removes the car at once, whatever the server responds
    co_await engine::Seconds(pauseBetweenCars);
  }
  inRemoveSequence = false;
}
