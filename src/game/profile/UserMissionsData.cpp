#include "game/profile/UserMissionsData.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/data/sheets/ui/Character.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

static auto MissionSettings() { return Data_Missions::Settings().Globals(); }

bool UserMissionsData::AreRepairsFree() const { return User().TutorialData().IsInRestrictedTutorial(); }

// ---- slots

int UserMissionsData::TotalAllowedMissions() const { return MissionSettings()->totalNumOfMissions; }
int UserMissionsData::ActiveMissions() const {
  return int(std::ranges::count_if(missions, [](const Mission& mission) { return mission && !mission->IsClaimed(); }));
}
UserMissionsData::Missions UserMissionsData::GetAllUnclaimedMissions() const {
  Missions complete;
  for (const Mission& mission : missions)
    if (mission && mission->IsComplete() && !mission->IsClaimed()) complete.push_back(mission);
  return complete;
}
bool UserMissionsData::IsRefreshDue() const { return missionsRefresh > 0 && UnbiasedTime::Now() >= missionsRefresh; }
bool UserMissionsData::AreNewMissionsReady() const { return newMissionsCanBeGenerated || IsRefreshDue(); }
void UserMissionsData::SetUnseen(bool to) {
  unseenMissions = to;
  Set("missions_unseen", to);
}

// Once the waiting time is over, a skip is free, although the server only increases freeSkips at the next call.
bool UserMissionsData::IsSkipFree() const { return freeSkips > 0 || skipExpires < 1 || UnbiasedTime::Now() >= skipExpires; }
int UserMissionsData::SkipCost() const {
  if (IsSkipFree()) return 0;
  return UserProgressData::CalculateExtenderCost(
      MissionSettings()->missionSkipCost, MissionSettings()->missionSkipMultiplier, skipsUsed - maxFreeSkips);
}

// ---- story arcs and characters

void UserMissionsData::SetMissionArcChapter(Row<DMissionArc> arc, int chapter) {
  arcs.chapters[arc->id] = chapter;
  arcs.progress[arc->id] = 0;
}
void UserMissionsData::SetMissionArcProgress(Row<DMissionArc> arc, int progress) { arcs.progress[arc->id] = progress; }
void UserMissionsData::SetFillersForArc(Row<DMissionArc> arc, int fillers) { arcs.fillers[arc->id] = fillers; }
bool UserMissionsData::IsMissionArcActive(Row<DMissionArc> arc) const {
  return GetMissionArcChapter(arc) < int(arc->chapters.size());
}
Row<DMissionArcChapter> UserMissionsData::GetMissionArcLevelData(Row<DMissionArc> arc) const {
  return IsMissionArcActive(arc) ? arc->chapters[GetMissionArcChapter(arc)] : nullptr;
}
int UserMissionsData::GetCharacterProgressPoints(const std::string& character) const {
  const auto found = characterRelations.find(character);
  return found == characterRelations.end() ? 0 : found->second;
}
DMissionDialogue::eRelationship UserMissionsData::GetCharacterProgress(const std::string& character) const {
  using enum DMissionDialogue::eRelationship;
  constexpr int familiarFrom = 33;  // points
  constexpr int friendsFrom = 66;
  const int points = GetCharacterProgressPoints(character);
  if (points < familiarFrom) return Unfamiliar;
  return points < friendsFrom ? Familiar : Friends;
}

// ---- server responses

static bool HasMember(const Value& data, const std::string& key) {
  if (data.Has(key)) return true;
  engine::LogError("The server's mission data lacks the key " + key);
  return false;
}

void UserMissionsData::ParseRefresh(const Value& refresh) {
  if (HasMember(refresh, "value")) newMissionsCanBeGenerated = refresh["value"].AsLong() > 0;
  const int64_t nextRefresh = HasMember(refresh, "next") ? refresh["next"].AsLong() : 0;
  const bool isScheduled = nextRefresh > 0;
  missionsRefresh = isScheduled ? DateTimeHelpers::UnixTimeToTicks(nextRefresh) : 0;
  if (isScheduled) newMissionsGenerated = true;
}

void UserMissionsData::ParseTimers(const Value& timers) {
  if (timers.Has("missionsRefresh")) ParseRefresh(timers["missionsRefresh"]);
  const Value& skip = timers["skip"];
  if (!skip.IsMap()) return;
  skipExpires = DateTimeHelpers::UnixTimeToTicks(skip["next"].AsLong());
  maxFreeSkips = skip["maxFreeMissionsSkip"].AsInt();
  freeSkips = skip["freeAvailable"].AsInt();
  skipsUsed = skip["numberUsed"].AsInt();
}

void UserMissionsData::ParseSlot(int slot, const Value& data, const DServerCall& call) {
  if (data.IsNone()) {
    missions[slot] = nullptr;
    return;
  }
  if (!data.IsMap()) {
    return engine::LogError(
        "The server's data for mission slot " + std::to_string(slot) + " isn't a map: " + engine::WriteJson(data));
  }
  const Row<DMission> mission = DMission::GetMission(data["missionID"].AsText());
  if (!mission) engine::LogError("The server has assigned an unknown mission: " + data["missionID"].ToText());
  if (!mission || data["status"].AsText() == "skipped") {
    missions[slot] = nullptr;
    return;
  }
  if (!missions[slot]) missions[slot] = engine::MakeShared<MissionData>(slot, mission, /*seed=*/-1, /*difficulty=*/0.f);
  missions[slot]->SetDataFromServer(data, call);  // also sets the seed and the difficulty
}

void UserMissionsData::ParseTotals(const Value& totals) {
  if (HasMember(totals, "claimsUsed")) totalMissionsClaimed = totals["claimsUsed"].AsInt();
  if (HasMember(totals, "skipsUsed")) totalMissionsSkipped = totals["skipsUsed"].AsInt();
}

void UserMissionsData::ParseArcs(const Value& data) {
  for (auto& [id, state] : data.AsMap()) {
    const Row<DMissionArc> arc = Data_Missions::MissionArcs().Item(id);
    if (!arc) continue;
    // The server counts chapters and missions from 1.
    SetMissionArcChapter(arc, int(std::max<int64_t>(state["chapter"].AsLong(), 1) - 1));
    SetMissionArcProgress(arc, int(std::max<int64_t>(state["progress"].AsLong(), 1) - 1));
    SetFillersForArc(arc, state["fillers"].AsInt());
  }
}

void UserMissionsData::ParseMissionsData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS || !item->ContainsKey("missionsMeta")) return;
  const Value& missionsMeta = item->GetItem("missionsMeta");
  if (!missionsMeta.Count()) return;
  if (missionsMeta["missionsTotals"].IsMap()) ParseTotals(missionsMeta["missionsTotals"]);
  if (missionsMeta.Has("missionsTimers")) ParseTimers(missionsMeta["missionsTimers"]);
  if (missionsMeta["missions"].IsMap())
    for (int slot = 0; slot < int(missions.size()); ++slot)
      ParseSlot(slot, missionsMeta["missions"][std::to_string(slot + 1)], *item);
  if (missionsMeta.Has("globalDifficulty"))
    globalDifficulty = float(missionsMeta["globalDifficulty"].AsLong()) / MissionData::difficultyScale;
  if (missionsMeta.Has("missionsBossCounter")) bossMissionCounter = missionsMeta["missionsBossCounter"].AsInt();
  ParseArcs(missionsMeta["missionsArcs"]);
  for (auto& [id, points] : missionsMeta["missionsCharacterRelations"].AsMap())
    if (Data_UI::Character().ContainsKey(id)) characterRelations[id] = points.AsInt();
  SetMissionsCache();
}

void UserMissionsData::ParseMissionsUpdateData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& updates = item->GetData()["missionsPoints"]["updates"];
  for (size_t slot = 0; slot < missions.size(); ++slot)
    if (const std::string key = std::to_string(slot + 1); missions[slot] && updates.Has(key))
      missions[slot]->SetUpdateDataFromServer(updates[key], *item);
}

bool UserMissionsData::IsRequiredToSendMissions() const {
  return std::ranges::any_of(missions, [](const Mission& mission) { return mission && mission->HasProgressChanged(); });
}
void UserMissionsData::GetMissionsData(Value::Map& callData) const {
  if (callData.contains("missionsPoints") || !IsRequiredToSendMissions()) return;
  Value& entries = callData["missionsPoints"];
  for (size_t slot = 0; slot < missions.size(); ++slot) {
    const Mission& mission = missions[slot];
    if (!mission || !mission->HasProgressChanged()) continue;
    Value entry =
        Value::Map{{"missionID", mission->Mission()->id}, {"points", mission->Progress()}, {"attempts", mission->Attempts()}};
    if (const auto car = mission->LastCarUsed()) entry.Set("carID", car->GUID());
    entries.Set(std::to_string(slot + 1), entry);
  }
}

// ---- local cache

void UserMissionsData::SetMissionsCache() const {
  Set("missions_bossCounter", bossMissionCounter);
  Set("missions_totalClaimed", totalMissionsClaimed);
  Set("missions_totalSkipped", totalMissionsSkipped);
  Set("missions_canGenerate", newMissionsCanBeGenerated);
  Set("missions_unseen", unseenMissions);
  Set("missions_newMission", newMissionsGenerated);
  Set("missions_newRefresh", missionsRefresh);
  Set("missions_skips_time", skipExpires);
  Set("missions_skips_used", skipsUsed);
  Set("missions_difficulty", globalDifficulty);
  SetDict("missions_arc_chapters", arcs.chapters);
  SetDict("missions_arc_progress", arcs.progress);
  SetDict("missions_arc_fillers", arcs.fillers);
  SetDict("missions_char_progress", characterRelations);
  SetArray("missions_previous", previousMissions);
  for (size_t slot = 0; slot < missions.size(); ++slot) MissionData::SetMissionCache(missions[slot], int(slot));
}

void UserMissionsData::LoadLocalCache() {
  bossMissionCounter = Get("missions_bossCounter", 0);
  totalMissionsClaimed = Get("missions_totalClaimed", 0);
  totalMissionsSkipped = Get("missions_totalSkipped", 0);
  newMissionsCanBeGenerated = Get("missions_canGenerate", false);
  unseenMissions = Get("missions_unseen", false);
  newMissionsGenerated = Get("missions_newMission", false);
  missionsRefresh = Get("missions_newRefresh", int64_t(0));
  skipExpires = Get("missions_skips_time", int64_t(0));
  skipsUsed = Get("missions_skips_used", 0);
  globalDifficulty = Get("missions_difficulty", 0.f);
  arcs.chapters = GetDict<Counts>("missions_arc_chapters");
  arcs.progress = GetDict<Counts>("missions_arc_progress");
  arcs.fillers = GetDict<Counts>("missions_arc_fillers");
  characterRelations = GetDict<Counts>("missions_char_progress");
  previousMissions = GetArray<std::string>("missions_previous");
  missions.resize(TotalAllowedMissions());
  for (size_t slot = 0; slot < missions.size(); ++slot) missions[slot] = MissionData::LoadMissionCache(int(slot));
}

void UserMissionsData::DeleteLocalCache() {
  for (const char* key :
      {"missions_bossCounter", "missions_totalClaimed", "missions_totalSkipped", "missions_canGenerate", "missions_unseen",
          "missions_newMission", "missions_newRefresh", "missions_skips_time", "missions_skips_used", "missions_difficulty"})
    Delete(key);
  Delete("missions_tutorialSet");  // of earlier versions
  for (const char* key : {"missions_arc_chapters", "missions_arc_progress", "missions_arc_fillers", "missions_char_progress"})
    DeleteDict(key);
  DeleteArray("missions_previous");
  for (size_t slot = 0; slot < missions.size(); ++slot) MissionData::DeleteMissionCache(int(slot));
  maxFreeSkips = freeSkips = 0;
  LoadLocalCache();
}
