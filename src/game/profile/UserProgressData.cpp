#include "game/profile/UserProgressData.h"
#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/store/Prices.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DGameMode.h"

using engine::Value;

static auto RaceSettings() { return Data_Gameplay::Settings().Globals(); }

// ---- skipping and extending races

bool UserProgressData::IsSkipFree() const {
  // Once the waiting time is over, a skip is free, although the server only increases freeSkips at the next call.
  return freeSkips > 0 || UnbiasedTime::Now() >= skipExpires;
}
int UserProgressData::SkipCost() const {
  if (IsSkipFree()) return 0;
  const auto settings = RaceSettings();
  const int paidSkips = skipsUsed - settings->maxFreeRaceSkips;
  return Prices::RaceSkip(paidSkips, settings->raceSkipCost, settings->raceSkipMultiplier, int(settings->raceSkipMaxMultiplier));
}

void UserProgressData::SpendRaceSkip(Row<DRace> race, const Callback& callback) {
  race->gameMode->SkipRace(race, SkipCost(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) ParseServerRaceSkipData(item, error);
    callback(item, error);
  }));
}

void UserProgressData::ParseServerRaceSkipData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS || !item->GetData()["skipDetails"].IsMap()) return;
  const Value& details = item->GetData()["skipDetails"];
  for (const char* key : {"next", "freeAvailable", "numberUsed"})
    if (!details[key].IsNumber()) return QuonLog::LogError(std::string("The server's race skip data lacks the number ") + key);
  skipExpires = DateTimeHelpers::UnixTimeToTicks(details["next"].AsLong());
  skipsUsed = details["numberUsed"].AsInt();
  freeSkips = details["freeAvailable"].AsInt();
  Set("prog_skips_time", skipExpires);
  Set("prog_skips_used", skipsUsed);
}

int UserProgressData::ExtenderCost() const {
  return CalculateExtenderCost(RaceSettings()->extenderCost, RaceSettings()->extenderIncreaseMultiplier, extendersUsed);
}
int UserProgressData::CalculateExtenderCost(int baseCost, float increaseMultiplier, int extendCount) {
  return Prices::RepeatedPayment(extendCount, baseCost, increaseMultiplier);
}

// ---- ladders

int UserProgressData::GetLadderRoundProgress(const std::string& roundID) const {
  const auto found = ladderProgress.find(roundID);
  return found == ladderProgress.end() ? 0 : found->second;
}
void UserProgressData::ParseLadderProgress(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  for (auto& [ladder, progress] : item->GetData()["citiesLadders"].AsMap()) ParseLadderProgress(progress, ladder);
}
void UserProgressData::ParseLadderProgress(const Value& data, const std::string& ladderID) {
  bool hasChanged = false;
  for (auto& [round, progress] : data["progress"].AsMap()) {
    if (!progress.IsMap()) continue;
    if (round.empty()) {
      QuonLog::LogError("CRITICAL ERROR - Invalid ladder id: " + ladderID + ". Progress was not updated");
      continue;
    }
    QuonLog::Log("Parsing ladder progress: " + round, QuonLog::Importance::Development);
    // "progress" comes from other servers than the game's own.
    const int completed = progress[progress.Has("userProgress") ? "userProgress" : "progress"].AsInt();
    if (std::exchange(ladderProgress[round], completed) != completed) hasChanged = true;
  }
  if (hasChanged) SetDict("prog_ladder", ladderProgress);
}

// ---- race counts

std::string UserProgressData::FormattedRaceStats() const {
  std::string text;
  for (auto& [type, count] : raceStats) text += (text.empty() ? "" : ",") + type + "=" + std::to_string(count);
  return "{" + text + "}";
}
void UserProgressData::IncrementRaceStats(const std::string& raceType) {
  ++raceStats[raceType];
  Value::Map counts;
  for (auto& [type, count] : raceStats) counts[type] = count;
  SetMiscDataChanged("raceStats", counts);
  SetDict("raceStats", raceStats);
}
// data: the counts by type, as IncrementRaceStats sends them. Other servers put them into a member "raceStats".
void UserProgressData::ParseRaceStats(const Value& data) {
  raceStats.clear();
  const Value& counts = data["raceStats"].IsMap() ? data["raceStats"] : data;
  for (auto& [type, count] : counts.AsMap())
    if (count.IsNumber()) raceStats[type] = count.AsLong();
  SetDict("raceStats", raceStats);
}

// ---- local cache

void UserProgressData::LoadLocalCache() {
  ladderProgress = GetDict<engine::OrderedMap<std::string, int>>("prog_ladder");
  raceStats = GetDict<engine::OrderedMap<std::string, int64_t>>("raceStats");
  LoadMiscCache();
  skipExpires = Get("prog_skips_time", int64_t(0));
  skipsUsed = Get("prog_skips_used", 0);
}

void UserProgressData::DeleteLocalCache() {
  static_cast<CurrentRace&>(*this) = {};
  ClearEvents();
  DeleteMiscCache();
  DeleteDict("prog_ladder");
  DeleteDict("raceStats");
  Delete("prog_skips_time");
  Delete("prog_skips_used");
  freeSkips = 0;
  LoadLocalCache();  // resets the other fields
}
