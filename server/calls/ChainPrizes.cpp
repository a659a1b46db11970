#include "server/calls/ChainPrizes.h"
#include <set>
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "server/calls/Cases.h"
#include "server/calls/ChainEvents.h"

namespace server {
namespace {

const Value& PrizesOf(const Value& run) { return ChainEventData(run["stringID"].AsText())["prizes"]; }

bool HasReached(const Value& run, const Value& prize) { return ChainScore(run, "best") >= prize["scoreRequired"].AsLong(); }

struct CarChoice {
  std::vector<std::string> owned;
  std::vector<std::string> others;
};

CarChoice CarsOfRarity(const Call& call, const std::string& rarity) {
  std::set<std::string> ownedModels;  // models of the player's cars, including lent ones
  for (auto& [id, car] : call.account["cars"].AsMap()) ownedModels.insert(car["name"].AsText());
  CarChoice cars;
  for (auto car : Table::Of("cars/car").Rows()) {
    const bool hasRarity = engine::EqualIgnoringCase(car["rarity"], rarity);
    const bool isForPlayers = car["inGame"] == "true" && car["tier"] != "None";
    if (!hasRarity || !isForPlayers) continue;
    auto& list = ownedModels.contains(car["id"]) ? cars.owned : cars.others;
    list.push_back(car["id"]);
  }
  return cars;
}

// Adds upgrade cards for random cars of a rarity. Cars that the player owns come first.
//   cards   "max": number of all cards, "unique": number of cars among which they are divided
void AddCards(const Call& call, const std::string& rarity, const Value& cards, engine::RandomGenerator& random, Value& items) {
  auto [ownedCars, otherCars] = CarsOfRarity(call, rarity);
  const int64_t carCount = std::max<int64_t>(1, cards["unique"].AsLong());
  int64_t remainingCards = cards["max"].AsLong();
  for (int64_t remainingCars = carCount; remainingCars > 0; --remainingCars) {
    auto& candidates = ownedCars.empty() ? otherCars : ownedCars;
    if (candidates.empty()) return;
    const auto drawnCar = candidates.begin() + random.Range(0, int(candidates.size()));
    const int64_t count = remainingCards / remainingCars;  // the last car gets the remainder
    const std::string item = "u_" + *drawnCar;
    items.Set(item, items[item].AsLong() + count);  // a lower prize tier may have given cards for the same car
    remainingCards -= count;
    candidates.erase(drawnCar);
  }
}

}  // namespace

int64_t ChainScore(const Value& run, const char* result) {
  int64_t sum = 0;
  for (auto& [race, results] : run["progress"].AsMap()) sum += std::max<int64_t>(0, results[result].AsLong());
  return sum;
}

bool HasAllChainPrizes(const Value& run) { return run["paid"].AsLong() == int64_t(PrizesOf(run).Count()); }

bool HasEarnedChainCase(const Value& run) {
  const Value& nextPrize = PrizesOf(run)[size_t(run["paid"].AsLong())];  // none after the last prize
  const bool hasReachedPrize = !nextPrize.IsNone() && HasReached(run, nextPrize);
  return run["cash"].AsLong() || hasReachedPrize;
}

void GiveChainCase(Call& call, Value& run) {
  if (!HasEarnedChainCase(run)) return;
  const Value& prizes = PrizesOf(run);
  Value items = Value::Map{{"c_Cash", run["cash"].AsLong()}};
  engine::RandomGenerator random(int32_t(call.now));  // one generator for all tiers, or each would draw the same cars
  size_t paidTiers = size_t(run["paid"].AsLong());
  for (; paidTiers < prizes.Count() && HasReached(run, prizes[paidTiers]); ++paidTiers) {
    for (auto& [rarity, cards] : prizes[paidTiers]["cards"].AsMap()) AddCards(call, rarity, cards, random, items);
  }
  GiveCaseWith(call, ChainEventRow(run["stringID"].AsText())["prizeCaseType"], std::move(items));
  run.Set("cash", 0);
  run.Set("paid", paidTiers);
}

}  // namespace server
