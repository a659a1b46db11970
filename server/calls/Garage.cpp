#include "server/calls/Garage.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/store/Prices.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int fullUpgrade = 10000;  // the game sends levels as a fraction of the highest one, in ten-thousandths

Table::Row CarRow(const Value& car) { return Table::Of("cars/car").Find(car["name"].AsText()); }
Table::Row CarSettings() { return Table::Of("cars/Settings").First(); }

// Rows "Tier1" to "Tier5" have a number for each upgrade level; the last number applies to all levels above.
double ValueAtLevel(std::string_view sheet, const std::string& row, std::string_view member, int level) {
  const auto values = Table::Of(sheet).Find(row).List(member);
  return values.empty() ? 0 : std::stod(values[size_t(std::clamp(level, 0, int(values.size()) - 1))]);
}

int64_t UpgradeCost(const Value& car, int level) {
  const auto upgrades = Table::Of("upgrades/UpgradeData").Find(car["name"].AsText());
  return Prices::Upgrade(int(ValueAtLevel("upgrades/UpgradeCosts", CarRow(car)["tier"], "costs", level)),
      upgrades ? float(upgrades.Number("costMultiplier")) : 1);
}
int64_t UpgradeCards(const Value& car, int level) {
  return int64_t(ValueAtLevel("upgrades/UpgradeCards", CarRow(car)["rarity"], "cards", level));
}

int64_t RepairCost(const Value& car) {
  return Prices::Repair(car["damage"].AsFloat() * .01f,
      int(ValueAtLevel("upgrades/RepairCosts", CarRow(car)["tier"], "costs", UpgradeLevelOf(car))),
      int(Table::Of("upgrades/Settings").First().Number("carRepairMinCost")));
}

// True until the player has completed the first endless takedown event. The game stores each tutorial's step here; 99 stands for a
// completed one.
bool AreRepairsFree(const Call& call) {
  try {
    return engine::ReadJson(call.account["data"]["tutorial"].AsText())["EndlessTakedown"].AsLong() < 99;
  } catch (const std::invalid_argument&) {  // nothing stored yet
    return true;
  }
}

// Repairs a car's damage over time, by one percent per interval.
void RepairOverTime(Value& car, int64_t now) {
  const int64_t interval = std::max<int64_t>(1, car["changeInterval"].AsLong());
  // If the clock was ahead, the stored time is too late.
  const int64_t damage = car["damage"].AsLong(), nextRepair = std::min(car["next"].AsLong(), now + interval);
  if (!damage) return;
  if (nextRepair > now) {
    car.Set("next", nextRepair);
    return;
  }
  const int64_t repairedPercent = std::min(damage, 1 + (now - nextRepair) / interval);
  car.Set("damage", damage - repairedPercent);
  car.Set("next", damage == repairedPercent ? 0 : nextRepair + repairedPercent * interval);
}

std::string NewId() { return engine::ToHex(engine::SecureRandom(12)); }

// True if a text contains exactly this part: "Rim=rimHyper", not just "Rim=rimHyperBlack".
bool ContainsPart(const std::string& text, const std::string& part) {
  for (size_t position = text.find(part); position != text.npos; position = text.find(part, position + 1)) {
    const char nextCharacter = (text + ";")[position + part.size()];
    if (!std::isalnum(uint8_t(nextCharacter)) && nextCharacter != '_' && nextCharacter != '-' && nextCharacter != '#') return true;
  }
  return false;
}

void RespondWithCar(Call& call, const std::string& id) {
  call.response.Set("carID", id);
  call.response.Set("carDetails", FindCar(call, id));
}

void RespondWithGarage(Call& call) {
  std::vector<std::string> names;
  for (auto& [id, car] : call.Section("cars").EditMap()) {
    RepairOverTime(car, call.now);
    names.push_back(car["name"].AsText());
  }
  std::ranges::sort(names);
  std::string joinedNames;
  for (auto& name : names) joinedNames += name;
  call.response.Set("carHash", engine::ToHex(engine::Md5(joinedNames)));
  call.response.Set("cars", call.account["cars"]);
  call.response.Set("carParts", call.account["carParts"]);
}

bool IsNoPart(const std::string& part) { return part == "none" || part == "noned"; }

// True if a car of this kind is given in a look with that part.
bool ComesWithCar(const std::string& car, const std::string& part) {
  const std::string& looks = Table::Of("cars/car").Find(car)["defaultParts"];
  // "#" and a pattern may follow the part.
  return IsNoPart(part) || ContainsPart(looks, "=" + part) || looks.find("=" + part + "#") != looks.npos;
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

// Always answers with all cars, since the game drops those that aren't listed.
void GetAllDetails(Call& call) { RespondWithGarage(call); }
void GetDetails(Call& call) { RespondWithCar(call, call.Text("carID")); }

void Add(Call& call) {
  Pay(call, call.parameters["items"]);
  if (call.parameters.Has("carsAdd")) return AddCarsAndParts(call);
  const std::string& name = call.Text("carName");
  const std::string id = AddCar(call, name, call.Text("carDisplay"), call.parameters["preset"].AsLong());
  if (name != CarSettings()["defaultCar"] && !IsBelieved(call, "the car " + name))
    throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "only the first car is free");
  FindCar(call, id).Set("pi", call.parameters["pi"].AsLong());  // for leaderboards
  UnlockParts(call, call.parameters["carParts"], HasWonNothing);
  RespondWithCar(call, id);
}

void Sell(Call& call) {
  const std::string id = call.Text("carID");
  if (FindCar(call, id).Has("loanExpires")) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a car on loan can't be sold");
  if (call.account["cars"].Count() < 2 && !call.IsSet("canRemoveLastCar"))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the last car can't be sold");
  Pay(call, call.parameters["items"]);  // the game pays nothing for a car
  call.Section("cars").EditMap().erase(id);
  call.response.Set("soldCarID", id);
}

void Upgrade(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  const int level = UpgradeLevelOf(car), newLevel = int(call.Number("carUpgradeLevel"));
  if (newLevel < level)
    throw Refusal(ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE, "the car is at upgrade level " + std::to_string(level));
  if (newLevel != level + 1 || level >= HighestUpgradeLevel()) {
    throw Refusal(ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL, "the car is at upgrade level " + std::to_string(level));
  }
  const Value& items = call.parameters["items"];
  const std::string cardItem = "u_" + car["name"].AsText();
  if (!PaysCash(items, UpgradeCost(car, level)) || -items[cardItem].AsLong() < UpgradeCards(car, level)) {
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the upgrade costs more than was paid");
  }
  Pay(call, items);
  car.Set("upgrade", call.Number("carUpgrade"));
  car.Set("pi", call.parameters["pi"].AsLong());
  if (UpgradeLevelOf(car) != newLevel) throw Refusal(ErrorCode::UNKNOWN_ERROR, "carUpgrade and carUpgradeLevel differ");
  RespondWithCar(call, id);
}

// Returns the look in which the player's car came. The sheet lists a car's looks, separated by a backslash and an "n".
std::string OriginalLook(const Value& car) {
  const std::string& looks = CarRow(car)["defaultParts"];
  size_t start = 0;
  for (int64_t i = 1; i < car["preset"].AsLong(); ++i) {
    const size_t end = looks.find("\\n", start);
    if (end == looks.npos) break;
    start = end + 2;
  }
  return looks.substr(start, looks.find("\\n", start) - start);
}

// True for parts that came with the car or with one of its upgrade levels, or that were won.
bool OwnsPart(const Call& call, const Value& car, const std::string& part) {
  static const std::map<std::string, const char*> sheets{{"Front", "cars/front"}, {"Hood", "cars/hood"}, {"Side", "cars/side"},
      {"Rear", "cars/rear"}, {"Wing", "cars/wing"}, {"Rim", "cars/rim"}, {"Paint", "cars/paint"}, {"Decal", "cars/decal"}};
  const size_t equals = std::min(part.find('='), part.size());
  const std::string type = part.substr(0, equals), id = part.substr(std::min(equals + 1, part.size()));
  if (type == "Car") return id == car["name"].AsText();
  if (IsNoPart(id) || ContainsPart(car["display"].AsText(), part) || ContainsPart(OriginalLook(car), part)) return true;
  if (std::ranges::count(call.account["carParts"][car["name"].AsText()].AsList(), Value(id))) return true;
  const auto sheet = sheets.find(type);
  if (sheet == sheets.end()) return false;
  const Table::Row row = Table::Of(sheet->second).Find(id);
  if (!row || row.Number("levelUnlocked") < 0) return false;  // below 0: no level unlocks the part
  return std::min(int(row.Number("levelUnlocked")), HighestUpgradeLevel()) <= UpgradeLevelOf(car);
}

// Limits the length, since other players receive the text. The game's longest one has some 200 bytes.
const std::string& CheckLength(const std::string& look) {
  if (look.size() > 2000) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "carDisplay is too long");
  return look;
}

// Returns the look that the call sends, "Car=civic;Rim=rimHyper"; refuses parts that the player doesn't own.
std::string OwnedLook(const Call& call, const Value& car) {
  const std::string look = CheckLength(call.Text("carDisplay"));
  for (size_t start = 0; start < look.size();) {
    const size_t end = std::min(look.find(';', start), look.size());
    const std::string part = look.substr(start, end - start);
    if (!part.empty() && !OwnsPart(call, car, part)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player doesn't own " + part);
    start = end + 1;
  }
  return look;
}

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

Value& DamagedCar(Call& call) {
  Value& car = FindCar(call, call.Text("carID"));
  if (!car["damage"].AsLong()) throw Refusal(ErrorCode::CAR_NOT_DAMAGED, "the car isn't damaged");
  return car;
}

void Repair(Call& call) {
  Value& car = DamagedCar(call);
  const Value& items = call.parameters["items"];
  const bool isPaid = items.Count() ? PaysCash(items, RepairCost(car)) : AreRepairsFree(call);
  if (!isPaid) throw Refusal(ErrorCode::REPAIRS_NO_LONGER_FREE, "the repair costs " + std::to_string(RepairCost(car)));
  Pay(call, items);
  SetDamage(call, car, 0);
  RespondWithCar(call, call.Text("carID"));
}

void SpeedUpRepair(Call& call) {  // by hours, for watching an advert
  Value& car = DamagedCar(call);
  const int64_t savedSeconds = int64_t(CarSettings().Number("adTimeReduction") * hour);
  RepairOverTime(car, call.now + savedSeconds);
  if (car["damage"].AsLong()) car.Set("next", car["next"].AsLong() - savedSeconds);
  RespondWithCar(call, call.Text("carID"));
}

void InitAccount(Call& call) {
  call.Section("cars") = Value::Map{};
  call.Section("carParts") = Value::Map{};
}

void AddToProfile(Call& call) {
  RespondWithGarage(call);
  if (call.IsSet("hideGarage")) {
    call.response.EditMap().erase("cars");
    call.response.EditMap().erase("carParts");
  }
}

const CallGroup garage(
    {.calls = {{"carGetAllDetails", GetAllDetails}, {"carGetDetails", GetDetails}, {"carAdd", Add}, {"carSell", Sell},
         {"carUpgrade", Upgrade}, {"carCosmetics", SetLook}, {"carStoreBodykit", StoreLook}, {"carRemoveBodykit", RemoveLook},
         {"carBodykitSlots", BuyLookSlot}, {"carRepairNow", Repair}, {"carSpeedupRepair", SpeedUpRepair}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile});

}  // namespace

Value& FindCar(Call& call, const std::string& id) {
  auto& cars = call.Section("cars").EditMap();
  const auto found = cars.find(id);
  if (found == cars.end()) throw Refusal(ErrorCode::GARAGE_CAR_DOES_NOT_EXIST, "the player has no car " + id);
  RepairOverTime(found->second, call.now);
  return found->second;
}

Value PublicCarData(const Call& call, const std::string& id) {
  const Value& car = call.account["cars"][id];
  return Value::Map{{"display", car["display"].AsText()}, {"pi", car["pi"].AsLong()}};
}

int HighestUpgradeLevel() { return int(Table::Of("upgrades/UpgradeData").First().Number("maxUpgradeLevel")); }
int UpgradeLevelOf(const Value& car) {
  return int((car["upgrade"].AsLong() * HighestUpgradeLevel() + fullUpgrade - 1) / fullUpgrade);
}
int64_t SpentOnUpgrades(const Value& car) {
  int64_t spent = 0;
  for (int level = 0; level < UpgradeLevelOf(car); ++level) spent += UpgradeCost(car, level);
  return spent;
}
bool NeedsUpgradeCards(const Call& call, const Value& car) {
  return call.account["items"]["u_" + car["name"].AsText()].AsLong() < UpgradeCards(car, UpgradeLevelOf(car));
}

void SetDamage(Call& call, Value& car, int64_t percent) {
  const double minutes = ValueAtLevel("upgrades/RepairTimes", CarRow(car)["tier"], "times", UpgradeLevelOf(car));  // for a wreck
  const int64_t interval = std::max<int64_t>(1, std::lround(minutes * 60 / 100));
  percent = std::clamp<int64_t>(percent, 0, 100);
  car.Set("damage", percent);
  car.Set("changeInterval", interval);
  car.Set("next", percent ? call.now + interval : 0);
}

Value DamageOf(const Value& car) {
  return Value::Map{{"damage", car["damage"]}, {"next", car["next"]}, {"changeInterval", car["changeInterval"]}};
}

bool HasCar(const Call& call, const std::string& name) {
  return std::ranges::any_of(call.account["cars"].AsMap(),
      [&](auto& car) { return car.second["name"].AsText() == name && !car.second.Has("loanExpires"); });
}

std::string AddCar(Call& call, const std::string& name, const std::string& display, int64_t preset) {
  if (!Table::Of("cars/car").Find(name)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "unknown car: " + name);
  if (HasCar(call, name)) throw Refusal(ErrorCode::CAR_ALREADY_OWNED, "the player already has a " + name);
  const std::string id = NewId();
  Value& car = call.Section("cars").Set(id,
      Value::Map{{"name", name}, {"display", CheckLength(display)}, {"upgrade", 0}, {"preset", std::max<int64_t>(1, preset)},
          {"slots", int64_t(CarSettings().Number("freeBodykitSlots"))}, {"bodykitSlots", Value::Map{}}});
  SetDamage(call, car, 0);
  return id;
}

void KeepLentCar(Call& call, const std::string& id) {
  Value& lent = FindCar(call, id);
  lent.EditMap().erase("loanExpires");
  auto& cars = call.Section("cars").EditMap();
  const auto bought = std::ranges::find_if(cars, [&](auto& car) { return car.first != id && car.second["name"] == lent["name"]; });
  if (bought == cars.end()) return;
  if (lent["upgrade"].AsDouble() > bought->second["upgrade"].AsDouble())
    for (auto member : {"upgrade", "pi"}) bought->second.Set(member, lent[member]);
  cars.erase(id);
}

void AddCarsAndParts(Call& call, const HasWon& hasWon) {
  Value::List added, failed;
  for (auto& [name, newCar] : call.parameters["carsAdd"].AsMap()) {
    try {
      if (!hasWon(name, "") && !IsBelieved(call, "the car " + name))
        throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "the player hasn't won it");
      const std::string id = AddCar(call, name, newCar["carDisplay"].AsText(), newCar["preset"].AsLong());
      FindCar(call, id).Set("pi", newCar["pi"].AsLong());
      added.push_back(call.account["cars"][id]);
      added.back().Set("id", id);
    } catch (const Refusal& refusal) {  // the other cars are added nevertheless
      failed.push_back(Value::Map{{"carName", name}, {"reason", refusal.what()}});
    }
  }
  if (call.parameters["carsAdd"].Count()) call.response.Set("carsAdd", Value::Map{{"success", added}, {"failed", failed}});
  UnlockParts(call, call.parameters["carParts"], hasWon);
}

}  // namespace server
