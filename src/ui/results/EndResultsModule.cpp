#include "ui/results/EndResultsModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/PauseMenu.h"
#include "game/data/sheets/ui/RaceLoseReasons.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/dialogue/HotTipsCarousel.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/home/Header.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/ResultsModuleAnimations.h"

using namespace engine;

namespace UI {

REGISTER(EndResultsModule);

void EndResultsModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(outcomeTitleContainer);
  FIELD(resultsContainer);
  FIELD(bonusesContainer);
  FIELD(chainEventElements);
  FIELD(outcomeTitle);
  FIELD(loseInfo);
  FIELD(raceResultPosition);
  FIELD(raceResultYourTime);
  FIELD(raceResultTargetTime);
  FIELD(raceResultCheckpoints);
  FIELD(raceResultDistance);
  FIELD(raceResultTakedown);
  FIELD(raceResultTakedownPoints);
  FIELD(raceResultVersusPoints);
  FIELD(raceResultChallengeRank);
  FIELD(raceResultSurvival);
  FIELD(leaderboard);
  FIELD(buttonContinue);
  FIELD(buttonRetry);
  FIELD(buttonLeaderboard);
  FIELD(buttonContinueLabel);
  FIELD(buttonRetryLabel);
  FIELD(earningRowToClone);
  FIELD(earningRowTotal);
  FIELD(earningRowTakedownToClone);
  FIELD(earningRowTakedownTargetTypeToClone);
  FIELD(earningRowDistanceToClone);
  FIELD(liveEventProgressBar);
  FIELD(caseImage);
  FIELD(convoPlace);
  FIELD(hotTips);
}

void EndResultsModule::AtCreation() {
  UIModule::AtCreation();
  animations = object->Get<ResultsModuleAnimations>();
}

void EndResultsModule::OnOpen() {
  UIModule::OnOpen();
  ResponsiveOrientationTrigger::OnChanged.Add<&EndResultsModule::TriggerResponse>(this);
  didCoinShower = false;
  victoryOrDailyChallenge = LevelGoalCheck::DidWinRace() || Progress().eGameMode == eGameMode::Challenge;
  ResetUI();
  SetOutcomeTitleCopy();
  SetupGameModeSpecificUI();
  SetupBonuses();
  SetupEndRaceDialogue();
  SetupHotTips();
  UpdateContinueButtonCopy();
  StartRoutine(ShowFittedDialogue());
  animations->StartAnimation();
  if (earnedCashTotal > 0) Track_On_Race_Reward(earnedCashTotal);
}

void EndResultsModule::OnClose() {
  const bool wasOpen = isActive;
  UIModule::OnClose();
  if (!wasOpen) return;
  ResponsiveOrientationTrigger::OnChanged.Remove<&EndResultsModule::TriggerResponse>(this);
  Header::SetCashAndGoldButtonsActive(true);
  if (!didCoinShower) Header::InstantUpdateAllCurrencyInfo();
}
void EndResultsModule::AtDisable() { StopRoutines(); }

static bool HasLeaderboard() {
  const eGameMode mode = Progress().eGameMode;
  return (mode == eGameMode::Versus || mode == eGameMode::Challenge) && Progress().GetEventInfo(Progress().currentGameMode);
}

void EndResultsModule::ResetUI() {
  leaderboard->object->SetActive(false);
  leaderboard->Clear();
  for (auto& child : resultsContainer->object->Children()) child->SetActive(false);
  for (auto& row : earningRows) row->object->Destroy();
  earningRows.clear();
  for (Ref<EarningRow> rowToClone : {earningRowToClone, Ref<EarningRow>(earningRowTakedownToClone),
           Ref<EarningRow>(earningRowTakedownTargetTypeToClone), Ref<EarningRow>(earningRowDistanceToClone)})
    rowToClone->object->SetActive(false);
  chainEventElements->object->SetActive(false);
  buttonLeaderboard->object->SetActive(HasLeaderboard());
  SetupRetryButton();
}

// ---- title

void EndResultsModule::SetOutcomeTitleCopy() {
  const std::string loseReason = GetLoseInfoText();
  const Row<DCopy> title = GetOutcomeTitle();
  outcomeTitle->SetText(title->copy());
  if (title == UICopy::GameEnd_You_Won() || title == UICopy::GameEnd_Training()) {  // only victories have a golden title
    outcomeTitle->SetColor(colors::Accent);
    outcomeTitle->SetLower(colors::AccentLow);
  }
  loseInfo->SetText(loseReason);
  loseInfo->object->SetActive(!loseReason.empty());
}

Row<DCopy> EndResultsModule::GetOutcomeTitle() const {
  const bool won = LevelGoalCheck::DidWinRace();
  switch (Progress().eGameMode) {
    case eGameMode::Training: return won ? UICopy::GameEnd_Training() : UICopy::GameEnd_You_Lost();
    case eGameMode::Challenge:
    case eGameMode::ChainEvent: return UICopy::GameEnd_Finish();
    case eGameMode::Versus: {
      const int position = GameEndScreen::Player->FinishPosition;  // from 0
      if (position == 0 && !GameEndScreen::Player->DidCrash) return UICopy::GameEnd_You_Won();
      return position == 1 || position == 2 ? UICopy::GameEnd_Results() : UICopy::GameEnd_You_Lost();
    }
    default: return won ? UICopy::GameEnd_You_Won() : UICopy::GameEnd_You_Lost();
  }
}

std::string EndResultsModule::GetLoseInfoText() const {
  using InvalidationReason = ENUM_ServerInvalidationReason;
  using FailReason = ENUM_FailReason;
  if (LevelGoalCheck::DidWinRace()) return "";
  auto& reasons = Data_UI::RaceLoseReasons();
  switch (LevelGoalCheck::ServerInvalidationReason()) {
    case InvalidationReason::None: break;
    case InvalidationReason::TimeLimit: return reasons.Lose_TimeLimit()->copy();
    case InvalidationReason::AirTime: return reasons.Lose_AirTime()->copy();
    case InvalidationReason::Takedown: return reasons.Lose_Takedown()->copy();
    case InvalidationReason::RacePosition: return reasons.Lose_RacePosition()->copy();
    case InvalidationReason::DestructionPoints: return reasons.Lose_DestructionPoints()->copy();
    case InvalidationReason::SuvivalTime: return reasons.Lose_SuvivalTime()->copy();
    default: return "";
  }
  switch (LevelGoalCheck::FailReason()) {
    case FailReason::outOftime: {
      const Row<DRace> race = Progress().currentRace;
      return race && race->IsModeEndless() ? "" : reasons.Lose_TimeLimit()->copy();  // endless races always end this way
    }
    case FailReason::lostRace: return reasons.Lose_RacePosition()->copy();
    case FailReason::targetEscaped: return reasons.Lose_TakedownEscape()->copy();
    case FailReason::tooMuchDamage: return reasons.Lose_TooMuchDamage()->copy();
    default: return "";
  }
}

// ---- buttons

void EndResultsModule::SetupRetryButton() {
  const eGameMode mode = Progress().eGameMode;
  const bool won = LevelGoalCheck::DidWinRace();
  const bool isTraining = mode == eGameMode::Training;
  bool visible = Progress().currentRace && !Progress().currentRace->IsFirstTutorialRace();
  if (mode == eGameMode::Challenge) visible = !won && !Progress().raceEndedByGracePeriod;
  if (mode == eGameMode::Versus || mode == eGameMode::Mission) visible = !won;
  buttonRetry->object->SetActive(visible);
  Row<DCopy> label = UICopy::PauseMenu_Retry();
  if (mode == eGameMode::Versus) label = UICopy::GameEnd_Rematch();
  if (isTraining && won) label = UICopy::GameEnd_Training_Retry();
  buttonRetryLabel->SetText(label->copy());
}

void EndResultsModule::SetContinueButtonEnabled(bool enabled) {
  buttonContinue->SetInteractable(enabled);
  if (enabled) buttonContinue->object->SetActive(true);  // an offer may have hidden the button
}
void EndResultsModule::HideBonusResults() {
  Tween::Fade(bonusesContainer->object->Get<engine::CanvasGroup>(), 0, .4f)->SetUnscaled();
  buttonContinue->object->SetActive(false);
  buttonLeaderboard->object->SetActive(false);
}

// ---- coins

void EndResultsModule::StartCashShower() {
  if (earnedCashTotal > 0 && !didCoinShower) StartCoinShower(earnedCashTotal, earningRowTotal->rect.object->Transform());
}
void EndResultsModule::StartTripleCashShower(int cashTotal, Ref<Transform> from) { StartCoinShower(cashTotal, from); }

void EndResultsModule::StartCoinShower(int amount, Ref<Transform> from) {
  didCoinShower = true;
  Header::ShowerOptions shower;
  shower.start = from;
  shower.showOverPopup = shower.withTextAnimation = true;
  const bool isChain = Progress().eGameMode == eGameMode::ChainEvent;
  if (isChain) {
    shower.end = &caseImage->rect;
    shower.OnCoinReachedDestination = To(this, [](CurrencyShowerController::CoinData) {});
  }
  Header::CurrencyShower(eCurrencyType::Cash, amount, shower);
  if (isChain) StartRoutine(PulseCase());
}

Routine EndResultsModule::PulseCase() {
  co_await Seconds(1.5f);
  for (int i = 0; i < 5; ++i) {
    co_await Tween::PunchScale(&caseImage->rect, Vector3(.06f), .35f, {.vibrato = 1, .elasticity = .1f});
    co_await Seconds(.15f);
  }
}

void EndResultsModule::Track_On_Race_Reward(int amount) const {
  using Analytics::Utilities;
  const Row<DRace> race = Progress().currentRace;
  Utilities::TRANSACTION_CASH = amount;
  if (race && race->IsModeEndlessTakedown()) Utilities::TYPE = "Endless Takedown";
  else if (race && race->IsModeEndlessDistance()) Utilities::TYPE = "Endless";
  else Utilities::TYPE = std::string(EnumNames<eGameMode>::Of(Progress().eGameMode));
  Data_Common::Tracking().Event_Metric_Race_Reward()->LogEvent({.label = {"Cash"}});
  Utilities::ClearTransactionCounts();
}

}  // namespace UI
