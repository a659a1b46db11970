#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Storage.h"
#include "game/profile/StoryProgress.h"
#include "game/profile/server/DServerCall.h"

class MissionData;

struct MissionRefreshOptions {
  bool forceRefresh = false;  // requests new missions even if none are due yet
};

// The player's missions, one per slot. The server owns this data: what it sends replaces the local state, and calls report the
// progress that it doesn't know yet. StoryProgress is a base class, so that callers can reach both topics as MissionsData().
//   UserMissionsData.cpp          slots, server responses and local cache
//   UserMissionsDataNew.cpp       choice of the next missions
//   UserMissionsDataProgress.cpp  progress in missions
//   UserMissionsDataServer.cpp    requesting new missions, claiming and skipping
class UserMissionsData : public Storage, public StoryProgress {
 public:
  using Mission = engine::Shared<MissionData>;
  using Missions = std::vector<Mission>;
  using Goal = DMission::eGoalCondition;

  // ---- slots
  const Missions& GetMissions() const { return missions; }  // may contain null
  int TotalAllowedMissions() const;
  int ActiveMissions() const;  // number of missions on the board, complete or not
  bool AreAllSlotsFull() const { return ActiveMissions() == int(missions.size()); }
  Missions GetAllUnclaimedMissions() const;  // complete missions whose reward the player hasn't claimed
  bool AreAnyMissionsClaimable() const { return !GetAllUnclaimedMissions().empty(); }
  void ClaimMission(const Mission& mission, const delegateLoaded& callback);

  // ---- new missions
  int64_t MissionsRefresh() const { return missionsRefresh; }  // when new missions are due, in ticks; 0: none are scheduled
  bool AreNewMissionsReady() const;
  // Fills the free slots if new missions are ready.
  void UpdateMissions(const delegateLoaded& callback = {}, MissionRefreshOptions options = {});
  // newMissions: the other missions that are generated at the same time. Returns null if no mission fits.
  Mission GenerateNewMission(int slot, const Missions& newMissions) const;
  bool AreAnyMissionsUnseen() const { return unseenMissions; }
  void SetMissionsAsSeen() { SetUnseen(false); }
  void SetMissionsAsUnseen() { SetUnseen(true); }

  // ---- skipping missions
  int64_t SkipExpires() const { return skipExpires; }  // when a skip is free again, in ticks
  bool IsSkipFree() const;
  int SkipCost() const;                                                           // gold
  void SpendMissionSkip(const Mission& mission, const delegateLoaded& callback);  // replaces the mission by another one

  // ---- reporting what the player did. It counts for every mission with that goal whose restrictions on race, car, game mode and
  // damage are met.
  void SetMissionProgress(Goal condition, float amount, const MissionProgressData& data) {
    ChangeMissionProgress(ProgressChange::Set, condition, amount, data);
  }
  void IncrementMissionProgress(Goal condition, float amount, const MissionProgressData& data) {
    if (amount >= 1) ChangeMissionProgress(ProgressChange::Increment, condition, amount, data);  // .4 s of drifting don't count
  }
  void IncrementMissionProgress(Goal condition, const MissionProgressData& data = {}) {  // by one
    ChangeMissionProgress(ProgressChange::Increment, condition, 1, data);
  }
  // A mission's progress has changed. Listeners ignore incomplete missions that have to be achieved in a single race.
  engine::Event<Mission> OnProgress;

  // ---- for race results
  // Returns the progress that the calls in `report` would add to missions, by slot, for the server. Leaves the missions unchanged.
  engine::Value PredictProgress(const std::function<void()>& report);
  // Adds one mission's progress to a result of PredictProgress, unless it wouldn't count.
  static void AddGain(engine::Value& gains, const MissionData& mission, int points, engine::Shared<UserCarData> car);
  // Returns how many of the race's takedowns are of the kind that the mission requires; nullopt if that is unknown.
  static std::optional<int> CountConditionalTakedowns(const MissionData& mission, const MissionProgressData& data);

  // ---- server
  void ParseMissionsData(Row<DServerCall> item, int error);        // reads responses to session starts and to calls about missions
  void ParseMissionsUpdateData(Row<DServerCall> item, int error);  // reads the progress from responses to calls that reported it
  bool IsRequiredToSendMissions() const;                           // true if there is progress that the server doesn't know yet
  void GetMissionsData(engine::Value::Map& callData) const;        // adds this progress to the parameters of a call

  // For UserData::InFreeRepairPeriod: true during the restricted tutorial. Doesn't depend on missions.
  bool AreRepairsFree() const;

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  int TotalMissionsCleared() const { return totalMissionsClaimed + totalMissionsSkipped; }
  bool AreAnyMissionsNew() const { return newMissionsGenerated || unseenMissions; }

 private:
  // ---- progress
  enum class ProgressChange { Set, Increment };
  void ChangeMissionProgress(ProgressChange type, Goal condition, float amount, MissionProgressData data);
  static bool CanApplyMissionProgress(const MissionData& mission, const MissionProgressData& data);
  static bool ExceededMissionDamageLimit(const MissionData& mission, const MissionProgressData& data);
  engine::Value* prediction = nullptr;  // collects the progress during PredictProgress, otherwise null

  // ---- choice of new missions
  Missions GetPlacedMissions(const Missions& newMissions) const;  // the missions in the slots plus newMissions
  Row<DMission> TryGenerateStoryMission(int slot) const;
  Row<DMission> TryGenerateBossMission(const Missions& newMissions) const;
  // enforcedGameMode: id of the game mode; "": any
  Row<DMission> TryGenerateRandomMission(const Missions& newMissions, const std::string& enforcedGameMode) const;
  static void GenerateMissionRestrictions(MissionData& mission);
  float GetIncreasedGlobalDifficulty() const;
  void UpdatePreviousMissions();

  // ---- server calls
  engine::Routine UpdateAfterRunningCall(delegateLoaded callback, MissionRefreshOptions options);
  bool IsRefreshDue() const;
  void FetchMissions(const delegateLoaded& callback);
  void AddMissions(Row<DServerCall> item, const delegateLoaded& callback);
  void OnMissionsAdded(Row<DServerCall> item, int error, const delegateLoaded& callback);
  void ParseNewMissions(Row<DServerCall> item);
  void ReloadAfterLostResponse(const delegateLoaded& callback);
  void OnSkipFailed(Row<DServerCall> item, int error, const delegateLoaded& callback);

  // ---- server responses
  bool HasMember(const engine::Value& data, const std::string& key) const;  // logs an error if there is none
  void ParseTotals(const engine::Value& totals);
  void ParseTimers(const engine::Value& timers);
  void ParseRefresh(const engine::Value& refresh);
  void ParseSlot(int slot, const engine::Value& data, const DServerCall& call);

  // ---- local cache
  template <class F> void VisitStored(F visit);
  void SetMissionsCache();
  void SetUnseen(bool to);

  Missions missions;  // one per slot; null or claimed: the slot is free
  int totalMissionsClaimed = 0;
  int totalMissionsSkipped = 0;

  // ---- new missions
  bool unseenMissions = false;
  bool newMissionsCanBeGenerated = false;     // the server allows new missions now, whatever missionsRefresh says
  bool newMissionsGenerated = false;          // the server has scheduled new missions at least once
  int64_t missionsRefresh = 0;                // ticks
  int bossMissionCounter = 0;                 // missions claimed since the last boss mission
  std::vector<std::string> previousMissions;  // ids of the last ten filler and random missions
  float globalDifficulty = 0;                 // as a fraction of the highest performance index

  // ---- skipping missions
  int64_t skipExpires = 0;  // ticks
  int skipsUsed = 0;
  // These fields aren't stored, so they are 0 until the server sends missions.
  int maxFreeSkips = 0;
  int freeSkips = 0;
};
