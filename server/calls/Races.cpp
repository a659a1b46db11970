#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/CarRepairs.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

// Races from start to end: their id and seed, the car's damage, and races that are skipped for gold.
namespace server {
namespace {

constexpr const char* lentForTheRace = "OVERRIDE CAR";  // sent instead of a car's id
constexpr int64_t skipPeriod = day;                     // time after which skips are free again

double RaceSetting(std::string_view member) { return Table::Of("gameplay/Settings").First().Number(member); }

// ---- the races of several devices. A player who has paused a race can still end it after racing on another device. So the account
// has the last race of each device:
//   raceDevice       the device that called last
//   race             its last race
//   racesElsewhere   {device: {"race": …, "receipt": …}} for the other devices. The receipt, data["raceSettlement"], tells the game
//                    which of the race's rewards it has already reported, so that nothing is paid twice.

constexpr size_t maxRacesElsewhere = 10;   // some devices never return
constexpr const char* unknownDevice = "";  // stands for the device of a race that an earlier version stored

void ConvertEarlierRace(Call& call, Value::Map& races) {
  if (!call.account.Has("raceElsewhere")) return;
  races[unknownDevice] = Value::Map{{"race", call.account["raceElsewhere"]}};
  call.account.EditMap().erase("raceElsewhere");
}

void PutRaceAside(Call& call, Value::Map& races, const std::string& device) {
  races.erase(device);  // the race is added again below, so that the latest race is the last element
  races[device] = Value::Map{{"race", call.Section("race")}, {"receipt", call.account["data"]["raceSettlement"].AsText()}};
}

void TakeRaceOf(Call& call, Value::Map& races, const std::string& device) {
  auto found = races.find(device);
  if (found == races.end()) found = races.find(unknownDevice);  // may be a race that this device began with an earlier version
  const Value stored = found == races.end() ? Value() : found->second;  // none if this device has no race
  if (found != races.end()) races.erase(found);
  call.Section("race") = stored["race"];
  // If this device has no receipt, the player's data keep the receipt of the other device. The game ignores it, since it names
  // another race.
  if (stored.Has("receipt")) call.Section("data").Set("raceSettlement", stored["receipt"]);
}

void SwitchToRaceOfDevice(Call& call) {
  // Accounts of earlier versions have no "raceDevice" yet. For them, "device" still names the device that called last.
  const std::string lastDevice = call.account[call.account.Has("raceDevice") ? "raceDevice" : "device"].AsText();
  call.Section("raceDevice") = call.device;
  if (lastDevice == call.device) return;
  Value::Map& races = call.Section("racesElsewhere").EditMap();
  ConvertEarlierRace(call, races);
  PutRaceAside(call, races, lastDevice);
  TakeRaceOf(call, races, call.device);
  if (races.size() > maxRacesElsewhere) races.erase(races.begin());
}

// ---- from start to end

// Returns a random number below a billion, from which the game makes the road.
int64_t NewSeed() {
  uint32_t random = 0;
  for (const uint8_t byte : engine::SecureRandom(4)) random = random << 8 | byte;
  return random % 1'000'000'000;
}

void Start(Call& call) {
  const std::string carId = call.Text("carID");
  if (carId != lentForTheRace) {
    Value& car = FindCar(call, carId);
    if (car["damage"].AsDouble() / 100 >= Table::Of("upgrades/Settings").First().Number("carDamageLimit")) {
      throw Refusal(ErrorCode::CAR_DAMAGE_TOO_HIGH, "the car is wrecked");
    }
    call.response.Set("carDamage", DamageOf(car));
  }
  Value& race = call.Section("race");
  if (!call.parameters.Has("raceID")) {
    race = Value::Map{{"id", engine::ToHex(engine::SecureRandom(8))}, {"type", call.Text("raceType")}};
  } else if (call.parameters["raceID"] != race["id"]) {
    // A versus race got its id in the search for opponents, also in a rematch.
    throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "no opponents were requested for this race");
  }
  race.Set("level", call.Text("raceLevel"));
  race.Set("isOver", false);
  race.Set("car", carId);
  race.Set("began", call.now);
  race.Set("seed", NewSeed());
  CallGroup::OnRaceStart(call);  // may replace the seed
  call.response.Set("raceID", race["id"]);
  call.response.Set("seed", race["seed"]);
}

void StoreDamage(Call& call, const Value& race) {
  const std::string& carId = race["car"].AsText();
  if (carId == lentForTheRace || !call.account["cars"].Has(carId)) return;  // the car was lent, or has been sold meanwhile
  Value& car = FindCar(call, carId);
  SetDamage(call, car, std::max(car["damage"].AsLong(), call.parameters["carDamage"].AsLong()));
  call.response.Set("carDamage", DamageOf(car));
}

void End(Call& call) {
  const std::string& id = call.Text("raceID");
  Value& race = call.Section("race");
  if (race["id"].AsText() != id) throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "race " + id + " isn't running");
  call.response.Set("won", call.parameters["won"].AsLong() ? 1 : 0);
  // Nothing to do if the race never started (the game only searched for opponents), or if the call is repeated.
  if (!race.Has("level") || race["isOver"].AsBool()) return;
  StoreDamage(call, race);
  CallGroup::OnRaceEnd(call);
  race.Set("isOver", true);
}

// Stores the car's damage when the player leaves the game during a race.
void Suspend(Call& call) {
  if (call.account["race"]["id"] == call.parameters["raceID"] && !call.account["race"]["isOver"].AsBool())
    StoreDamage(call, call.account["race"]);
}

// Returns how often the player has skipped races, and how many skips are still free. After skipPeriod, both numbers are reset.
Value& Skips(Call& call) {
  Value& skips = call.Section("raceSkips");
  call.LimitTimer(skips, "next", skipPeriod);
  const int64_t freeSkips = int64_t(RaceSetting("maxFreeRaceSkips"));
  const bool isResetDue = call.now >= skips["next"].AsLong();  // also if no skip was used since the last reset: "next" is 0 then
  if (isResetDue) skips = Value::Map{{"next", 0}, {"maxFreeRaceSkip", freeSkips}, {"freeAvailable", freeSkips}, {"numberUsed", 0}};
  return skips;
}

int64_t SkipCost(const Value& skips) {  // gold
  if (skips["freeAvailable"].AsLong() > 0) return 0;
  const int paidSkips = int(skips["numberUsed"].AsLong()) - int(RaceSetting("maxFreeRaceSkips"));
  return Prices::RaceSkip(paidSkips, int(RaceSetting("raceSkipCost")), float(RaceSetting("raceSkipMultiplier")),
      int(RaceSetting("raceSkipMaxMultiplier")));
}

void Skip(Call& call) {
  const std::string& type = call.Text("raceType");
  Value& skips = Skips(call);
  const int64_t cost = SkipCost(skips);
  if (-call.parameters["items"]["c_Gold"].AsLong() != cost)
    throw Refusal(ErrorCode::RACE_SKIP_OUT_OF_SYNC, "this skip costs " + std::to_string(cost) + " gold");
  Pay(call, call.parameters["items"]);
  if (!cost) skips.Set("freeAvailable", skips["freeAvailable"].AsLong() - 1);
  if (!skips["next"].AsLong()) skips.Set("next", call.now + skipPeriod);
  skips.Set("numberUsed", skips["numberUsed"].AsLong() + 1);
  call.response.Set("raceSkipped", 1);
  call.response.Set("won", 1);
  call.response.Set("skipDetails", skips);
  // The skipped race counts as won. It has no member "began", by which OnRaceEnd's functions recognise it (Earnings.cpp).
  call.Section("race") = Value::Map{{"id", ""}, {"type", type}, {"isOver", true}};
  CallGroup::OnRaceEnd(call);
}

void GetSkips(Call& call) { call.response.Set("skipDetails", Skips(call)); }

// The number of free skips is sent even if the game has the rest of the profile, since the game doesn't store this number.
const CallGroup races({.calls = {{"raceStart", Start}, {"raceEnd", End}, {"raceAppSuspend", Suspend}, {"raceSkip", Skip},
                           {"raceSkipSeries", Skip}, {"raceGetSkipCount", GetSkips}},
    .addToProfile = GetSkips,
    .beforeCall = SwitchToRaceOfDevice});

}  // namespace
}  // namespace server
