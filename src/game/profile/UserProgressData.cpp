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
  const bool isUnused = skipExpires < 1;  // the player hasn't used a free skip yet
  return freeSkips > 0 || isUnused || UnbiasedTime::Now() >= skipExpires;
}
int UserProgressData::SkipCost() const {
  if (IsSkipFree()) return 0;
  return Prices::RaceSkip(skipsUsed - RaceSettings()->maxFreeRaceSkips, RaceSettings()->raceSkipCost,
      RaceSettings()->raceSkipMultiplier, int(RaceSettings()->raceSkipMaxMultiplier));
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

// ---- ladders: races that unlock one after the other, see DLadder

int UserProgressData::GetLadderRoundProgress(const std::string& roundID) const {
  const auto found = ladderProgress.find(roundID);
  return found == ladderProgress.end() ? 0 : found->second;
}
void UserProgressData::ParseLadderProgress(Row<DServerCall> item, int error) {
  if (item && error == ErrorCode::SUCCESS) ParseLadderProgressWithRounds(item->GetData()["citiesLadders"]);
}
void UserProgressData::ParseLadderProgressWithRounds(const Value& data) {
  for (auto& [ladder, progress] : data.AsMap()) ParseLadderProgress(progress, ladder);
}
void UserProgressData::ParseLadderProgress(const Value& data, const std::string& ladderID) {
  bool hasChanged = false;
  for (auto& [round, progress] : data["progress"].AsMap()) {
    if (round.empty()) QuonLog::LogError("A round of the ladder " + ladderID + " has no id. Its progress isn't stored");
    else if (progress.IsMap()) {
      QuonLog::Log("Parsing ladder progress: " + round, QuonLog::Importance::Development);
      const char* member = progress.Has("userProgress") ? "userProgress" : "progress";  // other servers send the second name
      const int completed = progress[member].AsInt();
      if (std::exchange(ladderProgress[round], completed) != completed) hasChanged = true;
    }
  }
  if (hasChanged) SetDict("prog_ladder", ladderProgress);
}

// ---- race counts

void UserProgressData::LoadRaceStats() {
  if (raceStatsLoaded) return;
  raceStatsLoaded = true;
  raceStats = GetDict<engine::OrderedMap<std::string, int64_t>>("raceStats");
}
std::string UserProgressData::FormattedRaceStats() {
  LoadRaceStats();
  std::string text;
  for (auto& [type, count] : raceStats) text += (text.empty() ? "" : ",") + type + "=" + std::to_string(count);
  return "{" + text + "}";
}
void UserProgressData::IncrementRaceStats(const std::string& raceType) {
  LoadRaceStats();
  ++raceStats[raceType];
  Value::Map counts;
  for (auto& [type, count] : raceStats) counts[type] = count;
  SetMiscDataChanged("raceStats", counts);
  SetDict("raceStats", raceStats);
}
// data: the counts by type, as IncrementRaceStats sends them. Other servers put them into a member "raceStats".
void UserProgressData::ParseRaceStats(const Value& data) {
  raceStatsLoaded = true;
  raceStats.clear();
  const Value& counts = data["raceStats"].IsMap() ? data["raceStats"] : data;
  for (auto& [type, count] : counts.AsMap())
    if (count.IsNumber()) raceStats[type] = count.AsLong();
  SetDict("raceStats", raceStats);
}

// ---- local cache

void UserProgressData::LoadLocalCache() {
  ladderProgress = GetDict<engine::OrderedMap<std::string, int>>("prog_ladder");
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
  raceStatsLoaded = false;
  Delete("prog_skips_time");
  Delete("prog_skips_used");
  freeSkips = 0;
  LoadLocalCache();  // resets the other fields
}
