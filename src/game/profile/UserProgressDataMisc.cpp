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

void UserProgressData::SetMiscData(const std::string& id, const MiscData::Text& data, bool isServerData) {
  engine::Shared<MiscData>& item = miscData[id];
  const bool isNew = !item;
  if (isNew) {
    item = engine::MakeShared<MiscData>(id);
    item->LoadCache();
  }
  if (isServerData) item->SetDataFromServer(data);
  else item->SetData(data);
  if (isNew) SetMiscCache();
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
    else if (text.IsText() || text.IsNone())
      ParseMiscDataItem(id, text.IsText() ? text.AsText() : MiscData::Text(), /*isServerData=*/true);
    else QuonLog::LogError("The profile's data \"" + id + "\" isn't text");
  }
}

void UserProgressData::ParseMiscDataItem(const std::string& id, const MiscData::Text& data, bool isServerData) {
  if (!data) return QuonLog::Log("Misc data invalid. Key = " + id, QuonLog::Importance::Development);
  SetMiscData(id, data, isServerData);
  Value parsed = *data;  // older versions stored plain text
  if (!data->empty()) {
    try {
      parsed = engine::ReadJson(*data);
    } catch (const std::invalid_argument& e) {
      QuonLog::LogError(
          "UserProgressData::ParseMiscDataItem Cannot Deserialize Json for Data: Exception:[" + std::string(e.what()) + "]");
    }
  }
  if (parsed.IsNone() || parsed.IsText()) parsed = *data;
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
    ParseMiscDataItem(id, item->AppData(), /*isServerData=*/false);  // passes the text to the part that owns it
  }
}
void UserProgressData::DeleteMiscCache() {
  for (auto& [id, item] : miscData) item->DeleteCache();
  miscData.clear();
  DeleteArray("prog_miscData");
}
