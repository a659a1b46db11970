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
float ResultsModuleAnimations::HeightOfEarnings() const {
  constexpr float headingAndTotal = 164, ofCar = 320, ofBoard = 68, ofDriver = 110;  // heights in units
  float height = headingAndTotal, room = columns.back()->rect.Height();
  for (auto& row : module->earningRows) height += row->rect.Height();
  if (module->leaderboard->object->IsActive()) room -= ofBoard + ofDriver * float(module->leaderboard->leadersCount());
  if (Canvas::shape == eShape::Landscape) room = module->HasRoomOnTheLeft() ? 0 : room - ofCar;
  return height <= room ? height : -1;
}

// True in portrait if the earnings fit between the car and the dialogue or buttons below.
bool ResultsModuleAnimations::AreEarningsBelowCar() const {
  constexpr float belowCar = .43f;  // of the screen
  const float height = HeightOfEarnings();
  const float room = belowCar * module->object->Get<RectTransform>()->Height() - module->LowerEdgeOfResults();
  return Canvas::shape == eShape::Portrait && height > 0 && height <= room;
}

void ResultsModuleAnimations::FitEarnings() {
  const float height = HeightOfEarnings();
  viewOfCar->object->SetActive(AreEarningsBelowCar());
  const Ref<LayoutElement> room = module->bonusesContainer->object->Get<LayoutElement>();
  if (const Vector2 size(-1, height); room->Size() != size) {
    room->SetSize(size);
    room->SetGrow(height > 0 ? 0 : 1);
  }
}

// If not all rows fit, the list starts lower, so that no row is cut in half when scrolled to the end.
void ResultsModuleAnimations::ShowWholeRows() {
  constexpr float heading = 64, total = 100;
  if (module->earningRows.empty()) return;
  const float room = module->bonusesContainer->Height() - heading - total, row = module->earningRows.front()->rect.Height();
  const bool scrolls = row * float(module->earningRows.size()) > room;
  const float top = -heading - (scrolls && row > 0 ? std::fmod(room, row) : 0);
  RectTransform& list = earningsList->rect;
  if (room > row && list.OffsetMax().y != top) list.SetOffsetMax({list.OffsetMax().x, top});
  moreAbove->SetActive(scrolls && earningsList->Content()->AnchoredPosition().y > row / 2);
}

void ResultsModuleAnimations::HoldPanels(bool hold) {
  if (hold) Rebuild(columns.front()->rect);
  StackColumns();
  FitEarnings();
  if (hold) Rebuild(columns.back()->rect);
  for (auto& column : columns) column->SetEnabled(!hold);
}

void ResultsModuleAnimations::StackColumns() {
  const RectTransform &upper = columns.front()->rect, &lower = columns.back()->rect;
  if (Canvas::shape != eShape::Portrait) return;
  columns.back()->rect.SetOffsetMax({lower.OffsetMax().x, upper.AnchoredPosition().y - upper.Height() - 36});
  columns.back()->rect.SetOffsetMin({lower.OffsetMin().x, module->LowerEdgeOfResults()});
}

// True if the earnings will cover the car, which drives in and stops behind them in the outro scene.
bool ResultsModuleAnimations::WillCoverCar() const {
  const Ref<KovraEngine::RaceCinematics> scenes = KovraEngine::RaceCinematics::InstanceOrDefault();
  const bool hasRoom =
      Canvas::shape == eShape::Portrait ? AreEarningsBelowCar() : HeightOfEarnings() > 0 || module->HasRoomOnTheLeft();
  return scenes && scenes->ActiveOutroAnimation() && !hasRoom;
}

void ResultsModuleAnimations::StartAnimation() {
  constexpr float delayBetweenPanels = .18f, delayAfterDialogue = .4f, titleTime = .4f, carArrival = 2.4f;  // s
  std::vector<Ref<RectTransform>> panels;
  for (const Ref<RectTransform> panel : {module->resultsContainer, module->chainEventElements,
           Ref<RectTransform>(&module->leaderboard->rect), module->bonusesContainer, Ref<RectTransform>(&module->hotTips->rect)})
    if (panel->object->IsSwitchedOn()) panels.push_back(panel);
  const bool isPaid = module->bonusesContainer->object->IsSwitchedOn();
  buttonsContainer->SetAlpha(0);
  buttonsContainer->SetInteractable(false);
  HoldPanels(true);
  for (auto& row : module->earningRows) row->object->SetActive(false);
  module->earningRowTotal->SetCashTotal(0);

  if (LevelGoalCheck::DidWinRace()) Data_Audio::sounds().UIGameCompleteVictory()->Play();

  mainSequence = Sequence::Create();
  mainSequence->SetUnscaled();
  mainSequence->Append(
      Tween::AnchorMoveX(module->outcomeTitleContainer, module->outcomeTitleContainer->AnchoredPosition().x + 1000, titleTime)
          ->From()
          ->SetEase(Ease::OutBack, 1.1f));
  float at = .85f * titleTime;
  if (module->endRaceDialogue) {
    mainSequence->InsertCallback(at, To<&ResultsModuleAnimations::ShowDialogue>(this));
    at += delayAfterDialogue;
  }
  for (const Ref<RectTransform>& panel : panels) {
    if (panel == module->bonusesContainer && WillCoverCar()) at = std::max(at, carArrival);
    mainSequence->Insert(at, AnimationHelper::AnimateInPanel(panel, 0, -100));
    at += delayBetweenPanels;
  }
  if (isPaid) {
    const float rows = at + delayBetweenPanels * float(panels.size() - 1), move = .35f;
    mainSequence->InsertCallback(rows, To<&ResultsModuleAnimations::SweepRows>(this));
    mainSequence->InsertCallback(rows + delayBetweenEarningRows * float(module->earningRows.size()) + move,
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

void ResultsModuleAnimations::SweepRows() {
  for (size_t i = 0; i < module->earningRows.size(); ++i)
    module->earningRows[i]->Animate(delayBetweenEarningRows * float(i), To(this, [this, i] { OnRowStarts(i); }), nullptr);
  CountTotal();
}

void ResultsModuleAnimations::OnRowStarts(size_t index) {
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
  constexpr int ticks = 14;  // number of ticking sounds while the total is counted up
  const int step = module->earnedCashTotal / ticks + 1;
  if (cash / step > std::exchange(counted, cash) / step) Data_Audio::sounds().UIGameCompleteBonusPointsCountUp()->Play();
  module->earningRowTotal->SetCashTotal(cash);
}
void ResultsModuleAnimations::CountTotal() {
  const float time = std::max(.5f, delayBetweenEarningRows * float(module->earningRows.size()));
  totalCount = Tween::Value<int>(
      module->earningRowTotal, [] { return 0; }, [this](int cash) { ShowTotal(cash); }, module->earnedCashTotal, time);
  totalCount->SetUnscaled()->SetEase(Ease::Linear);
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
  Kill(totalCount);
  module->earningRowTotal->SetCashTotal(module->earnedCashTotal);
  module->StartCashShower();
  mainSequence->Complete();
  ToastManager::CanShowToasts(true);
  RevealButtons();
  ScrollDown();
}

void ResultsModuleAnimations::RevealButtons() {
  HoldPanels(false);
  ScrollDown();  // a rotation of the device may have scrolled the list
  buttonsContainer->SetAlpha(1);
  for (const Ref<KovraButton> button : {module->buttonRetry, module->buttonContinue})
    // A button with another parent has been lifted by a tutorial popup.
    if (button->object->IsActive() && button->object->Parent() == buttonsContainer->object) button->PlayRevealAnimation();
  if (module->endRaceDialogue) module->endRaceDialogue->TriggerTutorialPointer();
  Tween::Delay(.2f, To(this, [this] { buttonsContainer->SetInteractable(true); }))->SetUnscaled();
}

}  // namespace UI
