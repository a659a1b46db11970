/*
 * Keeps the mission slots, their timers and the counters in step with the server, in both
 * directions. ParseMissionsData takes over the server's state and stores it on the device, while
 * ParseMissionsUpdateData only updates missions that are already in a slot. GetMissionsData goes
 * the other way and adds changed progress to the data of an outgoing call. LoadLocalCache gives
 * the list one entry for each allowed mission, and ParseMissionsData fills just the entries it
 * finds. An empty slot is a null pointer.
 */
#include "game/profile/UserMissionsData.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/data/store/Prices.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

static auto MissionSettings() { return Data_Missions::Settings().Globals(); }

// ---- slots

int UserMissionsData::TotalAllowedMissions() const { return MissionSettings()->totalNumOfMissions; }
int UserMissionsData::ActiveMissions() const {
  // A completed mission counts as active until its reward has been claimed.
  return int(std::ranges::count_if(missions, [](const Mission& mission) { return mission && !mission->IsClaimed(); }));
}
UserMissionsData::Missions UserMissionsData::GetAllUnclaimedMissions() const {
  Missions complete;
  for (const Mission& mission : missions)
    if (mission && mission->IsComplete() && !mission->IsClaimed()) complete.push_back(mission);
  return complete;
}

// 0 means that no refresh is scheduled. Without the first test it would count as a time long past,
// and a refresh would always be due.
bool UserMissionsData::IsRefreshDue() const { return missionsRefresh > 0 && UnbiasedTime::Now() >= missionsRefresh; }
// The flag is as old as the last response. The time covers a refresh that has become due since
// then.
bool UserMissionsData::AreNewMissionsReady() const { return newMissionsCanBeGenerated || IsRefreshDue(); }
void UserMissionsData::SetUnseen(bool to) {
  unseenMissions = to;
  Set("missions_unseen", to);
}

// Once the waiting time is over, a skip is free, although the server only increases freeSkips at the next call.
bool UserMissionsData::IsSkipFree() const { return freeSkips > 0 || UnbiasedTime::Now() >= skipExpires; }
int UserMissionsData::SkipCost() const {
  if (IsSkipFree()) return 0;
  // skipsUsed includes the free skips: with 5 used and 3 free ones, 2 were paid for, and the price
  // is worked out from these 2.
  const int paidSkips = skipsUsed - maxFreeSkips;
  return Prices::RepeatedPayment(paidSkips, MissionSettings()->missionSkipCost, MissionSettings()->missionSkipMultiplier);
}

bool UserMissionsData::AreRepairsFree() const { return User().TutorialData().IsInRestrictedTutorial(); }

// ---- server responses

static std::string SlotKey(int slot) { return std::to_string(slot + 1); }  // the server counts slots from 1

void UserMissionsData::ParseMissionsData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& data = item->GetData()["missionsMeta"];
  // A response without mission data changes nothing and doesn't rewrite the cache.
  if (!data.Count()) return;
  ParseTotals(data["missionsTotals"]);
  ParseTimers(data["missionsTimers"]);
  // Without this map all slots stay as they are. With it, a slot that the map lacks is emptied by
  // ParseSlot.
  if (data["missions"].IsMap())
    for (int slot = 0; slot < int(missions.size()); ++slot) ParseSlot(slot, data["missions"][SlotKey(slot)], *item);
  // The server sends a scaled whole number. The conversion to float comes before the division to
  // keep the fraction: with a scale of 100, 150 would give 1.5, not 1.
  if (data.Has("globalDifficulty")) globalDifficulty = float(data["globalDifficulty"].AsLong()) / MissionData::difficultyScale;
  if (data.Has("missionsBossCounter")) bossMissionCounter = data["missionsBossCounter"].AsInt();
  ParseStories(data);
  SetMissionsCache();
}

// Logs a missing number instead of failing, so that the caller can keep the old value or use a
// default.
bool UserMissionsData::HasMember(const Value& data, const std::string& key) const {
  if (data.Has(key)) return true;
  engine::LogError("ParseMissionsData::missionsRefresh - " + key +
      " is not in dictionary + newMissionsCanBeGenerated:" + (newMissionsCanBeGenerated ? "True" : "False"));
  return false;
}

void UserMissionsData::ParseTotals(const Value& totals) {
  if (!totals.IsMap()) return;
  if (HasMember(totals, "claimsUsed")) totalMissionsClaimed = totals["claimsUsed"].AsInt();
  if (HasMember(totals, "skipsUsed")) totalMissionsSkipped = totals["skipsUsed"].AsInt();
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

void UserMissionsData::ParseRefresh(const Value& refresh) {
  if (HasMember(refresh, "value")) newMissionsCanBeGenerated = refresh["value"].AsLong() > 0;
  // A missing time is treated like 0: nothing is scheduled.
  const int64_t nextRefresh = HasMember(refresh, "next") ? refresh["next"].AsLong() : 0;
  const bool isScheduled = nextRefresh > 0;
  // 0 bypasses the conversion, because IsRefreshDue relies on exactly 0 for a refresh that isn't
  // scheduled.
  missionsRefresh = isScheduled ? DateTimeHelpers::UnixTimeToTicks(nextRefresh) : 0;
  // Only ever set here: a response without a schedule leaves the switch as it was.
  if (isScheduled) newMissionsGenerated = true;
}

void UserMissionsData::ParseSlot(int slot, const Value& data, const DServerCall& call) {
  // No data at all is valid and means an empty slot. Data of another type, such as a text, is
  // logged, and the slot keeps its mission.
  const bool isValid = data.IsMap() || data.IsNone();
  if (!isValid)
    return engine::LogError("Mission data value is incorrect data type. Expected a map, got " + engine::WriteJson(data) +
        ". Does the mission exist on the server?");
  const Row<DMission> definition = DMission::GetMission(data["missionID"].AsText());
  if (data.IsMap() && !definition) engine::LogError("missionID from server invalid: " + data["missionID"].ToText());

  Mission& mission = missions[size_t(slot)];
  // A skipped mission empties its slot even though its definition is known. So does a missionID
  // without a definition.
  const bool isEmpty = !definition || data["status"].AsText() == "skipped";
  if (isEmpty) {
    // Only the slot lets go of the mission. Lists from GetAllUnclaimedMissions share ownership and
    // can still use it.
    mission = nullptr;
    return;
  }
  // A mission already in the slot is updated in place, so pointers handed out earlier see the new
  // data. A new object is only made for an empty slot.
  if (!mission) mission = engine::MakeShared<MissionData>(slot, definition, /*seed=*/-1, /*difficulty=*/0.f);
  mission->SetDataFromServer(data, call);  // also sets the seed and the difficulty
}

// ---- progress that the server doesn't know yet

void UserMissionsData::ParseMissionsUpdateData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& updates = item->GetData()["missionsPoints"]["updates"];
  for (const Mission& mission : missions)
    if (mission && updates.Has(SlotKey(mission->Slot())))
      mission->SetUpdateDataFromServer(updates[SlotKey(mission->Slot())], *item);
}

bool UserMissionsData::IsRequiredToSendMissions() const {
  return std::ranges::any_of(missions, [](const Mission& mission) { return mission && mission->HasProgressChanged(); });
}

void UserMissionsData::GetMissionsData(Value::Map& callData) const {
  // Progress that the call already carries isn't overwritten. Nothing is added if no mission has
  // changed, as the next line would otherwise create an empty entry.
  if (callData.contains("missionsPoints") || !IsRequiredToSendMissions()) return;
  Value& entries = callData["missionsPoints"];
  for (const Mission& mission : missions) {
    if (!mission || !mission->HasProgressChanged()) continue;
    // Only changed missions get an entry: if just slot 2 has progress, the call contains the key
    // "3" alone.
    Value& entry = entries.Set(SlotKey(mission->Slot()),
        Value::Map{{"missionID", mission->Mission()->id}, {"points", mission->Progress()}, {"attempts", mission->Attempts()}});
    if (const auto car = mission->LastCarUsed()) entry.Set("carID", car->GUID());
  }
}

// ---- local cache

// Calls visit(key, value) for each number and switch that is stored on the device.
template <class F> void UserMissionsData::VisitStored(F visit) {
  // Saving, loading and deleting all use this list, so a field added here is covered by all three.
  // The fields are passed by reference, which lets LoadLocalCache assign to them.
  visit("missions_bossCounter", bossMissionCounter);
  visit("missions_totalClaimed", totalMissionsClaimed);
  visit("missions_totalSkipped", totalMissionsSkipped);
  visit("missions_canGenerate", newMissionsCanBeGenerated);
  visit("missions_unseen", unseenMissions);
  visit("missions_newMission", newMissionsGenerated);
  visit("missions_newRefresh", missionsRefresh);
  visit("missions_skips_time", skipExpires);
  visit("missions_skips_used", skipsUsed);
  visit("missions_difficulty", globalDifficulty);
}

void UserMissionsData::SetMissionsCache() {
  VisitStored([](const char* key, const auto& value) { Set(key, value); });
  SaveStories();
  SetArray("missions_previous", previousMissions);
  // Empty slots are passed on too, as null, and not left out: the cache may still hold the mission
  // that was there.
  for (size_t slot = 0; slot < missions.size(); ++slot) MissionData::SetMissionCache(missions[slot], int(slot));
}

void UserMissionsData::LoadLocalCache() {
  // A missing key gives the default of the field's own type, 0 or false. decay_t is needed because
  // decltype gives a reference here, which can't be created empty.
  VisitStored([](const char* key, auto& value) { value = Get(key, std::decay_t<decltype(value)>()); });
  LoadStories();
  previousMissions = GetArray<std::string>("missions_previous");
  // Comes before the loop, which fills each entry from the cache. If fewer missions are allowed
  // than before, the surplus entries are dropped; if more, the list grows.
  missions.resize(TotalAllowedMissions());
  for (size_t slot = 0; slot < missions.size(); ++slot) missions[slot] = MissionData::LoadMissionCache(int(slot));
}

void UserMissionsData::DeleteLocalCache() {
  VisitStored([](const char* key, const auto&) { Delete(key); });
  Delete("missions_tutorialSet");  // of earlier versions
  DeleteStories();
  DeleteArray("missions_previous");
  // Has to run before LoadLocalCache, which would otherwise read the old missions back.
  for (size_t slot = 0; slot < missions.size(); ++slot) MissionData::DeleteMissionCache(int(slot));
  // Reset by hand, because VisitStored doesn't include these two.
  maxFreeSkips = freeSkips = 0;
  LoadLocalCache();  // resets the other fields
}
