#include "game/race/session/LevelGoalCheck.h"
#include "core/QuonLog.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Ref, KovraEngine::DriftCar;

static constexpr float timeTolerance = 1;  // time in s by which the player may exceed the time limit

engine::Static<LevelGoalCheck::RaceRecord> LevelGoalCheck::record;
engine::Static<bool> LevelGoalCheck::LogWinCondition;
engine::Static<bool> LevelGoalCheck::LogFailCondition;
engine::Static<float> LevelGoalCheck::EndlessTakedownScore;
engine::Static<engine::Shared<TakedownScores>> LevelGoalCheck::EndlessTakedownScores;

void LevelGoalCheck::SetGoalParams(Row<DRace> race) {
  record = RaceRecord{.race = race};
  if (UIScreenManager::IsInstantiated() && race->IsModeEndless()) ChooseDistanceDamageMission();
}

// ---- tallies

void LevelGoalCheck::ReachedNode(const std::string&, int placementAtNode) {
  record.didReachEnd = true;
  record.placementAtEnd = placementAtNode;
}
void LevelGoalCheck::RegisterTakedown() {
  ++record.takedowns;
  Analytics::Utilities::TAKEDOWNS = record.takedowns;
}
void LevelGoalCheck::RegisterCheckpoint() {
  ++record.checkpointsHit;
  Analytics::Utilities::CHECKPOINTS = record.checkpointsHit;
}

int LevelGoalCheck::RequiredTakedowns() {
  return record.race && !record.race->IsModeEndlessTakedown() ? record.race->requiredTakedowns : 0;
}
float LevelGoalCheck::SurvivalTime() {
  constexpr float unlimited = std::numeric_limits<float>::max();
  if (!record.race) return unlimited;
  const float time =
      record.race->survivalTime > 0 && record.race->survivalTime != unlimited ? record.race->survivalTime : record.race->timeLimit;
  return time > 0 ? time : unlimited;
}

// ---- failed

// Stores the reason why the race is lost. Always returns true.
bool LevelGoalCheck::Fail(ENUM_FailReason reason, const std::string& description) {
  record.failReason = reason;
  if (LogFailCondition) QuonLog::Log("Fail " + description);
  return true;
}

static bool HasTargetEscaped(const Ref<GameEngine>& controller) {
  if (!controller || !controller->Level() || !controller->CarManager()) return false;
  return std::ranges::any_of(controller->CarManager()->GetRivalCarsNonAlloc(),
      [](const Ref<DriftCar>& rival) { return rival && rival->TDLogic && rival->TDLogic->DidEscape(); });
}

bool LevelGoalCheck::IsLevelFailed() {
  using enum ENUM_FailReason;
  const DRace& race = *record.race;
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (record.didReachEnd && race.requiredPlacement != 0 && record.placementAtEnd > race.requiredPlacement)
    return Fail(lostRace, "IsModeRace " + std::to_string(record.placementAtEnd) + "/" + std::to_string(race.requiredPlacement));
  if ((race.IsModeTimeTrial() || race.IsModeSurvivalWithTimer()) && player && player->ElapsedTime > race.timeLimit + timeTolerance)
    return Fail(outOftime, "time limit");
  if (race.IsModeDestruction() && record.didReachEnd && record.destructionPoints < race.destructionTarget)
    return Fail(generic, "IsModeDestruction");
  if (race.IsModeAirtime() && record.didReachEnd && record.airtime < race.requiredAirTime) return Fail(generic, "IsModeAirtime");
  if (race.IsModeTakedown() && !race.IsFirstTutorialRace() && HasTargetEscaped(controller))
    return Fail(targetEscaped, "IsModeTakedown");
  const bool isTimed = race.IsModeEndlessDistance() || race.IsModeAnyTakedown();
  if (isTimed && controller && controller->TimeLeft() <= 0) return Fail(outOftime, "no time left");
  if (race.damageLimit > 0 && record.playerDamage > race.damageLimit * 100) return Fail(tooMuchDamage, "damage limit");
  return false;
}

// ---- passed

static bool AreAllRivalsGone(const Ref<GameEngine>& controller) {
  return !controller || !controller->CarManager() || controller->CarManager()->HowManyRivalCars() == 0;
}
static bool HasFinishedInTime(const DRace& race, const Ref<GameEngine>& controller, const Ref<DriftCar>& player) {
  if (controller && controller->Level() && controller->Level()->IsEndless()) return true;
  return player && player->HasCompletedLap() && player->ElapsedTime <= race.timeLimit + timeTolerance;
}

bool LevelGoalCheck::IsLevelPassed() {
  const DRace& race = *record.race;
  const Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const bool hasPlacement = race.requiredPlacement <= 0 || (record.didReachEnd && record.placementAtEnd <= race.requiredPlacement);
  const bool hasTakedowns = !race.IsModeTakedown() || record.takedowns >= RequiredTakedowns();
  const bool hasItems = !race.IsModeCollection() || record.itemsCollected >= race.requiredItemCollectionCount;
  const bool hasDestruction =
      !race.IsModeDestruction() || (record.didReachEnd && record.destructionPoints >= race.destructionTarget);
  const bool hasAirtime = !race.IsModeAirtime() || (record.didReachEnd && record.airtime >= race.requiredAirTime);
  const int health = player ? int(player->HealthP() * 100) : 0;  // percent
  const bool hasSurvived =
      !race.IsModeSurvivalWithTimer() || record.didReachEnd || (controller && controller->TimeElapsed() >= SurvivalTime());
  const bool isLastRemaining = !race.IsModeTakedown() || !race.mustBeLastRemaining || AreAllRivalsGone(controller);
  const bool isInTime = !race.IsModeTimeTrial() || HasFinishedInTime(race, controller, player);
  const bool hasCrashed = player && player->DidCrash;
  const std::string takedownGoal = "IsModeTakedown > _numTakedowns: " + std::to_string(record.takedowns);
  const std::pair<bool, const char*> goals[] = {
      {hasPlacement, "requiredPlacement"},
      {hasSurvived, "IsModeSurvivalWithTimer"},
      {hasTakedowns, takedownGoal.c_str()},
      {isLastRemaining, "mustBeLastRemaining"},
      {hasItems, "IsModeCollection"},
      {hasDestruction, "IsModeDestruction"},
      {record.distance >= float(race.requiredDistanceReached), "requiredDistanceReached"},
      {health >= race.requiredCarHealthAtEnd, "requiredCarHealthAtEnd"},
      {hasAirtime, "IsModeAirtime"},
      {isInTime, "IsModeTimeTrial"},
      {!race.IsModeEndless() && !hasCrashed, "endless, or crashed"},
  };
  for (const auto& [isReached, name] : goals) {
    if (isReached) continue;
    if (LogWinCondition) QuonLog::Log(std::string("Cannot pass ") + name);
    return false;
  }
  return true;
}

bool LevelGoalCheck::DidWinRace() {
  if (!IsVailid()) return false;
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  const bool isRunning = record.result == ENUM_RaceResultType::NA && record.race && controller && controller->CarManager();
  return isRunning ? !IsLevelFailed() && IsLevelPassed() : WonLastRace();
}

// ---- missions to drive a distance with little damage

// Selects the first open mission whose distance is still ahead of the player.
void LevelGoalCheck::ChooseDistanceDamageMission() {
  record.distanceDamageMission = nullptr;
  for (const auto& mission : Storage::User().MissionsData().GetMissions()) {
    if (!mission || mission->IsComplete() || mission->RestrictedGameMode() != Data_Gameplay::Challenges().Daily_Distance())
      continue;
    if (mission->Mission()->damageLimit <= 0 || float(mission->Required()) <= record.distance) continue;
    record.distanceDamageMission = mission;
    record.missionDistanceLimit = float(mission->Required());
    return;
  }
}

void LevelGoalCheck::SetDistance(float distance) {
  record.distance = distance;
  if (!record.distanceDamageMission || distance < record.missionDistanceLimit) return;
  MissionProgressData missionProgress = MissionProgressData::FromRace(Storage::User().ProgressData().currentRace);
  missionProgress.DamageReceived = record.playerDamage;
  missionProgress.DidWinRace = true;
  Storage::User().MissionsData().SetMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, missionProgress);
  ChooseDistanceDamageMission();
}

// ---- for developers

void LevelGoalCheck::DebugWin(int) { QuonLog::Log("DebugWin"); }
void LevelGoalCheck::DebugLose() {
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  if (!controller) return;
  Ref<DriftCar> player = GameEngine::PlayerCar();
  player->FinishPosition = controller->CarManager()->HowManyCars() - 1;
  player->CurrentRacePosition = player->FinishPosition;
  controller->SetEngineState(ENGINESTATE::lostLevel);
}
