// The end of a race: its result for the server, the server's answer, and the rewards.
#include "core/extensions/EnumHelpers.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/store/DCase.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/ServerAds.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::To, engine::Value, KovraEngine::Replays::GhostReplay, KovraEngine::Replays::ReplaySaveOptions;
using Goal = DMission::eGoalCondition;
using Reason = ENUM_ServerInvalidationReason;

static float StatValue(Row<DStatsTracking> stat) { return GameEngine::StatsTracking().GetStat(stat); }
static auto& Stats() { return Data_Gameplay::StatsTracking(); }

// ---- result for the server

engine::Routine DGameMode::SetRaceFinishedAsync(bool didWin, bool /*firstTimeComplete*/, delegateLoaded callback) {
  raceStartCallback = std::move(callback);
  const Row<DRace> race = Progress().currentRace;
  UserTutorialData& tutorials = Storage::User().TutorialData();
  if (!tutorials.HasCompletedTutorial()) {
    FTUETracker::UpdateFTUERaceComplete(race);
    const int index = DTraining::GetRaceIndex(race);
    if (didWin && index >= 0) tutorials.SetTutorialProgress(Tutorial::Training, index + 1);
  }

  Results results;
  BuildRaceResultsCoreData(results, race, didWin);
  co_await engine::NextFrame();  // spreads the work over two frames
  BuildRaceResultsWinParameters(results, race);
  RaceSettlement::SendResult(Data_Common::ServerCalls().raceEnd(), results, To<&DGameMode::OnRaceEndReturned>(this));
}

// Returns the player's time for the server, in ms. A takedown race that ends with the last required takedown has no finish, and so
// always the same time.
static int64_t FinishTime(const DRace& race, const KovraEngine::DriftCar& car) {
  constexpr int64_t timeOfCompleteTakedowns = 10000;  // ms
  if (race.IsModeTakedown() && int(StatValue(Stats().Takedowns())) == race.requiredTakedowns) return timeOfCompleteTakedowns;
  return int64_t((car.HasCompletedLap() ? car.FinishedLaptime() : car.Laptime()) * 1000);
}

// Adds what the player has achieved in the race to the progress of all missions.
static void CountAchievementsForMissions(Row<DRace> race, bool didWin) {
  UserMissionsData& missions = Storage::User().MissionsData();
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  missionProgress.DidWinRace = didWin && !LevelGoalCheck::DidQuitRace();
  if (missionProgress.DidWinRace) missions.IncrementMissionProgress(Goal::WinRaceConsecutive, missionProgress);
  else missions.SetMissionProgress(Goal::WinRaceConsecutive, 0, missionProgress);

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
  for (const auto& [goal, stat] : countedStats) missions.IncrementMissionProgress(goal, StatValue(stat), missionProgress);
  if (LevelGoalCheck::TachoResult() == TachoResult::Perfect) missions.IncrementMissionProgress(Goal::PerfectStart, missionProgress);
}

void DGameMode::BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin) {
  if (!race) throw std::invalid_argument("There are no results without a race");
  UserProgressData& progress = Progress();
  progress.wasLastRaceFirstWin = didWin && !IsRaceCompleted(progress.currentRace);
  progress.didWinRaceSinceMenu |= progress.wasLastRaceFirstWin;  // only first wins count: the series' screen presents them

  const auto car = GameEngine::PlayerCar();
  outResults["raceID"] = progress.currentRaceServerID;
  outResults["won"] = int(didWin);
  outResults["carDamage"] = GetEndRaceCarDamage();
  outResults["finishTime"] = FinishTime(*race, *car);
  outResults["gridPosn"] = car->GridPosition + 1;
  const bool hasFinished = !car->DidCrash && car->FinishPosition != -1;
  outResults["finishPosn"] = hasFinished ? car->FinishPosition + 1 : -1;  // positions for the server count from 1
  outResults["numCrashes"] = car->CrashCount;
  CountAchievementsForMissions(race, didWin);
}

void DGameMode::BuildRaceResultsWinParameters(Results& outResults, Row<DRace> race) const {
  if (!race) throw std::invalid_argument("There are no results without a race");
  if (race->IsModeTakedown()) outResults["takedowns"] = int(StatValue(Stats().Takedowns()));
  if (race->IsModeAirtime()) outResults["airTime"] = int64_t(StatValue(Stats().AirTime()) * 1000);
  if (race->IsModeDestruction()) outResults["destruction"] = StatValue(Stats().Destruction());
}

int DGameMode::GetEndRaceCarDamage() const {
  if (Storage::User().TutorialData().IsInRestrictedTutorial()) return 0;
  return int(std::nearbyint((1 - GameEngine::PlayerCar()->HealthP()) * 100));
}

// ---- answer of the server

void DGameMode::AnswerCaller(Row<DServerCall> item, int error) {
  const delegateLoaded callback = std::exchange(raceStartCallback, nullptr);
  callback(item, error);
}

void DGameMode::OnRaceEndReturned(Row<DServerCall> item, int error) {
  try {
    OnRaceCompletedReturned(item, error);
  } catch (const std::exception& e) {
    engine::LogError("The server's response to the end of the race can't be read: " + std::string(e.what()));
    AnswerCaller(item, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  }
}

void DGameMode::OnRaceCompletedReturned(Row<DServerCall> item, int error) {
  ParseRaceEndData(item, error);
  if (error == ErrorCode::RACE_SKIP_OUT_OF_SYNC) return;  // OnRaceSkipsRefreshed answers the caller
  if (error != ErrorCode::NO_ERROR) return AnswerCaller(item, error);

  CountRaceInStatistics(Progress().currentRace);
  StoreRaceEndExtras(item, error);
  if (!LevelGoalCheck::IsVailid()) Progress().wasLastRaceFirstWin = false;
  const bool isSkipped = item->ContainsKey("raceSkipped") && item->GetItem("raceSkipped").AsLong() >= 1;
  if (isSkipped) return AnswerCaller(item, error);  // a skipped race counts for no mission and wins no case
  CountRaceForMissions();
  CheckForCaseRewards(item, error);
}

// Handles the parts of the answer that don't concern the result: the wanted recording, offers and advertisements.
void DGameMode::StoreRaceEndExtras(Row<DServerCall> item, int error) {
  const bool isReplayWanted = item->ContainsKey("keepGhostData") && item->GetItem("keepGhostData").AsLong();
  // ParseRaceEndData has moved the id of this race to previousRaceServerID.
  if (isReplayWanted && !GameEngine::HasUsedCheats) StorePlayerReplay(Progress().previousRaceServerID);
  if (item->ContainsKey("offersAvailable")) Storage::User().StoreData().ParseOffersAvailable(item, error);
  if (item->ContainsKey("adServe")) ServerAds::Initialize(item->GetItem("adServe"));
}

// Counts the race itself, once the server has accepted the result. What the player achieved in it has been counted before, by
// CountAchievementsForMissions.
void DGameMode::CountRaceForMissions() {
  const Row<DRace> race = Progress().currentRace;
  const engine::Shared<MissionData> mission = Progress().currentMission;
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  missionProgress.DidWinRace = LevelGoalCheck::DidWinRace();
  UpdateMissionProgress(missionProgress);
  const bool isVersus = race->gameMode && race->gameMode->GameMode() == eGameMode::Versus;
  const bool completesTutorialMission = mission && mission->Mission()->IsTutorialMission() && mission->IsComplete();
  if (completesTutorialMission || (!mission && isVersus)) FTUETracker::UpdateFTUERaceComplete(race);
}

void DGameMode::CountRaceInStatistics(Row<DRace> race) const { Progress().IncrementRaceStats(StatisticsName(race)); }
std::string DGameMode::StatisticsName(Row<DRace>) const { return std::string(engine::EnumNames<eGameMode>::Of(GameMode())); }

void DGameMode::StorePlayerReplay(const std::string& id, const ReplaySaveOptions& options) {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const auto replay = race && race->CarManager() ? race->CarManager()->GetPlayerReplay() : nullptr;
  if (replay) GhostReplay::EnqueueSaveJob(id, replay, options);
  GhostReplay::ExecuteSaveJobs();
}

void DGameMode::ParseRaceEndData(Row<DServerCall> item, int error) {
  UserProgressData& progress = Progress();
  if (progress.currentRaceServerID.empty()) engine::LogError("DGameMode::ParseRaceEndData::currentRaceServerID is null or empty");
  else progress.previousRaceServerID = std::exchange(progress.currentRaceServerID, "");
  if (error == ErrorCode::NO_ERROR) {
    if (selectedCar && item->ContainsKey("carDamage")) selectedCar->ParseCarDamage(item->GetItem("carDamage"));
    if (progress.currentMission) progress.currentMission->IncrementAttempts();
  } else {
    ShowRaceEndError(item, error);
    if (error == ErrorCode::RACE_SKIP_OUT_OF_SYNC) return;
  }
  if (LevelGoalCheck::DidWinRace()) ValidateServerWinConditions(item, error);
}

static void ShowErrorMessage(Row<DMessageData> message, const engine::Callback<>& onClosed = {}) {
  ShowUnhandledError("", /*error=*/0, {.altMessage = message, .callback = onClosed});
}

void DGameMode::ShowRaceEndError(Row<DServerCall> item, int error) {
  auto& messages = Data_UI::MessagePopup();
  switch (error) {
    case ErrorCode::RACE_PAST_GRACE_PERIOD: return ShowErrorMessage(messages.Race_PastGracePeriod());
    case ErrorCode::RACE_SKIP_OUT_OF_SYNC:
      UI::Spinner::Show();  // OnRaceSkipsRefreshed hides the spinner
      ShowUnhandledError("Race data out of sync. Will be resynced", error, {.altMessage = messages.Error_Sync_Dev()});
      return Data_Common::ServerCalls().raceGetSkipCount()->Call(Value::List{}, To<&DGameMode::OnRaceSkipsRefreshed>(this));
    case ErrorCode::HERO_EVENT_ENDED:
      return ShowErrorMessage(messages.Race_HeroEventEnded(), To(this, [] { UIScreenManager::SwitchScreen(UIScreenType::Home); }));
    default: return ShowUnhandledError(item, error);
  }
}

void DGameMode::OnRaceSkipsRefreshed(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  if (error == ErrorCode::NO_ERROR) Progress().ParseServerRaceSkipData(item, error);
  AnswerCaller(item, error == ErrorCode::NO_ERROR ? int(ErrorCode::RACE_SKIP_OUT_OF_SYNC) : error);
}

// Counts a win as lost if the server rejects it. A win stays valid if the server couldn't be reached.
void DGameMode::ValidateServerWinConditions(Row<DServerCall> item, int error) {
  if (error != ErrorCode::NO_ERROR) {
    const bool isRejected = !RaceSettlement::IsResultWaiting();  // otherwise the result will be sent again
    return LevelGoalCheck::Invalidate(isRejected ? Reason::UnhandledError : Reason::None);  // None: the win stays valid
  }
  const Value& reply = item->GetData();
  // The "error" in the answer is an ENUM_ServerInvalidationReason.
  Reason reason = CanServerRefuseWin() ? Reason(reply["error"].AsInt()) : Reason::None;
  if (reason == Reason::None && reply.Has("won") && reply["won"].AsLong() != 1) reason = Reason::Unknown;
  LevelGoalCheck::Invalidate(reason);
}

// ---- rewards

void DGameMode::UpdateMissionProgress(const MissionProgressData& progressData) {
  if (progressData.DidWinRace && Progress().wasLastRaceFirstWin)
    Storage::User().MissionsData().IncrementMissionProgress(Goal::WinRace, progressData);
}

void DGameMode::CheckForCaseRewards(Row<DServerCall> item, int error) {
  const bool isEligible = !LevelGoalCheck::DidQuitRace() && (PaysLosers() || LevelGoalCheck::DidWinRace());
  const Row<DRace> race = Progress().currentRace;
  const bool firstWin = Progress().wasLastRaceFirstWin;
  const int position = LevelGoalCheck::PlayerPlacementAtEnd();
  if (isEligible && RaceSettlement::AskForCase(*this, race, firstWin, position))
    return;  // the server's answer to this request is passed on to the caller
  AnswerCaller(item, error);
}

void DGameMode::SetPendingCase(eCaseType caseType) {
  Storage::User().CaseData().SetCaseAsPending(caseType, To<&DGameMode::AnswerCaller>(this));
}

void DGameMode::SetPendingCase(Row<DCase> dCase) {
  Storage::User().CaseData().SetCaseAsPending(dCase, To<&DGameMode::AnswerCaller>(this));
}

void DGameMode::GetRaceBonuses(Row<DRace> race, int& cash, std::string& copy, bool firstWin) const {
  cash = race->GetCashReward(firstWin);
  copy = UICopy::GameEnd_You_Won()->copy();
}

static Row<DCase> CaseForWin(Row<DRace> race, bool firstWin) {
  return firstWin && race->HasCase() ? DCase::GetCase(race->rewardCaseID) : nullptr;
}

void DGameMode::GetRewardCaseData(Row<DRace> race, bool firstWin, int, eCaseType& caseType, Row<DCase>& specificCase) {
  caseType = eCaseType::None;
  specificCase = CaseForWin(race, firstWin);
}

bool DGameMode::WouldWinningGiveCase(Row<DRace> race, bool firstWin, int) {
  const Row<DCase> rewardCase = race ? CaseForWin(race, firstWin) : nullptr;
  return rewardCase && (rewardCase->IsInstantCase() || !Storage::User().CaseData().AreAllCaseSlotsFull());
}
