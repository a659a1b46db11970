#pragma once
#include "engine/core/Pointers.h"
#include "engine/core/Value.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"

// Gives the player the versus points that unlock the missions, as the server would.
inline void UnlockMissions() {
  const auto versus = Storage::User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  versus->ParseServerData(
      engine::Value::Map{{"league", "Versus_4p_League01"}, {"score", UserTutorialData::VersusPointsToUnlockMissions}});
}

// Creates a player's mission from a row of the sheets.
inline engine::Shared<MissionData> NewMission(Row<DMission> row) {
  return engine::MakeShared<MissionData>(/*slot=*/1, row, /*seed=*/1, /*difficulty=*/0.f);
}
inline engine::Shared<MissionData> NewMission(const char* id) { return NewMission(DMission::GetMission(id)); }

// Creates a mission to drive a certain distance, in any number of races.
inline engine::Shared<MissionData> NewDistanceMission() {
  for (const Row<DMission> row : Data_Missions::RandomMissions())
    if (row->condition == DMission::eGoalCondition::DistanceDriven && !row->singleRaceGoal) return NewMission(row);
  throw std::logic_error("There is no such mission");
}
