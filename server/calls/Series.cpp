#include "server/calls/Series.h"
#include <optional>
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/CarLooks.h"
#include "server/calls/Cases.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/RaceDuration.h"
#include "server/calls/Store.h"

// Races that unlock one after the other: ladders, which are permanent, and series, which run for some days every other week, with a
// lent car that the player keeps after winning all races.
namespace server {
namespace {

constexpr int64_t period = 14 * day;  // time from the start of one run of a series to the start of the next
constexpr int64_t extraDays = 2;      // a run lasts one day per round, plus these
constexpr int64_t gracePeriod = 600;  // s; races that began in time may end this late

const Table& AllSeries() { return Table::Of("series/Series"); }
Table::Row RoundRow(const std::string& id) { return Table::Of("series/SeriesRounds").Find(id); }

// Number of races won in a round of a series, or in a ladder, which has no rounds. Both are stored in the section "ladders".
int64_t WonRaces(const Call& call, const std::string& round) { return call.account["ladders"][round].AsLong(); }

// Counts a won race if it is the next one of the round or ladder; otherwise returns false. Refuses results that came too early.
bool CountIfNext(Call& call, const std::string& round, const std::vector<std::string>& races, const std::string& race) {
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

// A player joins a series by taking its car.
bool HasJoined(const Value& run) { return run.Has("carID"); }
bool IsRunning(const Value& run) { return HasJoined(run) && !run["isOver"].AsBool(); }

// Shortens a run and the car's loan if the clock was ahead when they began.
void CorrectTimes(Call& call, Value& run, int64_t length) {
  run.Set("startDate", std::min(run["startDate"].AsLong(), call.now));
  call.LimitTimer(run, "endDate", length);
  const std::string carId = run["carID"].AsText();
  if (IsLent(call.account["cars"][carId])) call.LimitTimer(call.Section("cars").EditMap()[carId], "loanExpires", length);
}

// Returns the player's run of a series. Keeps an earlier run until the player has seen its result, and then begins the current one.
Value& RefreshRun(Call& call, const Table::Row& series) {
  Value& run = call.Section("series").EditMap()[series["id"]];
  const auto rounds = series.List("rounds");
  const int64_t length = (std::ssize(rounds) + extraDays) * day;
  if (IsRunning(run)) {
    CorrectTimes(call, run, length);
    return run;
  }
  // The player hasn't joined a run, or has seen its result. So the next run begins as soon as it is due.
  const int64_t periodNumber = call.now / period;
  if (run["instanceID"].AsLong() == periodNumber) return run;
  for (auto& round : rounds) call.Section("ladders").EditMap().erase(round);
  run = Value::Map{{"instanceID", periodNumber}, {"startDate", periodNumber * period}, {"endDate", periodNumber * period + length}};
  return run;
}

// Returns the races' pictures. A race without a picture of its own uses the picture of its level, which several races share.
Value RacePictures(const Call& call, const Table::Row& series) {
  Value::Map pictures;
  for (auto& round : series.List("rounds")) {
    for (auto& race : RoundRow(round).List("races")) {
      std::string picture = call.Picture(race);
      const std::string& pictureOfLevel = Table::Of("series/SeriesRaces").Find(race)["levelImage"];
      if (picture.empty()) picture = call.Picture(pictureOfLevel);
      if (!picture.empty()) pictures[race] = Value::Map{{"raceImage", picture}};
    }
  }
  return pictures;
}

void RespondWithSeries(Call& call) {
  Value::Map events;
  for (auto series : AllSeries().Rows()) {
    const Value& run = RefreshRun(call, series);
    const bool hasEnded = call.now >= run["endDate"].AsLong();
    const bool canJoin = !hasEnded && !HasCar(call, series["eventCar"]);
    const bool isForPlayer = !run["isOver"].AsBool() && (HasJoined(run) || canJoin);
    if (!isForPlayer) continue;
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
  if (HasJoined(run)) throw Refusal(ErrorCode::SPECIAL_EVENT_CAR_ALREADY_UNLOCKED, "the player already has the car");
  if (call.now >= run["endDate"].AsLong()) throw Refusal(ErrorCode::HERO_EVENT_ENDED, "the series has ended");
  const std::string& car = series["eventCar"];
  const std::string id = AddCar(call, car, OriginalLook(car), /*preset=*/1);
  FindCar(call, id).Set("loanExpires", run["endDate"]);
  run.Set("carID", id);
  AddCarsAndParts(call);  // the call may also list parts of the car
  RespondWithCar(call, id);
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

// Returns the series whose result the player can see now; none if there is no such series. instance: number of its run, which the
// game got as "instanceID"
std::optional<Table::Row> FindFinishedSeries(Call& call, int64_t instance) {
  for (auto series : AllSeries().Rows()) {
    const Value& run = RefreshRun(call, series);
    const bool isFinished = IsWon(call, series) || call.now >= run["endDate"].AsLong();
    if (run["instanceID"].AsLong() == instance && IsRunning(run) && isFinished) return series;
  }
  return {};
}

// Ends a series when the player has seen the result: winners keep the car, others get a case.
void Acknowledge(Call& call) {
  const auto series = FindFinishedSeries(call, call.Number("seriesInstanceID"));
  if (!series) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the series is unknown, isn't over or was already acknowledged");
  Value& run = RefreshRun(call, *series);
  const std::string car = run["carID"].AsText();
  const bool isWon = IsWon(call, *series);
  if (isWon) {
    KeepLentCar(call, car);
  } else {
    AddInstantCase(call, ConsolationCase(call, *series));
    call.Section("cars").EditMap().erase(car);
  }
  if (const std::string unclaimedPrize = run["pendingPrize"].AsText(); !unclaimedPrize.empty()) {
    AddInstantCase(call, unclaimedPrize);
    run.EditMap().erase("pendingPrize");
  }
  run.Set("isOver", true);
  RespondWithCases(call);
  RespondWithOffers(call);  // the store no longer sells that car to a player who has won it
  call.response.Set("won", isWon ? 1 : 0);
}

// Counts a won race of a ladder. Returns false if it belongs to none, or is still locked.
bool EndLadderRace(Call& call, const std::string& race) {
  for (auto ladder : Table::Of("events/LadderEvents").Rows()) {
    const auto races = ladder.List("races");
    const auto position = std::ranges::find(races, race) - races.begin();
    if (position == std::ssize(races)) continue;  // the race belongs to another ladder
    const bool isFirstWin = CountIfNext(call, ladder["id"], races, race);
    const bool wasWon = position < WonRaces(call, ladder["id"]);  // now or before
    if (!wasWon) continue;
    CheckDuration(call, minRaceSeconds);  // also for a race that was won before
    AllowLadderCash(call, race, isFirstWin);
    RespondWithLadders(call);
    return true;
  }
  return false;
}

// Counts a won race if it is the next one of this series.
bool EndRaceOfSeries(Call& call, const Table::Row& series, const std::string& race) {
  Value& run = RefreshRun(call, series);
  if (!IsRunning(run)) return false;
  for (auto& round : series.List("rounds")) {
    const auto races = RoundRow(round).List("races");
    const bool isRoundWon = WonRaces(call, round) >= std::ssize(races);
    if (isRoundWon) continue;
    if (!CountIfNext(call, round, races, race)) return false;  // later rounds are locked
    if (call.now >= run["endDate"].AsLong() + gracePeriod) throw Refusal(ErrorCode::HERO_EVENT_ENDED, "the series has ended");
    const std::string& prize = Table::Of("series/SeriesRaces").Find(race)["rewardCaseID"];
    if (!prize.empty()) run.Set("pendingPrize", prize);
    return true;
  }
  return false;
}

void EndSeriesRace(Call& call, const std::string& race) {
  for (auto series : AllSeries().Rows()) {
    if (!EndRaceOfSeries(call, series, race)) continue;
    RespondWithSeries(call);
    return;
  }
}

void EndRace(Call& call) {
  if (!call.response["won"].AsLong()) return;
  const std::string race = call.account["race"]["type"].AsText();
  if (!EndLadderRace(call, race)) EndSeriesRace(call, race);
}

void InitAccount(Call& call) {
  call.Section("ladders") = Value::Map{};  // the number of races won in each ladder, and in each round of a series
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

void ClaimSeriesPrize(Call& call, const std::string& caseId) {
  for (auto& [id, run] : call.Section("series").EditMap()) {
    if (run["pendingPrize"].AsText() != caseId) continue;
    run.EditMap().erase("pendingPrize");
    return;
  }
  throw Refusal(ErrorCode::UNKNOWN_ERROR, "the prize " + caseId + " can't be claimed");
}

}  // namespace server
