#include "core/QuonLog.h"
#include "game/data/events/DPrize.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Copy/DidNotFinish.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/results/EndResultsModule.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using StringHelpers::FormatTimeMMSScs, StringHelpers::FormatValueCommas;

namespace UI {

static KovraEngine::DriftCar& Player() { return *GameEndScreen::Player; }
static std::string DNF() { return UICopy::DidNotFinish()->copy(); }

static void ShowDNF(Ref<RaceResult> result) { result->SetTextAndColorBasedOnSuccess(DNF(), /*win=*/false); }
static bool DidPlayerQuit() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->DidQuitRace();
}
static bool IsPlayerOut() { return Player().DidCrash || DidPlayerQuit(); }
static bool IsTimeUp() {  // not after a win, since the clock goes on
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && !LevelGoalCheck::DidWinRace() && Progress().currentRace->timeLimit > 0 && race->TimeLeft() <= 0;
}

static std::string DistanceWithUnit(float metres) {  // the unit is written smaller
  return StringHelpers::FormatDistance(metres, {.includeUnits = false}) + "<sub> " + UserSettingsData::DistanceUnitName() +
      "</sub>";
}

void EndResultsModule::ShowResult(Ref<RaceResult> result, const std::string& text) {
  result->object->SetActive(true);
  result->SetText(text);
  result->SetColor(UIColors::Font_White);
}

void EndResultsModule::SetupGameModeSpecificUI() {
  const Row<DRace> race = Progress().currentRace;
  const Row<DGameMode> mode = Progress().currentGameMode;
  const eGameMode modeType = mode ? mode->GameMode() : eGameMode::None;
  if (!race || !GameEndScreen::Player) return;
  if (Progress().eGameMode == eGameMode::Training) return SetPositionBasedData();
  if (modeType == eGameMode::Challenge) return SetChallengeData();
  if (modeType == eGameMode::ChainEvent) {
    DisableRetryButton();
    if (const auto chain = Progress().GetChainEventInfo(mode)) SetChainData(chain);
    return;
  }
  if (race->IsModeTakedown()) return SetTakedownData();
  if (modeType == eGameMode::Versus) return SetVersusResults();
  if (GameEndScreen::RaceWasPositionBased()) return SetPositionBasedData();
  if (race->IsModeAirtime()) return SetAirTimeData();
  if (race->IsModeTimeTrial()) return SetTimeTrialData(Player().FinishedLaptime());
  if (race->IsModeSurvival()) return SetSurvivalData();
  if (race->IsModeCollection()) return SetTimeTrialData(Player().FinishedLaptime());
  QuonLog::LogError("Couldn't decide which type of results page to show: game mode is " + race->GetApplicableRaceModesString());
}

// ---- races

void EndResultsModule::SetPositionBasedData() {
  const bool won = LevelGoalCheck::DidWinRace();
  ShowResult(raceResultYourTime, "");
  raceResultYourTime->SetTextAndColorBasedOnSuccess(
      GameEndScreen::DidPlayerCrash ? DNF() : FormatTimeMMSScs(Player().FinishedLaptime()), won);
  ShowResult(raceResultPosition,
      StringHelpers::TwoDigits(Player().FinishPosition + 1) + "/" + StringHelpers::TwoDigits(int(GameEndScreen::Racers.size())));
  if (IsPlayerOut()) ShowDNF(raceResultPosition);
  raceResultPosition->SetWin(won);
  if (Progress().currentRace->IsFirstMission()) return;
  leaderboard->object->SetActive(true);
  leaderboard->SetupRegularRace(GameEndScreen::Racers);
}

void EndResultsModule::AnimateVersusPoints(int change) {
  const float duration = change > 0 ? .85f : .5f;  // s
  const auto show = [label = raceResultVersusPoints](
                        int points) { label->SetText((points > 0 ? "+" : "") + std::to_string(points)); };
  show(0);
  Tween::Value<int>(
      raceResultVersusPoints, [] { return 0; }, show, change, duration)
      ->SetDelay(1)
      ->SetUnscaled();
}

void EndResultsModule::SetVersusResults() {
  ShowResult(raceResultPosition, "");
  ShowResult(raceResultVersusPoints, "");
  if (const auto versus = Progress().GetVersusInfo(Progress().currentGameMode)) {
    const int position = IsPlayerOut() ? 0 : Player().FinishPosition + 1;
    // While the server doesn't know the result, the game calculates the points itself.
    const int64_t change = RaceSettlement::IsResultWaiting() ? versus->PointsFor(position) : versus->ScoreChange();
    AnimateVersusPoints(int(change));
    raceResultVersusPoints->SetColor(change > 0 ? UIColors::News_Blue : UIColors::Font_Red);
    if (IsPlayerOut()) ShowDNF(raceResultPosition);
    else raceResultPosition->SetText(DPrize::GetPositionExtension(Player().FinishPosition + 1));
  }
  raceResultPosition->SetWin(LevelGoalCheck::DidWinRace());
  leaderboard->object->SetActive(true);
  leaderboard->SetupRegularRace(GameEndScreen::Racers);
}

void EndResultsModule::SetTakedownData() {
  ShowResult(raceResultTakedown,
      std::to_string(LevelGoalCheck::NumTakedowns()) + "/" + std::to_string(Progress().currentRace->requiredTakedowns));
  ShowResult(raceResultYourTime, FormatTimeMMSScs(Player().FinishedLaptime()));
  raceResultTakedown->SetWin(LevelGoalCheck::DidWinRace());
  if (!IsPlayerOut() && !IsTimeUp()) return;
  ShowDNF(raceResultTakedown);
  raceResultYourTime->SetColor(UIColors::Font_Red);
}

static std::string FormatSeconds(double seconds) { return FormatValueCommas(seconds, /*decimalPoints=*/2); }
void EndResultsModule::SetAirTimeData() {
  const bool won = LevelGoalCheck::DidWinRace();
  const float untruncatedAirTime = GameEndScreen::StatsFromRace->GetStat(Data_Gameplay::StatsTracking().AirTime());
  const double airTime = std::floor(untruncatedAirTime * 100) / 100;  // truncated, as on the HUD: 3.996 s don't count as 4
  ShowResult(raceResultTargetTime, FormatSeconds(Progress().currentRace->requiredAirTime));
  ShowResult(raceResultYourTime, "");
  raceResultYourTime->SetTextAndColorBasedOnSuccess(FormatSeconds(airTime), won);
  raceResultTargetTime->SetVisibilityForGreenTick(won);
  if (!IsPlayerOut() && !IsTimeUp()) return;
  ShowDNF(raceResultTargetTime);
  raceResultTargetTime->SetVisibilityForRedCross(true);
  raceResultYourTime->SetColor(UIColors::Font_Red);
}

void EndResultsModule::SetTimeTrialData(float finishTime) {
  const bool won = LevelGoalCheck::DidWinRace();
  const float timeLimit = Progress().currentRace->timeLimit;
  ShowResult(raceResultTargetTime, FormatTimeMMSScs(timeLimit));
  ShowResult(raceResultYourTime, "");
  // A lost race shows DNF: for the player's time if the time is up, and for the target time after a crash or if the player has
  // quit.
  std::string yourTime = DNF();
  if (won) yourTime = FormatTimeMMSScs(std::min(finishTime, timeLimit));
  else if (IsPlayerOut()) yourTime = FormatTimeMMSScs(finishTime);
  raceResultYourTime->SetTextAndColorBasedOnSuccess(yourTime, won);
  raceResultTargetTime->SetWin(won);
  if (!won && IsPlayerOut()) ShowDNF(raceResultTargetTime);
}

void EndResultsModule::SetSurvivalData() {
  const bool survived = !IsPlayerOut();
  ShowResult(raceResultSurvival, "");
  raceResultSurvival->SetTextAndColorBasedOnSuccess(
      (survived ? UICopy::GameEnd_Survived() : UICopy::GameEnd_Lost())->copy(), survived);
  raceResultSurvival->SetWin(survived);
  ShowResult(raceResultYourTime, FormatTimeMMSScs(Player().FinishedLaptime()));
}

// ---- endless races

void EndResultsModule::SetEndlessData(bool isTakedown, int64_t score, bool isNewRecord) {
  const Ref<RaceResult> mainResult = isTakedown ? raceResultTakedown : raceResultDistance;
  if (isTakedown) {
    ShowResult(raceResultTakedown, FormatValueCommas(LevelGoalCheck::NumTakedowns()));
    ShowResult(raceResultTakedownPoints, FormatValueCommas(double(score)));
  } else {
    ShowResult(raceResultCheckpoints, std::to_string(LevelGoalCheck::NumCheckpointsHit()));
    ShowResult(raceResultDistance, DistanceWithUnit(float(score)));
    if (isNewRecord) raceResultDistance->SetColor(UIColors::Font_Green);
  }
  mainResult->SetVisibilityForBestPB(isNewRecord);
}

void EndResultsModule::SetChallengeData() {
  const Row<DRace> race = Progress().currentRace;
  const auto challenge = Progress().GetChallengeInfo(Progress().currentGameMode);
  if (!challenge || !race->IsModeEndless()) return;
  const bool isTakedown = race->IsModeEndlessTakedown();
  const int64_t score = isTakedown ? LevelGoalCheck::EndlessTakedownScores->TotalPoints() : DChallenge::GetScoreForRace(race);
  // The server has already counted the score, or rejected it.
  SetEndlessData(isTakedown, score, score > 0 && challenge->Score() <= score && LevelGoalCheck::IsVailid());
  leaderboard->object->SetActive(true);
  leaderboard->SetupDailyChallenge(*challenge);
  if (challenge->Rank() > 0 && challenge->Rank() < challenge->LastRank())
    ShowResult(raceResultChallengeRank, std::to_string(challenge->Rank()));
  if (challenge->HasEnded()) DisableRetryButton();
}

void EndResultsModule::SetChainData(const Shared<ChainEventInfo>& chain) {
  const Row<DRace> race = Progress().currentRace;
  const Row<DCase> prize = DCase::GetCase(chain->Data()->prizeCaseType);
  chainEventElements->object->SetActive(true);
  if (prize) caseImage->SetTexture(prize->GetTexture());
  Rebuild(RectOf(*chainEventElements->object->Parent()));  // the prize markers are positioned by its width
  liveEventProgressBar->SetupEventBar(chain, LiveEventProgressBar::Style::Complex);
  if (!race->IsModeEndless()) return;
  const auto progress = chain->GetRaceProgress(dynamic_cast<DChainRace*>(race.Get()));
  const bool isTakedown = race->IsModeEndlessTakedown();
  const int64_t score = isTakedown ? LevelGoalCheck::EndlessTakedownScores->TotalPoints() : GameEngine::lastPlayerPosition.value;
  SetEndlessData(isTakedown, score, progress && progress->IsNewBest());

  Data_Common::Tracking().Chain_Event()->LogEvent({.action = {"Race End"},
      .label = {"ChainEvent", std::string(EnumNames<DRace::eRaceMode>::Of(race->raceMode)), race->id},
      .value = isTakedown ? LevelGoalCheck::NumTakedowns() : score});
}

}  // namespace UI
