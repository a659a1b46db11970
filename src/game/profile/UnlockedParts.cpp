#include "game/profile/UnlockedParts.h"
#include "core/QuonLog.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/Storage.h"

using engine::Value;

// The parts are stored by car, under these prefixes and the car's id.
static constexpr const char* unlockedPrefix = "garage_parts_";
static constexpr const char* newPrefix = "garage_newParts_";

bool UnlockedParts::ContainsPart(const PartsOfCars& parts, Row<DCar> car, Row<DPart> part) {
  const auto found = car && part ? parts.find(car->id) : parts.end();
  return found != parts.end() && found->second.contains(part->id);
}

void UnlockedParts::SetPartAsNotNew(Row<DCar> car, Row<DPart> part) {
  if (!IsCustomisePartNew(car, part)) return;
  newCarParts[car->id].erase(part->id);
  SaveParts(newPrefix, newCarParts, car->id);
}

void UnlockedParts::SetAllPartForLevelNew(Row<DCar> car, int level) {
  for (Row<DPart> part : DPart::GetPartsForCar(car)) {
    if (part->UnlockLevel() != level) continue;
    unlockedCarParts[car->id].insert(part->id);
    newCarParts[car->id].insert(part->id);
  }
  SaveAllParts(car->id);
}

// ---- server responses

// Reads the unlocked parts of each car in one of two formats:
//   ["rimHyper", "none"]                       from the game's own server
//   {"rimHyper": 1, "none": 0, "wingLow": 3}   from other servers, with the state of each part
void UnlockedParts::ParseCustomiseParts(Row<DServerCall> item) {
  for (auto& [carID, parts] : item->GetData()["carParts"].AsMap()) {
    Parts& unlocked = unlockedCarParts[carID];
    const size_t previousCount = unlocked.size();
    for (const Value& part : parts.AsList())
      if (part.IsText()) unlocked.insert(part.AsText());
    ParsePartStates(carID, parts.AsMap());
    unlocked.insert("none");  // every car can do without a part
    if (unlocked.size() > previousCount) SaveAllParts(carID);
  }
}

// True if the part belongs to one of the looks that the car comes with. These are lines such as "Car=suv;Rim=rimHyper;Paint=…".
static bool IsDefaultPart(Row<DCar> car, const std::string& partID) {
  if (!car) return false;
  const std::string& looks = car->defaultParts;
  const std::string value = '=' + partID;
  const auto contains = [&](const std::string& text) { return looks.find(text) != looks.npos; };
  return contains(value + ';') || contains(value + '\n') || looks.ends_with(value);
}

void UnlockedParts::ParsePartStates(const std::string& carID, const Value::Map& states) {
  enum State { Seen, New, Locked, Invalid };  // the server's values; Invalid: the part doesn't fit the car
  const Row<DCar> car = Data_Cars::car().Item(carID);
  for (auto& [part, value] : states) {
    if (!value.IsNumber()) continue;
    const int state = value.AsInt();
    if (state == Seen || state == New) {
      const bool wasLocked = unlockedCarParts[carID].insert(part).second;
      if (wasLocked && state == New && !IsDefaultPart(car, part)) newCarParts[carID].insert(part);
    } else if ((state == Locked || state == Invalid) && part != "none") {
      QuonLog::LogError("UserGarageData::ParseCustomiseParts Part:[" + part + "] is not valid for car [" + carID + "]");
    }
  }
}

// ---- local cache

void UnlockedParts::SaveParts(const char* keyPrefix, const PartsOfCars& parts, const std::string& carID) {
  if (const auto found = parts.find(carID); found != parts.end())
    Storage::SetStringArray(keyPrefix + carID, {found->second.begin(), found->second.end()}, ',');
}
void UnlockedParts::SaveAllParts(const std::string& carID) const {
  SaveParts(unlockedPrefix, unlockedCarParts, carID);
  SaveParts(newPrefix, newCarParts, carID);
}

// Converts a list in the format of earlier versions, with an entry for each part, to the current one.
static void ConvertPartList(const std::string& key) {
  if (!Storage::HasArray(key)) return;
  const std::vector<std::string> ids = Storage::GetArray<std::string>(key);
  Storage::DeleteArray(key);
  Storage::SetStringArray(key, ids, ',');
}

UnlockedParts::PartsOfCars UnlockedParts::ReadParts(const char* keyPrefix) {
  PartsOfCars parts;
  for (Row<DCar> car : Data_Cars::car()) {
    const std::string key = keyPrefix + car->id;
    ConvertPartList(key);
    const std::vector<std::string> ids = Storage::GetStringArray(key, ',');
    if (!ids.empty()) parts[car->id] = {ids.begin(), ids.end()};
  }
  return parts;
}
void UnlockedParts::LoadParts() {
  unlockedCarParts = ReadParts(unlockedPrefix);
  newCarParts = ReadParts(newPrefix);
}

void UnlockedParts::DeleteParts() {
  for (Row<DCar> car : Data_Cars::car()) {
    for (const char* keyPrefix : {unlockedPrefix, newPrefix}) {
      Storage::DeleteArray(keyPrefix + car->id);  // format of earlier versions
      Storage::DeleteStringArray(keyPrefix + car->id);
    }
  }
}

// ---- not called by the game yet

const UnlockedParts::Parts* UnlockedParts::GetPurchasesForCar(Row<DCar> car) const {
  const auto found = car ? unlockedCarParts.find(car->id) : unlockedCarParts.end();
  return found == unlockedCarParts.end() ? nullptr : &found->second;
}
