#include "server/calls/CarLooks.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// ---- parts

// True if a text contains exactly this part: "Rim=rimHyper", not just "Rim=rimHyperBlack".
bool ContainsPart(const std::string& text, const std::string& part) {
  for (size_t position = text.find(part); position != text.npos; position = text.find(part, position + 1)) {
    const char nextCharacter = (text + ";")[position + part.size()];
    if (!std::isalnum(uint8_t(nextCharacter)) && nextCharacter != '_' && nextCharacter != '-' && nextCharacter != '#') return true;
  }
  return false;
}

bool IsNoPart(const std::string& part) { return part == "none" || part == "noned"; }

// True if a car of this kind is given in a look with that part.
bool ComesWithCar(const std::string& car, const std::string& part) {
  const std::string& looks = Table::Of("cars/car").Find(car)["defaultParts"];
  // "#" and a pattern may follow the part.
  return IsNoPart(part) || ContainsPart(looks, "=" + part) || looks.find("=" + part + "#") != looks.npos;
}

// Returns the look in which the player's car came. The sheet lists a car's looks, separated by a backslash and an "n".
std::string OriginalLook(const Value& car) {
  const std::string& looks = Table::Of("cars/car").Find(car["name"].AsText())["defaultParts"];
  size_t start = 0;
  for (int64_t i = 1; i < car["preset"].AsLong(); ++i) {
    const size_t end = looks.find("\\n", start);
    if (end == looks.npos) break;
    start = end + 2;
  }
  return looks.substr(start, looks.find("\\n", start) - start);
}

// True for parts that came with the car or with one of its upgrade levels, or that were won. part: "Rim=rimHyper"
bool OwnsPart(const Call& call, const Value& car, const std::string& part) {
  static const std::map<std::string, const char*> sheets{{"Front", "cars/front"}, {"Hood", "cars/hood"}, {"Side", "cars/side"},
      {"Rear", "cars/rear"}, {"Wing", "cars/wing"}, {"Rim", "cars/rim"}, {"Paint", "cars/paint"}, {"Decal", "cars/decal"}};
  const size_t equals = part.find('=');
  const std::string type = part.substr(0, equals), id = equals == part.npos ? "" : part.substr(equals + 1);
  if (type == "Car") return id == car["name"].AsText();
  if (IsNoPart(id) || ContainsPart(car["display"].AsText(), part) || ContainsPart(OriginalLook(car), part)) return true;
  const bool wasWon = std::ranges::count(call.account["carParts"][car["name"].AsText()].AsList(), Value(id));
  if (wasWon) return true;
  const auto sheet = sheets.find(type);
  if (sheet == sheets.end()) return false;
  const Table::Row row = Table::Of(sheet->second).Find(id);
  const int requiredLevel = int(row.Number("levelUnlocked"));  // below 0: no level unlocks the part
  return row && requiredLevel >= 0 && UpgradeLevelOf(car) >= std::min(requiredLevel, HighestUpgradeLevel());
}

// Returns the look that the call sends, "Car=civic;Rim=rimHyper"; refuses parts that the player doesn't own.
std::string OwnedLook(const Call& call, const Value& car) {
  const std::string look = CheckLookLength(call.Text("carDisplay"));
  for (size_t start = 0; start < look.size();) {
    const size_t end = std::min(look.find(';', start), look.size());
    const std::string part = look.substr(start, end - start);
    if (!part.empty() && !OwnsPart(call, car, part)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player doesn't own " + part);
    start = end + 1;
  }
  return look;
}

// ---- changing and saving looks

void SetLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  car.Set("display", OwnedLook(call, car));
  RespondWithCar(call, id);
}

// A car's saved looks are numbered "1", "2" …, in order.
void SaveLooks(Value& car, const Value::List& looks) {
  Value::Map numbered;
  for (auto& look : looks) numbered[std::to_string(numbered.size() + 1)] = look;
  car.Set("bodykitSlots", std::move(numbered));
}

Value::List Looks(const Value& car) {
  Value::List looks;
  for (auto& [number, look] : car["bodykitSlots"].AsMap()) looks.push_back(look);
  return looks;
}

void StoreLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = Looks(car);
  if (int64_t(looks.size()) >= car["slots"].AsLong()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "all slots for saved looks are full");
  looks.push_back(OwnedLook(call, car));
  SaveLooks(car, looks);
  RespondWithCar(call, id);
}

void RemoveLook(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  Value::List looks = Looks(car);
  const int64_t slotNumber = call.Number("bodyKitSlot");
  if (slotNumber < 1 || slotNumber > int64_t(looks.size()))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown saved look: " + std::to_string(slotNumber));
  looks.erase(looks.begin() + (slotNumber - 1));
  SaveLooks(car, looks);
  RespondWithCar(call, id);
}

void BuyLookSlot(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  const auto prices = CarSettings().List("paidBodykitCosts");
  const size_t boughtSlots = size_t(car["slots"].AsLong() - int64_t(CarSettings().Number("freeBodykitSlots")));
  if (boughtSlots >= prices.size()) throw Refusal(ErrorCode::UNKNOWN_ERROR, "no more slots for saved looks can be bought");
  if (!PaysGold(call.parameters["items"], std::stoll(prices[boughtSlots])))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the slot costs more than was paid");
  Pay(call, call.parameters["items"]);
  car.Set("slots", car["slots"].AsLong() + 1);
  RespondWithCar(call, id);
}

const CallGroup looks({.calls = {{"carCosmetics", SetLook}, {"carStoreBodykit", StoreLook}, {"carRemoveBodykit", RemoveLook},
                           {"carBodykitSlots", BuyLookSlot}}});

}  // namespace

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
    unlocked.EditList();  // a car without parts has an empty list
    for (auto& part : parts.AsList()) {
      if (!part.IsText() || std::ranges::count(unlocked.AsList(), part)) continue;
      const std::string& id = part.AsText();
      if (!ComesWithCar(car, id) && !hasWon(car, id) && !IsBelieved(call, "the part " + id + " for " + car)) continue;
      if (unlocked.Count() >= maxParts) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the car " + car + " can't have so many parts");
      unlocked.Add(part);
    }
    call.response.EditMap()["carParts"].Set(car, unlocked);
  }
}

}  // namespace server
