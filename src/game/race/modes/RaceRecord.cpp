#include "game/race/modes/RaceRecord.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"

using engine::Value;

static constexpr const char* storageKey = "raceSettlement";

bool RaceRecord::IsReadyForCash() const {
  // Only versus races request a case. The server itself records the cases of a series.
  return lastStep >= (versusMode.empty() ? SettlementStep::Result : SettlementStep::Case);
}
bool RaceRecord::IsComplete() const { return lastStep >= SettlementStep::Cash || (IsReadyForCash() && cash == 0); }

void RaceRecord::MarkDone(SettlementStep step) {
  lastStep = std::max(lastStep, step);
  Save();
}

// ---- the stored records, as JSON
//
// Records of other players or servers are kept until that player or server is active again.

static Value::List LoadAll() {
  try {
    const std::string text = Storage::Get(storageKey, "");
    const Value records = text.empty() ? Value() : engine::ReadJson(text);
    return records.IsMap() ? Value::List{records} : records.AsList();  // earlier versions stored a single race
  } catch (const std::invalid_argument&) {                             // the text is damaged
    return {};
  }
}
static void SaveAll(const Value::List& records) {
  if (records.empty()) Storage::Delete(storageKey);
  else Storage::Set(storageKey, engine::WriteJson(records));
}

static bool IsOfPlayer(const Value& record) {
  const bool isOnThisServer = !record.Has("server") || record["server"].AsText() == Storage::ServerSettings().PersistentAddress();
  return isOnThisServer && record["user"].AsLong() == Storage::User().UserID();
}

std::optional<RaceRecord> RaceRecord::Load() {
  const Value::List records = LoadAll();
  const auto found = std::ranges::find_if(records, IsOfPlayer);
  if (found == records.end()) return {};
  const Value& record = *found;
  return RaceRecord{
      .call = record["call"].AsText(),
      .results = record["results"],
      .lastStep = SettlementStep(record["step"].AsInt()),
      .versusMode = record["versus"].AsText(),
      .place = record["place"].AsInt(),
      .cash = record["cash"].AsInt(),
      .attempts = record["tries"].AsInt(),
  };
}

void RaceRecord::Save() const {
  Value record = Value::Map{
      {"server", Storage::ServerSettings().PersistentAddress()},
      {"user", Storage::User().UserID()},
      {"call", call},
      {"results", results},
      {"step", int(lastStep)},
      {"cash", cash},
      {"place", place},
      {"tries", attempts},
  };
  if (!versusMode.empty()) record.Set("versus", versusMode);

  constexpr size_t maxRecords = 10;  // limits the stored records, since some players never return
  Value::List records = LoadAll();
  std::erase_if(records, IsOfPlayer);
  records.push_back(record);
  if (records.size() > maxRecords) records.erase(records.begin());
  SaveAll(records);
}

void RaceRecord::Delete() {
  Value::List records = LoadAll();
  if (std::erase_if(records, IsOfPlayer)) SaveAll(records);
}
