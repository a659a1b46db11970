#pragma once
#include <array>
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "game/data/missions/DMissionArc.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

class MissionData;

// The player's missions, one in each slot, and how far they are in the stories and with the characters that tell them. The server
// owns all of it: what it sends replaces what is here; what the player achieves goes along with the next call.
//   UserMissionsData.cpp          what the server says, and what is kept on the device
//   UserMissionsDataNew.cpp       which missions come next, and what claimed ones change for them
//   UserMissionsDataProgress.cpp  what counts for a mission
//   UserMissionsDataServer.cpp    asking for new ones, claiming and skipping
class UserMissionsData : public Storage {
 public:
  using Mission = engine::Shared<MissionData>;
  using Missions = std::vector<Mission>;
  using Goal = DMission::eGoalCondition;

  // ---- slots
  const Missions& GetMissions() const { return missions; }  // some may be none
  int TotalAllowedMissions() const;
  int ActiveMissions() const;  // not claimed yet
  bool AreAllSlotsFull() const { return ActiveMissions() == int(missions.size()); }
  Missions GetAllUnclaimedMissions() const;  // complete ones
  bool AreAnyMissionsClaimable() const { return !GetAllUnclaimedMissions().empty(); }
  int TotalMissionsCleared() const { return totalMissionsClaimed + totalMissionsSkipped; }

  // ---- new ones
  int64_t MissionsRefresh() const { return missionsRefresh; }  // ticks; below 1: none comes
  bool AreNewMissionsReady() const;
  bool AreAnyMissionsNew() const { return newMissionsGenerated || unseenMissions; }
  bool AreAnyMissionsUnseen() const { return unseenMissions; }
  void SetMissionsAsSeen() { SetUnseen(false); }
  void SetMissionsAsUnseen() { SetUnseen(true); }
  void UpdateMissions(const delegateLoaded& callback, bool forceRefresh);  // fills the slots if new ones are due
  Mission GenerateNewMission(int slot, const Missions& alongside) const;   // beside others that are new too; none: nothing fits
  void ClaimMission(const Mission& mission, const delegateLoaded& callback);

  // ---- skipping one
  int64_t SkipExpires() const { return skipExpires; }  // ticks: then it is free again
  bool IsSkipFree() const;
  int SkipCost() const;                                                           // gold
  void SpendMissionSkip(const Mission& mission, const delegateLoaded& callback);  // another one comes in its place

  // ---- stories and characters
  int GetMissionArcChapter(Row<DMissionArc> arc) const { return arcs.chapters.Get(arc); }     // from 0
  int GetMissionArcProgress(Row<DMissionArc> arc) const { return arcs.progress.Get(arc); }    // missions of the chapter done
  int GetNumberOfFillersForArc(Row<DMissionArc> arc) const { return arcs.fillers.Get(arc); }  // owed before the story goes on
  void SetMissionArcChapter(Row<DMissionArc> arc, int chapter);
  void SetMissionArcProgress(Row<DMissionArc> arc, int progress);
  void SetFillersForArc(Row<DMissionArc> arc, int fillers);
  bool IsMissionArcActive(Row<DMissionArc> arc) const;
  Row<DMissionArcChapter> GetMissionArcLevelData(Row<DMissionArc> arc) const;  // none: its story is told
  int GetCharacterProgressPoints(const std::string& character) const;          // 0 to 100
  DMissionDialogue::eRelationship GetCharacterProgress(const std::string& character) const;

  // ---- what the player did. It counts for each mission with that goal whose race, car, mode and damage limit it meets.
  void SetMissionProgress(Goal condition, float amount, const MissionProgressData& data) {
    ChangeMissionProgress(false, condition, amount, data);
  }
  void IncrementMissionProgress(Goal condition, float amount, const MissionProgressData& data);
  void IncrementMissionProgress(Goal condition, const MissionProgressData& data = {}) {
    ChangeMissionProgress(true, condition, 1, data);
  }
  // What `counts` would add to missions, by their slots, for the server; it adds nothing yet.
  engine::Value Foresee(const std::function<void()>& counts);
  static void AddGain(engine::Value& to, const MissionData& mission, int by, engine::Shared<UserCarData> car);
  static bool CanApplyMissionProgress(const MissionData& mission, const MissionProgressData& data);
  static bool ExceededMissionDamageLimit(const MissionData& mission, const MissionProgressData& data);
  // How many of the race's takedowns are of the kind that the mission wants; none: it can't be told.
  static std::optional<int> CountConditionalTakedowns(const MissionData& mission, const MissionProgressData& data);
  engine::Event<Mission> OnProgress;  // worth telling, unless it asks for all in one race and isn't complete
  bool AreRepairsFree() const;        // as long as the tutorial leads the player

  // ---- server
  void ParseMissionsData(Row<DServerCall> item, int error);
  void ParseMissionsUpdateData(Row<DServerCall> item, int error);
  bool IsRequiredToSendMissions() const;
  void GetMissionsData(engine::Value::Map& callData) const;  // adds what the server doesn't know yet

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  struct Counts : engine::OrderedMap<std::string, int> {
    int Get(const DData* of) const {
      const auto found = of ? find(of->id) : end();
      return found == end() ? 0 : std::max(0, found->second);
    }
  };
  void ChangeMissionProgress(bool increment, Goal condition, float amount, MissionProgressData data);
  engine::Value* foreseen = nullptr;  // while something is only foreseen

  // ---- new ones
  Missions Placed(const Missions& alongside) const;  // with those in the slots
  Row<DMission> TryGenerateStoryMission(int slot) const;
  Row<DMission> TryGenerateBossMission(const Missions& alongside) const;
  Row<DMission> TryGenerateRandomMission(const Missions& alongside, const std::string& enforcedGameMode) const;
  static void GenerateMissionRestrictions(MissionData& made);
  float GetIncreasedGlobalDifficulty() const;
  engine::Value AdvanceArc(const DMission& done, bool skipped);  // for the server; none: nothing changes
  void UpdatePreviousMissions();
  engine::Routine UpdateNext(delegateLoaded callback, bool forceRefresh);
  void FetchMissions(const delegateLoaded& callback);
  void AddMissions(Row<DServerCall> item, int error, const delegateLoaded& callback);
  void OnMissionsAdded(Row<DServerCall> item, int error, const delegateLoaded& callback);
  void TakeNews(Row<DServerCall> item);
  void OnSkipFailed(Row<DServerCall> item, int error, const delegateLoaded& callback);

  bool Tells(const engine::Value& news, const std::string& key) const;  // else it is logged, and the old value stays
  void ParseTimers(const engine::Value& timers);
  void ParseRefresh(const engine::Value& refresh);
  void ParseSlot(int slot, const engine::Value& data, const DServerCall& call);
  void SetUnseen(bool to);
  void SetMissionsCache() const;

  Missions missions;
  int bossMissionCounter = 0, totalMissionsClaimed = 0, totalMissionsSkipped = 0;
  bool unseenMissions = false, newMissionsCanBeGenerated = false, newMissionsGenerated = false;
  int64_t missionsRefresh = 0, skipExpires = 0;
  int maxFreeSkips = 0, freeSkips = 0, skipsUsed = 0;
  struct Arcs {
    Counts chapters, progress, fillers;
  } arcs;                                     // by id
  Counts characterRelations;                  // by id
  std::vector<std::string> previousMissions;  // ids of the last ten that came by chance
  float globalDifficulty = 0;                 // a share of the strongest car
};
