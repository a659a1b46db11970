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

MiscData& UserProgressData::MiscDataItem(const std::string& id) {
  engine::Shared<MiscData>& item = miscData[id];
  if (!item) {
    item = engine::MakeShared<MiscData>(id);
    item->LoadCache();
    SetMiscCache();
  }
  return *item;
}
void UserProgressData::SetMiscData(const std::string& id, const std::string& text) { MiscDataItem(id).SetData(text); }
void UserProgressData::SetMiscDataFromServer(const std::string& id, const std::string& text) {
  MiscDataItem(id).SetDataFromServer(text);
}
bool UserProgressData::IsRequiredToSendMiscData() const {
  return std::ranges::any_of(miscData, [](auto& entry) { return entry.second->IsChanged(); });
}
void UserProgressData::GetMiscData(Value::Map& callData) const {
  if (callData.contains("data")) return;
  Value::Map changed;
  for (auto& [id, item] : miscData)
    if (item->IsChanged()) changed[id] = item->AppData() ? Value(*item->AppData()) : Value();
  if (!changed.empty()) callData["data"] = std::move(changed);
}
void UserProgressData::SendMiscDataIfRequired(const Callback& callback) {
  UserData& user = Storage::User();
  if (!IsRequiredToSendMiscData() && !user.MissionsData().IsRequiredToSendMissions()) return callback(nullptr, ErrorCode::SUCCESS);
  user.StatsData().PlaytimeChanged();
  // This call requests nothing, but sends all changes.
  const Row<DServerCall> call = Data_Common::ServerCalls().sessionKeepAlive();
  call->Call(Value::List(), callback);
}

// ---- server responses

void UserProgressData::ParseMiscData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& data = item->GetData();
  for (auto& [id, text] : data[data.Has("data") ? "data" : "save"].AsMap()) {
    const auto existing = miscData.find(id);
    if (existing != miscData.end() && text.IsText() && existing->second->IsNewerThan(text.AsText(), *item))
      existing->second->SetServerData(text.AsText());
    else if (text.IsText()) {
      SetMiscDataFromServer(id, text.AsText());
      ParseMiscDataItem(id, text.AsText());
    } else if (!text.IsNone()) QuonLog::LogError("The profile's data \"" + id + "\" isn't text");
  }
}

void UserProgressData::ParseMiscDataItem(const std::string& id, const std::string& text) {
  Value parsed = text;  // older versions stored plain text
  if (!text.empty()) {
    try {
      parsed = engine::ReadJson(text);
    } catch (const std::invalid_argument& e) {
      QuonLog::LogError("The profile's data \"" + id + "\" isn't JSON: " + e.what());
    }
  }
  if (parsed.IsNone() || parsed.IsText()) parsed = text;
  else if (!parsed.IsMap() || !parsed.Count()) return;
  UserData& user = Storage::User();
  if (id == "tutorial") user.TutorialData().ParseServerTutorialProgress(parsed);
  else if (id == "settings") user.SettingsData().ParseServerUserSettings(parsed);
  else if (id == "stats") user.StatsData().ParseStatsData(parsed);
  else if (id == "playTime") user.StatsData().ParsePlaytimeData(parsed);
  else if (id == "raceStats" && parsed.IsMap()) ParseRaceStats(parsed);
}

// ---- local cache

void UserProgressData::SetMiscCache() const {
  // Keeps the stored ids, since settings are saved before everything is loaded.
  std::vector<std::string> ids = GetArray<std::string>("prog_miscData");
  for (auto& [id, item] : miscData)
    if (!std::ranges::count(ids, id)) ids.push_back(id);
  SetArray("prog_miscData", ids);
}
void UserProgressData::LoadMiscCache() {
  miscData.clear();
  for (auto& id : GetArray<std::string>("prog_miscData")) {
    if (miscData.contains(id)) continue;
    const auto item = engine::MakeShared<MiscData>(id);
    miscData[id] = item;
    item->LoadCache();
    if (const MiscData::Text text = item->AppData()) {
      SetMiscData(id, *text);
      ParseMiscDataItem(id, *text);
    }
  }
}
void UserProgressData::DeleteMiscCache() {
  for (auto& [id, item] : miscData) item->DeleteCache();
  miscData.clear();
  DeleteArray("prog_miscData");
}
