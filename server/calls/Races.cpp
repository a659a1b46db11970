#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/store/Prices.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

// A race from its start to its end: its id and seed, what becomes of the car, and races skipped for gold.
namespace server {
namespace {

constexpr const char* lentForTheRace = "OVERRIDE CAR";  // instead of a car's id
constexpr int64_t skipPeriod = day;                     // after which skips are free again

int64_t Setting(std::string_view member) { return int64_t(Table::Of("gameplay/Settings").First().Number(member)); }

// Each device has a last race of its own, and the receipt for what it has told of that (RaceSettlement): who leaves a race in a pause
// can still end it after others elsewhere, and what was paid isn't paid again.
void FindRace(Call& call) {
  constexpr size_t most = 10;  // devices; some never come back
  const std::string last = call.account[call.account.Has("raceDevice") ? "raceDevice" : "device"].AsText();
  call.Of("raceDevice") = call.device;
  if (last == call.device) return;
  Value::Map& races = call.Of("racesElsewhere").EditMap();
  if (call.account.Has("raceElsewhere")) {  // of an earlier version, which didn't know whose it was
    races[""] = Value::Map{{"race", call.account["raceElsewhere"]}};
    call.account.EditMap().erase("raceElsewhere");
  }
  races.erase(last);  // the latest comes last
  races[last] = Value::Map{{"race", call.Of("race")}, {"receipt", call.account["data"]["raceSettlement"].AsText()}};
  const auto own = races.find(races.contains(call.device) ? call.device : "");
  const Value found = own == races.end() ? Value() : own->second;
  if (own != races.end()) races.erase(own);
  if (races.size() > most) races.erase(races.begin());
  call.Of("race") = found["race"];
  if (found.Has("receipt"))
    call.Of("data").Set("raceSettlement", found["receipt"]);  // else another's does no harm: it names its race
}

void Start(Call& call) {
  const std::string carId = call.Text("carID");
  if (carId != lentForTheRace) {
    Value& car = CarOf(call, carId);
    if (car["damage"].AsDouble() / 100 >= Table::Of("upgrades/Settings").First().Number("carDamageLimit")) {
      throw Refusal(ErrorCode::CAR_DAMAGE_TOO_HIGH, "the car is wrecked");
    }
    call.answer.Set("carDamage", DamageOf(car));
  }
  Value& race = call.Of("race");
  if (!call.sent.Has("raceID")) {
    race = Value::Map{{"id", engine::ToHex(engine::SecureRandom(8))}, {"type", call.Text("raceType")}};
  } else if (call.sent["raceID"] != race["id"]) {  // versus: known since the search for opponents, who also take a rematch
    throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "no opponents wait for that race");
  }
  race.Set("level", call.Text("raceLevel"));
  race.Set("isOver", false);
  race.Set("car", carId);
  race.Set("began", call.now);
  const auto random = engine::SecureRandom(4);
  race.Set("seed", (random[0] << 22 | random[1] << 14 | random[2] << 6 | random[3] >> 2) % 1'000'000'000);
  Family::RaceStarts(call);  // some have a road of their own
  call.answer.Set("raceID", race["id"]);
  call.answer.Set("seed", race["seed"]);
}

void Damage(Call& call, const Value& race) {
  const std::string& carId = race["car"].AsText();
  if (carId == lentForTheRace || !call.account["cars"].Has(carId)) return;  // sold meanwhile, on another way
  Value& car = CarOf(call, carId);
  SetDamage(call, car, std::max(car["damage"].AsLong(), call.sent["carDamage"].AsLong()));
  call.answer.Set("carDamage", DamageOf(car));
}

void End(Call& call) {
  const std::string& id = call.Text("raceID");
  Value& race = call.Of("race");
  if (race["id"].AsText() != id) throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "race " + id + " doesn't run");
  call.answer.Set("won", call.sent["won"].AsLong() ? 1 : 0);
  // Never started, since only opponents were searched for; or asked once more, since the answer got lost.
  if (!race.Has("level") || race["isOver"].AsBool()) return;
  Damage(call, race);
  Family::RaceEnds(call);
  race.Set("isOver", true);
}

void Suspend(Call& call) {  // who leaves a race keeps the damage
  if (call.account["race"]["id"] == call.sent["raceID"] && !call.account["race"]["isOver"].AsBool())
    Damage(call, call.account["race"]);
}

Value& Skips(Call& call) {
  Value& skips = call.Of("raceSkips");
  call.EndWithin(skips, "next", skipPeriod);
  const int64_t free = Setting("maxFreeRaceSkips");
  if (call.now >= skips["next"].AsLong())  // 0: none was used since
    skips = Value::Map{{"next", 0}, {"maxFreeRaceSkip", free}, {"freeAvailable", free}, {"numberUsed", 0}};
  return skips;
}

int64_t SkipCost(const Value& skips) {  // gold
  if (skips["freeAvailable"].AsLong() > 0) return 0;
  const auto rules = Table::Of("gameplay/Settings").First();
  return Prices::RaceSkip(int(skips["numberUsed"].AsLong() - Setting("maxFreeRaceSkips")), int(Setting("raceSkipCost")),
      float(rules.Number("raceSkipMultiplier")), int(Setting("raceSkipMaxMultiplier")));
}

void Skip(Call& call) {
  const std::string& type = call.Text("raceType");
  Value& skips = Skips(call);
  const int64_t cost = SkipCost(skips);
  if (-call.sent["items"]["c_Gold"].AsLong() != cost)
    throw Refusal(ErrorCode::RACE_SKIP_OUT_OF_SYNC, "this skip costs " + std::to_string(cost) + " gold");
  ChangeItems(call, call.sent["items"]);
  if (!cost) skips.Set("freeAvailable", skips["freeAvailable"].AsLong() - 1);
  if (!skips["next"].AsLong()) skips.Set("next", call.now + skipPeriod);
  skips.Set("numberUsed", skips["numberUsed"].AsLong() + 1);
  call.answer.Set("raceSkipped", 1);
  call.answer.Set("won", 1);
  call.answer.Set("skipDetails", skips);
  call.Of("race") = Value::Map{{"id", ""}, {"type", type}, {"isOver", true}};
  Family::RaceEnds(call);
}

void GetSkips(Call& call) { call.answer.Set("skipDetails", Skips(call)); }

// Whatever the game holds: it doesn't keep how many are free.
const Family races({.calls = {{"raceStart", Start}, {"raceEnd", End}, {"raceAppSuspend", Suspend}, {"raceSkip", Skip},
                        {"raceSkipSeries", Skip}, {"raceGetSkipCount", GetSkips}},
    .profile = GetSkips,
    .before = FindRace});

}  // namespace
}  // namespace server
