#include "server/calls/Series.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Leaderboard.h"
#include "server/calls/Store.h"

// Races that unlock one after the other: ladders, which are permanent, and series, which run for some days every other week, with a
// lent car that the player keeps after winning all races.
namespace server {
namespace {

constexpr int64_t period = 14 * day;  // from the start of one run of a series to the next
constexpr int64_t extraDays = 2;      // a run lasts one day per round, plus these
constexpr int64_t gracePeriod = 600;  // s; races that began in time may end this late

const Table& AllSeries() { return Table::Of("series/Series"); }
Table::Row RoundRow(const std::string& id) { return Table::Of("series/SeriesRounds").Find(id); }

// Number of races won in a round, or in a ladder, which has no rounds.
int64_t WonRaces(const Call& call, const std::string& round) { return call.account["ladders"][round].AsLong(); }

// Counts a won race if it is the next one of the round or ladder; returns false if it isn't.
bool Advance(Call& call, const std::string& round, const std::vector<std::string>& races, const std::string& race) {
  const size_t wonRaces = size_t(WonRaces(call, round));
  if (wonRaces >= races.size() || races[wonRaces] != race) return false;
  CheckDuration(call, minRaceSeconds);
  call.Section("ladders").Set(round, wonRaces + 1);
  return true;
}

Value Progress(const Call& call, const std::vector<std::string>& rounds) {
  Value::Map progress;
  for (auto& round : rounds) progress[round] = Value::Map{{"userProgress", WonRaces(call, round)}};
  return progress;
}

bool IsWon(const Call& call, const Table::Row& series) {
  return std::ranges::all_of(
      series.List("rounds"), [&](auto& round) { return WonRaces(call, round) >= std::ssize(RoundRow(round).List("races")); });
}

// Returns the player's progress in the current run of the series, which it begins if necessary, or in the last one if the player
// hasn't been told its result.
Value& RefreshRun(Call& call, const Table::Row& series) {
  Value& run = call.Section("series").EditMap()[series["id"]];
  const auto rounds = series.List("rounds");
  const int64_t periodNumber = call.now / period, length = (std::ssize(rounds) + extraDays) * day;
  if (run.Has("carID") && !run["isOver"].AsBool()) {
    call.LimitTimer(run, "endDate", length);
    run.Set("startDate", std::min(run["startDate"].AsLong(), call.now));
    const std::string lent = run["carID"].AsText();
    if (call.account["cars"][lent].Has("loanExpires")) call.LimitTimer(call.Section("cars").EditMap()[lent], "loanExpires", length);
    return run;
  }
  if (run["instanceID"].AsLong() == periodNumber) return run;
  for (auto& round : rounds) call.Section("ladders").EditMap().erase(round);
  run = Value::Map{{"instanceID", periodNumber}, {"startDate", periodNumber * period}, {"endDate", periodNumber * period + length}};
  return run;
}

// Returns the races' pictures, which are named after the race or after the image that several races share.
Value RacePictures(const Call& call, const Table::Row& series) {
  Value::Map pictures;
  for (auto& round : series.List("rounds"))
    for (auto& race : RoundRow(round).List("races"))
      for (auto& name : {Table::Of("series/SeriesRaces").Find(race)["levelImage"], race})
        if (const std::string picture = call.Picture(name); !picture.empty()) pictures[race] = Value::Map{{"raceImage", picture}};
  return pictures;
}

void RespondWithSeries(Call& call) {
  Value::Map events;
  for (auto series : AllSeries().Rows()) {
    const Value& run = RefreshRun(call, series);
    const bool hasEnded = call.now >= run["endDate"].AsLong();
    const bool hasNothingToWin = hasEnded || HasCar(call, series["eventCar"]);
    if (run["isOver"].AsBool() || (hasNothingToWin && !run.Has("carID"))) continue;
    Value description = run;
    description.Set("stringID", series["id"]);
    description.Set("roundLength", int64_t(series.Number("roundLength")));
    description.Set("progress", Progress(call, series.List("rounds")));
    description.Set("raceImages", RacePictures(call, series));
    call.AddPicture(description, series["id"]);
    if (IsWon(call, series)) description.Set("complete", 1);
    else if (hasEnded) description.Set("expired", 1);
    events[series["id"]] = std::move(description);
  }
  call.response.Set("specialEvents", std::move(events));
}

void RespondWithLadders(Call& call) {
  Value::Map ladders;
  for (auto ladder : Table::Of("events/LadderEvents").Rows())
    ladders[ladder["id"]] = Value::Map{{"progress", Progress(call, {ladder["id"]})}};
  call.response.Set("citiesLadders", std::move(ladders));
}

void LendCar(Call& call) {
  const auto series = AllSeries().Find(call.Text("seriesStringID"));
  if (!series) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown series: " + call.Text("seriesStringID"));
  Value& run = RefreshRun(call, series);
  if (run.Has("carID")) throw Refusal(ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED, "the player already has the car");
  if (call.now >= run["endDate"].AsLong()) throw Refusal(ErrorCode::HERO_EVENT_ENDED, "the series has ended");
  const std::string& car = series["eventCar"];
  const std::string id = AddCar(call, car, Table::Of("cars/car").Find(car)["defaultParts"], 1);
  FindCar(call, id).Set("loanExpires", run["endDate"]);
  run.Set("carID", id);
  AddCarsAndParts(call);
  call.response.Set("carID", id);
  call.response.Set("carDetails", FindCar(call, id));
  RespondWithSeries(call);
}

// Returns the id of the case for an unfinished series, which is better for each fifth of the races that was won.
std::string ConsolationCase(const Call& call, const Table::Row& series) {
  int64_t wonRaces = 0, raceCount = 0;
  for (auto& round : series.List("rounds")) {
    wonRaces += WonRaces(call, round);
    raceCount += std::ssize(RoundRow(round).List("races"));
  }
  const int64_t fifths = std::min<int64_t>(4, wonRaces * 5 / std::max<int64_t>(1, raceCount));
  const std::string percent = fifths ? std::to_string(fifths * 20) : "00";
  return series["consolationCase"] + "_Percent" + percent;
}

void AddInstantCase(Call& call, const std::string& id) {
  AddPendingCase(call, id, Table::Of("common/InstantCases").Find(id)["caseType"], "instant");
}

// Ends a series when the player has seen the result: winners keep the car, others get a case.
void Acknowledge(Call& call) {
  const int64_t instance = call.Number("seriesInstanceID");
  for (auto series : AllSeries().Rows()) {
    Value& run = RefreshRun(call, series);
    if (run["instanceID"].AsLong() != instance || !run.Has("carID") || run["isOver"].AsBool()) continue;
    const bool isWon = IsWon(call, series);
    if (!isWon && call.now < run["endDate"].AsLong()) continue;
    const std::string car = run["carID"].AsText();
    if (isWon) {
      KeepLentCar(call, car);
    } else {
      AddInstantCase(call, ConsolationCase(call, series));
      call.Section("cars").EditMap().erase(car);
    }
    // The prize of a round that wasn't claimed in time.
    if (const std::string prize = run["pendingPrize"].AsText(); !prize.empty()) {
      AddInstantCase(call, prize);
      run.EditMap().erase("pendingPrize");
    }
    RespondWithCases(call);
    RespondWithOffers(call);  // the store no longer sells that car to a player who has won it
    run.Set("isOver", true);
    call.response.Set("won", isWon ? 1 : 0);
    return;
  }
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "the series is unknown, isn't over or was already acknowledged");
}

// Counts a won race of a ladder. Returns false if it is of none, or still locked.
bool EndLadderRace(Call& call, const std::string& race) {
  for (auto ladder : Table::Of("events/LadderEvents").Rows()) {
    const auto races = ladder.List("races");
    const bool isFirstWin = Advance(call, ladder["id"], races, race);
    const auto position = std::ranges::find(races, race) - races.begin();
    if (position >= WonRaces(call, ladder["id"])) continue;  // still locked, or of another ladder
    CheckDuration(call, minRaceSeconds);
    EarnWinCash(call, race, isFirstWin);
    RespondWithLadders(call);
    return true;
  }
  return false;
}

// Counts a won race of a series that the player has joined, if it is the next one there.
void EndSeriesRace(Call& call, const std::string& race) {
  for (auto series : AllSeries().Rows()) {
    Value& run = RefreshRun(call, series);
    if (!run.Has("carID") || run["isOver"].AsBool()) continue;
    for (auto& round : series.List("rounds")) {
      const auto races = RoundRow(round).List("races");
      if (Advance(call, round, races, race)) {
        if (call.now >= run["endDate"].AsLong() + gracePeriod) throw Refusal(ErrorCode::HERO_EVENT_ENDED, "the series has ended");
        const std::string& prize = Table::Of("series/SeriesRaces").Find(race)["rewardCaseID"];
        if (!prize.empty()) run.Set("pendingPrize", prize);
        return RespondWithSeries(call);
      }
      if (WonRaces(call, round) < std::ssize(races)) break;  // later rounds are locked
    }
  }
}

void EndRace(Call& call) {
  if (!call.response["won"].AsLong()) return;
  const std::string race = call.account["race"]["type"].AsText();
  if (!EndLadderRace(call, race)) EndSeriesRace(call, race);
}

void InitAccount(Call& call) {
  call.Section("ladders") = Value::Map{};
  call.Section("series") = Value::Map{};
}

void AddToProfile(Call& call) {
  RespondWithLadders(call);
  if (!call.IsSet("hideSpecialEvents")) RespondWithSeries(call);
}

const CallGroup series({.calls = {{"raceGetSpecialEvents", RespondWithSeries}, {"carAddSpecialEvent", LendCar},
                            {"raceSpecialEventAcknowledge", Acknowledge}},
    .initAccount = InitAccount,
    .addToProfile = AddToProfile,
    .addToEvents = RespondWithSeries,
    .onRaceEnd = EndRace});

}  // namespace

bool IsSeriesPrize(const std::string& caseId) {
  return std::ranges::any_of(Table::Of("series/SeriesRaces").Rows(), [&](auto& race) { return race["rewardCaseID"] == caseId; });
}

bool ClaimSeriesPrize(Call& call, const std::string& caseId) {
  for (auto& [id, run] : call.Section("series").EditMap()) {
    if (run["pendingPrize"].AsText() == caseId) return run.EditMap().erase("pendingPrize");
  }
  return false;
}

}  // namespace server
