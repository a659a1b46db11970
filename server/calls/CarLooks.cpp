#include "server/calls/CarLooks.h"
#include "engine/core/Split.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// ---- parts. A look is a list of parts: "Car=civic;Rim=rimHyper". Some have a paint of their own: "Hood=hood_stock#paint_carbon"

std::vector<std::string> PartsOf(const std::string& look) { return engine::Split(look, ';'); }

bool HasPart(const std::string& look, const std::string& part) { return std::ranges::count(PartsOf(look), part) > 0; }

bool IsNoPart(const std::string& id) { return id == "none" || id == "noned"; }  // "noned" stands for "no decal"

// Returns the looks that a new car of this model can have.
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

// Returns whether one of the looks of a new car of this model has this part. partId: with or without its paint
bool ComesWithCar(const std::string& model, const std::string& partId) {
  if (IsNoPart(partId)) return true;
  for (auto& look : OriginalLooks(model)) {
    for (auto& part : PartsOf(look)) {
      const std::string id = part.substr(part.find('=') + 1);
      if (id == partId || id.substr(0, id.find('#')) == partId) return true;
    }
  }
  return false;
}

bool IsUnlocked(const Call& call, const std::string& model, const std::string& partId) {
  return std::ranges::count(call.account["carParts"][model].AsList(), Value(partId)) > 0;
}

// Returns whether one of the car's upgrades unlocks this part. type: such as "Rim"
bool IsUnlockedByUpgrade(const Value& car, const std::string& type, const std::string& partId) {
  static const std::map<std::string, const char*> sheets{{"Front", "cars/front"}, {"Hood", "cars/hood"}, {"Side", "cars/side"},
      {"Rear", "cars/rear"}, {"Wing", "cars/wing"}, {"Rim", "cars/rim"}, {"Paint", "cars/paint"}, {"Decal", "cars/decal"}};
  const auto sheet = sheets.find(type);
  if (sheet == sheets.end()) return false;
  const Table::Row row = Table::Of(sheet->second).Find(partId);
  if (!row) return false;
  const int requiredLevel = int(row.Number("levelUnlocked"));  // below 0: no level unlocks the part
  return requiredLevel >= 0 && UpgradeLevelOf(car) >= std::min(requiredLevel, HighestUpgradeLevel());
}

// Returns whether the player owns this part for the car. part: type and id, such as "Rim=rimHyper"
bool OwnsPart(const Call& call, const Value& car, const std::string& part) {
  const std::string& model = car["name"].AsText();
  const size_t equals = part.find('=');
  const std::string type = part.substr(0, equals), id = equals == part.npos ? "" : part.substr(equals + 1);
  if (type == "Car") return id == model;
  const bool isInUse = HasPart(car["display"].AsText(), part);
  const bool cameWithCar = HasPart(OriginalLook(model, car["preset"].AsLong()), part);
  return IsNoPart(id) || isInUse || cameWithCar || IsUnlocked(call, model, id) || IsUnlockedByUpgrade(car, type, id);
}

// Returns the look that the call sends, "Car=civic;Rim=rimHyper"; refuses parts that the player doesn't own.
std::string OwnedLook(const Call& call, const Value& car) {
  const std::string look = CheckLookLength(call.Text("carDisplay"));
  for (auto& part : PartsOf(look))
    if (!part.empty() && !OwnsPart(call, car, part)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player doesn't own " + part);
  return look;
}

// ---- changing and saving looks

void SetLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  car.Set("display", OwnedLook(call, car));
  RespondWithCar(call, id);
}

// Stores a car's saved looks, which are numbered "1", "2" …, in order.
void SetSavedLooks(Value& car, const Value::List& looks) {
  Value::Map numbered;
  for (auto& look : looks) numbered[std::to_string(numbered.size() + 1)] = look;
  car.Set("bodykitSlots", std::move(numbered));
}

Value::List SavedLooks(const Value& car) {
  Value::List looks;
  for (auto& [number, look] : car["bodykitSlots"].AsMap()) looks.push_back(look);
  return looks;
}

void SaveLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = SavedLooks(car);
  if (int64_t(looks.size()) >= car["slots"].AsLong()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "all slots for saved looks are full");
  looks.push_back(OwnedLook(call, car));
  SetSavedLooks(car, looks);
  RespondWithCar(call, id);
}

void RemoveLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = SavedLooks(car);
  const int64_t slotNumber = call.Number("bodyKitSlot");
  if (slotNumber < 1 || slotNumber > int64_t(looks.size()))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown saved look: " + std::to_string(slotNumber));
  looks.erase(looks.begin() + (slotNumber - 1));
  SetSavedLooks(car, looks);
  RespondWithCar(call, id);
}

void BuyLookSlot(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  const auto prices = CarSettings().List("paidBodykitCosts");
  const int64_t freeSlots = int64_t(CarSettings().Number("freeBodykitSlots"));
  const size_t boughtSlots = size_t(std::max<int64_t>(0, car["slots"].AsLong() - freeSlots));
  if (boughtSlots >= prices.size()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "no more slots for saved looks can be bought");
  if (!PaysGold(call.parameters["items"], std::stoll(prices[boughtSlots])))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the slot costs more than was paid");
  Pay(call, call.parameters["items"]);
  car.Set("slots", car["slots"].AsLong() + 1);
  RespondWithCar(call, id);
}

const CallGroup looks({.calls = {{"carCosmetics", SetLook}, {"carStoreBodykit", SaveLook}, {"carRemoveBodykit", RemoveLook},
                           {"carBodykitSlots", BuyLookSlot}}});

}  // namespace

std::string OriginalLook(const std::string& model, int64_t number) {
  const auto looks = OriginalLooks(model);  // a later version of the game may have fewer looks than a stored number
  return looks[size_t(std::clamp<int64_t>(number, 1, std::ssize(looks)) - 1)];
}

const std::string& CheckLookLength(const std::string& look) {
  constexpr size_t maxLength = 2000;  // bytes; the game's longest one has some 200
  if (look.size() > maxLength) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "carDisplay is too long");
  return look;
}

void UnlockParts(Call& call, const Value& partsByCar, const HasWon& hasWon) {
  constexpr size_t maxParts = 2000;  // parts per car; the game has some 600 for each
  for (auto& [car, parts] : partsByCar.AsMap()) {
    if (!Table::Of("cars/car").Find(car)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "unknown car: " + car);
    Value& unlocked = call.Section("carParts").EditMap()[car];
    unlocked.EditList();  // creates an empty list if the car has none yet
    for (auto& part : parts.AsList()) {
      if (!part.IsText() || std::ranges::count(unlocked.AsList(), part)) continue;
      const std::string& id = part.AsText();
      const bool isEarned = ComesWithCar(car, id) || hasWon(car, id);
      if (!isEarned && !AcceptUnearned(call, "the part " + id + " for " + car)) continue;
      if (unlocked.Count() >= maxParts) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the car " + car + " can't have so many parts");
      unlocked.Add(part);
    }
    call.response.EditMap()["carParts"].Set(car, unlocked);
  }
}

}  // namespace server
