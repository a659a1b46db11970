#include "ui/results/ResultsModuleAnimations.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/cinematics/RaceFinishAnimation.h"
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
  FIELD(columns);
  FIELD(earningsList);
  FIELD(moreAbove);
  FIELD(viewOfCar);
  FIELD(buttonsContainer);
}

void ResultsModuleAnimations::AtCreation() { module = object->Get<EndResultsModule>(); }
void ResultsModuleAnimations::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&ResultsModuleAnimations::OnOrientationChanged>(this);
}
void ResultsModuleAnimations::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&ResultsModuleAnimations::OnOrientationChanged>(this);
  Kill(mainSequence);
}

// The panel is only as high as its rows if they fit, so that the car stays visible beside it.
float ResultsModuleAnimations::EarningsHeight() const {
  constexpr float headingAndTotal = 164, carHeight = 320, leaderboardHeight = 68, driverRowHeight = 110;  // units
  float height = headingAndTotal, availableHeight = columns.back()->rect.Height();
  for (auto& row : module->earningRows) height += row->rect.Height();
  if (module->leaderboard->object->IsActive())
    availableHeight -= leaderboardHeight + driverRowHeight * float(module->leaderboard->leadersCount());
  // In landscape, the earnings fill their column if the car stands on the left. Otherwise they have to leave room for the car.
  if (Canvas::shape == eShape::Landscape) availableHeight = module->HasRoomOnTheLeft() ? 0 : availableHeight - carHeight;
  return height <= availableHeight ? height : -1;
}

// True in portrait if the earnings fit between the car and the dialogue or buttons below.
bool ResultsModuleAnimations::AreEarningsBelowCar() const {
  constexpr float fractionBelowCar = .43f;  // of the screen
  const float height = EarningsHeight();
  const float availableHeight = fractionBelowCar * module->object->Get<RectTransform>()->Height() - module->LowerEdgeOfResults();
  return Canvas::shape == eShape::Portrait && height > 0 && height <= availableHeight;
}

void ResultsModuleAnimations::FitEarnings() {
  const float height = EarningsHeight();
  viewOfCar->object->SetActive(AreEarningsBelowCar());
  const Ref<LayoutElement> layout = module->bonusesContainer->object->Get<LayoutElement>();
  if (const Vector2 size(-1, height); layout->Size() != size) {
    layout->SetSize(size);
    layout->SetGrow(height > 0 ? 0 : 1);
  }
}

// If not all rows fit, the list starts lower, so that no row is cut in half when scrolled to the end.
void ResultsModuleAnimations::ShowWholeRows() {
  constexpr float headingHeight = 64, totalHeight = 100;  // units
  if (module->earningRows.empty()) return;
  const float availableHeight = module->bonusesContainer->Height() - headingHeight - totalHeight,
              rowHeight = module->earningRows.front()->rect.Height();
  const bool scrolls = rowHeight * float(module->earningRows.size()) > availableHeight;
  const float topOffset = -headingHeight - (scrolls && rowHeight > 0 ? std::fmod(availableHeight, rowHeight) : 0);
  RectTransform& listRect = earningsList->rect;
  if (availableHeight > rowHeight && listRect.OffsetMax().y != topOffset)
    listRect.SetOffsetMax({listRect.OffsetMax().x, topOffset});
  moreAbove->SetActive(scrolls && earningsList->Content()->AnchoredPosition().y > rowHeight / 2);
}

void ResultsModuleAnimations::FreezeLayout(bool freeze) {
  if (freeze) Rebuild(columns.front()->rect);
  StackColumns();
  FitEarnings();
  if (freeze) Rebuild(columns.back()->rect);
  for (auto& column : columns) column->SetEnabled(!freeze);
}

void ResultsModuleAnimations::StackColumns() {
  const RectTransform &upper = columns.front()->rect, &lower = columns.back()->rect;
  if (Canvas::shape != eShape::Portrait) return;
  // The columns are 36 units apart.
  columns.back()->rect.SetOffsetMax({lower.OffsetMax().x, upper.AnchoredPosition().y - upper.Height() - 36});
  columns.back()->rect.SetOffsetMin({lower.OffsetMin().x, module->LowerEdgeOfResults()});
}

// True if the earnings will cover the car, which drives in and stops behind them in the outro scene.
bool ResultsModuleAnimations::WillCoverCar() const {
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const bool hasRoom =
      Canvas::shape == eShape::Portrait ? AreEarningsBelowCar() : EarningsHeight() > 0 || module->HasRoomOnTheLeft();
  return cinematics && cinematics->ActiveOutroAnimation() && !hasRoom;
}

void ResultsModuleAnimations::StartAnimation() {
  constexpr float delayBetweenPanels = .18f, delayAfterDialogue = .4f, titleDuration = .4f, carArrival = 2.4f;  // s
  std::vector<Ref<RectTransform>> panels;
  for (const Ref<RectTransform> panel : {module->resultsContainer, module->chainEventElements,
           Ref<RectTransform>(&module->leaderboard->rect), module->bonusesContainer, Ref<RectTransform>(&module->hotTips->rect)})
    if (panel->object->IsSwitchedOn()) panels.push_back(panel);
  const bool isPaid = module->bonusesContainer->object->IsSwitchedOn();
  buttonsContainer->SetAlpha(0);
  buttonsContainer->SetInteractable(false);
  FreezeLayout(true);
  for (auto& row : module->earningRows) row->object->SetActive(false);
  module->earningRowTotal->SetCashTotal(0);

  if (LevelGoalCheck::DidWinRace()) Data_Audio::sounds().UIGameCompleteVictory()->Play();

  mainSequence = Sequence::Create();
  mainSequence->SetUnscaled();
  mainSequence->Append(
      Tween::AnchorMoveX(module->outcomeTitleContainer, module->outcomeTitleContainer->AnchoredPosition().x + 1000, titleDuration)
          ->From()
          ->SetEase(Ease::OutBack, /*overshoot=*/1.1f));
  float time = .85f * titleDuration;  // the next part begins just before the title has arrived
  if (module->endRaceDialogue) {
    mainSequence->InsertCallback(time, To<&ResultsModuleAnimations::ShowDialogue>(this));
    time += delayAfterDialogue;
  }
  for (const Ref<RectTransform>& panel : panels) {
    if (panel == module->bonusesContainer && WillCoverCar()) time = std::max(time, carArrival);
    mainSequence->Insert(time, AnimationHelper::AnimateInPanel(panel, /*panelIndex=*/0, /*verticalDistance=*/-100));
    time += delayBetweenPanels;
  }
  if (isPaid) {
    // The rows begin once the panels have slid in.
    const float rowsStart = time + delayBetweenPanels * float(panels.size() - 1), slideDuration = .35f;
    mainSequence->InsertCallback(rowsStart, To<&ResultsModuleAnimations::AnimateRows>(this));
    mainSequence->InsertCallback(rowsStart + delayBetweenEarningRows * float(module->earningRows.size()) + slideDuration,
        To<&EndResultsModule::StartCashShower>(module.Get()));
  }
  const bool areToastsWaiting = ToastManager::AnyToastsPending();
  mainSequence->AppendCallback(To(this, [] { ToastManager::CanShowToasts(true); }));
  if (areToastsWaiting) mainSequence->AppendInterval(1);
  mainSequence->AppendCallback(To<&ResultsModuleAnimations::RevealButtons>(this));
}

void ResultsModuleAnimations::ShowDialogue() {
  if (module->HasDialogToShow()) module->RevealDialogue();
}

// ---- earnings

void ResultsModuleAnimations::AnimateRows() {
  for (size_t i = 0; i < module->earningRows.size(); ++i)
    module->earningRows[i]->Animate(
        delayBetweenEarningRows * float(i), To(this, [this, i] { OnRowStarted(i); }), /*endCallback=*/nullptr);
  AnimateTotal();
}

void ResultsModuleAnimations::OnRowStarted(size_t index) {
  if (module->earningRows[index]->rect.Height() * float(index + 1) >= earningsList->Viewport().Height()) ScrollDown();
}
void ResultsModuleAnimations::ScrollDown() {
  Tween::Value<float>(
      earningsList, [this] { return earningsList->NormalizedPosition().y; },
      [this](float y) {
        earningsList->SetNormalizedPosition({0, y});
      },
      0, .25f)
      ->SetUnscaled();
}

void ResultsModuleAnimations::ShowTotal(int cash) {
  constexpr int tickCount = 14;  // number of ticking sounds while the total is counted up
  const int step = module->earnedCashTotal / tickCount + 1;
  if (cash / step > displayedTotal / step) Data_Audio::sounds().UIGameCompleteBonusPointsCountUp()->Play();
  displayedTotal = cash;
  module->earningRowTotal->SetCashTotal(cash);
}
void ResultsModuleAnimations::AnimateTotal() {
  const float duration = std::max(.5f, delayBetweenEarningRows * float(module->earningRows.size()));
  totalTween = Tween::Value<int>(
      module->earningRowTotal, [] { return 0; }, [this](int cash) { ShowTotal(cash); }, module->earnedCashTotal, duration);
  totalTween->SetUnscaled()->SetEase(Ease::Linear);
}

// ---- skipping and completion

void ResultsModuleAnimations::EachFrame() {
  if (mainSequence && Input::IsAnyPressed()) EndAnimation();
  if (!mainSequence) {
    StackColumns();
    FitEarnings();
  }
  ShowWholeRows();
}

void ResultsModuleAnimations::EndAnimation() {
  if (!mainSequence) return;
  for (auto& row : module->earningRows) row->EndAnimation();
  Kill(totalTween);
  module->earningRowTotal->SetCashTotal(module->earnedCashTotal);
  module->StartCashShower();
  mainSequence->Complete();
  ToastManager::CanShowToasts(true);
  RevealButtons();
  ScrollDown();
}

void ResultsModuleAnimations::RevealButtons() {
  FreezeLayout(false);
  ScrollDown();  // a rotation of the device may have scrolled the list
  buttonsContainer->SetAlpha(1);
  for (const Ref<KovraButton> button : {module->buttonRetry, module->buttonContinue})
    // A button with another parent has been lifted by a tutorial popup.
    if (button->object->IsActive() && button->object->Parent() == buttonsContainer->object) button->PlayRevealAnimation();
  if (module->endRaceDialogue) module->endRaceDialogue->TriggerTutorialPointer();
  Tween::Delay(.2f, To(this, [this] { buttonsContainer->SetInteractable(true); }))->SetUnscaled();
}

}  // namespace UI
