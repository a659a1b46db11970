// The server's answer to the result of a race.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/services/ServerAds.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::To, engine::Value, KovraEngine::Replays::GhostReplay, KovraEngine::Replays::ReplaySaveOptions;

// Holds one caller at a time: a second call replaces the first callback.
void DGameMode::SetCaller(delegateLoaded callback) { raceStartCallback = std::move(callback); }

void DGameMode::AnswerCaller(Row<DServerCall> call, int error) {
  // Empties the field before the call, so the callback may itself register a new caller without
  // having it erased afterwards.
  const delegateLoaded callback = std::exchange(raceStartCallback, nullptr);
  callback(call, error);
}

// The call is virtual, so a mode such as DChallenge evaluates the answer in its own way but still
// gets this protection.
void DGameMode::OnRaceEndReturned(Row<DServerCall> call, int error) {
  try {
    OnRaceCompletedReturned(call, error);
  } catch (const std::exception& e) {
    engine::LogError("The server's response to the end of the race can't be read: " + std::string(e.what()));
    // If the exception came after the caller had been answered, the field is already empty and
    // this second answer doesn't reach that caller again.
    AnswerCaller(call, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  }
}

void DGameMode::OnRaceCompletedReturned(Row<DServerCall> call, int error) {
  // Has to come first: it lets the server's verdict change the outcome in LevelGoalCheck, which
  // the steps below read to count missions and to award a case.
  ParseRaceEndData(call, error);
  // Answering here would use up the callback before the refresh that ParseRaceEndData has started
  // is finished.
  if (error == ErrorCode::RACE_SKIP_OUT_OF_SYNC) return;  // OnRaceSkipsRefreshed answers the caller
  if (error != ErrorCode::SUCCESS) return AnswerCaller(call, error);

  const Value& answer = call->GetData();
  CountRaceInStatistics(Progress().currentRace);
  const bool isReplayWanted = answer["keepGhostData"].AsLong();
  // ParseRaceEndData has moved the id of this race to previousRaceServerID.
  if (isReplayWanted && !GameEngine::HasUsedCheats) StorePlayerReplay(Progress().previousRaceServerID);
  // Statistics, replay, offers and ads come before the check for a skip, so they are handled for
  // skipped races too.
  Storage::User().StoreData().ParseOffersAvailable(call, error);
  if (answer.Has("adServe")) ServerAds::Initialize(answer["adServe"]);

  // Must precede CountRaceForMissions and CheckForCaseRewards, because both use this flag: a win
  // that doesn't stand must not bring the progress or the case of a first win.
  if (!LevelGoalCheck::IsVailid()) Progress().wasLastRaceFirstWin = false;
  const bool isSkipped = answer["raceSkipped"].AsLong() >= 1;
  if (isSkipped) return AnswerCaller(call, error);  // a skipped race counts for no mission and wins no case
  CountRaceForMissions(LevelGoalCheck::DidWinRace());
  CheckForCaseRewards(call);
}

// ---- reading the answer

void DGameMode::ReadCarDamage(const DServerCall& call) {
  // A car lent by the race has no garage record that could take the damage.
  if (selectedCar && call.ContainsKey("carDamage")) selectedCar->ParseCarDamage(call.GetItem("carDamage"));
}

void DGameMode::ParseRaceEndData(Row<DServerCall> call, int error) {
  UserProgressData& progress = Progress();
  // The id is moved whether or not the call succeeded. Whoever needs it in currentRaceServerID
  // must read it before this method runs, as DChallenge does for its replay. If it is already
  // empty, previousRaceServerID keeps its old value.
  if (progress.currentRaceServerID.empty()) engine::LogError("DGameMode::ParseRaceEndData::currentRaceServerID is null or empty");
  else progress.previousRaceServerID = std::exchange(progress.currentRaceServerID, "");

  if (error == ErrorCode::SUCCESS) {
    ReadCarDamage(*call);
    // Counts an attempt for a win or a loss, but not if the call failed. Races outside a mission
    // have no currentMission.
    if (progress.currentMission) progress.currentMission->IncrementAttempts();
  } else {
    HandleRaceEndError(call, error);
  }
  const bool isSkipRefused = error == ErrorCode::RACE_SKIP_OUT_OF_SYNC;  // a refused skip brings no win to validate
  // Only a win on the device is checked here; a loss has nothing that the server could reject.
  if (!isSkipRefused && LevelGoalCheck::DidWinRace()) ValidateServerWinConditions(call, error);
}

void DGameMode::ValidateServerWinConditions(Row<DServerCall> call, int error) {
  using Reason = ENUM_ServerInvalidationReason;
  // Without a successful answer there is no verdict to read, so the reason depends only on whether
  // the result is still queued for sending.
  if (error != ErrorCode::SUCCESS) {
    const bool willBeSentAgain = RaceSettlement::IsResultWaiting();  // the server couldn't be reached: the win stays valid
    return LevelGoalCheck::Invalidate(willBeSentAgain ? Reason::None : Reason::UnhandledError);
  }
  const Value& answer = call->GetData();
  // An answer without "won" doesn't count as a loss; one with "won" 0 does.
  const bool isLost = answer.Has("won") && answer["won"].AsLong() != 1;
  // In a mode whose wins can't be refused with a reason, the "error" field is ignored. A "won"
  // other than 1 still invalidates the win, then with the reason Unknown.
  Reason reason = CanServerRefuseWin() ? Reason(answer["error"].AsInt()) : Reason::None;
  if (reason == Reason::None && isLost) reason = Reason::Unknown;
  LevelGoalCheck::Invalidate(reason);
}

// ---- errors

static void ShowErrorMessage(Row<DMessageData> message, const engine::Callback<>& onClosed = {}) {
  ShowUnhandledError("", /*error=*/0, {.altMessage = message, .callback = onClosed});
}

// Only informs the player. The caller is answered by OnRaceCompletedReturned, except after a
// refused skip, where RefreshRaceSkips leads to the answer.
void DGameMode::HandleRaceEndError(Row<DServerCall> call, int error) {
  auto& messages = Data_UI::MessagePopup();
  switch (error) {
    case ErrorCode::RACE_PAST_GRACE_PERIOD: return ShowErrorMessage(messages.Race_PastGracePeriod());
    case ErrorCode::HERO_EVENT_ENDED:
      // Leaves for the home screen only once the player has closed the message.
      return ShowErrorMessage(messages.Race_HeroEventEnded(), To(this, [] { UIScreenManager::SwitchScreen(UIScreenType::Home); }));
    case ErrorCode::RACE_SKIP_OUT_OF_SYNC: return RefreshRaceSkips();
    default: return ShowUnhandledError(call, error);
  }
}

// Requests the number of skipped races, on which the price of a skip depends, after the server has refused the price.
void DGameMode::RefreshRaceSkips() {
  // Stays visible until OnRaceSkipsRefreshed hides it; meanwhile the caller of the skip keeps
  // waiting.
  UI::Spinner::Show();
  ShowUnhandledError("Race data out of sync. Will be resynced", ErrorCode::RACE_SKIP_OUT_OF_SYNC,
      {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  Data_Common::ServerCalls().raceGetSkipCount()->Call(Value::List{}, To<&DGameMode::OnRaceSkipsRefreshed>(this));
}

void DGameMode::OnRaceSkipsRefreshed(Row<DServerCall> call, int error) {
  UI::Spinner::Hide();
  const bool isRefreshed = error == ErrorCode::SUCCESS;
  if (isRefreshed) Progress().ParseServerRaceSkipData(call, error);
  // After a successful refresh the caller gets RACE_SKIP_OUT_OF_SYNC and can offer the skip at the
  // new price; after a failed one it gets the error of the refresh itself.
  AnswerCaller(call, isRefreshed ? int(ErrorCode::RACE_SKIP_OUT_OF_SYNC) : error);  // the skip failed, even if the refresh worked
}

// ---- what follows from an accepted result

void DGameMode::CountRaceInStatistics(Row<DRace> race) const { Progress().IncrementRaceStats(StatisticsName(race)); }
// The base name is that of the mode's enum value. DChallenge appends a suffix such as "_Takedown"
// to count its kinds of race separately.
std::string DGameMode::StatisticsName(Row<DRace>) const { return std::string(engine::EnumNames<eGameMode>::Of(GameMode())); }

void DGameMode::StorePlayerReplay(const std::string& id, const ReplaySaveOptions& options) {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Null if there is no engine, no car manager or no recording. Then nothing is added, but the
  // jobs that are already waiting still run.
  const auto replay = race && race->CarManager() ? race->CarManager()->GetPlayerReplay() : nullptr;
  if (replay) GhostReplay::EnqueueSaveJob(id, replay, options);
  GhostReplay::ExecuteSaveJobs();
}

// Needs a current race, which is dereferenced below. The caller decides what a win is: the base
// class passes the validated outcome, DChallenge passes true for each run that wasn't quit.
void DGameMode::CountRaceForMissions(bool didWin) {
  const Row<DRace> race = Progress().currentRace;
  const engine::Shared<MissionData> mission = Progress().currentMission;
  MissionProgressData missionProgress = MissionProgressData::FromRace(race);
  missionProgress.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  missionProgress.DidWinRace = didWin;
  UpdateMissionProgress(missionProgress);

  const bool isVersus = race->gameMode && race->gameMode->GameMode() == eGameMode::Versus;
  // Asked after UpdateMissionProgress, so that progress from this very race can already be
  // included.
  const bool completesTutorialMission = mission && mission->Mission()->IsTutorialMission() && mission->IsComplete();
  // A tutorial mission has to be complete, whereas a Versus race outside any mission counts even
  // if it was lost.
  if (completesTutorialMission || (!mission && isVersus)) FTUETracker::UpdateFTUERaceComplete(race);
}

void DGameMode::UpdateMissionProgress(const MissionProgressData& progressData) {
  const bool isFirstWin = progressData.DidWinRace && Progress().wasLastRaceFirstWin;
  // Repeated wins add nothing here. An override such as DChallenge's replaces this rule
  // completely.
  if (isFirstWin) Missions().IncrementMissionProgress(DMission::eGoalCondition::WinRace, progressData);
}

void DGameMode::CheckForCaseRewards(Row<DServerCall> call) {
  // Quitting forfeits the case even in modes that pay losers.
  const bool isEligible = !LevelGoalCheck::DidQuitRace() && (PaysLosers() || LevelGoalCheck::DidWinRace());
  const int position = LevelGoalCheck::PlayerPlacementAtEnd();
  const bool isCaseRequested =
      isEligible && RaceSettlement::AskForCase(*this, Progress().currentRace, Progress().wasLastRaceFirstWin, position);
  // Exactly one side answers: this line if the player isn't eligible or AskForCase returns false,
  // otherwise the case request. Without this line, the caller would wait forever after a race that
  // wins no case.
  if (!isCaseRequested) AnswerCaller(call, ErrorCode::SUCCESS);  // otherwise, SetPendingCase answers the caller
}
