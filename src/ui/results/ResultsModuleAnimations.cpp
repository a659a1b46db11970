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

constexpr float delayBetweenPanels = .18f;  // s

void ResultsModuleAnimations::Declare(Declaration& d) {
  Component::Declare(d);
  layout.Declare(d);
  FIELD(delayBetweenEarningRows);
  FIELD(outcomeTitleContainer);
  FIELD(resultsContainer);
  FIELD(chainEventElements);
  FIELD(earningRowTotal);
  FIELD(buttonsContainer);
  FIELD(buttonRetry);
  FIELD(buttonContinue);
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

// ---- the main sequence

void ResultsModuleAnimations::StartAnimation() {
  displayedTotal = 0;
  buttonsContainer->SetAlpha(0);
  buttonsContainer->SetInteractable(false);
  layout.Freeze();
  for (auto& row : module->EarningRows()) row->object->SetActive(false);
  earningRowTotal->SetCashTotal(0);
  if (LevelGoalCheck::DidWinRace()) Data_Audio::sounds().UIGameCompleteVictory()->Play();

  mainSequence = Sequence::Create();
  mainSequence->SetUnscaled();
  const Panels panels = VisiblePanels();
  float time = AppendTitle();
  if (module->EndRaceDialogue()) time = InsertDialogue(time);
  time = InsertPanels(panels, time);
  if (layout.bonusesContainer->object->IsSwitchedOn()) {
    // The more panels there are, the more time the player has to look at them before the earnings are counted.
    const float timeToLook = delayBetweenPanels * float(panels.size() - 1);
    InsertEarnings(time + timeToLook);
  }
  AppendToastsAndButtons();
}

ResultsModuleAnimations::Panels ResultsModuleAnimations::VisiblePanels() const {
  Panels panels;
  for (const Ref<RectTransform> panel : {resultsContainer, chainEventElements, Ref<RectTransform>(&layout.leaderboard->rect),
           layout.bonusesContainer, Ref<RectTransform>(&layout.hotTips->rect)})
    if (panel->object->IsSwitchedOn()) panels.push_back(panel);
  return panels;
}

float ResultsModuleAnimations::AppendTitle() {
  constexpr float duration = .4f;   // s
  constexpr float distance = 1000;  // units; the title comes from the right
  const float startX = outcomeTitleContainer->AnchoredPosition().x + distance;
  mainSequence->Append(
      Tween::AnchorMoveX(outcomeTitleContainer, startX, duration)->From()->SetEase(Ease::OutBack, /*overshoot=*/1.1f));
  return .85f * duration;  // just before the title has arrived
}

float ResultsModuleAnimations::InsertDialogue(float time) {
  constexpr float timeToNotice = .4f;  // s
  mainSequence->InsertCallback(time, To<&ResultsModuleAnimations::ShowDialogue>(this));
  return time + timeToNotice;
}

float ResultsModuleAnimations::InsertPanels(const Panels& panels, float time) {
  constexpr float carArrival = 2.4f;  // s; by then, the car has stopped in the outro scene
  for (const Ref<RectTransform>& panel : panels) {
    if (panel == layout.bonusesContainer && layout.WillCoverCar()) time = std::max(time, carArrival);
    mainSequence->Insert(time, AnimationHelper::AnimateInPanel(panel, {.verticalDistance = -100}));
    time += delayBetweenPanels;
  }
  return time;
}

void ResultsModuleAnimations::InsertEarnings(float time) {
  constexpr float slideDuration = .35f;  // s in which the last row arrives
  mainSequence->InsertCallback(time, To<&ResultsModuleAnimations::AnimateRows>(this));
  mainSequence->InsertCallback(time + RowsDuration() + slideDuration, To<&EndResultsModule::StartCashShower>(module.Get()));
}

// Toasts about missions come before the buttons, so that the player sees them before leaving.
void ResultsModuleAnimations::AppendToastsAndButtons() {
  constexpr float timeForToasts = 1;  // s
  const bool areToastsWaiting = ToastManager::AnyToastsPending();
  mainSequence->AppendCallback(To(this, [] { ToastManager::CanShowToasts(true); }));
  if (areToastsWaiting) mainSequence->AppendInterval(timeForToasts);
  mainSequence->AppendCallback(To<&ResultsModuleAnimations::RevealButtons>(this));
}

void ResultsModuleAnimations::ShowDialogue() {
  if (module->HasDialogToShow()) module->RevealDialogue();
}

// ---- earnings

float ResultsModuleAnimations::RowsDuration() const { return delayBetweenEarningRows * float(module->EarningRows().size()); }

void ResultsModuleAnimations::AnimateRows() {
  for (size_t i = 0; i < module->EarningRows().size(); ++i)
    module->EarningRows()[i]->Animate(delayBetweenEarningRows * float(i), To(this, [this, i] { OnRowStarted(i); }));
  AnimateTotal();
}

void ResultsModuleAnimations::OnRowStarted(size_t index) {
  const float bottomOfRow = module->EarningRows()[index]->rect.Height() * float(index + 1);
  if (bottomOfRow >= layout.earningsList->Viewport().Height()) ScrollDown();
}

void ResultsModuleAnimations::ScrollDown() {
  constexpr float duration = .25f;  // s
  const Ref<ScrollView> list = layout.earningsList;
  const auto position = [list] { return list->NormalizedPosition().y; };
  const auto scrollTo = [list](float y) { list->SetNormalizedPosition({0, y}); };
  Kill(scrollTween);
  scrollTween = Tween::Value<float>(list, position, scrollTo, /*to=*/0, duration);
  scrollTween->SetUnscaled();
}

void ResultsModuleAnimations::AnimateTotal() {
  constexpr float minDuration = .5f;  // s
  const auto start = [] { return 0; };
  const auto show = [this](int cash) { ShowTotal(cash); };
  totalTween = Tween::Value<int>(earningRowTotal, start, show, module->EarnedCashTotal(), std::max(minDuration, RowsDuration()));
  totalTween->SetUnscaled()->SetEase(Ease::Linear);
}

// Ticks at equal steps of the total, so that the sound is the same for small and large amounts.
void ResultsModuleAnimations::ShowTotal(int cash) {
  constexpr int tickCount = 14;
  const int cashPerTick = module->EarnedCashTotal() / tickCount + 1;
  const bool hasReachedTick = cash / cashPerTick > displayedTotal / cashPerTick;
  if (hasReachedTick) Data_Audio::sounds().UIGameCompleteBonusPointsCountUp()->Play();
  displayedTotal = cash;
  earningRowTotal->SetCashTotal(cash);
}

// ---- skipping and completion

void ResultsModuleAnimations::EachFrame() {
  if (Input::IsAnyPressed()) EndAnimation();
  if (!mainSequence) layout.Update();  // the player may have rotated the device or closed the dialogue
  layout.UpdateEarningsList();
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
  constexpr float inputDelay = .2f;  // s
  layout.Unfreeze();
  ScrollDown();  // a rotation of the device may have scrolled the list
  buttonsContainer->SetAlpha(1);
  Tween::Delay(inputDelay, To(this, [this] { buttonsContainer->SetInteractable(true); }))->SetUnscaled();
  for (const Ref<KovraButton> button : {buttonRetry, buttonContinue}) {
    // A dialogue of the tutorial moves the button that it points at to its own layer, and animates it there.
    const bool isInPlace = button->object->Parent() == buttonsContainer->object;
    if (button->object->IsActive() && isInPlace) button->PlayRevealAnimation();
  }
  if (module->EndRaceDialogue()) module->EndRaceDialogue()->TriggerTutorialPointer();
}

}  // namespace UI
