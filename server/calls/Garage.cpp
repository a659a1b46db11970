#include "server/calls/Garage.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/calls/CarLooks.h"
#include "server/calls/Earnings.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

constexpr int fullUpgrade = 10000;  // the highest upgrade level, as the game sends it: in ten-thousandths

Table::Row CarRow(const Value& car) { return Table::Of("cars/car").Find(car["name"].AsText()); }

// Returns a value for an upgrade level. Each row, such as "Tier1" or "Rare", has a number for each level; the last one applies to
// all levels above.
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

// Returns the player's step in a tutorial. The game stores the steps of all tutorials in one text.
int64_t TutorialStep(const Call& call, const char* tutorial) {
  try {
    return engine::ReadJson(call.account["data"]["tutorial"].AsText())[tutorial].AsLong();
  } catch (const std::invalid_argument&) {  // nothing stored yet
    return 0;
  }
}

// Repairs are free until the player has completed the first endless takedown event.
bool AreRepairsFree(const Call& call) {
  constexpr int64_t completed = 99;  // UserTutorialData::TutorialCompleteValue
  return TutorialStep(call, "EndlessTakedown") < completed;
}

// Repairs a car's damage over time: one percent at the time "next", and another one after each "changeInterval".
void RepairOverTime(Value& car, int64_t now) {
  const int64_t damage = car["damage"].AsLong();
  if (!damage) return;
  const int64_t interval = std::max<int64_t>(1, car["changeInterval"].AsLong());
  // If the clock was ahead, the stored time is too late.
  const int64_t nextRepair = std::min(car["next"].AsLong(), now + interval);
  if (nextRepair > now) {
    car.Set("next", nextRepair);
    return;
  }
  const int64_t repairedPercent = std::min(damage, 1 + (now - nextRepair) / interval);
  car.Set("damage", damage - repairedPercent);
  car.Set("next", damage == repairedPercent ? 0 : nextRepair + repairedPercent * interval);
}

std::string NewId() { return engine::ToHex(engine::SecureRandom(12)); }

void RespondWithGarage(Call& call) {
  std::vector<std::string> names;
  for (auto& [id, car] : call.Section("cars").EditMap()) {
    RepairOverTime(car, call.now);
    names.push_back(car["name"].AsText());
  }
  std::ranges::sort(names);
  std::string joinedNames;
  for (auto& name : names) joinedNames += name;
  // If the game has asked not to get the cars ("hideGarage", see AddToProfile), it compares this hash with that of its own garage.
  call.response.Set("carHash", engine::ToHex(engine::Md5(joinedNames)));
  call.response.Set("cars", call.account["cars"]);
  call.response.Set("carParts", call.account["carParts"]);
}

// Ignores the parameter "carIDs", by which the game asks for certain cars only: more cars do no harm.
void GetAllDetails(Call& call) { RespondWithGarage(call); }
void GetDetails(Call& call) { RespondWithCar(call, call.Text("carID")); }

void AddSingleCar(Call& call) {
  const std::string& name = call.Text("carName");
  const std::string id = AddCar(call, name, call.Text("carDisplay"), call.parameters["preset"].AsLong());
  const bool isFree = name == CarSettings()["defaultCar"];
  if (!isFree && !AcceptUnearned(call, "the car " + name))
    throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "only the first car is free");
  FindCar(call, id).Set("pi", call.parameters["pi"].AsLong());  // the car's performance index, which leaderboards show
  UnlockParts(call, call.parameters["carParts"], HasWonNothing);
  RespondWithCar(call, id);
}

// The game adds several cars, with their parts, or a single one.
void Add(Call& call) {
  Pay(call, call.parameters["items"]);
  if (call.parameters.Has("carsAdd")) AddCarsAndParts(call);
  else AddSingleCar(call);
}

void Sell(Call& call) {
  const std::string id = call.Text("carID");
  if (IsLent(FindCar(call, id))) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a car on loan can't be sold");
  if (OwnCarCount(call) < 2 && !call.IsSet("canRemoveLastCar"))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the last car can't be sold");
  Pay(call, call.parameters["items"]);  // players get nothing for a car, so this can only contain prices
  call.Section("cars").EditMap().erase(id);
  call.response.Set("soldCarID", id);
}

void Upgrade(Call& call) {
  const std::string id = call.Text("carID");
  Value& car = FindCar(call, id);
  const int level = UpgradeLevelOf(car), newLevel = int(call.Number("carUpgradeLevel"));
  const std::string levelText = "the car is at upgrade level " + std::to_string(level);
  if (newLevel < level) throw Refusal(ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE, levelText);
  if (newLevel != level + 1 || level >= HighestUpgradeLevel()) throw Refusal(ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL, levelText);

  const Value& items = call.parameters["items"];
  const int64_t paidCards = -items["u_" + car["name"].AsText()].AsLong();
  if (!PaysCash(items, UpgradeCost(car, level)) || paidCards < UpgradeCards(car, level))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the upgrade costs more than was paid");
  Pay(call, items);
  car.Set("upgrade", call.Number("carUpgrade"));
  car.Set("pi", call.parameters["pi"].AsLong());
  // A refusal discards all changes of the call.
  if (UpgradeLevelOf(car) != newLevel) throw Refusal(ErrorCode::UNKNOWN_ERROR, "carUpgrade and carUpgradeLevel differ");
  RespondWithCar(call, id);
}

// ---- damage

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

// Shortens a car's repair by some hours after the player has watched an advert: applies the progress of these hours at once.
void SpeedUpRepair(Call& call) {
  Value& car = DamagedCar(call);
  const int64_t savedSeconds = int64_t(CarSettings().Number("adTimeReduction") * hour);
  RepairOverTime(car, call.now + savedSeconds);  // repairs as if this time had already passed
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
         {"carUpgrade", Upgrade}, {"carRepairNow", Repair}, {"carSpeedupRepair", SpeedUpRepair}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile});

}  // namespace

// ---- the player's cars

Table::Row CarSettings() { return Table::Of("cars/Settings").First(); }

Value& FindCar(Call& call, const std::string& id) {
  auto& cars = call.Section("cars").EditMap();
  const auto found = cars.find(id);
  if (found == cars.end()) throw Refusal(ErrorCode::GARAGE_CAR_DOES_NOT_EXIST, "the player has no car " + id);
  RepairOverTime(found->second, call.now);
  return found->second;
}

void RespondWithCar(Call& call, const std::string& id) {
  call.response.Set("carID", id);
  call.response.Set("carDetails", FindCar(call, id));
}

Value PublicCarData(const Call& call, const std::string& id) {
  const Value& car = call.account["cars"][id];
  return Value::Map{{"display", car["display"].AsText()}, {"pi", car["pi"].AsLong()}};
}

// ---- upgrades

int HighestUpgradeLevel() { return int(Table::Of("upgrades/UpgradeData").First().Number("maxUpgradeLevel")); }
int UpgradeLevelOf(const Value& car) {
  return int((car["upgrade"].AsLong() * HighestUpgradeLevel() + fullUpgrade - 1) / fullUpgrade);  // rounded up
}

int64_t SpentOnUpgrades(const Value& car) {
  int64_t spent = 0;
  for (int level = 0; level < UpgradeLevelOf(car); ++level) spent += UpgradeCost(car, level);
  return spent;
}

bool NeedsUpgradeCards(const Call& call, const Value& car) {
  return call.account["items"]["u_" + car["name"].AsText()].AsLong() < UpgradeCards(car, UpgradeLevelOf(car));
}

// ---- damage

void SetDamage(Call& call, Value& car, int64_t percent) {
  const double minutesForWreck = ValueAtLevel("upgrades/RepairTimes", CarRow(car)["tier"], "times", UpgradeLevelOf(car));
  const int64_t interval = std::max<int64_t>(1, std::lround(minutesForWreck * 60 / 100));  // s for each percent
  percent = std::clamp<int64_t>(percent, 0, 100);
  car.Set("damage", percent);
  car.Set("changeInterval", interval);
  car.Set("next", percent ? call.now + interval : 0);
}

Value DamageOf(const Value& car) {
  return Value::Map{{"damage", car["damage"]}, {"next", car["next"]}, {"changeInterval", car["changeInterval"]}};
}

// ---- adding cars

bool IsLent(const Value& car) { return car.Has("loanExpires"); }

bool HasCar(const Call& call, const std::string& name) {
  return std::ranges::any_of(
      call.account["cars"].AsMap(), [&](auto& car) { return car.second["name"].AsText() == name && !IsLent(car.second); });
}

int64_t OwnCarCount(const Call& call) {
  return std::ranges::count_if(call.account["cars"].AsMap(), [](auto& car) { return !IsLent(car.second); });
}

std::string AddCar(Call& call, const std::string& name, const std::string& display, int64_t preset) {
  if (!Table::Of("cars/car").Find(name)) throw Refusal(ErrorCode::GARAGE_CAR_INVALID, "unknown car: " + name);
  if (HasCar(call, name)) throw Refusal(ErrorCode::CAR_ALREADY_OWNED, "the player already has a " + name);
  const std::string id = NewId();
  Value& car = call.Section("cars").Set(id,
      Value::Map{{"name", name}, {"display", CheckLookLength(display)}, {"upgrade", 0}, {"preset", std::max<int64_t>(1, preset)},
          {"slots", int64_t(CarSettings().Number("freeBodykitSlots"))}, {"bodykitSlots", Value::Map{}}});
  SetDamage(call, car, 0);
  return id;
}

// If the player has bought the same model meanwhile, keeps that car, at the higher upgrade level of the two.
void KeepLentCar(Call& call, const std::string& id) {
  Value& lent = FindCar(call, id);
  lent.EditMap().erase("loanExpires");
  auto& cars = call.Section("cars").EditMap();
  const auto bought = std::ranges::find_if(cars, [&](auto& car) { return car.first != id && car.second["name"] == lent["name"]; });
  if (bought == cars.end()) return;
  const bool hasMoreUpgrades = lent["upgrade"].AsDouble() > bought->second["upgrade"].AsDouble();
  if (hasMoreUpgrades) {
    bought->second.Set("upgrade", lent["upgrade"]);
    bought->second.Set("pi", lent["pi"]);
  }
  cars.erase(id);
}

void AddCarsAndParts(Call& call, const HasWon& hasWon) {
  Value::List added, failed;
  for (auto& [name, newCar] : call.parameters["carsAdd"].AsMap()) {
    try {
      const bool isEarned = hasWon(name, "");
      if (!isEarned && !AcceptUnearned(call, "the car " + name))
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
