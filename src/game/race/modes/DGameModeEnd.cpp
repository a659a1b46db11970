// The end of a race: its result for the server, and what it wins.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/store/DCase.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::To;

static float StatValue(Row<DStatsTracking> stat) { return GameEngine::StatsTracking().GetStat(stat); }
static auto& Stats() { return Data_Gameplay::StatsTracking(); }

// ---- the result

// Records the progress of players who haven't completed the tutorial.
static void UpdateTutorial(Row<DRace> race, bool didWin) {
  if (Tutorials().HasCompletedTutorial()) return;
  FTUETracker::UpdateFTUERaceComplete(race);
  const int index = DTraining::GetRaceIndex(race);
  const bool isTrainingRace = index >= 0;
  if (didWin && isTrainingRace) Tutorials().SetTutorialProgress(Tutorial::Training, index + 1);
}

// Adds what the race's goal counts: takedowns, air time or destruction.
static void BuildRaceResultsWinParameters(engine::Value::Map& outResults, const DRace& race) {
  if (race.IsModeTakedown()) outResults["takedowns"] = int(StatValue(Stats().Takedowns()));
  if (race.IsModeAirtime()) outResults["airTime"] = int64_t(StatValue(Stats().AirTime()) * 1000);  // ms
  if (race.IsModeDestruction()) outResults["destruction"] = StatValue(Stats().Destruction());
}

engine::Routine DGameMode::SetRaceFinishedAsync(bool didWin, bool /*firstTimeComplete*/, delegateLoaded callback) {
  SetCaller(std::move(callback));
  const Row<DRace> race = Progress().currentRace;
  UpdateTutorial(race, didWin);
  Results results;
  BuildRaceResultsCoreData(results, race, didWin);
  co_await engine::NextFrame();  // spreads the work over two frames
  BuildRaceResultsWinParameters(results, *race);
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd(), results, To<&DGameMode::OnRaceEndReturned>(this));
}

// Returns the player's time for the server, in ms. A takedown race that ends with the last required takedown has no finish, and so
// always the same time.
static int64_t FinishTime(const DRace& race, const KovraEngine::DriftCar& car) {
  constexpr int64_t timeOfCompleteTakedowns = 10000;  // ms
  if (race.IsModeTakedown() && int(StatValue(Stats().Takedowns())) == race.requiredTakedowns) return timeOfCompleteTakedowns;
  return int64_t((car.HasCompletedLap() ? car.FinishedLaptime() : car.Laptime()) * 1000);
}

int DGameMode::GetEndRaceCarDamage() {
  if (Tutorials().IsInRestrictedTutorial()) return 0;
  return int(std::nearbyint((1 - GameEngine::PlayerCar()->HealthP()) * 100));
}

// Adds what the player has achieved in the race to the progress of all missions. CountRaceForMissions counts the race itself, once
// the server has accepted the result.
static void CountAchievementsForMissions(Row<DRace> race, bool didWin) {
  using Goal = DMission::eGoalCondition;
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  missionProgress.DidWinRace = didWin && !LevelGoalCheck::DidQuitRace();
  if (missionProgress.DidWinRace) Missions().IncrementMissionProgress(Goal::WinRaceConsecutive, missionProgress);
  else Missions().SetMissionProgress(Goal::WinRaceConsecutive, 0, missionProgress);

  auto& stats = Stats();
  const std::pair<Goal, Row<DStatsTracking>> countedStats[] = {
      {Goal::DriftTime, stats.DriftTime()},
      {Goal::AirTime, stats.AirTime()},
      {Goal::BoostTime, stats.BoostTime()},
      {Goal::Takedowns, stats.Takedowns()},
      {Goal::DistanceDriven, stats.DistanceDriven()},
      {Goal::Destruction, stats.Destruction()},
      {Goal::CloseCalls, stats.CloseCalls()},
  };
  for (const auto& [goal, stat] : countedStats) Missions().IncrementMissionProgress(goal, StatValue(stat), missionProgress);
  const bool wasStartPerfect = LevelGoalCheck::TachoResult() == TachoResult::Perfect;
  if (wasStartPerfect) Missions().IncrementMissionProgress(Goal::PerfectStart, missionProgress);
}

void DGameMode::BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) {
  if (!race) throw std::invalid_argument("There are no results without a race");
  UserProgressData& progress = Progress();
  progress.wasLastRaceFirstWin = didWin && !IsRaceCompleted(progress.currentRace);
  progress.didWinRaceSinceMenu |= progress.wasLastRaceFirstWin;  // only first wins count: the series' screen presents them

  const auto car = GameEngine::PlayerCar();
  const bool hasFinished = !car->DidCrash && car->FinishPosition != -1;
  outResults["raceID"] = progress.currentRaceServerID;
  outResults["won"] = int(didWin);
  outResults["carDamage"] = GetEndRaceCarDamage();
  outResults["finishTime"] = FinishTime(*race, *car);
  outResults["gridPosn"] = car->GridPosition + 1;  // positions for the server count from 1
  outResults["finishPosn"] = hasFinished ? car->FinishPosition + 1 : -1;
  outResults["numCrashes"] = car->CrashCount;
  CountAchievementsForMissions(race, didWin);
}

// ---- what the race wins

RaceBonus DGameMode::GetRaceBonuses(Row<DRace> race, bool firstWin) const {
  return {.cash = race->GetCashReward(firstWin), .caption = UICopy::GameEnd_You_Won()->copy()};
}

static Row<DCase> CaseForWin(Row<DRace> race, bool firstWin) {
  return firstWin && race->HasCase() ? DCase::GetCase(race->rewardCaseID) : nullptr;
}

RewardCase DGameMode::GetRewardCaseData(Row<DRace> race, bool firstWin, int) {
  return {.specificCase = CaseForWin(race, firstWin)};
}

bool DGameMode::WouldWinningGiveCase(Row<DRace> race, bool firstWin, int) {
  const Row<DCase> rewardCase = race ? CaseForWin(race, firstWin) : nullptr;
  return rewardCase && (rewardCase->IsInstantCase() || !Cases().AreAllCaseSlotsFull());
}

void DGameMode::SetPendingCase(eCaseType caseType) { Cases().SetCaseAsPending(caseType, To<&DGameMode::AnswerCaller>(this)); }
void DGameMode::SetPendingCase(Row<DCase> dCase) { Cases().SetCaseAsPending(dCase, To<&DGameMode::AnswerCaller>(this)); }
