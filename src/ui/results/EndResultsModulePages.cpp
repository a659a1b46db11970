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
#include "ui/hud/gauges/HUDGoalCounters.h"
#include "ui/results/EndResultsModule.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;
using StringHelpers::FormatTimeMMSScs, StringHelpers::FormatValueCommas;

namespace UI {

static KovraEngine::DriftCar& Player() { return *GameEndScreen::Player; }
static std::string DNF() { return UICopy::DidNotFinish()->copy(); }

// Returns true if the player has quit or wrecked the car. Both values are needed: DidPlayerCrash is also true for players who have
// quit, but false if a wreck has lost the race for another reason, such as too much damage.
static bool IsPlayerOut() { return GameEndScreen::DidPlayerCrash || Player().DidCrash; }
static int Place() { return IsPlayerOut() ? 0 : Player().FinishPosition + 1; }  // from 1; 0 if the player is out

static bool IsTimeUp() {  // false after a win, even if the clock has run out since
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && !LevelGoalCheck::DidWinRace() && Progress().currentRace->timeLimit > 0 && race->TimeLeft() <= 0;
}

// ---- texts of the results

static void ShowResult(Ref<RaceResult> result, const std::string& text) {
  result->object->SetActive(true);
  result->SetText(text);
  result->SetColor(UIColors::Font_White);
}
static void ShowColoredResult(Ref<RaceResult> result, const std::string& text, bool isSuccess) {
  result->object->SetActive(true);
  result->SetTextAndColorBasedOnSuccess(text, isSuccess);
}
static void ShowDNF(Ref<RaceResult> result) { ShowColoredResult(result, DNF(), /*isSuccess=*/false); }

static std::string FormatSeconds(double seconds) { return FormatValueCommas(seconds, /*decimalPoints=*/2); }
static std::string DistanceWithUnit(float meters) {  // the unit is written smaller
  return StringHelpers::FormatDistance(meters, {.includeUnits = false}) + "<sub> " + UserSettingsData::DistanceUnitName() +
      "</sub>";
}

// ---- which results a race shows

void EndResultsModule::SetupGameModeSpecificUI() {
  const Row<DRace> race = Progress().currentRace;
  if (!race || !GameEndScreen::Player) return;
  switch (Progress().eGameMode) {
    case eGameMode::Training: return SetPositionBasedData();
    case eGameMode::Challenge: return SetChallengeData();
    case eGameMode::ChainEvent:
      DisableRetryButton();
      if (const auto chain = Progress().GetChainEventInfo(Progress().currentGameMode)) SetChainData(chain);
      return;
    default: break;
  }
  // A race can have several goals: shows the results for the first one that applies.
  if (race->IsModeTakedown()) return SetTakedownData();
  if (Progress().eGameMode == eGameMode::Versus) return SetVersusResults();
  if (GameEndScreen::RaceWasPositionBased()) return SetPositionBasedData();
  if (race->IsModeAirtime()) return SetAirTimeData();
  if (race->IsModeTimeTrial()) return SetTimeTrialData();
  if (race->IsModeSurvival()) return SetSurvivalData();
  if (race->IsModeCollection()) return SetTimeTrialData();  // such a race is also driven against the clock
  QuonLog::LogError("Couldn't decide which type of results page to show: game mode is " + race->GetApplicableRaceModesString());
}

// ---- races

void EndResultsModule::SetPositionBasedData() {
  const bool won = LevelGoalCheck::DidWinRace();
  const bool hasGivenUp = GameEndScreen::DidPlayerCrash;  // a wreck can also lose for another reason, and then has a time
  ShowColoredResult(raceResultYourTime, hasGivenUp ? DNF() : FormatTimeMMSScs(Player().FinishedLaptime()), won);
  if (IsPlayerOut()) ShowDNF(raceResultPosition);
  else
    ShowResult(
        raceResultPosition, StringHelpers::TwoDigits(Place()) + "/" + StringHelpers::TwoDigits(int(GameEndScreen::Racers.size())));
  raceResultPosition->SetWin(won);
  if (Progress().currentRace->IsFirstMission()) return;  // new players see only their own result
  leaderboard->object->SetActive(true);
  leaderboard->SetupRegularRace(GameEndScreen::Racers);
}

static void ShowVersusPoints(RaceResult& result, int points) { result.SetText((points > 0 ? "+" : "") + std::to_string(points)); }

void EndResultsModule::AnimateVersusPoints(int change) {
  const float duration = change > 0 ? .85f : .5f;  // s
  const auto start = [] { return 0; };
  const auto show = [result = raceResultVersusPoints](int points) { ShowVersusPoints(*result, points); };
  show(0);
  Tween::Value<int>(raceResultVersusPoints, start, show, change, duration)->SetDelay(1)->SetUnscaled();
}

void EndResultsModule::SetVersusResults() {
  ShowResult(raceResultPosition, "");  // the texts follow below
  ShowResult(raceResultVersusPoints, "");
  if (const auto versus = Progress().GetVersusInfo(Progress().currentGameMode)) {
    // While the server doesn't know the result, the game calculates the points itself.
    const int64_t change = RaceSettlement::IsResultWaiting() ? versus->PointsFor(Place()) : versus->ScoreChange();
    AnimateVersusPoints(int(change));
    raceResultVersusPoints->SetColor(change > 0 ? UIColors::News_Blue : UIColors::Font_Red);
    if (IsPlayerOut()) ShowDNF(raceResultPosition);
    else raceResultPosition->SetText(DPrize::GetPositionExtension(Place()));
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

void EndResultsModule::SetAirTimeData() {
  const bool won = LevelGoalCheck::DidWinRace();
  const float exactAirTime = GameEndScreen::StatsFromRace->GetStat(Data_Gameplay::StatsTracking().AirTime());
  const double airTime = HUDAirtimeCounter::Hundredths(exactAirTime) * .01;  // as on the HUD: 3.996 s aren't shown as 4
  ShowResult(raceResultTargetTime, FormatSeconds(Progress().currentRace->requiredAirTime));
  ShowColoredResult(raceResultYourTime, FormatSeconds(airTime), won);
  raceResultTargetTime->SetVisibilityForGreenTick(won);
  if (!IsPlayerOut() && !IsTimeUp()) return;
  ShowDNF(raceResultTargetTime);
  raceResultTargetTime->SetVisibilityForRedCross(true);
  raceResultYourTime->SetColor(UIColors::Font_Red);
}

// What the two results show, depending on how the race has ended:
//                        won    time up  player out
//   the player's time    time   DNF      time
//   the target time      time   time     DNF
void EndResultsModule::SetTimeTrialData() {
  const bool won = LevelGoalCheck::DidWinRace();
  const bool hasGivenUp = !won && IsPlayerOut();
  const float finishTime = Player().FinishedLaptime();
  const float timeLimit = Progress().currentRace->timeLimit;
  std::string yourTime = DNF();
  if (won) yourTime = FormatTimeMMSScs(std::min(finishTime, timeLimit));
  if (hasGivenUp) yourTime = FormatTimeMMSScs(finishTime);
  ShowColoredResult(raceResultYourTime, yourTime, won);
  if (hasGivenUp) ShowDNF(raceResultTargetTime);
  else ShowResult(raceResultTargetTime, FormatTimeMMSScs(timeLimit));
  raceResultTargetTime->SetWin(won);
}

void EndResultsModule::SetSurvivalData() {
  const bool survived = !IsPlayerOut();
  ShowColoredResult(raceResultSurvival, (survived ? UICopy::GameEnd_Survived() : UICopy::GameEnd_Lost())->copy(), survived);
  raceResultSurvival->SetWin(survived);
  ShowResult(raceResultYourTime, FormatTimeMMSScs(Player().FinishedLaptime()));
}

// ---- endless races

void EndResultsModule::SetEndlessTakedownData(int points, bool isNewRecord) {
  ShowResult(raceResultTakedown, FormatValueCommas(LevelGoalCheck::NumTakedowns()));
  ShowResult(raceResultTakedownPoints, FormatValueCommas(points));
  raceResultTakedown->SetVisibilityForBestPB(isNewRecord);
}

void EndResultsModule::SetEndlessDistanceData(float meters, bool isNewRecord) {
  ShowResult(raceResultCheckpoints, std::to_string(LevelGoalCheck::NumCheckpointsHit()));
  ShowResult(raceResultDistance, DistanceWithUnit(meters));
  if (isNewRecord) raceResultDistance->SetColor(UIColors::Font_Green);
  raceResultDistance->SetVisibilityForBestPB(isNewRecord);
}

void EndResultsModule::SetChallengeData() {
  const Row<DRace> race = Progress().currentRace;
  const auto challenge = Progress().GetChallengeInfo(Progress().currentGameMode);
  if (!challenge || !race->IsModeEndless()) return;
  const bool isTakedown = race->IsModeEndlessTakedown();
  const int64_t score = isTakedown ? LevelGoalCheck::EndlessTakedownScores->TotalPoints() : DChallenge::GetScoreForRace(race);
  // The challenge's score already includes this race, unless the server has rejected the result.
  const bool isNewRecord = score > 0 && score >= challenge->Score() && LevelGoalCheck::IsVailid();
  if (isTakedown) SetEndlessTakedownData(int(score), isNewRecord);
  else SetEndlessDistanceData(float(score), isNewRecord);
  leaderboard->object->SetActive(true);
  leaderboard->SetupDailyChallenge(*challenge);
  const bool hasRisen = challenge->Rank() > 0 && challenge->Rank() < challenge->LastRank();
  if (hasRisen) ShowResult(raceResultChallengeRank, std::to_string(challenge->Rank()));
  if (challenge->HasEnded()) DisableRetryButton();
}

void EndResultsModule::SetChainData(const Shared<ChainEventInfo>& chain) {
  const Row<DRace> race = Progress().currentRace;
  const Row<DCase> prize = DCase::GetCase(chain->Data()->prizeCaseType);
  chainEventElements->object->SetActive(true);
  if (prize) caseImage->SetTexture(prize->GetTexture());
  LayOutAll(RectOf(*chainEventElements->object->Parent()));  // the prize markers are positioned by its width
  liveEventProgressBar->SetupEventBar(chain, LiveEventProgressBar::Style::Complex);
  if (!race->IsModeEndless()) return;

  const auto progress = chain->GetRaceProgress(dynamic_cast<DChainRace*>(race.Get()));
  const bool isNewRecord = progress && progress->IsNewBest();
  const bool isTakedown = race->IsModeEndlessTakedown();
  const int64_t distance = GameEngine::lastPlayerPosition.value;  // m driven in this race
  if (isTakedown) SetEndlessTakedownData(LevelGoalCheck::EndlessTakedownScores->TotalPoints(), isNewRecord);
  else SetEndlessDistanceData(float(distance), isNewRecord);
  Data_Common::Tracking().Chain_Event()->LogEvent({.action = {"Race End"},
      .label = {"ChainEvent", std::string(EnumNames<DRace::eRaceMode>::Of(race->raceMode)), race->id},
      .value = isTakedown ? LevelGoalCheck::NumTakedowns() : distance});
}

}  // namespace UI
