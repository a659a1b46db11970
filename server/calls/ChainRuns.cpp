#include "server/CallGroup.h"
#include "server/Text.h"
#include "server/calls/ChainEvents.h"
#include "server/calls/ChainPrizes.h"
#include "server/calls/Earnings.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Wallet.h"

// The players' runs of chain events. They are stored in the format that the game reads, with these members:
//   stringID     the chapter
//   instanceID   identifies this run in calls
//   number       of the period
//   state        "open"; "completed" when all races are driven; or "mastered" when all prizes are given
//   entered      1 from when the player joins until the case is claimed
//   cash         earned since the last claim
//   paid         number of prize tiers given so far
//   progress     results of each race: "previous" is the best one up to the last claim, "current" the best one since then (-1 before
//                the race is driven), and "best" the best one of all
namespace server {
namespace {

Value NewRun(const std::string& id, int64_t periodNumber) {
  const int64_t start = periodNumber * chainPeriodDuration;
  Value::Map progress;
  for (auto& race : ChainEventRow(id).List("races")) progress[race] = Value::Map{{"previous", 0}, {"current", -1}, {"best", 0}};
  return Value::Map{{"stringID", id}, {"state", "open"}, {"entered", 0}, {"cash", 0}, {"paid", 0}, {"number", periodNumber},
      {"instanceID", std::to_string(periodNumber) + id}, {"dateStart", start}, {"dateEnd", start + chainEventDuration},
      {"entryCost", ChainEventData(id)["entryCost"]}, {"progress", std::move(progress)}};
}

bool HasEnded(const Call& call, const Value& run) { return call.now >= run["dateEnd"].AsLong(); }
bool HasJoined(const Value& run) { return run["entered"].AsLong(); }
bool AreAllRacesDriven(const Value& run) {
  return std::ranges::all_of(run["progress"].AsMap(), [](auto& race) { return race.second["current"].AsLong() >= 0; });
}

// ---- keeping the player's runs up to date

// Shortens a run if the clock was ahead when it began.
void CorrectTimes(const Call& call, Value& run) {
  call.LimitTimer(run, "dateEnd", chainEventDuration);
  run.Set("dateStart", std::min(run["dateStart"].AsLong(), call.now));
}

// Makes the player leave an event that is over if there is nothing to claim. RespondWithChainEvents then no longer lists it.
void LeaveIfOver(const Call& call, Value& run) {
  if (HasEnded(call, run) && !HasEarnedChainCase(run)) run.Set("entered", 0);
}

// Replaces the runs of the previous host by those of the current one. Keeps runs whose case the player hasn't claimed.
void BeginPeriod(Value::Map& runs, int64_t periodNumber) {
  for (auto run = runs.begin(); run != runs.end();) {
    if (HasJoined(run->second)) ++run;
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
  const int64_t periodNumber = ChainPeriodAt(call.now);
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

// ---- descriptions for the game

// Returns the run of a chapter with further members that the game needs. Its state can also be "locked" or "expired".
Value DescribeRun(const Call& call, const Value::Map& runs, const std::string& id) {
  Value run = runs.at(id);
  const bool isOpen = run["state"].AsText() == "open";
  if (isOpen && HasEnded(call, run)) run.Set("state", "expired");
  else if (isOpen && IsLocked(runs, id)) run.Set("state", "locked");
  const std::string required = RequiredChapter(id);
  if (runs.contains(required)) run.Set("requirements", Value::Map{{"masteredChainEvent", required}});
  run.Set("prizes", ChainEventData(id)["prizes"]);
  run.Set("overallScoreCurrent", ChainScore(run, "current"));
  run.Set("overallScoreBest", ChainScore(run, "best"));
  call.AddPicture(run, id);
  return run;
}

void RespondWithChainEvents(Call& call) {
  const Value::Map& runs = RefreshRuns(call);
  Value::Map chainEvents;
  for (auto& chapters : ChaptersByHost()) {  // in order, since the game only searches earlier chapters for a required chapter
    for (size_t i = 0; i < chapters.size(); ++i) {
      const auto run = runs.find(chapters[i]);
      const bool isListed = run != runs.end() && (HasJoined(run->second) || !HasEnded(call, run->second));
      if (!isListed) continue;
      Value description = DescribeRun(call, runs, chapters[i]);
      description.Set("chapterNumber", int64_t(i + 1));
      description.Set("chapters", int64_t(chapters.size()));
      chainEvents[std::to_string(chainEvents.size() + 1)] = std::move(description);
    }
  }
  call.response.Set("chainEvents", std::move(chainEvents));
}

// ---- joining and claiming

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
  if (HasJoined(run)) throw Refusal(ErrorCode::CHAIN_EVENT_ALREADY_JOINED, "the player has joined already");
  if (HasEnded(call, run)) throw Refusal(ErrorCode::CHAIN_EVENT_ENDED, "the event has ended");
  if (IsLocked(runs, run["stringID"].AsText())) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the previous chapter isn't mastered yet");
  ChangeItem(call, "c_Gold", -run["entryCost"].AsLong());
  run.Set("entered", 1);
  RespondWithChainEvents(call);
}

// Prepares a run for another try, after the player has claimed its case. After the last prize, there is nothing left to win.
void ResetRun(Value& run) {
  run.Set("state", HasAllChainPrizes(run) ? "mastered" : "open");
  run.Set("entered", 0);
  for (auto& [race, results] : run.EditMap()["progress"].EditMap()) {
    results.Set("previous", results["best"]);
    results.Set("current", -1);
  }
}

// Gives the case of a run. The run can be from an earlier period.
void Claim(Call& call) {
  Value& run = FindRun(call, RefreshRuns(call));
  const std::string id = run["stringID"].AsText();
  const bool isOver = run["state"].AsText() == "completed" || HasEnded(call, run);
  if (!HasJoined(run) || !isOver) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the event isn't over, or the player hasn't joined it");
  GiveChainCase(call, run);
  ResetRun(run);

  // If the run was from an earlier period, and the same host has returned meanwhile, the chapter's current run begins.
  const int64_t periodNumber = ChainPeriodAt(call.now);
  const bool hasHostReturned = run["number"].AsLong() != periodNumber && std::ranges::count(ChaptersInPeriod(periodNumber), id);
  if (hasHostReturned) run = NewRun(id, periodNumber);
  RespondWithChainEvents(call);
}

// ---- races

Value* FindRunWithRace(Call& call, const std::string& race) {  // null if the race belongs to none of the player's events
  for (auto& [id, run] : RefreshRuns(call))
    if (run["progress"].Has(race)) return &run;
  return nullptr;
}

// Sets the seed of the road, a number below a billion. It only depends on the race, since the game replays the player's recorded
// drive whenever the event returns.
void StartRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  if (!FindRunWithRace(call, race)) return;
  call.Section("race").Set("seed", int64_t(HashOf(race, /*seed=*/17) % 1'000'000'000));
}

// Returns the race's score, which is either the distance or the number of takedowns.
int64_t CheckedScore(const Call& call) {
  constexpr int64_t maxTakedownsPerSecond = 1;
  const bool isDistance = call.parameters.Has("distance");
  const int64_t score = call.Amount(isDistance ? "distance" : "takedowns");
  CheckDuration(call, score / (isDistance ? maxMetersPerSecond : maxTakedownsPerSecond));
  return score;
}

void AddResult(Value& run, const std::string& race, int64_t score) {
  Value& results = run.EditMap()["progress"].EditMap()[race];
  for (auto result : {"current", "best"}) results.Set(result, std::max(score, results[result].AsLong()));
  if (AreAllRacesDriven(run)) run.Set("state", "completed");
}

void AddCash(Value& run, int64_t cash) { run.Set("cash", run["cash"].AsLong() + cash); }

// Adds the race's result and cash to the player's run.
void EndRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  Value* const run = FindRunWithRace(call, race);
  if (!run || !HasJoined(*run)) return;
  AddResult(*run, race, CheckedScore(call));
  const int64_t cash = EndlessRaceCash(call) + StatisticsCash(call);
  AddCash(*run, cash);
  call.Section("race").Set("cash", cash);  // for MultiplyCash
  RespondWithChainEvents(call);
}

// Multiplies the cash of the last race for an advert that the player has watched, once per race.
void MultiplyCash(Call& call) {
  Value& race = call.Section("race");
  if (race["id"] != call.parameters["raceID"] || !race["cash"].AsLong())
    throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "the race has no cash left to claim");
  Value* const run = FindRunWithRace(call, race["type"].AsText());
  if (!run) throw Refusal(ErrorCode::CHAIN_EVENT_INSTANCE_NOT_FOUND, "the chain event is unknown or over");
  AddCash(*run, (advertFactor - 1) * race["cash"].AsLong());
  race.Set("cash", 0);  // so that a second advert for this race is refused
}

void InitAccount(Call& call) { call.Section("chain") = Value::Map{}; }

const CallGroup chains({.calls = {{"raceChainJoin", Join}, {"raceChainAcknowledge", Claim}, {"raceReward", MultiplyCash}},
    .initAccount = InitAccount,
    .addToProfile = RespondWithChainEvents,
    .addToEvents = RespondWithChainEvents,
    .onRaceStart = StartRace,
    .onRaceEnd = EndRace});

}  // namespace
}  // namespace server
