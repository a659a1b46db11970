#include "engine/core/Random.h"
#include "server/Call.h"
#include "server/Tables.h"
#include "server/calls/Garage.h"

// Takedowns that all players achieve together between two series. The game's own drivers do most of them, at a rate that reaches
// the target just when the next series begins; the player's are added.
namespace server {
namespace {

constexpr int64_t period = 14 * day, start = 7 * day;  // a series runs before
constexpr int64_t shown = 60;                          // s; takedowns of this period are listed by driver

int64_t Reached(int64_t target, int64_t since) { return int64_t(double(target) * double(since) / double(period - start)); }

void Answer(Call& call) {
  call.answer.Set("communityTotal", Value::Map{});
  const auto event = Table::Of("events/Community").First();
  const int64_t number = call.now / period, since = call.now % period - start;
  if (!event || since < 0) return;
  // The event leads to a series. Players who have that series' car don't see it.
  if (HasCar(call, Table::Of("series/Series").Find(event["rewardHeroEvent"])["eventCar"])) return;
  Value& own = call.Of("community");
  if (own["number"].AsLong() != number) own = Value::Map{{"number", number}, {"takedowns", 0}, {"told", 0}};
  const int64_t target = int64_t(event.Number("targetCount")), news = own["takedowns"].AsLong() - own["told"].AsLong();
  const int64_t total = std::min(Reached(target, since) + own["takedowns"].AsLong(), target - 1);
  int64_t left = std::min(total - news, Reached(target, since) - Reached(target, std::max<int64_t>(0, since - shown)));

  Value::List results;
  const auto tell = [&](const Value& name, const Value& country, int64_t takedowns) {
    results.push_back(Value::Map{{"userDisplayName", name}, {"country", country}, {"contribution", takedowns}, {"time", call.now}});
  };
  int64_t sum = news;
  if (news > 0) tell(call.account["profile"]["displayName"], call.account["profile"]["country"], news);
  engine::RandomGenerator random(int32_t(call.now));
  const auto drivers = Table::Of("gameplay/OpponentCharacter").Rows();
  for (int more = random.Range(12, 19); more > 0 && left > 0; --more) {
    const int64_t takedowns = more == 1 ? left : std::clamp<int64_t>(left / more + random.Range(-2, 3), 1, left);
    const auto driver = drivers[size_t(random.Range(0, int(drivers.size())))];
    tell(driver["@languages"], driver["countryCode"], takedowns);
    left -= takedowns;
    sum += takedowns;
  }
  own.Set("told", own["takedowns"]);
  Value shared = Value::Map{{"stringID", event["id"]}, {"seriesStringId", event["rewardHeroEvent"]},
      {"communityInstanceID", number}, {"startDate", number * period + start}, {"endDate", (number + 1) * period},
      {"startTotal", total - sum}, {"currentTotal", total}, {"target", target}, {"results", std::move(results)}};
  call.AddPicture(shared, event["id"]);
  call.answer.Set("communityTotal", Value::Map{{"1", std::move(shared)}});
}

void EndRace(Call& call) {
  Value& own = call.Of("community");
  own.Set("takedowns", own["takedowns"].AsLong() + call.Amount("takedowns"));
}

void Begin(Call& call) { call.Of("community") = Value::Map{}; }

const Family community({.calls = {{"eventGetCommunity", Answer}}, .begin = Begin, .events = Answer, .raceEnds = EndRace});

}  // namespace
}  // namespace server
