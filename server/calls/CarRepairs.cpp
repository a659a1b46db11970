#include "server/calls/CarRepairs.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

int64_t RepairCost(const Value& car) {  // cash
  const double fullCost = ValueAtLevel(UpgradeLevelOf(car), "upgrades/RepairCosts", ModelOf(car)["tier"], "costs");
  const double minCost = Table::Of("upgrades/Settings").First().Number("carRepairMinCost");
  return Prices::Repair(car["damage"].AsFloat() * .01f, int(fullCost), int(minCost));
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

// Returns the car that the call names. Refuses the call if the car isn't damaged.
Value& DamagedCar(Call& call) {
  Value& car = FindCar(call, call.Text("carID"));
  if (!car["damage"].AsLong()) throw Refusal(ErrorCode::CAR_NOT_DAMAGED, "the car isn't damaged");
  return car;
}

void RepairNow(Call& call) {
  Value& car = DamagedCar(call);
  const Value& items = call.parameters["items"];
  const bool isPaid = items.Count() ? PaysCash(items, RepairCost(car)) : AreRepairsFree(call);
  if (!isPaid) throw Refusal(ErrorCode::REPAIRS_NO_LONGER_FREE, "the repair costs " + std::to_string(RepairCost(car)));
  Pay(call, items);
  SetDamage(call, car, 0);
  RespondWithCar(call, call.Text("carID"));
}

// Shortens the repair by some hours, for an advert that the player has watched.
void SpeedUpRepair(Call& call) {
  Value& car = DamagedCar(call);
  const int64_t savedSeconds = int64_t(CarSettings().Number("adTimeReduction") * hour);
  RepairOverTime(car, call.now + savedSeconds);  // repairs as if this time had already passed
  if (car["damage"].AsLong()) car.Set("next", car["next"].AsLong() - savedSeconds);
  RespondWithCar(call, call.Text("carID"));
}

const CallGroup repairs({.calls = {{"carRepairNow", RepairNow}, {"carSpeedupRepair", SpeedUpRepair}}});

}  // namespace

void SetDamage(const Call& call, Value& car, int64_t percent) {
  const double minutesForWreck = ValueAtLevel(UpgradeLevelOf(car), "upgrades/RepairTimes", ModelOf(car)["tier"], "times");
  const int64_t interval = std::max<int64_t>(1, std::lround(minutesForWreck * 60 / 100));
  percent = std::clamp<int64_t>(percent, 0, 100);
  car.Set("damage", percent);
  car.Set("changeInterval", interval);
  car.Set("next", percent ? call.now + interval : 0);
}

void RepairOverTime(Value& car, int64_t now) {
  const int64_t damage = car["damage"].AsLong();
  if (!damage) return;
  const int64_t interval = std::max<int64_t>(1, car["changeInterval"].AsLong());
  const int64_t nextRepair = std::min(car["next"].AsLong(), now + interval);  // "next" may have been set while the clock was ahead
  if (nextRepair > now) {
    car.Set("next", nextRepair);
    return;
  }
  const int64_t repairedPercent = std::min(damage, 1 + (now - nextRepair) / interval);
  car.Set("damage", damage - repairedPercent);
  car.Set("next", damage == repairedPercent ? 0 : nextRepair + repairedPercent * interval);
}

Value DamageOf(const Value& car) {
  return Value::Map{{"damage", car["damage"]}, {"next", car["next"]}, {"changeInterval", car["changeInterval"]}};
}

}  // namespace server
