/*
 * Keeps a car's state in step with the server's responses and the device's cache, and sends its
 * requests. ParseServerCarData overwrites the fields that a response covers and writes the cache,
 * under keys built from the guid; LoadCache reads the same keys back. Call hands a response to the
 * inventory first, then to the member function given as handler, which runs the caller's callback.
 * The model's upgradeData must be set before the level, because it converts the stored share to a
 * level.
 */
#include "game/profile/UserCarData.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

// A known model gives the car its default look and upgrade data, but isDataInitialised stays false
// since the level is still -1.
UserCarData::UserCarData(std::string guid, std::string carID) : guid(std::move(guid)), carID(std::move(carID)) {
  const Row<::DCar> car = DCar();
  if (!car) return;  // unknown until the server sends it
  carCustomiseData = Descriptor(car->GetDefaultSerializedDescriptor());
  upgradeData = DUpgradeData::GetUpgradeData(car);
}

Row<DCar> UserCarData::DCar() const { return Data_Cars::car().Item(carID); }

void UserCarData::SetNew(bool newValue) {
  if (isNew == newValue) return;
  isNew = newValue;
  SetInfoCache();
}

void UserCarData::CarNoLongerOnLoan() {
  isSpecialCar = false;
  SetInfoCache();
}

// ---- server responses

void UserCarData::ParseServerCarData(const Value& data) {
  if (data.Count() < 2) return;  // the data has only the name, without details
  const std::string& id = data["name"].AsText();
  // For an unknown model, the previous carID and upgradeData stay, while the rest of the response
  // is still parsed.
  const bool isKnownModel = Data_Cars::car().ContainsKey(id);
  if (isKnownModel) {
    carID = id;
    upgradeData = DUpgradeData::GetUpgradeData(DCar());
  }
  // Only the presence of the key counts, so detailed data without it ends a loan.
  isSpecialCar = data.Has("loanExpires");
  ParseCarDamage(data);
  ParseFavourites(data);

  if (data["upgrade"].IsNumber() && upgradeData) {
    SetUpgradeLevel(upgradeData->PercentToLevel(data["upgrade"].AsInt()));  // in spite of its name, takes ten-thousandths
    SetUpgradeCache();
  }

  if (data["display"].IsText()) carCustomiseData = Descriptor(data["display"].AsText());
  // Level 0 counts as known; only -1 doesn't.
  isDataInitialised = upgradeLevel >= 0 && !carCustomiseData.IsEmpty();
  SetInfoCache();
}

void UserCarData::ParseDetails(Row<DServerCall> item, int error) {
  if (error == ErrorCode::SUCCESS && item->ContainsKey("carDetails")) ParseServerCarData(item->GetData()["carDetails"]);
}

// ---- local cache

void UserCarData::SetInfoCache() const {
  Storage::Set(Key("initialised"), isDataInitialised);
  Storage::Set(Key("visuals"), carCustomiseData.Serialize());
  Storage::Set(Key("new"), isNew);
  Storage::Set(Key("loan"), isSpecialCar);
}

void UserCarData::SetUpgradeCache() const {
  Storage::Set(Key("upgrade"), upgradeData ? upgradeData->LevelToPercent(upgradeLevel) : 0);
}

void UserCarData::LoadCache() {
  isDataInitialised = Storage::Get(Key("initialised"), false);
  carCustomiseData = Descriptor(Storage::Get(Key("visuals"), ""));
  isNew = Storage::Get(Key("new"), false);
  isSpecialCar = Storage::Get(Key("loan"), false);
  SetUpgradeLevel(upgradeData ? upgradeData->PercentToLevel(Storage::Get(Key("upgrade"), 0)) : 0);
  // This overload doesn't write the cache, so loading doesn't store the damage again.
  ParseCarDamage(Storage::Get(Key("damageAmount"), 0), Storage::Get(Key("damageNext"), int64_t(0)),
      Storage::Get(Key("damageInterval"), int64_t(0)));
  LoadFavourites();
}

void UserCarData::DeleteCache() {
  previewPart = PartType::None;
  tempCustomiseData.reset();
  // Must run before LoadCache, which replaces the list through which the thumbnails are deleted.
  DeleteFavourites();
  for (const char* key : {"initialised", "visuals", "new", "loan", "upgrade", "damageAmount", "damageNext", "damageInterval"})
    Storage::Delete(Key(key));
  LoadCache();  // resets the fields
}

// ---- requests

void UserCarData::Call(Row<DServerCall> call, Value::List values, const Callback& callback, ResponseHandler handler) {
  if (!call->CanStartCall()) return callback(nullptr, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  // The captured shared pointer keeps the car alive until the response arrives, even if its other
  // owners release it meanwhile.
  call->Call(std::move(values), engine::To(this, [car = shared_from_this(), callback, handler](Row<DServerCall> item, int error) {
    const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
    if (!isRepeated) (*car.*handler)(item, error, callback);  // otherwise a popup offers the missing currency first
  }));
}
