// The end of a challenge's run: its result for the server, and the server's answer.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DTracking.h"
#include "game/services/ServerAds.h"

using engine::Value;
using Goal = DMission::eGoalCondition;

// ---- the result

// Returns the number of takedowns or checkpoints of the run that has just ended; none if the race isn't endless.
static std::optional<int> GetMetadataForRace(Row<DRace> race) {
  if (race->IsModeEndlessTakedown()) return LevelGoalCheck::NumTakedowns();
  if (race->IsModeEndlessDistance()) return LevelGoalCheck::NumCheckpointsHit();
  return {};
}

engine::Routine DChallenge::SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) {
  SetCaller(std::move(callback));
  const Row<DRace> race = Progress().currentRace;
  const engine::Shared<ChallengeInfo> state = GetChallengeInfo();
  Results results;
  BuildRaceResultsCoreData(results, race, /*didWin=*/true);  // each completed run counts, whatever its score
  results["score"] = GetScoreForRace(race);
  co_await engine::NextFrame();  // spreads the work over two frames

  if (state && state->CanEarnCashCurrentRace()) results["raceCash"] = state->CashCapAwardedThisRace();
  const std::optional<int> metadata = GetMetadataForRace(race);
  if (!metaDataKey.empty() && metadata) {
    results["raceMeta"].Set(metaDataKey, *metadata);
    if (race->IsModeEndlessTakedown()) results["takedowns"] = *metadata;
  }
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd_Daily(), results, engine::To<&DChallenge::OnRaceEndReturned>(this));
}

// ---- the answer

void DChallenge::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(call, error);
  if (isRepeated) return;  // a popup offers what is missing, and repeats the call
  if (error != ErrorCode::SUCCESS) {
    ValidateServerWinConditions(call, error);  // called even after a lost race, since each run of a challenge counts
    return DGameMode::OnRaceCompletedReturned(call, error);
  }

  const Row<DRace> race = Progress().currentRace;
  CountRaceInStatistics(race);
  ParseChallengeAnswer(call);
  CountRaceForMissions(/*didWin=*/!LevelGoalCheck::DidQuitRace());
  CheckForCaseRewards(call);
  const bool isTutorialRace = Tutorials().GetTutorialProgress(Tutorial::DailyDistance) == DailyDistanceStep::DriveRace;
  if (isTutorialRace && race->IsModeDistance()) Tutorials().SetTutorialComplete(Tutorial::DailyDistance);
}

std::string DChallenge::StatisticsName(Row<DRace> race) const {
  const std::string name = DGameMode::StatisticsName(race);
  if (race->IsModeEndlessTakedown()) return name + "_Takedown";
  return name + (race->IsModeEndlessDistance() ? "_Distance" : "_Unknown");
}

void DChallenge::ParseChallengeAnswer(Row<DServerCall> call) {
  const Value& answer = call->GetData();
  const bool isInGracePeriod = answer["gracePeriodSubmission"].AsLong() == 1;  // the round has ended during the run
  if (isInGracePeriod) {
    Analytics::Utilities::GRACE_PERIOD = "TRUE";
    Data_Common::Tracking().Event_Race_Grace()->LogEvent();
  }
  if (const auto state = GetChallengeInfo()) {
    SaveReplay(*call, *state);  // first: it needs the previous best score, and the race's id, which ParseRaceEndData clears
    const Value& challengeData = answer["challenge"];
    if (challengeData.Has("myBest")) {
      state->UpdateYourPlayerLeaderboardData(challengeData["myBest"]);
      state->ParseCashCap(challengeData);
    }
    if (answer.Has("leaderboard")) state->ParseLeaders(answer["leaderboard"]);
  }
  if (answer.Has("adServe")) ServerAds::Initialize(answer["adServe"]);
  ParseRaceEndData(call, ErrorCode::SUCCESS);
}

// Uploads the replay if the server requests it, else saves it on the device if the run was the player's best.
void DChallenge::SaveReplay(const DServerCall& call, const ChallengeInfo& state) {
  const bool isRequested = call.GetData()["keepGhostData"].AsLong();
  const bool isBestRun = GetScoreForRace(Progress().currentRace) > state.Score();
  if (isRequested && !GameEngine::HasUsedCheats) StorePlayerReplay(Progress().currentRaceServerID);
  if (!isRequested && isBestRun) StorePlayerReplay(state.LocalGhostID(), {.storeLocally = true});
}

// ---- missions

static void CountTakedowns(MissionProgressData missionProgress) {
  missionProgress.TakedownScores = LevelGoalCheck::EndlessTakedownScores;
  Missions().IncrementMissionProgress(Goal::TakedownConditional, missionProgress);
  if (!missionProgress.TakedownScores) return;
  const TakedownScores& scores = *missionProgress.TakedownScores;
  Missions().IncrementMissionProgress(Goal::TakedownPoints, scores.TotalPoints(), missionProgress);
  Missions().IncrementMissionProgress(Goal::FuryModeTakedowns, scores.TotalFuryTakedownCount(), missionProgress);
  Missions().IncrementMissionProgress(Goal::TakedownCombo, scores.TotalStreaks(), missionProgress);
  Missions().IncrementMissionProgress(Goal::FuryModeActivate, scores.TotalFuryModeAcivationCount(), missionProgress);
}

void DChallenge::UpdateMissionProgress(const MissionProgressData& progressData) {
  const Row<DRace> race = progressData.Race;
  if (!race) return;
  if (race->IsModeEndlessTakedown()) CountTakedowns(progressData);
  if (race->IsModeEndlessDistance())
    Missions().IncrementMissionProgress(Goal::Checkpoints, LevelGoalCheck::NumCheckpointsHit(), progressData);
}
