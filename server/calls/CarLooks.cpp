#include "server/calls/CarLooks.h"
#include "engine/core/Split.h"
#include "server/CallGroup.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

struct Part {
  std::string type;  // "Hood"
  std::string id;    // "hood_stock", or with a paint "hood_stock#paint_carbon"
  bool operator==(const Part&) const = default;
};

std::vector<Part> PartsOf(const std::string& look) {
  std::vector<Part> parts;
  for (auto& text : engine::Split(look, ';')) {
    if (text.empty()) continue;
    const size_t equals = text.find('=');
    parts.push_back({.type = text.substr(0, equals), .id = equals == text.npos ? "" : text.substr(equals + 1)});
  }
  return parts;
}

bool HasPart(const std::string& look, const Part& part) { return std::ranges::count(PartsOf(look), part) > 0; }

bool IsNoPart(const std::string& id) { return id == "none" || id == "noned"; }  // "noned" stands for "no decal"

// ---- parts of new cars

// Returns the looks in which a new car of this model can come.
std::vector<std::string> OriginalLooks(const std::string& model) {
  constexpr std::string_view separator = "\\n";  // the sheet has a backslash and an "n" instead of a new line
  const std::string& text = Table::Of("cars/car").Find(model)["defaultParts"];
  std::vector<std::string> looks;
  size_t start = 0;
  for (size_t end = text.find(separator); end != text.npos; end = text.find(separator, start)) {
    looks.push_back(text.substr(start, end - start));
    start = end + separator.size();
  }
  looks.push_back(text.substr(start));
  return looks;
}

// Returns whether a new car of this model can have this part. partId: with or without its paint
bool ComesWithCar(const std::string& model, const std::string& partId) {
  if (IsNoPart(partId)) return true;
  for (auto& look : OriginalLooks(model)) {
    for (auto& part : PartsOf(look)) {
      const std::string idWithoutPaint = part.id.substr(0, part.id.find('#'));
      if (partId == part.id || partId == idWithoutPaint) return true;
    }
  }
  return false;
}

// ---- parts that the player owns

bool IsUnlocked(const Call& call, const std::string& model, const std::string& partId) {
  return std::ranges::count(call.account["carParts"][model].AsList(), Value(partId)) > 0;
}

// Returns whether one of the car's upgrades has unlocked this part.
bool IsUnlockedByUpgrade(const Value& car, const Part& part) {
  static const std::map<std::string, const char*> sheetsByType{{"Front", "cars/front"}, {"Hood", "cars/hood"},
      {"Side", "cars/side"}, {"Rear", "cars/rear"}, {"Wing", "cars/wing"}, {"Rim", "cars/rim"}, {"Paint", "cars/paint"},
      {"Decal", "cars/decal"}};
  const auto sheet = sheetsByType.find(part.type);
  if (sheet == sheetsByType.end()) return false;
  const Table::Row row = Table::Of(sheet->second).Find(part.id);
  if (!row) return false;
  const int requiredLevel = int(row.Number("levelUnlocked"));  // below 0: no level unlocks the part
  // Some parts require a level above the highest one. The highest level unlocks them, too.
  return requiredLevel >= 0 && UpgradeLevelOf(car) >= std::min(requiredLevel, HighestUpgradeLevel());
}

bool OwnsPart(const Call& call, const Value& car, const Part& part) {
  const std::string& model = car["name"].AsText();
  if (part.type == "Car") return part.id == model;
  const bool isInUse = HasPart(car["display"].AsText(), part);
  const bool cameWithCar = HasPart(OriginalLook(model, car["preset"].AsLong()), part);
  return IsNoPart(part.id) || isInUse || cameWithCar || IsUnlocked(call, model, part.id) || IsUnlockedByUpgrade(car, part);
}

// Returns the look that the call sends for a car. Refuses parts that the player doesn't own.
std::string RequestedLook(const Call& call, const Value& car) {
  const std::string& look = call.Text("carDisplay");
  CheckLookLength(look);
  for (auto& part : PartsOf(look))
    if (!OwnsPart(call, car, part)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player doesn't own the part " + part.id);
  return look;
}

// ---- changing and saving looks

void SetLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  car.Set("display", RequestedLook(call, car));
  RespondWithCar(call, id);
}

Value::List SavedLooks(const Value& car) {
  Value::List looks;
  for (auto& [number, look] : car["bodykitSlots"].AsMap()) looks.push_back(look);
  return looks;
}

// Stores the car's saved looks, numbered "1", "2" …
void SetSavedLooks(Value& car, const Value::List& looks) {
  Value::Map numbered;
  for (auto& look : looks) numbered[std::to_string(numbered.size() + 1)] = look;
  car.Set("bodykitSlots", std::move(numbered));
}

void SaveLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = SavedLooks(car);
  if (std::ssize(looks) >= car["slots"].AsLong()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "all slots for saved looks are full");
  looks.push_back(RequestedLook(call, car));
  SetSavedLooks(car, looks);
  RespondWithCar(call, id);
}

void RemoveLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = SavedLooks(car);
  const int64_t number = call.Number("bodyKitSlot");
  if (number < 1 || number > std::ssize(looks))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown saved look: " + std::to_string(number));
  looks.erase(looks.begin() + (number - 1));
  SetSavedLooks(car, looks);
  RespondWithCar(call, id);
}

// Sells the player one more slot for saved looks of this car.
void BuyLookSlot(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  const int64_t slots = car["slots"].AsLong();
  const int64_t freeSlots = int64_t(CarSettings().Number("freeBodykitSlots"));
  const size_t boughtSlots = size_t(std::max<int64_t>(0, slots - freeSlots));
  const auto prices = CarSettings().List("paidBodykitCosts");  // gold for the first bought slot, the second …
  if (boughtSlots >= prices.size()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "no more slots for saved looks can be bought");

  const Value& items = call.parameters["items"];
  if (!PaysGold(items, std::stoll(prices[boughtSlots])))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the slot costs more than was paid");
  Pay(call, items);
  car.Set("slots", slots + 1);
  RespondWithCar(call, id);
}

const CallGroup looks({.calls = {{"carCosmetics", SetLook}, {"carStoreBodykit", SaveLook}, {"carRemoveBodykit", RemoveLook},
                           {"carBodykitSlots", BuyLookSlot}}});

}  // namespace

std::string OriginalLook(const std::string& model, int64_t number) {
  const auto looks = OriginalLooks(model);  // a later version of the game may have fewer looks than a stored number
  return looks[size_t(std::clamp<int64_t>(number, 1, std::ssize(looks)) - 1)];
}

void CheckLookLength(const std::string& look) {
  constexpr size_t maxLength = 2000;  // bytes; the game's longest look has some 200
  if (look.size() > maxLength) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "carDisplay is too long");
}

void UnlockParts(Call& call, const Value& partsByModel, const std::vector<std::string>& wonParts) {
  constexpr size_t maxParts = 2000;  // parts per model; the game has some 600 for each
  for (auto& [model, parts] : partsByModel.AsMap()) {
    if (!Table::Of("cars/car").Find(model)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "unknown car: " + model);
    Value& unlocked = call.Section("carParts").EditMap()[model];
    unlocked.EditList();  // creates an empty list if the model has none yet
    for (auto& part : parts.AsList()) {
      const std::string& id = part.AsText();
      if (!part.IsText() || IsUnlocked(call, model, id)) continue;
      const bool isEarned = ComesWithCar(model, id) || std::ranges::count(wonParts, id);
      if (!isEarned && !AcceptUnearned(call, "the part " + id + " for " + model)) continue;
      if (unlocked.Count() >= maxParts) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the car " + model + " can't have so many parts");
      unlocked.Add(part);
    }
    call.response.EditMap()["carParts"].Set(model, unlocked);
  }
}

}  // namespace server
