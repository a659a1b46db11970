#pragma once
#include "data/missions/DMission.h"
#include "engine/core/Value.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"

class UserCarData;

// What a mission counts: what the player did, and with which car.
class MissionProgressData {
 public:
  engine::Shared<UserCarData> userCarData;
  Row<DCar> dCar;
};

// The player's missions.
class UserMissionsData : public Storage {
 public:
  bool AreRepairsFree() const;                         // as long as the tutorial leads the player
  void IncrementMissionProgress(DMission::eGoalCondition, const MissionProgressData&) { engine::NotBuilt("UserMissionsData::IncrementMissionProgress"); }
  void UpdateMissions(const delegateLoaded&, bool) { engine::NotBuilt("UserMissionsData::UpdateMissions"); }        // even if there is no need

  bool IsRequiredToSendMissions() const { return engine::NotBuilt("UserMissionsData::IsRequiredToSendMissions"); }
  void GetMissionsData(engine::Value::Map&) const { engine::NotBuilt("UserMissionsData::GetMissionsData"); }           // adds what the server doesn't have yet
  void ParseMissionsUpdateData(Row<DServerCall>, int) { engine::NotBuilt("UserMissionsData::ParseMissionsUpdateData"); }
  void ParseMissionsData(Row<DServerCall>, int) { engine::NotBuilt("UserMissionsData::ParseMissionsData"); }

  void LoadLocalCache() override { engine::NotBuilt("UserMissionsData::LoadLocalCache"); }
  void DeleteLocalCache() override { engine::NotBuilt("UserMissionsData::DeleteLocalCache"); }
};
