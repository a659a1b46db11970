#include "engine/core/Random.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"

// Takedowns that all players achieve together between two series. The game's own drivers do most of them, at a rate that reaches
// the target just when the next series begins; the player's are added.
namespace server {
namespace {

constexpr int64_t period = 14 * day, start = 7 * day;  // the first week belongs to a series
constexpr int64_t listedPeriod = 60;                   // s; takedowns of this period are listed by driver

constexpr const char* listedKey = "told";  // the player's takedowns that earlier responses have listed; stored under this name

// Returns the takedowns of the game's drivers. elapsed: s since the event began
int64_t DriverTakedowns(int64_t target, int64_t elapsed) {
  if (elapsed < 0) return 0;
  return int64_t(double(target) * double(elapsed) / double(period - start));
}

Value DescribeResult(const Value& name, const Value& country, int64_t takedowns, int64_t time) {
  return Value::Map{{"userDisplayName", name}, {"country", country}, {"contribution", takedowns}, {"time", time}};
}

// Distributes takedowns among some of the game's drivers, in roughly equal parts.
void ListDrivers(int64_t takedowns, int64_t now, Value::List& results) {
  engine::RandomGenerator random{int32_t(now)};
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  for (int remainingDrivers = random.Range(12, 19); remainingDrivers > 0 && takedowns > 0; --remainingDrivers) {
    int64_t part = takedowns;  // the last driver's
    if (remainingDrivers > 1) part = std::clamp<int64_t>(takedowns / remainingDrivers + random.Range(-2, 3), 1, takedowns);
    const auto driver = drivers[size_t(random.Range(0, int(drivers.size())))];
    results.push_back(DescribeResult(driver["@languages"], driver["countryCode"], part, now));
    takedowns -= part;
  }
}

void RespondWithCommunity(Call& call) {
  call.response.Set("communityTotal", Value::Map{});  // the game expects this member even if there is no event
  const auto event = Table::Of("events/Community").First();
  const int64_t periodNumber = call.now / period, elapsed = call.now % period - start;
  if (!event || elapsed < 0) return;
  // The event leads to a series. Players who have that series' car don't see it.
  if (HasCar(call, Table::Of("series/Series").Find(event["rewardHeroEvent"])["eventCar"])) return;
  Value& contribution = call.Section("community");
  if (contribution["number"].AsLong() != periodNumber)
    contribution = Value::Map{{"number", periodNumber}, {"takedowns", 0}, {listedKey, 0}};

  const int64_t target = int64_t(event.Number("targetCount")), ownTakedowns = contribution["takedowns"].AsLong();
  // The target only counts as reached when the next series begins.
  const int64_t total = std::min(DriverTakedowns(target, elapsed) + ownTakedowns, target - 1);

  // Lists the player's new takedowns, then those of the game's drivers in the last minute.
  const int64_t newTakedowns = ownTakedowns - contribution[listedKey].AsLong();
  const int64_t latestTakedowns = DriverTakedowns(target, elapsed) - DriverTakedowns(target, elapsed - listedPeriod);
  const int64_t listedDriverTakedowns = std::clamp<int64_t>(latestTakedowns, 0, std::max<int64_t>(0, total - newTakedowns));
  const int64_t totalBeforeThese = total - newTakedowns - listedDriverTakedowns;
  const Value& profile = call.account["profile"];
  Value::List results;
  if (newTakedowns > 0) results.push_back(DescribeResult(profile["displayName"], profile["country"], newTakedowns, call.now));
  ListDrivers(listedDriverTakedowns, call.now, results);
  contribution.Set(listedKey, ownTakedowns);

  Value description = Value::Map{{"stringID", event["id"]}, {"seriesStringId", event["rewardHeroEvent"]},
      {"communityInstanceID", periodNumber}, {"startDate", periodNumber * period + start}, {"endDate", (periodNumber + 1) * period},
      {"startTotal", totalBeforeThese}, {"currentTotal", total}, {"target", target}, {"results", std::move(results)}};
  call.AddPicture(description, event["id"]);
  call.response.Set("communityTotal", Value::Map{{"1", std::move(description)}});
}

void EndRace(Call& call) {
  Value& contribution = call.Section("community");
  contribution.Set("takedowns", contribution["takedowns"].AsLong() + call.Amount("takedowns"));
}

void InitAccount(Call& call) { call.Section("community") = Value::Map{}; }

const CallGroup community({.calls = {{"eventGetCommunity", RespondWithCommunity}},
    .initAccount = InitAccount,
    .addToEvents = RespondWithCommunity,
    .onRaceEnd = EndRace});

}  // namespace
}  // namespace server
