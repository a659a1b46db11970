#include "engine/core/Assets.h"
#include "engine/core/Random.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Wallet.h"

// Chain events: a few races one after the other in a partner's car; their scores together and the cash won on the way fill a
// case. One runs at a time (assets/server/chainEvents.json).
namespace server {
namespace {

constexpr int64_t day = 86400, period = 4 * day, length = 3 * day;
constexpr int advertFactor = 3;                        // a race's cash after an advert

const Value& AllEvents() { static const Value events = engine::ReadJson(engine::ReadAsset("server/chainEvents.json")); return events; }
const Value& Prizes(const Value& run) { return AllEvents()[size_t(run["number"].AsLong()) % AllEvents().Count()]["prizes"]; }
Table::Row Event(const Value& run) { return Table::Of("events/ChainEvents").Find(run["stringID"].AsText()); }

// What the player has to do with the present event, or with the last one while its case isn't fetched.
Value& Run(Call& call) {
  Value& run = call.Of("chain");
  const int64_t number = call.now / period;
  if (run["number"].AsLong() == number || run["entered"].AsLong()) return run;
  const Value& event = AllEvents()[size_t(number) % AllEvents().Count()];
  run = Value::Map{{"number", number}, {"instanceID", std::to_string(number)}, {"stringID", event["id"]}, {"entered", 0}, {"entryCost", event["entryCost"]},
                   {"dateStart", number * period}, {"dateEnd", number * period + length}, {"state", "open"}, {"cash", 0}, {"progress", Value::Map{}}};
  for (auto& race : Event(run).List("races")) run.EditMap()["progress"].Set(race, Value::Map{{"previous", 0}, {"current", -1}, {"best", 0}});
  return run;
}

int64_t Score(const Value& run, const char* which) {
  int64_t score = 0;
  for (auto& [race, progress] : run["progress"].AsMap()) score += std::max<int64_t>(0, progress[which].AsLong());
  return score;
}

bool HasEnded(const Call& call, const Value& run) { return call.now >= run["dateEnd"].AsLong(); }

void AnswerChains(Call& call) {
  Value run = Run(call);
  const bool isShown = run["entered"].AsLong() || !HasEnded(call, run);
  if (run["state"].AsText() == "open" && HasEnded(call, run)) run.Set("state", "expired");
  run.Set("prizes", Prizes(run));
  run.Set("overallScoreCurrent", Score(run, "current"));
  run.Set("overallScoreBest", Score(run, "best"));
  run.Set("chapterNumber", 1), run.Set("chapters", 1);
  call.answer.Set("chainEvents", isShown ? Value::Map{{run["stringID"].AsText(), run}} : Value::Map{});
}

Value& NamedRun(Call& call) {
  Value& run = Run(call);
  if (call.Text("chainEventInstanceID") != run["instanceID"].AsText()) throw Refusal(ErrorCode::CHAIN_EVENT_INSTANCE_NOT_FOUND, "that chain event is over");
  return run;
}

void Join(Call& call) {
  Value& run = NamedRun(call);
  if (run["entered"].AsLong()) throw Refusal(ErrorCode::CHAIN_EVENT_ALREADY_JOINED, "the player has joined already");
  if (HasEnded(call, run)) throw Refusal(ErrorCode::CHAIN_EVENT_ENDED, "the event has ended");
  ChangeItem(call, "c_Gold", -run["entryCost"].AsLong());
  run.Set("entered", 1);
  AnswerChains(call);
}

// Cards of so many cars of a rarity, the player's own as far as there are any.
void AddCards(const Call& call, const std::string& rarity, const Value& cards, Value& items) {
  std::vector<std::string> own, others;
  for (auto car : Table::Of("cars/car").Rows()) {
    if (car["inGame"] != "true" || car["tier"] == "None" || !std::ranges::equal(car["rarity"], rarity, {}, [](char c) { return std::tolower(c); })) continue;
    const bool isOwn = std::ranges::any_of(call.account["cars"].AsMap(), [&](auto& owned) { return owned.second["name"].AsText() == car["id"]; });
    (isOwn ? own : others).push_back(car["id"]);
  }
  engine::RandomGenerator random(int32_t(call.now));
  const int64_t kinds = std::max<int64_t>(1, cards["unique"].AsLong());
  for (int64_t i = 0; i < kinds && !(own.empty() && others.empty()); ++i) {
    auto& from = own.empty() ? others : own;
    const auto drawn = from.begin() + random.Range(0, int(from.size()));
    items.Set("u_" + *drawn, cards["max"].AsLong() / kinds);
    from.erase(drawn);
  }
}

void Claim(Call& call) {
  Value& run = NamedRun(call);
  const bool isComplete = run["state"].AsText() == "completed";
  if (!run["entered"].AsLong() || !(isComplete || HasEnded(call, run))) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the event isn't over");
  Value items = Value::Map{{"c_Cash", run["cash"].AsLong()}};
  const Value* reached = nullptr;
  for (auto& prize : Prizes(run).AsList()) if (Score(run, "current") >= prize["scoreRequired"].AsLong()) reached = &prize;
  if (reached) for (auto& [rarity, cards] : (*reached)["cards"].AsMap()) AddCards(call, rarity, cards, items);
  const std::string& caseId = Event(run)["prizeCaseType"];
  const std::string pending = AddPendingCase(call, caseId, Table::Of("common/InstantCases").Find(caseId)["caseType"], "instant");
  call.Of("cases").EditMap()["pending"].EditMap()[pending].Set("contents", Value::Map{{"items", std::move(items)}});
  call.answer.Set("newCase", pending);
  AnswerCases(call);

  // Who reached the last prize is done with it, the others may try again.
  run.Set("state", reached == &Prizes(run).AsList().back() ? "mastered" : "open");
  run.Set("entered", 0), run.Set("cash", 0);
  for (auto& [race, progress] : run.EditMap()["progress"].EditMap()) {
    progress.Set("previous", std::max<int64_t>(0, progress["current"].AsLong())), progress.Set("current", -1);
  }
  AnswerChains(call);
}

// The run that the game keeps of a race drives again whenever the event comes back, so its road stays the same.
void StartRace(Call& call) {
  const std::string race = call.account["race"]["type"].AsText();
  if (!Run(call)["progress"].Has(race)) return;
  uint32_t seed = 17;
  for (char c : race) seed = seed * 31 + uint8_t(c);
  call.Of("race").Set("seed", int64_t(seed % 1'000'000'000));
}

void EndRace(Call& call) {
  Value& run = Run(call);
  const std::string race = call.account["race"]["type"].AsText();
  if (!run["entered"].AsLong() || !run["progress"].Has(race)) return;
  Value& progress = run.EditMap()["progress"].EditMap()[race];
  const int64_t score = call.Amount(call.sent.Has("distance") ? "distance" : "takedowns");
  progress.Set("current", std::max(score, progress["current"].AsLong()));
  progress.Set("best", std::max(score, progress["best"].AsLong()));
  const int64_t cash = call.Amount("raceCash") + call.Amount("bonusCash");
  run.Set("cash", run["cash"].AsLong() + cash);
  call.Of("race").Set("cash", cash);
  const bool isComplete = std::ranges::all_of(run["progress"].AsMap(), [](auto& one) { return one.second["current"].AsLong() >= 0; });
  if (isComplete) run.Set("state", "completed");
  AnswerChains(call);
}

void Reward(Call& call) {                              // for an advert after a race, once
  Value& race = call.Of("race");
  if (race["id"] != call.sent["raceID"] || !race["cash"].AsLong()) throw Refusal(ErrorCode::RACE_NOT_ACTIVE, "that race has no more cash to give");
  Value& run = Run(call);
  run.Set("cash", run["cash"].AsLong() + (advertFactor - 1) * race["cash"].AsLong());
  race.Set("cash", 0);
}

void Begin(Call& call) { call.Of("chain") = Value::Map{}; }

const Family chains({
  .calls = {{"raceChainJoin", Join}, {"raceChainAcknowledge", Claim}, {"raceReward", Reward}},
  .begin = Begin, .profile = AnswerChains, .events = AnswerChains, .raceStarts = StartRace, .raceEnds = EndRace});

}  // namespace
}  // namespace server
