#include "game/profile/ProfileMiscData.h"
#include "core/QuonLog.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

static constexpr const char* miscDataIDsKey = "prog_miscData";

MiscData& ProfileMiscData::MiscDataItem(const std::string& id) {
  engine::Shared<MiscData>& item = miscData[id];
  if (!item) {
    item = engine::MakeShared<MiscData>(id);
    item->LoadCache();
    SetMiscCache();
  }
  return *item;
}

// ---- changes by the game

void ProfileMiscData::SetMiscData(const std::string& id, const std::string& text) { MiscDataItem(id).SetData(text); }

bool ProfileMiscData::IsRequiredToSendMiscData() const {
  return std::ranges::any_of(miscData, [](auto& entry) { return entry.second->IsChanged(); });
}

void ProfileMiscData::GetMiscData(Value::Map& callData) const {
  if (callData.contains("data")) return;  // the call has its own parameter "data", so a later call sends the changes
  Value::Map changed;
  for (auto& [id, item] : miscData)
    if (item->IsChanged()) changed[id] = item->AppData() ? Value(*item->AppData()) : Value();  // null: never set
  if (!changed.empty()) callData["data"] = std::move(changed);
}

void ProfileMiscData::SendMiscDataIfRequired(const delegateLoaded& callback) {
  UserData& user = Storage::User();
  if (!IsRequiredToSendMiscData() && !user.MissionsData().IsRequiredToSendMissions()) return callback(nullptr, ErrorCode::SUCCESS);
  user.StatsData().PlaytimeChanged();  // the playtime is sent, too, but a changed playtime alone doesn't require a call
  // This call has no parameters of its own. DServerCall adds the changes, as to most calls.
  Data_Common::ServerCalls().sessionKeepAlive()->Call(Value::List(), callback);
}

// ---- changes by the server

void ProfileMiscData::ParseMiscData(Row<DServerCall> call, int error) {
  if (!call || error != ErrorCode::SUCCESS) return;
  const Value& response = call->GetData();
  const char* section = response.Has("data") ? "data" : "save";  // "save" is the older name
  for (auto& [id, value] : response[section].AsMap()) {
    if (value.IsNone()) {
      QuonLog::Log("Misc data invalid. Key = " + id, QuonLog::Importance::Development);
      continue;
    }
    if (!value.IsText()) {
      QuonLog::LogError("The profile's data \"" + id + "\" isn't text");
      continue;
    }

    const std::string& text = value.AsText();
    MiscData& item = MiscDataItem(id);
    if (item.IsNewerThan(text, *call)) {
      item.SetOnlyServerCopy(text);  // the next call sends the game's copy
    } else {
      item.SetDataFromServer(text);
      ParseMiscDataItem(id, text);
    }
  }
}

void ProfileMiscData::SetMiscDataFromServer(const std::string& id, const std::string& text) {
  MiscDataItem(id).SetDataFromServer(text);
}

// Returns the value that the text contains as JSON, or the text itself: older versions stored plain text.
static Value ReadJsonOrText(const std::string& text) {
  if (text.empty()) return text;
  try {
    const Value value = engine::ReadJson(text);
    return value.IsNone() || value.IsText() ? Value(text) : value;
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError(
        "UserProgressData::ParseMiscDataItem Cannot Deserialize Json for Data: Exception:[" + std::string(e.what()) + "]");
    return text;
  }
}

void ProfileMiscData::ParseMiscDataItem(const std::string& id, const std::string& text) {
  const Value parsed = ReadJsonOrText(text);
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

void ProfileMiscData::SetMiscCache() const {
  // Keeps the stored ids: the game changes settings before LoadMiscCache has read the other texts.
  std::vector<std::string> ids = Storage::GetArray<std::string>(miscDataIDsKey);
  for (auto& [id, item] : miscData)
    if (!std::ranges::count(ids, id)) ids.push_back(id);
  Storage::SetArray(miscDataIDsKey, ids);
}

void ProfileMiscData::LoadMiscCache() {
  miscData.clear();
  for (auto& id : Storage::GetArray<std::string>(miscDataIDsKey)) {
    const MiscData::Text text = MiscDataItem(id).AppData();
    if (!text) continue;
    SetMiscData(id, *text);  // counts as a change, so that responses to earlier calls don't replace the text
    ParseMiscDataItem(id, *text);
  }
}

void ProfileMiscData::DeleteMiscCache() {
  for (auto& [id, item] : miscData) item->DeleteCache();
  miscData.clear();
  Storage::DeleteArray(miscDataIDsKey);
}
