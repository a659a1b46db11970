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

static constexpr float timeTolerance = 1;  // s beyond the time limit that still count

engine::Static<LevelGoalCheck::Tally> LevelGoalCheck::now;
engine::Static<bool> LevelGoalCheck::LogWinCondition, LevelGoalCheck::LogFailCondition;
engine::Static<float> LevelGoalCheck::EndlessTakedownScore;
engine::Static<engine::Shared<TakedownScores>> LevelGoalCheck::EndlessTakedownScores;

void LevelGoalCheck::SetGoalParams(Row<DRace> race) {
  now = Tally{.race = race};
  if (UIScreenManager::IsInstantiated() && race->IsModeEndless()) FindDistanceDamageMission();
}

// ---- tallies

void LevelGoalCheck::ReachedNode(const std::string&, int placementAtNode) {
  now.didReachNode = true;
  now.placementAtNode = placementAtNode;
}
void LevelGoalCheck::RegisterTakedown() { Analytics::Utilities::TAKEDOWNS = ++now.takedowns; }
void LevelGoalCheck::RegisterCheckpoint() { Analytics::Utilities::CHECKPOINTS = ++now.checkpointsHit; }

int LevelGoalCheck::RequiredTakedowns() { return now.race && !now.race->IsModeEndlessTakedown() ? now.race->requiredTakedowns : 0; }
float LevelGoalCheck::SurvivalTime() {
  constexpr float never = std::numeric_limits<float>::max();
  if (!now.race) return never;
  const float time = now.race->survivalTime > 0 && now.race->survivalTime != never ? now.race->survivalTime : now.race->timeLimit;
  return time > 0 ? time : never;
}

// ---- failed

bool LevelGoalCheck::Fail(ENUM_FailReason reason, const std::string& why) {
  now.failReason = reason;
  if (LogFailCondition) QuonLog::Log("Fail " + why);
  return true;
}

static bool HasEscaped(Ref<DriftCar> rival) { return rival && rival->TDLogic && rival->TDLogic->DidEscape(); }

bool LevelGoalCheck::IsLevelFailed() {
  using enum ENUM_FailReason;
  const DRace& race = *now.race;
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (now.didReachNode && race.requiredPlacement != 0 && now.placementAtNode > race.requiredPlacement)
    return Fail(lostRace, "IsModeRace " + std::to_string(now.placementAtNode) + "/" + std::to_string(race.requiredPlacement));
  if ((race.IsModeTimeTrial() || race.IsModeSurvivalWithTimer()) && player && player->ElapsedTime > race.timeLimit + timeTolerance)
    return Fail(outOftime, "time limit");
  if (race.IsModeDestruction() && now.didReachNode && now.destructionPoints < race.destructionTarget)
    return Fail(generic, "IsModeDestruction");
  if (race.IsModeAirtime() && now.didReachNode && now.airtime < race.requiredAirTime) return Fail(generic, "IsModeAirtime");
  if (race.IsModeTakedown() && !race.IsFirstTutorialRace() && controller && controller->Level() && controller->CarManager() &&
      std::ranges::any_of(controller->CarManager()->GetRivalCarsNonAlloc(), HasEscaped))
    return Fail(targetEscaped, "IsModeTakedown");
  const bool onTheClock = race.IsModeEndlessDistance() || race.IsModeAnyTakedown();
  if (onTheClock && controller && controller->TimeLeft() <= 0) return Fail(outOftime, "no time left");
  if (race.damageLimit > 0 && now.playerDamage > race.damageLimit * 100) return Fail(tooMuchDamage, "damage limit");
  return false;
}

// ---- passed

bool LevelGoalCheck::Passes(bool holds, const std::string& goal) {
  if (!holds && LogWinCondition) QuonLog::Log("Cannot pass " + goal);
  return holds;
}

bool LevelGoalCheck::IsLevelPassed() {
  const DRace& race = *now.race;
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  const bool placed = race.requiredPlacement <= 0 || (now.didReachNode && now.placementAtNode <= race.requiredPlacement);
  const bool survived =
      !race.IsModeSurvivalWithTimer() || now.didReachNode || (controller && controller->TimeElapsed() >= SurvivalTime());
  const bool lastRemaining = !race.IsModeTakedown() || !race.mustBeLastRemaining || !controller || !controller->CarManager() ||
      controller->CarManager()->HowManyRivalCars() == 0;
  const bool inTime = !race.IsModeTimeTrial() ||
      (player && player->HasCompletedLap() && player->ElapsedTime <= race.timeLimit + timeTolerance) ||
      (controller && controller->Level() && controller->Level()->IsEndless());
  return Passes(placed, "requiredPlacement") && Passes(survived, "IsModeSurvivalWithTimer") &&
      Passes(!race.IsModeTakedown() || now.takedowns >= RequiredTakedowns(),
          "IsModeTakedown > _numTakedowns: " + std::to_string(now.takedowns)) &&
      Passes(lastRemaining, "mustBeLastRemaining") &&
      Passes(!race.IsModeCollection() || now.itemsCollected >= race.requiredItemCollectionCount, "IsModeCollection") &&
      Passes(!race.IsModeDestruction() || (now.destructionPoints >= race.destructionTarget && now.didReachNode),
          "IsModeDestruction") &&
      Passes(now.distance >= float(race.requiredDistanceReached), "requiredDistanceReached") &&
      Passes((player ? int(player->HealthP() * 100) : 0) >= race.requiredCarHealthAtEnd, "requiredCarHealthAtEnd") &&
      Passes(!race.IsModeAirtime() || (now.airtime >= race.requiredAirTime && now.didReachNode), "IsModeAirtime") &&
      Passes(inTime, "IsModeTimeTrial") && Passes(!race.IsModeEndless() && !(player && player->DidCrash), "endless, or crashed");
}

bool LevelGoalCheck::DidWinRace() {
  if (!IsVailid()) return false;
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  const bool decided = now.result != ENUM_RaceResultType::NA || !controller || !now.race || !controller->CarManager();
  return decided ? WonLastRace() : !IsLevelFailed() && IsLevelPassed();
}

// ---- missions to drive a distance with little damage

void LevelGoalCheck::FindDistanceDamageMission() {
  now.distanceDamageMission = nullptr;
  for (const auto& mission : Storage::User().MissionsData().GetMissions()) {
    if (!mission || mission->IsComplete() || mission->RestrictedGameMode() != Data_Gameplay::Challenges().Daily_Distance())
      continue;
    if (mission->Mission()->damageLimit <= 0 || float(mission->Required()) <= now.distance) continue;
    now.distanceDamageMission = mission;
    now.missionDistanceLimit = float(mission->Required());
    return;
  }
}
void LevelGoalCheck::SetDistance(float distance) {
  now.distance = distance;
  if (!now.distanceDamageMission || distance < now.missionDistanceLimit) return;
  MissionProgressData done = MissionProgressData::FromRace(Storage::User().ProgressData().currentRace);
  done.DamageReceived = now.playerDamage;
  done.DidWinRace = true;
  Storage::User().MissionsData().SetMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, done);
  FindDistanceDamageMission();
}

// ---- for developers

void LevelGoalCheck::DebugWin(int) { QuonLog::Log("DebugWin"); }
void LevelGoalCheck::DebugLose() {
  Ref<GameEngine> controller = GameEngine::InstanceOrDefault();
  if (!controller) return;
  Ref<DriftCar> player = GameEngine::PlayerCar();
  player->CurrentRacePosition = player->FinishPosition = controller->CarManager()->HowManyCars() - 1;
  controller->SetEngineState(ENGINESTATE::lostLevel);
}
