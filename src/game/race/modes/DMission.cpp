/*
 * Sorts missions into types, finds them by id across five data sheets and links a player's mission
 * to the race that it asks for. Init settles the type and the difficulty range from the columns.
 * SetMissionParameters then stores the player's mission and writes its car limits, difficulty and
 * seed into the shared race row. After a race, UpdateMissionProgress uses that stored mission to
 * decide whether the victory completes it, so it has to be set beforehand.
 */
#include "game/race/modes/DMission.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/FillerMissions.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"

void DMission::Init() {
  DGameMode::Init();
  // A row that sets only the minimum would otherwise match no difficulty: with 0.4 and 0, the
  // range becomes 0.4 to 1. Rows with both at 0 stay untouched, which keeps them unlimited.
  if (HasDifficultyLimit() && maxDifficultyLevel <= 0) maxDifficultyLevel = 1;  // the highest difficulty
  // A game mode takes precedence, so a row that names both a mode and a race counts as a
  // GameModeMission.
  if (!gameMode.empty()) MissionType = eMissionType::GameModeMission;
  else MissionType = race ? eMissionType::RaceMission : eMissionType::GoalMission;
}

Row<DMission> DMission::GetMission(const std::string& missionID) {
  // The sheets are searched in a fixed order; if two of them shared an id, the earlier one would
  // win.
  if (Row<DMission> mission = Data_Missions::RandomMissions().Item(missionID)) return mission;
  if (Row<DMission> mission = Data_Missions::StoryMissions().Item(missionID)) return mission;
  if (Row<DMission> mission = Data_Missions::FillerMissions().Item(missionID)) return mission;
  if (Row<DMission> mission = Data_Missions::BossMissions().Item(missionID)) return mission;
  return Data_Missions::TutorialMissions().Item(missionID);
}

bool DMission::IsRandomMission() const { return Data_Missions::RandomMissions().ContainsKey(id); }
bool DMission::IsStoryMission() const { return Data_Missions::StoryMissions().ContainsKey(id); }
bool DMission::IsFillerMission() const { return Data_Missions::FillerMissions().ContainsKey(id); }
bool DMission::IsBossMission() const { return Data_Missions::BossMissions().ContainsKey(id); }
bool DMission::IsTutorialMission() const { return Data_Missions::TutorialMissions().ContainsKey(id); }

std::string DMission::ObjectiveSplit() const {
  const std::string objective = InGameDisplaySplit();
  return objective.empty() ? DescriptionSplit() : objective;
}

// ---- the player's mission

// The race's row of the data sheet takes over the restrictions and the difficulty of the player's mission.
void DMission::SetMissionParameters(engine::Shared<MissionData> missionData) {
  // Stored before the check for a race, so that missions without a race keep their data too.
  currentMissionData = missionData;
  if (!race) return;
  race->gameMode = this;
  race->restrictedCar = missionData->RestrictedCarID();
  race->restrictedCarType = missionData->RestrictedCarType();
  race->restrictedCarTier = missionData->RestrictedCarTier();
  race->SetMissionParameters(missionData->Difficulty(), missionData->Seed(), missionData->DifficultyPI());
}

// Advances the achievement for winning ten different story races in Los Angeles.
static void AdvanceLosAngelesAchievement(Row<DRace> race) {
  const bool isInLosAngeles = race->level.starts_with("track_LA_");
  if (!isInLosAngeles) return;
  const Row<DAchievements> achievement = Data_Common::Achievements().campaignLA10();
  achievement->AddUniqueItem(race->id, DAchievements::UniqueItemAchievementCondition::UseCountOfItems);
}

void DMission::UpdateMissionProgress(const MissionProgressData& progressData) {
  DGameMode::UpdateMissionProgress(progressData);
  if (!progressData.DidWinRace) return;
  // Comes before the check of the car, so a story race won with a car that the mission doesn't
  // allow still counts for the achievement.
  if (IsStoryMission() && race) AdvanceLosAngelesAchievement(race);
  // Also guarantees that currentMissionData isn't null below.
  if (!IsDoneByWinning()) return;

  currentMissionData->SetProgress(1);                                            // missions of this type require a single victory
  MissionData::SetMissionCache(currentMissionData, currentMissionData->Slot());  // stores the progress on the device
  if (currentMissionData->IsComplete()) Missions().OnProgress(currentMissionData);
}

bool DMission::IsDoneByWinning() {
  // The car is looked up only for race missions with data, because the conditions are evaluated
  // from left to right.
  return MissionType == eMissionType::RaceMission && currentMissionData &&
      currentMissionData->ValidateCarRestriction(GetPlayerCarDCar(Progress().currentRace));
}

// ---- not called by the game yet

float DMission::GetRaceDifficulty() const { return currentMissionData ? currentMissionData->Difficulty() : 0; }
int DMission::GetRaceSeed() const { return currentMissionData ? currentMissionData->Seed() : -1; }
