#include "engine/core/Random.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"

// The community event: a number of takedowns that all players achieve together, in the week between two series. The game's own
// drivers do most of them, at a rate that reaches the target just when the next series begins; the player's are added.
namespace server {
namespace {

constexpr int64_t period = 14 * day;     // from one event to the next
constexpr int64_t seriesTime = 7 * day;  // the first part of each period, which belongs to a series
constexpr int64_t eventDuration = period - seriesTime;

int64_t ElapsedTime(const Call& call) { return call.now % period - seriesTime; }  // s since the event began; negative before

// ---- takedowns

constexpr const char* listedKey = "told";  // the player's takedowns that earlier responses have listed; stored under this name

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
  return int64_t(double(target) * double(elapsed) / double(eventDuration));
}

struct Progress {
  int64_t total;  // takedowns of all players
  // The latest part of the total. The game lists these takedowns, while it shows a number that rises by their sum.
  int64_t newByPlayer;
  int64_t newByDrivers;
};

Progress CalculateProgress(const Value& contribution, int64_t target, int64_t elapsed) {
  constexpr int64_t latestTime = 60;  // s; takedowns of the game's drivers in this time are new
  const int64_t byPlayer = contribution["takedowns"].AsLong();
  const int64_t byDrivers = DriverTakedowns(target, elapsed);
  const int64_t total = std::min(byDrivers + byPlayer, target - 1);  // stays below the target until the next series begins

  const int64_t newByPlayer = std::min(byPlayer - contribution[listedKey].AsLong(), total);
  const int64_t newByDrivers = std::min(byDrivers - DriverTakedowns(target, elapsed - latestTime), total - newByPlayer);
  return {.total = total, .newByPlayer = newByPlayer, .newByDrivers = newByDrivers};
}

// ---- the response

Value DescribeContribution(const Value& name, const Value& country, int64_t takedowns, int64_t time) {
  return Value::Map{{"userDisplayName", name}, {"country", country}, {"contribution", takedowns}, {"time", time}};
}

// Distributes takedowns among some of the game's drivers, in roughly equal parts.
void AddDrivers(int64_t takedowns, int64_t now, Value::List& contributions) {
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
    contributions.push_back(DescribeContribution(name, driver["countryCode"], part, now));
    takedowns -= part;
  }
}

Value::List NewContributions(const Call& call, const Progress& progress) {
  Value::List contributions;
  const Value& profile = call.account["profile"];
  if (progress.newByPlayer > 0)
    contributions.push_back(DescribeContribution(profile["displayName"], profile["country"], progress.newByPlayer, call.now));
  AddDrivers(progress.newByDrivers, call.now, contributions);
  return contributions;
}

Value DescribeEvent(Call& call, const Table::Row& event) {
  const int64_t elapsed = ElapsedTime(call);
  const int64_t start = call.now - elapsed;
  const int64_t target = int64_t(event.Number("targetCount"));
  Value& contribution = ContributionOfPeriod(call);
  const Progress progress = CalculateProgress(contribution, target, elapsed);
  contribution.Set(listedKey, contribution["takedowns"]);

  Value description = Value::Map{{"stringID", event["id"]}, {"seriesStringId", event["rewardHeroEvent"]},
      {"communityInstanceID", contribution["number"]}, {"startDate", start}, {"endDate", start + eventDuration},
      {"startTotal", progress.total - progress.newByPlayer - progress.newByDrivers}, {"currentTotal", progress.total},
      {"target", target}, {"results", NewContributions(call, progress)}};
  call.AddPicture(description, event["id"]);
  return description;
}

void RespondWithCommunity(Call& call) {
  const auto event = Table::Of("events/Community").First();
  // The event leads to a series. Players who have that series' car don't see it.
  const std::string& seriesCar = Table::Of("series/Series").Find(event["rewardHeroEvent"])["eventCar"];
  const bool isVisible = event && ElapsedTime(call) >= 0 && !HasCar(call, seriesCar);
  Value events = Value::Map{};  // stays empty if no event is visible: the game always expects a map
  if (isVisible) events.Set("1", DescribeEvent(call, event));
  call.response.Set("communityTotal", std::move(events));
}

// ---- races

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
