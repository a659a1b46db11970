/*
 * Keeps one record per race and judges it against the race's row. SetGoalParams starts a new
 * record, the tally methods fill it while the race runs, and FindFailure and IsLevelPassed read it
 * together with the live state of the player's car and the race. Both need a race in the record,
 * as they use its row unchecked. Once a result is stored, DidWinRace answers from the record
 * instead of checking the goals again. In endless races, the record also follows a mission to
 * drive a distance with little damage, which SetDistance reports.
 */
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
  // Replaces the whole record, so tallies, result, fail reason and the server's verdict all return
  // to their defaults. The endless takedown scores lie outside the record and keep their values.
  record = RaceRecord{.race = race};
  const bool hasMenus = UIScreenManager::IsInstantiated();  // without menus, as in tests, the player has no missions
  // Has to follow the new record: the choice compares missions with record.distance, which is now
  // 0.
  if (hasMenus && race->IsModeEndless()) ChooseDistanceDamageMission();
}

// ---- tallies

void LevelGoalCheck::ReachedNode(int placementAtNode) {
  record.didReachEnd = true;
  // RevokeEnd leaves this value in place, so the goal checks use it only while didReachEnd is set.
  record.placementAtEnd = placementAtNode;
}

void LevelGoalCheck::RegisterTakedown() {
  ++record.takedowns;
  // Assigns the total instead of adding to it, so the analytics value equals the record after each
  // takedown.
  Analytics::Utilities::TAKEDOWNS = record.takedowns;
}

void LevelGoalCheck::RegisterCheckpoint() {
  ++record.checkpointsHit;
  Analytics::Utilities::CHECKPOINTS = record.checkpointsHit;
}

int LevelGoalCheck::RequiredTakedowns() {
  // Endless takedown races count as requiring 0, so TakedownTargetsRemaining is 0 there too.
  return record.race && !record.race->IsModeEndlessTakedown() ? record.race->requiredTakedowns : 0;
}

float LevelGoalCheck::SurvivalTime() {
  constexpr float unlimited = std::numeric_limits<float>::max();
  if (!record.race) return unlimited;
  // survivalTime takes precedence over timeLimit: 0 and 90 give 90 s, 60 and 90 give 60 s. If
  // neither is set, the largest float keeps the elapsed time from ever reaching the limit.
  const float limit = record.race->survivalTime > 0 ? record.race->survivalTime : record.race->timeLimit;
  return limit > 0 ? limit : unlimited;
}

// ---- failed

static bool HasTargetEscaped(const Ref<GameEngine>& race) {
  // Without a level or cars there is no target that could have escaped, so the race isn't lost for
  // this reason.
  if (!race || !race->Level() || !race->CarManager()) return false;
  return std::ranges::any_of(race->CarManager()->GetRivalCarsNonAlloc(),
      [](const Ref<DriftCar>& rival) { return rival && rival->TDLogic && rival->TDLogic->DidEscape(); });
}

// Changes nothing in the record, so DidWinRace can call it at any time during a race. The first
// condition that applies gives the reason: a player who finishes too far back with too much damage
// gets lostRace.
std::optional<LevelGoalCheck::Failure> LevelGoalCheck::FindFailure() {
  using enum ENUM_FailReason;
  const DRace& rules = *record.race;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();

  // A required placement of 3 accepts places 1 to 3 and fails place 4; 0 means that the placement
  // doesn't matter.
  if (record.didReachEnd && rules.requiredPlacement != 0 && record.placementAtEnd > rules.requiredPlacement)
    return Failure{lostRace, "IsModeRace " + std::to_string(record.placementAtEnd) + "/" + std::to_string(rules.requiredPlacement)};

  const bool hasTimeLimit = rules.timeLimit > 0 && (rules.IsModeTimeTrial() || rules.IsModeSurvivalWithTimer());
  // With a limit of 60 s, the race is lost above 61 s. HasFinishedInTime accepts times up to the
  // same 61 s, so no time lies between winning and losing.
  if (hasTimeLimit && player && player->ElapsedTime > rules.timeLimit + timeTolerance) return Failure{outOftime, "time limit"};

  // The player can reach these goals until the finish.
  const bool lacksDestruction = rules.IsModeDestruction() && record.destructionPoints < rules.destructionTarget;
  if (record.didReachEnd && lacksDestruction) return Failure{generic, "IsModeDestruction"};
  const bool lacksAirtime = rules.IsModeAirtime() && record.airtime < rules.requiredAirTime;
  if (record.didReachEnd && lacksAirtime) return Failure{generic, "IsModeAirtime"};

  // The first tutorial race ends only with the takedown of its target.
  if (rules.IsModeTakedown() && !rules.IsFirstTutorialRace() && HasTargetEscaped(race))
    return Failure{targetEscaped, "IsModeTakedown"};

  // In these modes, the player gains time on the way.
  const bool hasCountdown = rules.IsModeEndlessDistance() || rules.IsModeAnyTakedown();
  if (hasCountdown && race && race->TimeLeft() <= 0) return Failure{outOftime, "no time left"};

  constexpr float fullHealth = 100;  // points; damageLimit is a share of the health
  // A damageLimit of 0.3 allows 30 points; the race is lost only above that. A limit of 0 switches
  // the rule off.
  if (rules.damageLimit > 0 && record.playerDamage > rules.damageLimit * fullHealth) return Failure{tooMuchDamage, "damage limit"};
  return {};
}

bool LevelGoalCheck::IsLevelFailed() {
  const std::optional<Failure> failure = FindFailure();
  if (!failure) return false;
  // Written only on failure, so FailReason is meaningful only after this method has returned true.
  record.failReason = failure->reason;
  if (LogFailCondition) QuonLog::Log("Fail " + failure->description);
  return true;
}

// ---- passed

static bool AreAllRivalsGone(const Ref<GameEngine>& race) {
  // Without a race or cars, no rival is left to beat, so this goal counts as reached.
  return !race || !race->CarManager() || race->CarManager()->HowManyRivalCars() == 0;
}

static bool HasFinishedInTime(const DRace& rules, const Ref<GameEngine>& race, const Ref<DriftCar>& player) {
  if (race && race->Level() && race->Level()->IsEndless()) return true;  // an endless road has no finish line
  return player && player->HasCompletedLap() && player->ElapsedTime <= rules.timeLimit + timeTolerance;
}

bool LevelGoalCheck::IsLevelPassed() {
  const DRace& rules = *record.race;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const bool hasCrashed = player && player->DidCrash;
  // Endless races end only in defeat, and a crashed car can't win even if it has met all goals.
  if (rules.IsModeEndless() || hasCrashed) return false;

  // The goals below are combined: each is true if the race doesn't ask for it, and the race is
  // passed once all are true.
  const bool hasPlacement =
      rules.requiredPlacement <= 0 || (record.didReachEnd && record.placementAtEnd <= rules.requiredPlacement);
  // The finish ends a survival race before its time is over.
  const bool hasSurvived =
      !rules.IsModeSurvivalWithTimer() || record.didReachEnd || (race && race->TimeElapsed() >= SurvivalTime());
  // Takedowns count at once, without reaching the finish, unlike destruction and airtime, which
  // are judged there.
  const bool hasTakedowns = !rules.IsModeTakedown() || record.takedowns >= RequiredTakedowns();
  const bool isLastRemaining = !rules.IsModeTakedown() || !rules.mustBeLastRemaining || AreAllRivalsGone(race);
  const bool hasItems = !rules.IsModeCollection() || record.itemsCollected >= rules.requiredItemCollectionCount;
  const bool hasDestruction =
      !rules.IsModeDestruction() || (record.didReachEnd && record.destructionPoints >= rules.destructionTarget);
  // Applies in each mode that gets this far; a required distance of 0 is met from the start, as
  // the record begins at 0 m.
  const bool hasDistance = record.distance >= float(rules.requiredDistanceReached);
  // Rounds down: a share of 0.509 gives 50 percent, which misses a goal of 51. Without a car the
  // health is 0, which still meets a requirement of 0.
  const int healthPercent = player ? int(player->HealthP() * 100) : 0;
  const bool hasHealth = healthPercent >= rules.requiredCarHealthAtEnd;
  const bool hasAirtime = !rules.IsModeAirtime() || (record.didReachEnd && record.airtime >= rules.requiredAirTime);
  const bool isInTime = !rules.IsModeTimeTrial() || HasFinishedInTime(rules, race, player);

  const std::pair<bool, std::string> goals[] = {
      {hasPlacement, "requiredPlacement"},
      {hasSurvived, "IsModeSurvivalWithTimer"},
      {hasTakedowns, "IsModeTakedown > _numTakedowns: " + std::to_string(record.takedowns)},
      {isLastRemaining, "mustBeLastRemaining"},
      {hasItems, "IsModeCollection"},
      {hasDestruction, "IsModeDestruction"},
      {hasDistance, "requiredDistanceReached"},
      {hasHealth, "requiredCarHealthAtEnd"},
      {hasAirtime, "IsModeAirtime"},
      {isInTime, "IsModeTimeTrial"},
  };
  // Stops at the first missing goal, so the log names one goal even if several are missing.
  for (const auto& [isReached, name] : goals) {
    if (isReached) continue;
    if (LogWinCondition) QuonLog::Log("Cannot pass " + name);
    return false;
  }
  return true;
}

bool LevelGoalCheck::DidWinRace() {
  if (!IsVailid()) return false;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // The result stays NA until SetLastRaceResult is called; from then on the stored result counts,
  // whatever the cars do afterwards.
  const bool isRunning = record.result == ENUM_RaceResultType::NA && record.race && race && race->CarManager();
  // Looks for a failure first, since a race with all goals reached can still be lost, for example
  // through too much damage. Calling FindFailure directly leaves the fail reason untouched.
  return isRunning ? !FindFailure() && IsLevelPassed() : WonLastRace();
}

// ---- missions to drive a distance with little damage

// Selects the first open mission whose distance is still ahead of the player.
void LevelGoalCheck::ChooseDistanceDamageMission() {
  record.distanceDamageMission = nullptr;
  for (const auto& mission : Storage::User().MissionsData().GetMissions()) {
    const bool isForDailyDistance = mission && mission->RestrictedGameMode() == Data_Gameplay::Challenges().Daily_Distance();
    if (!isForDailyDistance || mission->IsComplete()) continue;
    // A mission for 2000 m is skipped once the distance is 2000 m. This keeps SetDistance from
    // choosing the mission again that it has just reported.
    if (mission->Mission()->damageLimit <= 0 || float(mission->Required()) <= record.distance) continue;
    record.distanceDamageMission = mission;
    record.missionDistanceLimit = float(mission->Required());
    return;
  }
}

// Also reports the mission's progress when its distance is reached: damage that the player takes later no longer counts for it.
void LevelGoalCheck::SetDistance(float distance) {
  record.distance = distance;
  // For a mission of 2000 m, a call with 1990 stops here and one with 2010 reports the mission.
  if (!record.distanceDamageMission || distance < record.missionDistanceLimit) return;
  MissionProgressData missionProgress = MissionProgressData::FromRace(Storage::User().ProgressData().currentRace);
  missionProgress.DamageReceived = record.playerDamage;
  missionProgress.DidWinRace = true;  // endless races can't be won, so these missions don't require it
  Storage::User().MissionsData().SetMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, missionProgress);
  // Moves on to a mission with a longer distance. If there is none, the pointer stays null and
  // later calls only store the distance.
  ChooseDistanceDamageMission();
}

// ---- for developers

void LevelGoalCheck::DebugWin(int) { QuonLog::Log("DebugWin"); }  // unlike DebugLose, doesn't end the race
void LevelGoalCheck::DebugLose() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  Ref<DriftCar> player = GameEngine::PlayerCar();
  // Both positions are set before the state changes, so that code reacting to the defeat finds
  // them; with 6 cars they become 5.
  player->FinishPosition = race->CarManager()->HowManyCars() - 1;
  player->CurrentRacePosition = player->FinishPosition;
  race->SetEngineState(ENGINESTATE::lostLevel);
}
