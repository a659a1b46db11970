#include "server/calls/ChainEvents.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "server/LiveFile.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Earnings.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Wallet.h"

// Chain events: a few races in a row in a partner's car, whose total score and cash fill a case (assets/server/chainEvents.json).
// One host at a time has events; some have chapters, each of which is unlocked by mastering the previous one.
namespace server {
namespace {

constexpr int64_t period = 4 * day, length = 3 * day;  // each host's events run for the first part of a period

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

// Returns the chapters of each host, in the order in which the file lists them.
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

const std::vector<std::string>& ChaptersInPeriod(const std::vector<std::vector<std::string>>& hosts, int64_t periodNumber) {
  return hosts[size_t(periodNumber) % hosts.size()];
}

// Returns the sum over all races. key: of the result, see NewRun
int64_t Score(const Value& run, const char* key) {
  int64_t score = 0;
  for (auto& [race, progress] : run["progress"].AsMap()) score += std::max<int64_t>(0, progress[key].AsLong());
  return score;
}

bool HasEnded(const Call& call, const Value& run) { return call.now >= run["dateEnd"].AsLong(); }

bool IsCaseEmpty(const Value& run) {  // the player has earned neither cash nor the next prize
  const Value& nextPrize = EventData(run["stringID"].AsText())["prizes"][size_t(run["paid"].AsLong())];
  return !run["cash"].AsLong() && (nextPrize.IsNone() || Score(run, "best") < nextPrize["scoreRequired"].AsLong());
}

// Returns the data of an event that the player hasn't joined yet. "cash" was earned since the last claim; "paid" is the number of
// prize tiers given so far. Of a race's results, "previous" is the best at the last claim, "current" the best since then, -1 before
// the race is driven, and "best" that of all runs.
Value NewRun(const std::string& id, int64_t periodNumber) {
  Value run = Value::Map{{"number", periodNumber}, {"instanceID", std::to_string(periodNumber) + id}, {"stringID", id},
      {"entered", 0}, {"entryCost", EventData(id)["entryCost"]}, {"dateStart", periodNumber * period},
      {"dateEnd", periodNumber * period + length}, {"state", "open"}, {"cash", 0}, {"paid", 0}, {"progress", Value::Map{}}};
  for (auto& race : EventRow(id).List("races"))
    run.EditMap()["progress"].Set(race, Value::Map{{"previous", 0}, {"current", -1}, {"best", 0}});
  return run;
}

// Returns the player's runs of the current host's events, which it adds if necessary, and of an earlier host's if its case hasn't
// been claimed.
Value::Map& RefreshRuns(Call& call) {
  Value& chain = call.Section("chain");
  Value::Map& runs = chain.EditMap()["runs"].EditMap();
  for (auto& [id, run] : runs) {
    call.LimitTimer(run, "dateEnd", length);
    run.Set("dateStart", std::min(run["dateStart"].AsLong(), call.now));
    if (HasEnded(call, run) && IsCaseEmpty(run)) run.Set("entered", 0);  // so that the event disappears
  }
  const int64_t periodNumber = call.now / period;
  if (chain["number"].AsLong() == periodNumber && !runs.empty()) return runs;

  // A new host's events begin.
  for (auto run = runs.begin(); run != runs.end();) {
    if (run->second["entered"].AsLong()) ++run;
    else run = runs.erase(run);
  }
  const auto hosts = ChaptersByHost();
  if (hosts.empty()) return runs;
  for (auto& id : ChaptersInPeriod(hosts, periodNumber))
    if (!runs.contains(id)) runs[id] = NewRun(id, periodNumber);
  chain.Set("number", periodNumber);
  return runs;
}

// Returns the chapter that unlocks this one; "" if it is open to everybody.
std::string RequiredChapter(const std::string& id) {
  for (auto& chapters : ChaptersByHost())
    if (const auto chapter = std::ranges::find(chapters, id); chapter != chapters.end())
      return chapter == chapters.begin() ? "" : *(chapter - 1);
  return "";
}

bool IsLocked(const Value::Map& runs, const std::string& id) {
  const std::string requiredId = RequiredChapter(id);
  const auto requiredRun = runs.find(requiredId);
  return requiredRun != runs.end() && requiredRun->second["state"].AsText() != "mastered";
}

void RespondWithChainEvents(Call& call) {
  const Value::Map& runs = RefreshRuns(call);
  Value::Map chainEvents;
  for (auto& chapters : ChaptersByHost()) {  // in order, since the game looks for a required chapter among the previous ones
    for (size_t i = 0; i < chapters.size(); ++i) {
      const auto found = runs.find(chapters[i]);
      if (found == runs.end() || (!found->second["entered"].AsLong() && HasEnded(call, found->second))) continue;
      Value run = found->second;
      if (run["state"].AsText() == "open" && HasEnded(call, run)) run.Set("state", "expired");
      if (run["state"].AsText() == "open" && IsLocked(runs, chapters[i])) run.Set("state", "locked");
      if (i && runs.contains(chapters[i - 1])) run.Set("requirements", Value::Map{{"masteredChainEvent", chapters[i - 1]}});
      run.Set("prizes", EventData(chapters[i])["prizes"]);
      run.Set("overallScoreCurrent", Score(run, "current"));
      run.Set("overallScoreBest", Score(run, "best"));
      run.Set("chapterNumber", int64_t(i + 1));
      run.Set("chapters", int64_t(chapters.size()));
      call.AddPicture(run, chapters[i]);
      chainEvents[std::to_string(chainEvents.size() + 1)] = std::move(run);
    }
  }
  call.response.Set("chainEvents", std::move(chainEvents));
}

Value& FindRun(Call& call) {
  const std::string& instance = call.Text("chainEventInstanceID");
  for (auto& [id, run] : RefreshRuns(call))
    if (run["instanceID"].AsText() == instance) return run;
  throw Refusal(ErrorCode::CHAIN_EVENT_INSTANCE_NOT_FOUND, "the chain event is unknown or over");
}

void Join(Call& call) {
  Value& run = FindRun(call);
  if (run["entered"].AsLong()) throw Refusal(ErrorCode::CHAIN_EVENT_ALREADY_JOINED, "the player has joined already");
  if (HasEnded(call, run)) throw Refusal(ErrorCode::CHAIN_EVENT_ENDED, "the event has ended");
  if (IsLocked(RefreshRuns(call), run["stringID"].AsText()))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the previous chapter isn't mastered yet");
  ChangeItem(call, "c_Gold", -run["entryCost"].AsLong());
  run.Set("entered", 1);
  RespondWithChainEvents(call);
}

// Adds cards of several cars of a rarity, preferably of cars that the player owns.
void AddCards(const Call& call, const std::string& rarity, const Value& cards, engine::RandomGenerator& random, Value& items) {
  std::vector<std::string> ownedCars, otherCars;
  for (auto car : Table::Of("cars/car").Rows()) {
    const bool hasRarity = engine::EqualIgnoringCase(car["rarity"], rarity);
    if (!hasRarity || car["inGame"] != "true" || car["tier"] == "None") continue;
    const bool isOwned =
        std::ranges::any_of(call.account["cars"].AsMap(), [&](auto& owned) { return owned.second["name"].AsText() == car["id"]; });
    auto& cars = isOwned ? ownedCars : otherCars;
    cars.push_back(car["id"]);
  }
  const int64_t carCount = std::max<int64_t>(1, cards["unique"].AsLong());
  int64_t remaining = cards["max"].AsLong();
  for (int64_t i = 0; i < carCount && !(ownedCars.empty() && otherCars.empty()); ++i) {
    auto& candidates = ownedCars.empty() ? otherCars : ownedCars;
    const auto drawnCar = candidates.begin() + random.Range(0, int(candidates.size()));
    const int64_t count = remaining / (carCount - i);                       // the last car gets the remainder
    items.Set("u_" + *drawnCar, items["u_" + *drawnCar].AsLong() + count);  // added to those of lower tiers
    remaining -= count;
    candidates.erase(drawnCar);
  }
}

// Gives the player a case with the cash and the cards that the run has earned. Each prize tier gives its cards once, at the first
// claim after the sum of the best runs has reached its score.
void GiveCase(Call& call, Value& run) {
  const std::string event = run["stringID"].AsText();
  const Value& prizes = EventData(event)["prizes"];
  Value items = Value::Map{{"c_Cash", run["cash"].AsLong()}};
  int64_t paidTiers = run["paid"].AsLong();
  engine::RandomGenerator random(int32_t(call.now));  // one generator for all tiers, or each would draw the same cars
  for (; paidTiers < int64_t(prizes.Count()); ++paidTiers) {
    const Value& prize = prizes[size_t(paidTiers)];
    if (Score(run, "best") < prize["scoreRequired"].AsLong()) break;
    for (auto& [rarity, cards] : prize["cards"].AsMap()) AddCards(call, rarity, cards, random, items);
  }
  if (!IsCaseEmpty(run)) {
    const std::string& caseId = EventRow(event)["prizeCaseType"];
    const std::string pending = AddPendingCase(call, caseId, Table::Of("common/InstantCases").Find(caseId)["caseType"], "instant");
    call.Section("cases").EditMap()["pending"].EditMap()[pending].Set("contents", Value::Map{{"items", std::move(items)}});
    call.response.Set("newCase", pending);
    RespondWithCases(call);
  }
  run.Set("cash", 0);
  run.Set("paid", paidTiers);
}

void Claim(Call& call) {
  Value& run = FindRun(call);
  const bool isOver = run["state"].AsText() == "completed" || HasEnded(call, run);
  if (!run["entered"].AsLong() || !isOver)
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the event isn't over, or the player hasn't joined it");
  GiveCase(call, run);

  // A player who has reached the last prize has mastered the event; others may try again.
  const bool isMastered = run["paid"].AsLong() == int64_t(EventData(run["stringID"].AsText())["prizes"].Count());
  run.Set("state", isMastered ? "mastered" : "open");
  run.Set("entered", 0);
  for (auto& [race, progress] : run.EditMap()["progress"].EditMap()) {
    progress.Set("previous", progress["best"]);
    progress.Set("current", -1);
  }
  RespondWithChainEvents(call);
}

Value* FindRunWithRace(Call& call, const std::string& race) {  // null if the race belongs to none of the player's events
  for (auto& [id, run] : RefreshRuns(call))
    if (run["progress"].Has(race)) return &run;
  return nullptr;
}

// The seed only depends on the race, since the game replays the player's recorded run whenever the event returns.
void StartRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  if (!FindRunWithRace(call, race)) return;
  call.Section("race").Set("seed", int64_t(HashOf(race, /*seed=*/17) % 1'000'000'000));
}

void EndRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  Value* const found = FindRunWithRace(call, race);
  if (!found || !(*found)["entered"].AsLong()) return;
  Value& run = *found;
  Value& progress = run.EditMap()["progress"].EditMap()[race];
  const bool isDistance = call.parameters.Has("distance");
  const int64_t score = call.Amount(isDistance ? "distance" : "takedowns");
  CheckDuration(call, isDistance ? score / maxMetresPerSecond : score);  // nobody achieves a takedown each second
  progress.Set("current", std::max(score, progress["current"].AsLong()));
  progress.Set("best", std::max(score, progress["best"].AsLong()));
  const int64_t cash = EndlessRaceCash(call) + StatisticsCash(call);
  run.Set("cash", run["cash"].AsLong() + cash);
  call.Section("race").Set("cash", cash);
  const bool isComplete =
      std::ranges::all_of(run["progress"].AsMap(), [](auto& entry) { return entry.second["current"].AsLong() >= 0; });
  if (isComplete) run.Set("state", "completed");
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
  race.Set("cash", 0);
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
  const int64_t periodNumber = now / period;
  const auto hosts = ChaptersByHost();
  const bool isRunning = now % period < length && !hosts.empty() && std::ranges::count(ChaptersInPeriod(hosts, periodNumber), id);
  return isRunning ? periodNumber * period : 0;
}

}  // namespace server
