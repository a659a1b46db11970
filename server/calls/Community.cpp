#include "engine/core/Random.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"

// The community event: a number of takedowns that all players achieve together, in the week between two series. The game's own
// drivers do most of them, at a rate that reaches the target just when the next series begins; the player's are added.
namespace server {
namespace {

constexpr int64_t period = 14 * day;
constexpr int64_t eventOffset = 7 * day;  // s from the start of a period until the event begins; the first week belongs to a series
constexpr int64_t listedPeriod = 60;      // s; the game's drivers are listed with their takedowns of this time

constexpr const char* listedKey = "told";  // the player's takedowns that earlier responses have listed; stored under this name

// Returns the seconds since the event began; negative before.
int64_t ElapsedTime(const Call& call) { return call.now % period - eventOffset; }

// Returns the player's takedowns in the current period.
Value& ContributionOfPeriod(Call& call) {
  const int64_t periodNumber = call.now / period;
  Value& contribution = call.Section("community");
  if (contribution["number"].AsLong() != periodNumber)
    contribution = Value::Map{{"number", periodNumber}, {"takedowns", 0}, {listedKey, 0}};
  return contribution;
}

// Returns the takedowns of the game's drivers. elapsed: s since the event began
int64_t DriverTakedowns(int64_t target, int64_t elapsed) {
  if (elapsed < 0) return 0;
  return int64_t(double(target) * double(elapsed) / double(period - eventOffset));
}

// Takedowns of all players. The game shows a number that rises from `before` to `now`, while it lists the latest contributions,
// whose sum is the difference.
struct Totals {
  int64_t before;
  int64_t byDrivers;  // latest takedowns of the game's drivers
  int64_t byPlayer;   // takedowns of the player that haven't been listed yet
  int64_t now;
};

Totals CalculateTotals(const Value& contribution, int64_t target, int64_t elapsed) {
  const int64_t ownTakedowns = contribution["takedowns"].AsLong();
  const int64_t driverTakedowns = DriverTakedowns(target, elapsed);
  const int64_t latestDriverTakedowns = driverTakedowns - DriverTakedowns(target, elapsed - listedPeriod);
  // The target only counts as reached when the next series begins.
  const int64_t total = std::min(driverTakedowns + ownTakedowns, target - 1);
  const int64_t byPlayer = std::min(ownTakedowns - contribution[listedKey].AsLong(), total);
  const int64_t byDrivers = std::min(latestDriverTakedowns, total - byPlayer);
  return {.before = total - byPlayer - byDrivers, .byDrivers = byDrivers, .byPlayer = byPlayer, .now = total};
}

Value DescribeResult(const Value& name, const Value& country, int64_t takedowns, int64_t time) {
  return Value::Map{{"userDisplayName", name}, {"country", country}, {"contribution", takedowns}, {"time", time}};
}

// Distributes takedowns among some of the game's drivers, in roughly equal parts.
void ListDrivers(int64_t takedowns, int64_t now, Value::List& results) {
  engine::RandomGenerator random{int32_t(now)};
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  const int driverCount = random.Range(12, 19);
  for (int remainingDrivers = driverCount; remainingDrivers > 0 && takedowns > 0; --remainingDrivers) {
    int64_t part = takedowns;  // the last driver takes the rest
    if (remainingDrivers > 1) {
      const int variation = random.Range(-2, 3);
      part = std::clamp<int64_t>(takedowns / remainingDrivers + variation, 1, takedowns);
    }
    const auto driver = drivers[size_t(random.Range(0, int(drivers.size())))];
    const std::string& name = driver["@languages"];  // this column has the drivers' names
    results.push_back(DescribeResult(name, driver["countryCode"], part, now));
    takedowns -= part;
  }
}

void RespondWithCommunity(Call& call) {
  call.response.Set("communityTotal", Value::Map{});  // the game expects this member even if there is no event
  const auto event = Table::Of("events/Community").First();
  const int64_t elapsed = ElapsedTime(call);
  if (!event || elapsed < 0) return;
  // The event leads to a series. Players who have that series' car don't see it.
  if (HasCar(call, Table::Of("series/Series").Find(event["rewardHeroEvent"])["eventCar"])) return;
  Value& contribution = ContributionOfPeriod(call);
  const int64_t target = int64_t(event.Number("targetCount"));
  const Totals totals = CalculateTotals(contribution, target, elapsed);
  const Value& profile = call.account["profile"];
  Value::List results;
  if (totals.byPlayer > 0) results.push_back(DescribeResult(profile["displayName"], profile["country"], totals.byPlayer, call.now));
  ListDrivers(totals.byDrivers, call.now, results);
  contribution.Set(listedKey, contribution["takedowns"]);

  const int64_t start = call.now - elapsed;
  Value description = Value::Map{{"stringID", event["id"]}, {"seriesStringId", event["rewardHeroEvent"]},
      {"communityInstanceID", contribution["number"]}, {"startDate", start}, {"endDate", start + period - eventOffset},
      {"startTotal", totals.before}, {"currentTotal", totals.now}, {"target", target}, {"results", std::move(results)}};
  call.AddPicture(description, event["id"]);
  call.response.Set("communityTotal", Value::Map{{"1", std::move(description)}});
}

void EndRace(Call& call) {
  if (ElapsedTime(call) < 0) return;
  Value& contribution = ContributionOfPeriod(call);
  contribution.Set("takedowns", contribution["takedowns"].AsLong() + call.Amount("takedowns"));
}

void InitAccount(Call& call) { call.Section("community") = Value::Map{}; }

const CallGroup community({.calls = {{"eventGetCommunity", RespondWithCommunity}},
    .initAccount = InitAccount,
    .addToEvents = RespondWithCommunity,
    .onRaceEnd = EndRace});

}  // namespace
}  // namespace server
