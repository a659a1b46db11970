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
  // Heights in units
  constexpr float headingAndTotal = 164;
  constexpr float carHeight = 320;
  constexpr float leaderboardHeading = 68;
  constexpr float driverRowHeight = 110;
  float height = headingAndTotal;
  float availableHeight = columns.back()->rect.Height();
  for (auto& row : module->EarningRows()) height += row->rect.Height();
  if (leaderboard->object->IsActive()) availableHeight -= leaderboardHeading + driverRowHeight * float(leaderboard->leadersCount());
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
  const Ref<LayoutElement> layout = bonusesContainer->object->Get<LayoutElement>();
  if (const Vector2 size(-1, height); layout->Size() != size) {
    layout->SetSize(size);
    layout->SetGrow(height > 0 ? 0 : 1);
  }
}

// If not all rows fit, the list starts lower, so that no row is cut in half when scrolled to the end.
void ResultsModuleAnimations::ShowWholeRows() {
  constexpr float headingHeight = 64;  // units
  constexpr float totalHeight = 100;   // units
  if (module->EarningRows().empty()) return;
  const float availableHeight = bonusesContainer->Height() - headingHeight - totalHeight;
  const float rowHeight = module->EarningRows().front()->rect.Height();
  const bool scrolls = rowHeight * float(module->EarningRows().size()) > availableHeight;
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
  const RectTransform& upper = columns.front()->rect;
  const RectTransform& lower = columns.back()->rect;
  if (Canvas::shape != eShape::Portrait) return;
  constexpr float gap = 36;  // units
  columns.back()->rect.SetOffsetMax({lower.OffsetMax().x, upper.AnchoredPosition().y - upper.Height() - gap});
  columns.back()->rect.SetOffsetMin({lower.OffsetMin().x, module->LowerEdgeOfResults()});
}

// True if the earnings will cover the car, which drives in and stops behind them in the outro scene.
bool ResultsModuleAnimations::WillCoverCar() const {
  const Ref<KovraEngine::RaceCinematics> cinematics = KovraEngine::RaceCinematics::InstanceOrDefault();
  const bool hasRoom =
      Canvas::shape == eShape::Portrait ? AreEarningsBelowCar() : EarningsHeight() > 0 || module->HasRoomOnTheLeft();
  return cinematics && cinematics->ActiveOutroAnimation() && !hasRoom;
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
  buttonsContainer->SetAlpha(0);
  buttonsContainer->SetInteractable(false);
  FreezeLayout(true);
  for (auto& row : module->EarningRows()) row->object->SetActive(false);
  earningRowTotal->SetCashTotal(0);
  if (LevelGoalCheck::DidWinRace()) Data_Audio::sounds().UIGameCompleteVictory()->Play();

  mainSequence = Sequence::Create();
  mainSequence->SetUnscaled();
  const float panelsStart = AppendTitleAndDialogue();
  const float panelsEnd = InsertPanels(panels, panelsStart);
  if (bonusesContainer->object->IsSwitchedOn()) InsertEarnings(panelsEnd + delayBetweenPanels * float(panels.size() - 1));

  const bool areToastsWaiting = ToastManager::AnyToastsPending();
  mainSequence->AppendCallback(To(this, [] { ToastManager::CanShowToasts(true); }));
  if (areToastsWaiting) mainSequence->AppendInterval(1);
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
  constexpr float carArrival = 2.4f;  // s
  for (const Ref<RectTransform>& panel : panels) {
    if (panel == bonusesContainer && WillCoverCar()) time = std::max(time, carArrival);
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
    module->EarningRows()[i]->Animate(
        delayBetweenEarningRows * float(i), To(this, [this, i] { OnRowStarted(i); }), /*endCallback=*/nullptr);
  AnimateTotal();
}

void ResultsModuleAnimations::OnRowStarted(size_t index) {
  if (module->EarningRows()[index]->rect.Height() * float(index + 1) >= earningsList->Viewport().Height()) ScrollDown();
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
  const int step = module->EarnedCashTotal() / tickCount + 1;
  if (cash / step > displayedTotal / step) Data_Audio::sounds().UIGameCompleteBonusPointsCountUp()->Play();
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
  if (!mainSequence) {
    StackColumns();
    FitEarnings();
  }
  ShowWholeRows();
}

void ResultsModuleAnimations::EndAnimation() {
  if (!mainSequence) return;
  for (auto& row : module->EarningRows()) row->EndAnimation();
  Kill(totalTween);
  earningRowTotal->SetCashTotal(module->EarnedCashTotal());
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
  for (const Ref<KovraButton> button : {buttonRetry, buttonContinue})
    // A button with another parent has been lifted by a tutorial popup.
    if (button->object->IsActive() && button->object->Parent() == buttonsContainer->object) button->PlayRevealAnimation();
  if (module->EndRaceDialogue()) module->EndRaceDialogue()->TriggerTutorialPointer();
  Tween::Delay(.2f, To(this, [this] { buttonsContainer->SetInteractable(true); }))->SetUnscaled();
}

}  // namespace UI
