#include "game/profile/ProfileTexts.h"
#include "core/QuonLog.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"

using engine::Value;

MiscData& ProfileTexts::MiscDataItem(const std::string& id) {
  engine::Shared<MiscData>& item = miscData[id];
  if (!item) {
    item = engine::MakeShared<MiscData>(id);
    item->LoadCache();
    SetMiscCache();
  }
  return *item;
}

void ProfileTexts::SetMiscData(const std::string& id, const std::string& text) { MiscDataItem(id).SetData(text); }
void ProfileTexts::SetMiscDataFromServer(const std::string& id, const std::string& text) {
  MiscDataItem(id).SetDataFromServer(text);
}

bool ProfileTexts::IsRequiredToSendMiscData() const {
  return std::ranges::any_of(miscData, [](auto& entry) { return entry.second->IsChanged(); });
}
void ProfileTexts::GetMiscData(Value::Map& callData) const {
  if (callData.contains("data")) return;  // the call has its own parameter "data", so a later call sends the changes
  Value::Map changed;
  for (auto& [id, item] : miscData)
    if (item->IsChanged()) changed[id] = item->AppData() ? Value(*item->AppData()) : Value();  // null: never set
  if (!changed.empty()) callData["data"] = std::move(changed);
}
void ProfileTexts::SendMiscDataIfRequired(const delegateLoaded& callback) {
  UserData& user = Storage::User();
  if (!IsRequiredToSendMiscData() && !user.MissionsData().IsRequiredToSendMissions()) return callback(nullptr, ErrorCode::SUCCESS);
  user.StatsData().PlaytimeChanged();  // this call includes the playtime, but a changed playtime alone doesn't cause a call
  // This call requests nothing, but sends all changes.
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionKeepAlive();
  call->Call(Value::List(), callback);
}

// ---- server responses

void ProfileTexts::ParseMiscData(Row<DServerCall> call, int error) {
  if (!call || error != ErrorCode::SUCCESS) return;
  const Value& response = call->GetData();
  const char* section = response.Has("data") ? "data" : "save";  // "save" is the older name
  for (auto& [id, value] : response[section].AsMap()) {
    if (value.IsNone()) continue;
    if (!value.IsText()) {
      QuonLog::LogError("The profile's data \"" + id + "\" isn't text");
      continue;
    }

    // The response may be older than a change that the player has made in the meantime. That change must not be lost.
    const std::string& text = value.AsText();
    const auto existing = miscData.find(id);
    const bool isLocalTextNewer = existing != miscData.end() && existing->second->IsNewerThan(text, *call);
    if (isLocalTextNewer) {
      existing->second->SetOnlyServerCopy(text);  // the next call sends the local text
    } else {
      SetMiscDataFromServer(id, text);
      ParseMiscDataItem(id, text);
    }
  }
}

// Returns the value that the text contains as JSON, or the text itself: older versions stored plain text.
static Value ReadJsonOrText(const std::string& id, const std::string& text) {
  if (text.empty()) return text;
  try {
    const Value value = engine::ReadJson(text);
    return value.IsNone() || value.IsText() ? Value(text) : value;
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError("The profile's data \"" + id + "\" isn't JSON: " + e.what());
    return text;
  }
}

void ProfileTexts::ParseMiscDataItem(const std::string& id, const std::string& text) {
  const Value parsed = ReadJsonOrText(id, text);
  const bool isFilledMap = parsed.IsMap() && parsed.Count();
  const bool isOldFormat = parsed.IsText();
  if (!isFilledMap && !isOldFormat) return;  // an empty map or a single number has nothing to read

  UserData& user = Storage::User();
  if (id == "tutorial") user.TutorialData().ParseServerTutorialProgress(parsed);
  else if (id == "settings") user.SettingsData().ParseServerUserSettings(parsed);
  else if (id == "stats") user.StatsData().ParseStatsData(parsed);
  else if (id == "playTime") user.StatsData().ParsePlaytimeData(parsed);
  else if (id == "raceStats" && !isOldFormat) user.ProgressData().ParseRaceStats(parsed);  // race stats have always been JSON
}

// ---- local cache

// Stores the ids of the texts. Each MiscData stores its text itself.
void ProfileTexts::SetMiscCache() const {
  // Keeps the stored ids: the game changes settings before LoadMiscCache has read the other texts.
  std::vector<std::string> ids = Storage::GetArray<std::string>("prog_miscData");
  for (auto& [id, item] : miscData)
    if (!std::ranges::count(ids, id)) ids.push_back(id);
  Storage::SetArray("prog_miscData", ids);
}
void ProfileTexts::LoadMiscCache() {
  miscData.clear();
  for (auto& id : Storage::GetArray<std::string>("prog_miscData")) {
    if (miscData.contains(id)) continue;
    const auto item = engine::MakeShared<MiscData>(id);
    miscData[id] = item;
    item->LoadCache();
    if (const MiscData::Text text = item->AppData()) {
      SetMiscData(id, *text);  // counts as a change, so that responses to earlier calls don't replace it
      ParseMiscDataItem(id, *text);
    }
  }
}
void ProfileTexts::DeleteMiscCache() {
  for (auto& [id, item] : miscData) item->DeleteCache();
  miscData.clear();
  Storage::DeleteArray("prog_miscData");
}
