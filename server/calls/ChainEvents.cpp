#include "server/calls/ChainEvents.h"
#include <set>
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/Tables.h"
#include "server/Text.h"
#include "server/calls/Cases.h"
#include "server/calls/Earnings.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Wallet.h"

// Chain events (assets/server/chainEvents.json): a few races in a row in a partner's car, whose total score and cash fill a case.
//   period   four days, of which events run for the first three
//   host     one of the game's characters, who holds the events of a period; the next period has the next host
//   chapter  one of the host's events; each is unlocked by mastering the previous one
//   run      a player's progress in a chapter
namespace server {
namespace {

constexpr int64_t periodDuration = 4 * day;
constexpr int64_t eventDuration = 3 * day;  // from the start of the period

const Value& AllEvents() {
  static LiveFile file("server/chainEvents.json");
  return file.Read();
}
Table::Row EventRow(const std::string& id) { return Table::Of("events/ChainEvents").Find(id); }
const Value& EventData(const std::string& id) {
  static const Value none;
  for (auto& event : AllEvents().AsList())
    if (event["id"].AsText() == id) return event;
  return none;
}

// Returns the chapters of each host, in the order of the file. It has to list each host's events one after another.
std::vector<std::vector<std::string>> ChaptersByHost() {
  std::vector<std::vector<std::string>> hosts;
  std::string previousHost;
  for (auto& event : AllEvents().AsList()) {
    const std::string& id = event["id"].AsText();
    const Table::Row row = EventRow(id);
    if (!row) continue;
    const std::string& host = row["characterId"];
    if (host != previousHost) hosts.emplace_back();
    hosts.back().push_back(id);
    previousHost = host;
  }
  return hosts;
}

std::vector<std::string> ChaptersInPeriod(int64_t periodNumber) {
  const auto hosts = ChaptersByHost();
  return hosts.empty() ? std::vector<std::string>() : hosts[size_t(periodNumber) % hosts.size()];
}

// Returns the chapter that unlocks this one; "" if it is open to all players.
std::string RequiredChapter(const std::string& id) {
  for (auto& chapters : ChaptersByHost()) {
    const auto chapter = std::ranges::find(chapters, id);
    if (chapter != chapters.end()) return chapter == chapters.begin() ? "" : *(chapter - 1);
  }
  return "";
}

// ---- runs

// Returns the data of a chapter that the player hasn't joined yet.
//   number     of the period
//   state      "open"; "completed" when all races are driven; or "mastered" when all prizes are given. The game also knows "locked"
//              and "expired", see DescribeRun.
//   entered    1 from when the player joins until the case is claimed
//   cash       earned since the last claim
//   paid       number of prize tiers given so far
//   progress   results of each race: "previous" is the best one up to the last claim, "current" the best one since then (-1 before
//              the race is driven), and "best" the best one of all
Value NewRun(const std::string& id, int64_t periodNumber) {
  Value::Map progress;
  for (auto& race : EventRow(id).List("races")) progress[race] = Value::Map{{"previous", 0}, {"current", -1}, {"best", 0}};
  Value run = Value::Map{{"stringID", id}, {"state", "open"}, {"entered", 0}, {"cash", 0}, {"paid", 0}};
  run.Set("number", periodNumber);
  run.Set("instanceID", std::to_string(periodNumber) + id);
  run.Set("dateStart", periodNumber * periodDuration);
  run.Set("dateEnd", periodNumber * periodDuration + eventDuration);
  run.Set("entryCost", EventData(id)["entryCost"]);
  run.Set("progress", std::move(progress));
  return run;
}

bool HasEnded(const Call& call, const Value& run) { return call.now >= run["dateEnd"].AsLong(); }
bool HasEntered(const Value& run) { return run["entered"].AsLong(); }

// Returns the sum of the races' results. result: a member of "progress"
int64_t SumOfResults(const Value& run, const char* result) {
  int64_t sum = 0;
  for (auto& [race, results] : run["progress"].AsMap()) sum += std::max<int64_t>(0, results[result].AsLong());
  return sum;
}
int64_t CurrentScore(const Value& run) { return SumOfResults(run, "current"); }
int64_t BestScore(const Value& run) { return SumOfResults(run, "best"); }
bool AreAllRacesDriven(const Value& run) {
  return std::ranges::all_of(run["progress"].AsMap(), [](auto& race) { return race.second["current"].AsLong() >= 0; });
}

// Returns true if the run has earned cash or the next prize, which the player can then claim.
bool HasEarnedCase(const Value& run) {
  const Value& prizes = EventData(run["stringID"].AsText())["prizes"];
  const Value& nextPrize = prizes[size_t(run["paid"].AsLong())];  // none after the last prize
  const bool hasReachedPrize = !nextPrize.IsNone() && BestScore(run) >= nextPrize["scoreRequired"].AsLong();
  return run["cash"].AsLong() || hasReachedPrize;
}

// Shortens a run if the clock was ahead when it began.
void CorrectTimes(const Call& call, Value& run) {
  call.LimitTimer(run, "dateEnd", eventDuration);
  run.Set("dateStart", std::min(run["dateStart"].AsLong(), call.now));
}

// Makes the player leave an event that is over if there is nothing to claim. RespondWithChainEvents then no longer lists it.
void LeaveIfOver(const Call& call, Value& run) {
  if (HasEnded(call, run) && !HasEarnedCase(run)) run.Set("entered", 0);
}

// Replaces the runs of the previous host by those of the current one. Keeps runs whose case the player hasn't claimed.
void BeginPeriod(Value::Map& runs, int64_t periodNumber) {
  for (auto run = runs.begin(); run != runs.end();) {
    if (HasEntered(run->second)) ++run;
    else run = runs.erase(run);
  }
  for (auto& id : ChaptersInPeriod(periodNumber))
    if (!runs.contains(id)) runs[id] = NewRun(id, periodNumber);
}

// Returns the player's runs by chapter, up to date.
Value::Map& RefreshRuns(Call& call) {
  Value& chain = call.Section("chain");
  Value::Map& runs = chain.EditMap()["runs"].EditMap();
  for (auto& [id, run] : runs) {
    CorrectTimes(call, run);
    LeaveIfOver(call, run);
  }
  const int64_t periodNumber = call.now / periodDuration;
  if (chain["number"].AsLong() != periodNumber || runs.empty()) {
    BeginPeriod(runs, periodNumber);
    chain.Set("number", periodNumber);
  }
  return runs;
}

bool IsLocked(const Value::Map& runs, const std::string& id) {
  const auto requiredRun = runs.find(RequiredChapter(id));
  return requiredRun != runs.end() && requiredRun->second["state"].AsText() != "mastered";
}

// Returns the run in the format that the game reads.
Value DescribeRun(const Call& call, const Value::Map& runs, const std::string& id) {
  Value run = runs.at(id);
  const bool isOpen = run["state"].AsText() == "open";
  if (isOpen && HasEnded(call, run)) run.Set("state", "expired");
  else if (isOpen && IsLocked(runs, id)) run.Set("state", "locked");
  const std::string required = RequiredChapter(id);
  if (runs.contains(required)) run.Set("requirements", Value::Map{{"masteredChainEvent", required}});
  run.Set("prizes", EventData(id)["prizes"]);
  run.Set("overallScoreCurrent", CurrentScore(run));
  run.Set("overallScoreBest", BestScore(run));
  call.AddPicture(run, id);
  return run;
}

void RespondWithChainEvents(Call& call) {
  const Value::Map& runs = RefreshRuns(call);
  Value::Map chainEvents;
  for (auto& chapters : ChaptersByHost()) {  // in order, since the game only searches earlier chapters for a required chapter
    for (size_t i = 0; i < chapters.size(); ++i) {
      const auto run = runs.find(chapters[i]);
      const bool isListed = run != runs.end() && (HasEntered(run->second) || !HasEnded(call, run->second));
      if (!isListed) continue;
      Value description = DescribeRun(call, runs, chapters[i]);
      description.Set("chapterNumber", int64_t(i + 1));
      description.Set("chapters", int64_t(chapters.size()));
      chainEvents[std::to_string(chainEvents.size() + 1)] = std::move(description);
    }
  }
  call.response.Set("chainEvents", std::move(chainEvents));
}

// Returns the run that the call names.
Value& FindRun(const Call& call, Value::Map& runs) {
  const std::string& instance = call.Text("chainEventInstanceID");
  for (auto& [id, run] : runs)
    if (run["instanceID"].AsText() == instance) return run;
  throw Refusal(ErrorCode::CHAIN_EVENT_INSTANCE_NOT_FOUND, "the chain event is unknown or over");
}

void Join(Call& call) {
  Value::Map& runs = RefreshRuns(call);
  Value& run = FindRun(call, runs);
  if (HasEntered(run)) throw Refusal(ErrorCode::CHAIN_EVENT_ALREADY_JOINED, "the player has joined already");
  if (HasEnded(call, run)) throw Refusal(ErrorCode::CHAIN_EVENT_ENDED, "the event has ended");
  if (IsLocked(runs, run["stringID"].AsText())) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the previous chapter isn't mastered yet");
  ChangeItem(call, "c_Gold", -run["entryCost"].AsLong());
  run.Set("entered", 1);
  RespondWithChainEvents(call);
}

// ---- the case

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

// Adds upgrade cards for some cars of a rarity. Cars that the player owns come first. cards: "max" is the number of all cards,
// "unique" the number of cars
void AddCards(const Call& call, const std::string& rarity, const Value& cards, engine::RandomGenerator& random, Value& items) {
  auto [ownedCars, otherCars] = CarsOfRarity(call, rarity);
  const int64_t carCount = std::max<int64_t>(1, cards["unique"].AsLong());
  int64_t remainingCards = cards["max"].AsLong();
  for (int64_t i = 0; i < carCount && !(ownedCars.empty() && otherCars.empty()); ++i) {
    auto& candidates = ownedCars.empty() ? otherCars : ownedCars;
    const auto drawnCar = candidates.begin() + random.Range(0, int(candidates.size()));
    const int64_t count = remainingCards / (carCount - i);  // the last car gets the remainder
    const std::string item = "u_" + *drawnCar;
    items.Set(item, items[item].AsLong() + count);  // a lower prize tier may have given cards for the same car
    remainingCards -= count;
    candidates.erase(drawnCar);
  }
}

// Gives the player a case with the cash and the cards that the run has earned. Each prize tier gives its cards once, at the first
// claim after the sum of the best results has reached its score.
void GiveCase(Call& call, Value& run) {
  if (!HasEarnedCase(run)) return;
  const std::string event = run["stringID"].AsText();
  const Value& prizes = EventData(event)["prizes"];
  Value items = Value::Map{{"c_Cash", run["cash"].AsLong()}};
  int64_t paidTiers = run["paid"].AsLong();
  engine::RandomGenerator random(int32_t(call.now));  // one generator for all tiers, or each would draw the same cars
  for (; paidTiers < int64_t(prizes.Count()); ++paidTiers) {
    const Value& prize = prizes[size_t(paidTiers)];
    if (BestScore(run) < prize["scoreRequired"].AsLong()) break;
    for (auto& [rarity, cards] : prize["cards"].AsMap()) AddCards(call, rarity, cards, random, items);
  }
  GiveCaseWith(call, EventRow(event)["prizeCaseType"], std::move(items));
  run.Set("cash", 0);
  run.Set("paid", paidTiers);
}

// Gives the case of a run, which may also be from an earlier period. Then the player can try again, or begins the chapter's new run
// if its host has returned meanwhile.
void Claim(Call& call) {
  Value& run = FindRun(call, RefreshRuns(call));
  const std::string id = run["stringID"].AsText();
  const bool isOver = run["state"].AsText() == "completed" || HasEnded(call, run);
  if (!HasEntered(run) || !isOver) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the event isn't over, or the player hasn't joined it");
  GiveCase(call, run);

  // A player who has reached the last prize has mastered the event; others may try again.
  const bool isMastered = run["paid"].AsLong() == int64_t(EventData(id)["prizes"].Count());
  run.Set("state", isMastered ? "mastered" : "open");
  run.Set("entered", 0);
  for (auto& [race, progress] : run.EditMap()["progress"].EditMap()) {
    progress.Set("previous", progress["best"]);
    progress.Set("current", -1);
  }

  const int64_t periodNumber = call.now / periodDuration;
  const auto currentChapters = ChaptersInPeriod(periodNumber);
  const bool hasHostReturned = run["number"].AsLong() != periodNumber && std::ranges::count(currentChapters, id);
  if (hasHostReturned) run = NewRun(id, periodNumber);
  RespondWithChainEvents(call);
}

// ---- races

Value* FindRunWithRace(Call& call, const std::string& race) {  // null if the race belongs to none of the player's events
  for (auto& [id, run] : RefreshRuns(call))
    if (run["progress"].Has(race)) return &run;
  return nullptr;
}

// Sets the seed of the road. It only depends on the race, since the game replays the player's recorded run whenever the event
// returns.
void StartRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  if (!FindRunWithRace(call, race)) return;
  call.Section("race").Set("seed", int64_t(HashOf(race, /*seed=*/17) % 1'000'000'000));
}

// Adds the race's result and cash to the player's run. The result is either the distance or the number of takedowns.
void EndRace(Call& call) {
  constexpr int64_t maxTakedownsPerSecond = 1;
  const std::string race = call.account["race"]["type"].AsText();
  Value* const found = FindRunWithRace(call, race);
  if (!found || !HasEntered(*found)) return;

  const bool isDistance = call.parameters.Has("distance");
  const int64_t score = call.Amount(isDistance ? "distance" : "takedowns");
  CheckDuration(call, isDistance ? score / maxMetersPerSecond : score / maxTakedownsPerSecond);
  Value& run = *found;
  Value& progress = run.EditMap()["progress"].EditMap()[race];
  progress.Set("current", std::max(score, progress["current"].AsLong()));
  progress.Set("best", std::max(score, progress["best"].AsLong()));
  if (AreAllRacesDriven(run)) run.Set("state", "completed");

  const int64_t cash = EndlessRaceCash(call) + StatisticsCash(call);
  run.Set("cash", run["cash"].AsLong() + cash);
  call.Section("race").Set("cash", cash);  // for Reward
  RespondWithChainEvents(call);
}

// Multiplies the cash of the last race for an advert that the player has watched, once per race.
void Reward(Call& call) {
  Value& race = call.Section("race");
  if (race["id"] != call.parameters["raceID"] || !race["cash"].AsLong())
    throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "the race has no cash left to claim");
  Value* const run = FindRunWithRace(call, race["type"].AsText());
  if (!run) throw Refusal(ErrorCode::CHAIN_EVENT_INSTANCE_NOT_FOUND, "the chain event is unknown or over");
  run->Set("cash", (*run)["cash"].AsLong() + (advertFactor - 1) * race["cash"].AsLong());
  race.Set("cash", 0);  // so that a second advert for this race is refused
}

void InitAccount(Call& call) { call.Section("chain") = Value::Map{}; }

const CallGroup chains({.calls = {{"raceChainJoin", Join}, {"raceChainAcknowledge", Claim}, {"raceReward", Reward}},
    .initAccount = InitAccount,
    .addToProfile = RespondWithChainEvents,
    .addToEvents = RespondWithChainEvents,
    .onRaceStart = StartRace,
    .onRaceEnd = EndRace});

}  // namespace

int64_t ChainEventStart(const std::string& id, int64_t now) {
  const int64_t periodNumber = now / periodDuration, start = periodNumber * periodDuration;
  const bool isRunning = now < start + eventDuration && std::ranges::count(ChaptersInPeriod(periodNumber), id);
  return isRunning ? start : 0;
}

}  // namespace server
