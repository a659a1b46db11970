#include "game/race/modes/SettlementRecord.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"

using engine::Value;
using Step = SettlementStep;

std::optional<SettlementStep> SettlementRecord::NextStep() const {
  if (lastStep < Step::Result) return Step::Result;
  // Only versus races request a case. The server itself records the cases of a series.
  if (lastStep < Step::Case && !versusMode.empty()) return Step::Case;
  if (lastStep < Step::Cash && cash != 0) return Step::Cash;
  return {};
}

void SettlementRecord::MarkDone(SettlementStep step) {
  lastStep = std::max(lastStep, step);
  Save();
}

// ---- a record as JSON

static SettlementRecord ReadRecord(const Value& json) {
  return {
      .call = json["call"].AsText(),
      .results = json["results"],
      .lastStep = Step(json["step"].AsInt()),
      .versusMode = json["versus"].AsText(),
      .place = json["place"].AsInt(),
      .cash = json["cash"].AsInt(),
      .attempts = json["tries"].AsInt(),
  };
}

static Value WriteRecord(const SettlementRecord& record) {
  Value json = Value::Map{
      {"server", Storage::ServerSettings().PersistentAddress()},
      {"user", Storage::User().UserID()},
      {"call", record.call},
      {"results", record.results},
      {"step", int(record.lastStep)},
      {"cash", record.cash},
      {"place", record.place},
      {"tries", record.attempts},
  };
  if (!record.versusMode.empty()) json.Set("versus", record.versusMode);
  return json;
}

static bool IsOfCurrentPlayer(const Value& json) {
  const Value& server = json["server"];  // missing in records of earlier versions
  const bool isOnThisServer = server.IsNone() || server.AsText() == Storage::ServerSettings().PersistentAddress();
  return isOnThisServer && json["user"].AsLong() == Storage::User().UserID();
}

// ---- the list of stored records. Those of other players or servers are kept until that player or server is active again.

static constexpr const char* storageKey = "raceSettlement";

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

std::optional<SettlementRecord> SettlementRecord::Load() {
  const Value::List records = LoadAll();
  const auto found = std::ranges::find_if(records, IsOfCurrentPlayer);
  if (found == records.end()) return {};
  return ReadRecord(*found);
}

void SettlementRecord::Save() const {
  constexpr size_t maxRecords = 10;  // limits the stored records, since some players never return
  Value::List records = LoadAll();
  std::erase_if(records, IsOfCurrentPlayer);
  records.push_back(WriteRecord(*this));
  if (records.size() > maxRecords) records.erase(records.begin());
  SaveAll(records);
}

void SettlementRecord::Delete() {
  Value::List records = LoadAll();
  if (std::erase_if(records, IsOfCurrentPlayer)) SaveAll(records);
}
