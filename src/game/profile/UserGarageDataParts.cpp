#include "core/QuonLog.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/DServerCall.h"

using engine::Value;

// Prefixes of the storage keys, before the car's id.
static constexpr const char* unlockedKey = "garage_parts_";
static constexpr const char* newKey = "garage_newParts_";

bool UserGarageData::ContainsPart(const PartsOfCars& parts, Row<DCar> car, Row<DPart> part) {
  const auto found = car && part ? parts.find(car->id) : parts.end();
  return found != parts.end() && found->second.contains(part->id);
}

bool UserGarageData::IsCustomisePartUnlocked(Row<DCar> car, Row<DPart> part) const {
  return ContainsPart(unlockedCarParts, car, part);
}
bool UserGarageData::IsCustomisePartNew(Row<DCar> car, Row<DPart> part) const { return ContainsPart(newCarParts, car, part); }

void UserGarageData::SetPartAsNotNew(Row<DCar> car, Row<DPart> part) {
  if (!IsCustomisePartNew(car, part)) return;
  newCarParts[car->id].erase(part->id);
  SaveParts(newKey, newCarParts, car->id);
}

void UserGarageData::SetAllPartForLevelNew(Row<DCar> car, int level) {
  for (Row<DPart> part : DPart::GetPartsForCar(car))
    if (part->UnlockLevel() == level) {
      unlockedCarParts[car->id].insert(part->id);
      newCarParts[car->id].insert(part->id);
    }
  SaveAllParts(car->id);
}

// ---- server responses

void UserGarageData::ParseCustomiseParts(Row<DServerCall> item) {
  for (auto& [carID, parts] : item->GetData()["carParts"].AsMap())
    if (ParseParts(carID, parts)) SaveAllParts(carID);
}

// True if the car has the part from the beginning, in any of its presets: "Car=suv;Rim=rimHyper;Paint=…"
static bool IsDefaultPart(Row<DCar> car, const std::string& partID) {
  if (!car) return false;
  const std::string& presets = car->defaultParts;
  for (size_t at = presets.find('=' + partID); at != presets.npos; at = presets.find('=' + partID, at + 1)) {
    const size_t end = at + 1 + partID.size();
    const bool isWholeID = end == presets.size() || presets[end] == ';' || presets[end] == '\n';
    if (isWholeID) return true;
  }
  return false;
}

// Returns true if further parts are unlocked now. Reads one of two formats:
//   ["rimHyper", "none"]                       the unlocked parts, from the game's own server
//   {"rimHyper": 1, "none": 0, "wingLow": 3}   parts and their states, from other servers
bool UserGarageData::ParseParts(const std::string& carID, const Value& parts) {
  enum State { Seen, New, Locked, Invalid };  // the server's values; Invalid: the part doesn't fit the car
  Parts& unlocked = unlockedCarParts[carID];
  const size_t previousCount = unlocked.size();
  for (const Value& part : parts.AsList())
    if (part.IsText()) unlocked.insert(part.AsText());

  const Row<DCar> car = Data_Cars::car().Item(carID);
  for (auto& [part, value] : parts.AsMap()) {
    if (!value.IsNumber()) continue;
    const int state = value.AsInt();
    if (state == Seen || state == New) {
      const bool wasLocked = unlocked.insert(part).second;
      if (wasLocked && state == New && !IsDefaultPart(car, part)) newCarParts[carID].insert(part);
    } else if ((state == Locked || state == Invalid) && part != "none") {
      QuonLog::LogError("The server refuses the part " + part + " for the car " + carID);
    }
  }
  unlocked.insert("none");  // "none" (no part) is available for every car
  return unlocked.size() > previousCount;
}

// ---- local cache

void UserGarageData::SaveParts(const char* prefix, const PartsOfCars& parts, const std::string& carID) {
  if (const auto found = parts.find(carID); found != parts.end())
    SetStringArray(prefix + carID, {found->second.begin(), found->second.end()}, ',');
}
void UserGarageData::SaveAllParts(const std::string& carID) const {
  SaveParts(unlockedKey, unlockedCarParts, carID);
  SaveParts(newKey, newCarParts, carID);
}

void UserGarageData::LoadParts() {
  const auto load = [](const char* prefix, PartsOfCars& parts) {
    parts.clear();
    for (Row<DCar> car : Data_Cars::car()) {
      const std::string key = prefix + car->id;
      std::vector<std::string> ids;
      if (HasArray(key)) {  // format of earlier versions
        ids = GetArray<std::string>(key);
        DeleteArray(key);
        SetStringArray(key, ids, ',');
      } else if (HasStringArray(key)) {
        ids = GetStringArray(key, ',');
      }
      if (!ids.empty()) parts[car->id] = {ids.begin(), ids.end()};
    }
  };
  load(unlockedKey, unlockedCarParts);
  load(newKey, newCarParts);
}

void UserGarageData::DeleteParts() {
  for (Row<DCar> car : Data_Cars::car())
    for (const char* prefix : {unlockedKey, newKey}) {
      DeleteArray(prefix + car->id);  // format of earlier versions
      DeleteStringArray(prefix + car->id);
    }
}

// ---- not called by the game yet

const UserGarageData::Parts* UserGarageData::GetPurchasesForCar(Row<DCar> car) const {
  const auto found = car ? unlockedCarParts.find(car->id) : unlockedCarParts.end();
  return found == unlockedCarParts.end() ? nullptr : &found->second;
}
