/*
 * Opens and closes the results of a race, and controls their title, buttons and coins. OnOpen
 * first resets the panel, then fills it from the race's state in Progress and LevelGoalCheck, and
 * at last starts the animation that reveals it. The coins fly later, on request, and didCoinShower
 * records that they have started. OnClose reads that flag to decide whether the header still has
 * to be updated.
 */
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
  // The animations must sit on the same object as the module, since OnOpen uses them without a
  // check.
  animations = object->Get<ResultsModuleAnimations>();
}

void EndResultsModule::OnOpen() {
  UIModule::OnOpen();
  // Added once per opening and removed in OnClose, which skips the removal if the module wasn't
  // open.
  ResponsiveOrientationTrigger::OnChanged.Add<&EndResultsModule::TriggerResponse>(this);
  didCoinShower = false;
  // This has to come before the set-up functions: it hides all results and decides on the retry
  // button, which the set-up for the game mode may then hide again.
  ResetUI();
  SetOutcomeTitleCopy();
  SetupGameModeSpecificUI();
  // Adds up earnedCashTotal, which the report at the end of this function and StartCashShower rely
  // on.
  SetupBonuses();
  SetupEndRaceDialogue();
  SetupHotTips();
  UpdateContinueButtonCopy();
  StartRoutine(ShowFittedDialogue());
  animations->StartAnimation();
  // A race without earnings sends no event.
  if (earnedCashTotal > 0) Track_On_Race_Reward(earnedCashTotal);  // reports the reward to analytics
}

void EndResultsModule::OnClose() {
  // The flag is read before the call of the base class, which may change it.
  const bool wasOpen = isActive;  // OnClose is also called while the module is closed
  UIModule::OnClose();
  if (!wasOpen) return;
  ResponsiveOrientationTrigger::OnChanged.Remove<&EndResultsModule::TriggerResponse>(this);
  Header::SetCashAndGoldButtonsActive(true);
  // Without a shower no coins have flown to the header, so it is updated in one step. Once a
  // shower has started this is skipped, even if the coins went into the case of a chain event.
  if (!didCoinShower) Header::InstantUpdateAllCurrencyInfo();
}

// Ends ShowFittedDialogue and PulseCase if they are still waiting, as both work on parts of the
// interface.
void EndResultsModule::AtDisable() { StopRoutines(); }

static bool HasLeaderboard() {
  const eGameMode mode = Progress().eGameMode;
  // The mode alone isn't enough: a versus race or challenge without event info for currentGameMode
  // gets no leaderboard button.
  return (mode == eGameMode::Versus || mode == eGameMode::Challenge) && Progress().GetEventInfo(Progress().currentGameMode);
}

void EndResultsModule::ResetUI() {
  leaderboard->object->SetActive(false);
  leaderboard->Clear();
  // Hides every result, whichever race was shown before, so that the set-up only has to show the
  // ones it needs.
  for (auto& result : resultsContainer->object->Children()) result->SetActive(false);
  // These rows are only patterns from which AddRow makes the visible ones, so they stay hidden
  // themselves.
  for (const Ref<SceneObject> rowToClone : {earningRowToClone->object, earningRowTakedownToClone->object,
           earningRowTakedownTargetTypeToClone->object, earningRowDistanceToClone->object})
    rowToClone->SetActive(false);
  chainEventElements->object->SetActive(false);
  buttonLeaderboard->object->SetActive(HasLeaderboard());
  SetupRetryButton();
}

// ---- title

void EndResultsModule::SetOutcomeTitleCopy() {
  const Row<DCopy> title = GetOutcomeTitle();
  outcomeTitle->SetText(title->copy());
  // The rows are compared and not their texts, so this works in every language. Challenges and
  // chain events have the title GameEnd_Finish even after a win, and so aren't coloured here.
  if (title == UICopy::GameEnd_You_Won() || title == UICopy::GameEnd_Training()) {  // only victories have a golden title
    outcomeTitle->SetColor(colors::Accent);
    outcomeTitle->SetLower(colors::AccentLow);
  }
  const std::string loseReason = GetLoseInfoText();
  loseInfo->SetText(loseReason);
  // An empty reason hides the label altogether. GetLoseInfoText relies on this for wins and for
  // reasons without a text.
  loseInfo->object->SetActive(!loseReason.empty());
}

// Versus is decided by the finishing position alone, without the result of LevelGoalCheck.
// Position 0 wins, 1 and 2 get the neutral "results" title, and 3 or -1 has lost. A wreck at
// position 0 fails both tests and so also ends up as lost.
Row<DCopy> EndResultsModule::GetOutcomeTitle() const {
  const bool won = LevelGoalCheck::DidWinRace();
  switch (Progress().eGameMode) {
    case eGameMode::Training: return won ? UICopy::GameEnd_Training() : UICopy::GameEnd_You_Lost();
    case eGameMode::Challenge:
    case eGameMode::ChainEvent: return UICopy::GameEnd_Finish();
    case eGameMode::Versus: {
      const int position = GameEndScreen::Player->FinishPosition;              // from 0; -1 if the player has given up
      const bool isFirst = position == 0 && !GameEndScreen::Player->DidCrash;  // a wreck in first place has lost
      const bool isSecondOrThird = position == 1 || position == 2;
      if (isFirst) return UICopy::GameEnd_You_Won();
      return isSecondOrThird ? UICopy::GameEnd_Results() : UICopy::GameEnd_You_Lost();
    }
    default: return won ? UICopy::GameEnd_You_Won() : UICopy::GameEnd_You_Lost();
  }
}

// Returns why the server has rejected the result; "" if there is nothing to explain.
static std::string GetInvalidationText() {
  using InvalidationReason = ENUM_ServerInvalidationReason;
  auto& reasons = Data_UI::RaceLoseReasons();
  switch (LevelGoalCheck::ServerInvalidationReason()) {
    case InvalidationReason::TimeLimit: return reasons.Lose_TimeLimit()->copy();
    case InvalidationReason::AirTime: return reasons.Lose_AirTime()->copy();
    case InvalidationReason::Takedown: return reasons.Lose_Takedown()->copy();
    case InvalidationReason::RacePosition: return reasons.Lose_RacePosition()->copy();
    case InvalidationReason::DestructionPoints: return reasons.Lose_DestructionPoints()->copy();
    case InvalidationReason::SuvivalTime: return reasons.Lose_SuvivalTime()->copy();
    // Covers None as well as reasons that have no text here.
    default: return "";
  }
}

// Returns which goal the player has missed; "" if there is nothing to explain.
static std::string GetFailText() {
  using FailReason = ENUM_FailReason;
  auto& reasons = Data_UI::RaceLoseReasons();
  const Row<DRace> race = Progress().currentRace;
  // Without a race this is false, so running out of time is then explained like in a normal race.
  const bool isEndless = race && race->IsModeEndless();  // such races always end when the time is up
  switch (LevelGoalCheck::FailReason()) {
    case FailReason::outOftime: return isEndless ? "" : reasons.Lose_TimeLimit()->copy();
    case FailReason::lostRace: return reasons.Lose_RacePosition()->copy();
    case FailReason::targetEscaped: return reasons.Lose_TakedownEscape()->copy();
    case FailReason::tooMuchDamage: return reasons.Lose_TooMuchDamage()->copy();
    default: return "";
  }
}

// A rejection by the server takes precedence over the goal check of the game. If the server
// objects to the air time and the time has also run out, only the air time is explained. A
// rejection without a text doesn't fall back to GetFailText, so nothing is shown then.
std::string EndResultsModule::GetLoseInfoText() const {
  if (LevelGoalCheck::DidWinRace()) return "";
  const bool isRejected = LevelGoalCheck::ServerInvalidationReason() != ENUM_ServerInvalidationReason::None;
  return isRejected ? GetInvalidationText() : GetFailText();
}

// ---- buttons

// The set-up of the results hides the button also in chain events, and GameEndScreen after the end of a challenge's round.
static bool CanRetry() {
  const Row<DRace> race = Progress().currentRace;
  const bool won = LevelGoalCheck::DidWinRace();
  // Versus races and missions can be repeated only until they are won, whereas the modes under
  // default, such as training, can be repeated after a win too.
  switch (Progress().eGameMode) {
    case eGameMode::Versus:
    case eGameMode::Mission: return !won;
    case eGameMode::Challenge: return !won && !Progress().raceEndedByGracePeriod;  // not after the end of the round
    // Without a race there is nothing to repeat, so the button stays hidden.
    default: return race && !race->IsFirstTutorialRace();
  }
}

void EndResultsModule::SetupRetryButton() {
  const eGameMode mode = Progress().eGameMode;
  buttonRetry->object->SetActive(CanRetry());
  // The later lines override this label. Training says "retry" after a defeat and has its own text
  // only after a win. The label is set even if the button is hidden.
  Row<DCopy> label = UICopy::PauseMenu_Retry();
  if (mode == eGameMode::Versus) label = UICopy::GameEnd_Rematch();
  if (mode == eGameMode::Training && LevelGoalCheck::DidWinRace()) label = UICopy::GameEnd_Training_Retry();
  buttonRetryLabel->SetText(label->copy());
}

void EndResultsModule::SetContinueButtonEnabled(bool enabled) {
  // Disabling leaves the button visible but without effect; HideBonusResults is what hides it.
  buttonContinue->SetInteractable(enabled);
  if (enabled) buttonContinue->object->SetActive(true);  // an offer may have hidden the button
}

void EndResultsModule::HideBonusResults() {
  // The panel only turns transparent over .4 s and its object stays active, whereas the buttons
  // vanish at once. SetContinueButtonEnabled(true) brings back the continue button, but neither
  // the panel nor the leaderboard button.
  Tween::Fade(bonusesContainer->object->Get<engine::CanvasGroup>(), 0, .4f)->SetUnscaled();
  buttonContinue->object->SetActive(false);
  buttonLeaderboard->object->SetActive(false);
}

// ---- coins

void EndResultsModule::StartCashShower() {
  // The flag is set in StartTripleCashShower, so the normal earnings no longer fly once a triple
  // shower has started. The reverse isn't true: StartTripleCashShower doesn't check the flag and
  // can follow the normal shower.
  if (earnedCashTotal > 0 && !didCoinShower) StartTripleCashShower(earnedCashTotal, earningRowTotal->object->Transform());
}

// Lets cash fly to the header, or in a chain event into the event's case. "Triple" is the offer after an advert; the normal
// earnings fly in the same way.
void EndResultsModule::StartTripleCashShower(int cashTotal, Ref<Transform> from) {
  didCoinShower = true;
  Header::ShowerOptions shower{.start = from, .showOverPopup = true, .withTextAnimation = true};
  if (Progress().eGameMode == eGameMode::ChainEvent) {  // the cash goes into the event's case
    shower.end = &caseImage->rect;
    shower.OnCoinReachedDestination = To(this, [](CurrencyShowerController::CoinData) {});  // the header stays as it is
    // The pulses run beside the shower on their own clock and don't react to single coins.
    StartRoutine(PulseCase());
  }
  Header::CurrencyShower(eCurrencyType::Cash, cashTotal, shower);
}

Routine EndResultsModule::PulseCase() {
  // With the default values of CurrencyShowerController, this equals the total duration of a
  // shower of 30 coins: .45 * 2 + .02 * 30 = 1.5 s. It is a fixed value, so changes to the
  // shower's timing have to be repeated here.
  constexpr float flightDuration = 1.5f;  // s
  constexpr int pulseCount = 5;
  co_await Seconds(flightDuration);
  // Each round waits for the punch of .35 s and a pause of .15 s, so the routine ends after 1.5 +
  // 5 * .5 = 4 s.
  for (int i = 0; i < pulseCount; ++i) {
    co_await Tween::PunchScale(&caseImage->rect, Vector3(.06f), .35f, {.vibrato = 1, .elasticity = .1f});
    co_await Seconds(.15f);
  }
}

void EndResultsModule::Track_On_Race_Reward(int amount) const {
  using Analytics::Utilities;  // LogEvent adds these values to the event
  const Row<DRace> race = Progress().currentRace;
  // The values are static and have to be set before LogEvent, which reads them.
  Utilities::TRANSACTION_CASH = amount;
  // Endless races are reported by their own names. Other races, and a missing race, are reported
  // by the name of the game mode.
  if (race && race->IsModeEndlessTakedown()) Utilities::TYPE = "Endless Takedown";
  else if (race && race->IsModeEndlessDistance()) Utilities::TYPE = "Endless";
  else Utilities::TYPE = std::string(EnumNames<eGameMode>::Of(Progress().eGameMode));
  Data_Common::Tracking().Event_Metric_Race_Reward()->LogEvent({.label = {"Cash"}});
  Utilities::ClearTransactionCounts();
  // Other events share this field, so a value left here could end up in a later one.
  Utilities::TYPE.clear();
}

}  // namespace UI
