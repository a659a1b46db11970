#include "engine/core/Random.h"
#include "server/Call.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"

// Takedowns that all players achieve together between two series. The game's own drivers do most of them, at a rate that reaches
// the target just when the next series begins; the player's are added.
namespace server {
namespace {

constexpr int64_t period = 14 * day, start = 7 * day;  // the first week belongs to a series
constexpr int64_t listedPeriod = 60;                   // s; takedowns of this period are listed by driver

int64_t DriverTakedowns(int64_t target, int64_t elapsed) {
  return int64_t(double(target) * double(elapsed) / double(period - start));
}

// Key of the takedowns that earlier responses have listed.
constexpr const char* listedKey = "told";

void RespondWithCommunity(Call& call) {
  call.response.Set("communityTotal", Value::Map{});
  const auto event = Table::Of("events/Community").First();
  const int64_t periodNumber = call.now / period, elapsed = call.now % period - start;
  if (!event || elapsed < 0) return;
  // The event leads to a series. Players who have that series' car don't see it.
  if (HasCar(call, Table::Of("series/Series").Find(event["rewardHeroEvent"])["eventCar"])) return;
  Value& contribution = call.Section("community");
  if (contribution["number"].AsLong() != periodNumber)
    contribution = Value::Map{{"number", periodNumber}, {"takedowns", 0}, {listedKey, 0}};
  const int64_t target = int64_t(event.Number("targetCount")),
                newTakedowns = contribution["takedowns"].AsLong() - contribution[listedKey].AsLong();
  // The target only counts as reached when the next series begins.
  const int64_t total = std::min(DriverTakedowns(target, elapsed) + contribution["takedowns"].AsLong(), target - 1);
  int64_t remainingTakedowns = std::min(total - newTakedowns,
      DriverTakedowns(target, elapsed) - DriverTakedowns(target, std::max<int64_t>(0, elapsed - listedPeriod)));

  // Lists the player's new takedowns, then those of the game's own drivers in the last minute.
  Value::List results;
  const auto addResult = [&](const Value& name, const Value& country, int64_t takedowns) {
    results.push_back(Value::Map{{"userDisplayName", name}, {"country", country}, {"contribution", takedowns}, {"time", call.now}});
  };
  int64_t listedTakedowns = newTakedowns;
  if (newTakedowns > 0) addResult(call.account["profile"]["displayName"], call.account["profile"]["country"], newTakedowns);
  engine::RandomGenerator random(int32_t(call.now));
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  for (int remainingDrivers = random.Range(12, 19); remainingDrivers > 0 && remainingTakedowns > 0; --remainingDrivers) {
    int64_t takedowns = remainingTakedowns;  // the last driver's
    if (remainingDrivers > 1)
      takedowns = std::clamp<int64_t>(remainingTakedowns / remainingDrivers + random.Range(-2, 3), 1, remainingTakedowns);
    const auto driver = drivers[size_t(random.Range(0, int(drivers.size())))];
    addResult(driver["@languages"], driver["countryCode"], takedowns);
    remainingTakedowns -= takedowns;
    listedTakedowns += takedowns;
  }
  contribution.Set(listedKey, contribution["takedowns"]);
  Value description = Value::Map{{"stringID", event["id"]}, {"seriesStringId", event["rewardHeroEvent"]},
      {"communityInstanceID", periodNumber}, {"startDate", periodNumber * period + start}, {"endDate", (periodNumber + 1) * period},
      {"startTotal", total - listedTakedowns}, {"currentTotal", total}, {"target", target}, {"results", std::move(results)}};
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
