// The device stores the missions, so that the player sees them before the server answers. Each value has a key of its own, such as
// "mission_0_seed" for the seed of the mission in slot 0.
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"

using engine::Shared;

static std::string StorageKey(int slot, const char* name) { return "mission_" + std::to_string(slot) + name; }

// These functions call visit(name, value) for each stored value except the mission's id.
template <class F> void MissionData::VisitProgress(F visit) {
  visit("_prog", progress);
  visit("_seenProg", lastSeenProgress);
  visit("_serverProg", serverProgress);
  visit("_lastCar", lastCarUsedGuid);
  visit("_attempts", attempts);
  visit("_serverAttempts", serverAttempts);
  visit("_claimed", isClaimed);
}
template <class F> void MissionData::VisitAll(F visit) {
  visit("_seed", seed);
  visit("_difficulty", difficulty);
  visit("_carID", restrictedCarID);
  visit("_carType", restrictedCarType);
  visit("_carTier", restrictedCarTier);
  VisitProgress(visit);
}

void MissionData::SetMissionProgressCache() {
  VisitProgress([this](const char* name, const auto& value) { Storage::Set(StorageKey(slot, name), value); });
}

void MissionData::SetMissionCache(Shared<MissionData> data, int slot) {
  if (!data) return DeleteMissionCache(slot);
  Storage::Set(StorageKey(slot, "_id"), data->mission->id);
  data->VisitAll([slot](const char* name, const auto& value) { Storage::Set(StorageKey(slot, name), value); });
}

void MissionData::DeleteMissionCache(int slot) {
  Storage::Delete(StorageKey(slot, "_id"));
  MissionData(slot).VisitAll([slot](const char* name, auto&) { Storage::Delete(StorageKey(slot, name)); });
}

Shared<MissionData> MissionData::LoadMissionCache(int slot) {
  const Row<DMission> mission = DMission::GetMission(Storage::Get(StorageKey(slot, "_id"), ""));
  if (!mission) return nullptr;
  const auto data = engine::MakeShared<MissionData>(slot, mission, /*seed=*/0, /*difficulty=*/0.f);
  data->VisitAll([slot](const char* name, auto& value) { value = Storage::Get(StorageKey(slot, name), value); });
  data->CalculateCoreMissionData();  // depends on the values that were just read
  return data;
}
