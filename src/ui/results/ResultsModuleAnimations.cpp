#include "ui/results/ResultsModuleAnimations.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/dialogue/HotTipsCarousel.h"
#include "ui/missions/ToastManager.h"
#include "ui/results/EndResultsModule.h"

using namespace engine;

namespace UI {

REGISTER(ResultsModuleAnimations);

void ResultsModuleAnimations::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(delayBetweenEarningRows);
  layout.Declare(d);
  FIELD(outcomeTitleContainer);
  FIELD(resultsContainer);
  FIELD(chainEventElements);
  FIELD(leaderboard);
  FIELD(bonusesContainer);
  FIELD(earningRowTotal);
  FIELD(hotTips);
  FIELD(buttonRetry);
  FIELD(buttonContinue);
  FIELD(earningsList);
  FIELD(buttonsContainer);
}

void ResultsModuleAnimations::AtCreation() {
  module = object->Get<EndResultsModule>();
  layout.module = module;
}
void ResultsModuleAnimations::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&ResultsModuleAnimations::OnOrientationChanged>(this);
}
void ResultsModuleAnimations::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&ResultsModuleAnimations::OnOrientationChanged>(this);
  Kill(mainSequence);
}

std::vector<Ref<RectTransform>> ResultsModuleAnimations::VisiblePanels() const {
  std::vector<Ref<RectTransform>> panels;
  for (const Ref<RectTransform> panel : {resultsContainer, chainEventElements, Ref<RectTransform>(&leaderboard->rect),
           bonusesContainer, Ref<RectTransform>(&hotTips->rect)})
    if (panel->object->IsSwitchedOn()) panels.push_back(panel);
  return panels;
}

void ResultsModuleAnimations::StartAnimation() {
  const std::vector<Ref<RectTransform>> panels = VisiblePanels();
  displayedTotal = 0;
  buttonsContainer->SetAlpha(0);
  buttonsContainer->SetInteractable(false);
  layout.Freeze();
  for (auto& row : module->EarningRows()) row->object->SetActive(false);
  earningRowTotal->SetCashTotal(0);
  if (LevelGoalCheck::DidWinRace()) Data_Audio::sounds().UIGameCompleteVictory()->Play();

  mainSequence = Sequence::Create();
  mainSequence->SetUnscaled();
  const float panelsStart = AppendTitleAndDialogue();
  const float panelsEnd = InsertPanels(panels, panelsStart);
  if (bonusesContainer->object->IsSwitchedOn()) {
    // The more panels there are, the more time the player has to look at them before the earnings are counted.
    const float delayOfEarnings = delayBetweenPanels * float(panels.size() - 1);
    InsertEarnings(panelsEnd + delayOfEarnings);
  }

  // Toasts about missions come before the buttons, so that the player sees them before leaving.
  constexpr float timeForToasts = 1;  // s
  const bool areToastsWaiting = ToastManager::AnyToastsPending();
  mainSequence->AppendCallback(To(this, [] { ToastManager::CanShowToasts(true); }));
  if (areToastsWaiting) mainSequence->AppendInterval(timeForToasts);
  mainSequence->AppendCallback(To<&ResultsModuleAnimations::RevealButtons>(this));
}

float ResultsModuleAnimations::AppendTitleAndDialogue() {
  constexpr float titleDuration = .4f;       // s
  constexpr float titleDistance = 1000;      // units
  constexpr float delayAfterDialogue = .4f;  // s
  const float startX = outcomeTitleContainer->AnchoredPosition().x + titleDistance;
  mainSequence->Append(
      Tween::AnchorMoveX(outcomeTitleContainer, startX, titleDuration)->From()->SetEase(Ease::OutBack, /*overshoot=*/1.1f));

  const float nextStart = .85f * titleDuration;  // just before the title has arrived
  if (!module->EndRaceDialogue()) return nextStart;
  mainSequence->InsertCallback(nextStart, To<&ResultsModuleAnimations::ShowDialogue>(this));
  return nextStart + delayAfterDialogue;
}

float ResultsModuleAnimations::InsertPanels(const std::vector<Ref<RectTransform>>& panels, float time) {
  constexpr float carArrival = 2.4f;  // s; by then, the car has stopped in the outro scene
  for (const Ref<RectTransform>& panel : panels) {
    if (panel == bonusesContainer && layout.WillCoverCar()) time = std::max(time, carArrival);
    mainSequence->Insert(time, AnimationHelper::AnimateInPanel(panel, {.verticalDistance = -100}));
    time += delayBetweenPanels;
  }
  return time;
}

void ResultsModuleAnimations::InsertEarnings(float time) {
  constexpr float slideDuration = .35f;  // s
  mainSequence->InsertCallback(time, To<&ResultsModuleAnimations::AnimateRows>(this));
  mainSequence->InsertCallback(time + delayBetweenEarningRows * float(module->EarningRows().size()) + slideDuration,
      To<&EndResultsModule::StartCashShower>(module.Get()));
}

void ResultsModuleAnimations::ShowDialogue() {
  if (module->HasDialogToShow()) module->RevealDialogue();
}

// ---- earnings

void ResultsModuleAnimations::AnimateRows() {
  for (size_t i = 0; i < module->EarningRows().size(); ++i)
    module->EarningRows()[i]->Animate(delayBetweenEarningRows * float(i), To(this, [this, i] { OnRowStarted(i); }));
  AnimateTotal();
}

void ResultsModuleAnimations::OnRowStarted(size_t index) {
  const float bottomOfRow = module->EarningRows()[index]->rect.Height() * float(index + 1);
  if (bottomOfRow >= earningsList->Viewport().Height()) ScrollDown();
}

void ResultsModuleAnimations::ScrollDown() {
  constexpr float duration = .25f;  // s
  const auto position = [this] { return earningsList->NormalizedPosition().y; };
  const auto scrollTo = [this](float y) { earningsList->SetNormalizedPosition({0, y}); };
  Kill(scrollTween);
  scrollTween = Tween::Value<float>(earningsList, position, scrollTo, /*to=*/0, duration);
  scrollTween->SetUnscaled();
}

// Ticks at equal steps of the total, so that the sound is the same for small and large amounts.
void ResultsModuleAnimations::ShowTotal(int cash) {
  constexpr int tickCount = 14;
  const int cashPerTick = module->EarnedCashTotal() / tickCount + 1;
  if (cash / cashPerTick > displayedTotal / cashPerTick) Data_Audio::sounds().UIGameCompleteBonusPointsCountUp()->Play();
  displayedTotal = cash;
  earningRowTotal->SetCashTotal(cash);
}

void ResultsModuleAnimations::AnimateTotal() {
  const float duration = std::max(.5f, delayBetweenEarningRows * float(module->EarningRows().size()));
  totalTween = Tween::Value<int>(
      earningRowTotal, [] { return 0; }, [this](int cash) { ShowTotal(cash); }, module->EarnedCashTotal(), duration);
  totalTween->SetUnscaled()->SetEase(Ease::Linear);
}

// ---- skipping and completion

void ResultsModuleAnimations::EachFrame() {
  if (mainSequence && Input::IsAnyPressed()) EndAnimation();
  if (!mainSequence) layout.Update();  // the player may have rotated the device or closed the dialogue
  layout.ShowWholeRows();
}

// Does the work of the sequence's remaining callbacks, except for ShowDialogue: a dialogue that hasn't opened yet waits until the
// player continues. So this can't use CompleteWithCallbacks.
void ResultsModuleAnimations::EndAnimation() {
  if (!mainSequence) return;
  for (auto& row : module->EarningRows()) row->EndAnimation();
  Kill(totalTween);
  earningRowTotal->SetCashTotal(module->EarnedCashTotal());
  module->StartCashShower();
  mainSequence->Complete();
  ToastManager::CanShowToasts(true);
  RevealButtons();
}

void ResultsModuleAnimations::RevealButtons() {
  layout.Unfreeze();
  ScrollDown();  // a rotation of the device may have scrolled the list
  buttonsContainer->SetAlpha(1);
  for (const Ref<KovraButton> button : {buttonRetry, buttonContinue}) {
    // A dialogue of the tutorial moves the button that it points at to its own layer, and animates it there.
    const bool isInPlace = button->object->Parent() == buttonsContainer->object;
    if (button->object->IsActive() && isInPlace) button->PlayRevealAnimation();
  }
  if (module->EndRaceDialogue()) module->EndRaceDialogue()->TriggerTutorialPointer();
  constexpr float inputDelay = .2f;  // s
  Tween::Delay(inputDelay, To(this, [this] { buttonsContainer->SetInteractable(true); }))->SetUnscaled();
}

}  // namespace UI
