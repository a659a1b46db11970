#include "ui/cases/SlotCaseModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/home/Header.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;
using UI::Header;

REGISTER(SlotCaseModule);

void SlotCaseModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(headline);
  FIELD(headlineLabel);
  FIELD(instantOpenCost);
  FIELD(caseSlotsFullContainer);
  FIELD(backdrop);
  FIELD(ownSlots);
  CALL(Hurry);
  CALL(OnOpenButtonPressed);
  CALL(OnContinueButtonPressed);
}

void SlotCaseModule::AtCreation() {
  UIModule::AtCreation();
  for (size_t i = 0; i < ownSlots.size(); ++i) ownSlots[i]->OnPressed = To(this, [this, i] { OnCaseSlotPressed(int(i)); });
}

void SlotCaseModule::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&SlotCaseModule::OnOrientationChanged>(this); }
void SlotCaseModule::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&SlotCaseModule::OnOrientationChanged>(this); }

void SlotCaseModule::OnOpen() {
  UIModule::OnOpen();
  caseSlotsFullContainer->object->SetActive(false);
  hasFailed = false;
  isHurried = false;
  openTime = Clock::realTime;
  if (!caseAnimation || !pendingCase || !pendingCase->Case) {
    hasFailed = true;
    Tween::Delay(0, To<&SlotCaseModule::Leave>(this))->SetUnscaled();  // in the next frame, since the module is still opening
    return;
  }
  const bool wasBought = pendingCase->Case->caseType == eCaseType::StoreCase;
  headlineLabel->object->SetActive(wasBought);
  headline->Label()->SetText(pendingCase->Case->GetCopyText());
  headline->Animate({.delay = .2f, .force = true});
  Tween::KillAll(backdrop);
  backdrop->SetAlpha(0);
  Tween::Fade(backdrop, .9f, .2f)->SetUnscaled();
  caseAnimation->Reset();
  caseAnimation->SetCase(*pendingCase->Case);
  caseAnimation->OnCaseCameIn = To<&SlotCaseModule::OnCaseArrived>(this);
  caseAnimation->DropIn();
  Data_Audio::sounds().UICaseSlam()->Play();
}

void SlotCaseModule::Hurry() {
  isHurried = true;
  if (caseAnimation) caseAnimation->Hurry();
  if (readingDelay) readingDelay->CompleteWithCallbacks();
}

void SlotCaseModule::OnCaseArrived() {
  if (!NeedsSlot()) {
    UI::Spinner::Show();
    return Cases().ClaimInstantCase(
        pendingCase, Header::HoldUpdates(Header::Until::CaseOpened, To<&SlotCaseModule::OnInstantCaseClaimed>(this)));
  }
  Header::EndHold();  // shows the cash and gold that the race has brought; GameScreen has held them back
  if (Cases().AreAllCaseSlotsFull()) ShowFullSlots();
  else SetCaseInSlot();
}

// ---- all slots are full

void SlotCaseModule::ShowFullSlots() {
  instantOpenCost->SetText("<sprite name=Gold_Black> " + std::to_string(UserCaseData::PriceWithoutSlot(pendingCase)));
  for (size_t i = 0; i < ownSlots.size(); ++i) ownSlots[i]->SetSlot(int(i));
  if (!caseSlotsFullContainer->object->IsSwitchedOn()) {
    const float delay = Canvas::shape == eShape::Landscape ? .7f : 0;  // on a wide screen, the case moves aside first
    AnimationHelper::AnimateInPanel(caseSlotsFullContainer, {.verticalDistance = -100})->SetDelay(delay)->SetUnscaled();
  }
  caseSlotsFullContainer->object->SetActive(true);
  MakeWayForSlots();
}

// On a wide screen, the case moves aside for the slots. In portrait, it returns to the middle, above them.
void SlotCaseModule::MakeWayForSlots() {
  using enum CaseAnimation::Place;
  if (caseAnimation && caseSlotsFullContainer->object->IsActive())
    caseAnimation->LerpCameraToTarget(Canvas::shape == eShape::Landscape ? Side : Center, Transition::Animated);
}

void SlotCaseModule::OnCaseSlotPressed(int index) {
  const CaseSlot& slot = *ownSlots.at(size_t(index));
  const eCaseType type = slot.CaseData() ? slot.CaseData()->caseType : eCaseType::None;
  RewardsScreen::Track(
      {"Case", std::string(EnumNames<eCaseType>::Of(type)), std::string(EnumNames<CaseSlotState>::Of(slot.State()))});
  if (Cases().IsSlotClaimable(index)) {
    UI::Spinner::Show();
    return Cases().AttemptToClaimSlot(
        index, Header::HoldUpdates(Header::Until::CaseOpened, To<&SlotCaseModule::OnSlotCaseClaimed>(this)));
  }
  UI::Popups::CaseContentPopup::ShowCaseContentPopup(index, To(this, [this](Ref<UIPopupBase>) {
    if (IsVisible()) ShowFullSlots();
  }));
}
void SlotCaseModule::OnSlotCaseClaimed(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  Cases().SetupCaseRevealRewards();  // the new case waits until the case from the slot has been opened
  PressNext();
}

void SlotCaseModule::OnOpenButtonPressed() {
  UI::Spinner::Show();
  Cases().AttemptToInstaClaimSlotCase(
      pendingCase, Header::HoldUpdates(Header::Until::CaseOpened, To<&SlotCaseModule::OnInstantCaseClaimed>(this)));
}
void SlotCaseModule::OnContinueButtonPressed() {
  UI::Spinner::Show();
  Cases().IgnoreUnwantedCase(pendingCase, To<&SlotCaseModule::OnCaseGivenUp>(this));
}

// Called with the server's answer for an instant case, or for a slot case that was opened for gold.
void SlotCaseModule::OnInstantCaseClaimed(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) {
    if (UserCaseData::IsResyncError(error)) {  // the server has other cases than this profile
      Cases().ClearPendingCache();
      Cases().ResyncCases(error);
    }
    return ShowUnhandledError(item, error, {.callback = Then([] { UIScreenManager::SwitchScreen(UIScreenType::Home); })});
  }
  Cases().SetupCaseRevealRewards();
  Cases().ClearGeneratedCase();  // the rewards screen has the contents now
  ChooseNextRaceCase();          // another case may lack a slot
  // Cases are only opened like this on the rewards screen, which now shows the contents.
  if (const Ref<RewardsScreen> screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>())
    screen->SendRewardDataToModule();
}

// ---- to the slot

void SlotCaseModule::SetCaseInSlot() {
  filledSlots.clear();
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) filledSlots.push_back(Cases().IsSlotFilled(i));
  UI::Spinner::Show();
  Cases().SetCaseInSlot(pendingCase, To<&SlotCaseModule::OnCaseSetInSlot>(this));
}

void SlotCaseModule::OnCaseSetInSlot(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  hasFailed = error != ErrorCode::SUCCESS;
  if (hasFailed) ShowUnhandledError(item, error);
  if (IsDestroyed()) return;
  if (hasFailed || IsOnRewardsScreen()) return Leave();
  for (size_t i = 0; i < filledSlots.size(); ++i)  // the server has chosen the slot
    if (filledSlots[i] != Cases().IsSlotFilled(int(i))) slotIndexNewCase = i;
  constexpr double timeToReadName = 1.5;  // s since the case began to drop in; half of it passes while the name appears
  const double remaining = isHurried ? 0 : openTime + timeToReadName - Clock::realTime;
  if (remaining <= 0) return FlyToSlot();
  readingDelay = Tween::Delay(float(remaining), To<&SlotCaseModule::FlyToSlot>(this));
  readingDelay->SetUnscaled();
}

void SlotCaseModule::FlyToSlot() {
  headline->AnimateDisappear();
  headlineLabel->object->SetActive(false);
  Tween::KillAll(backdrop);
  Tween::Fade(backdrop, 0, .4f)->SetUnscaled();
  const engine::RectTransform& slotRect = caseSlots.at(slotIndexNewCase)->PictureRect();
  const Vector2 screen(Screen::Width(), Screen::Height());
  const Vector2 slotCenter = slotRect.ToScreen()(slotRect.Rect().Center());
  const float slotWidth = slotRect.Width() * slotRect.LossyScale().x;  // pixels
  caseAnimation->FlyTo(slotCenter / screen, slotWidth / screen.x, To<&SlotCaseModule::OnCaseInSlot>(this));
  if (isHurried) caseAnimation->Hurry();
}

void SlotCaseModule::OnCaseInSlot() {
  caseAnimation->Reset();
  for (size_t i = 0; i < caseSlots.size(); ++i) caseSlots[i]->SetSlot(int(i));
  caseSlots.at(slotIndexNewCase)->Flash();
  caseSlots.at(slotIndexNewCase)->EmitParticles(/*emit=*/true, /*delay=*/.1f);
  Tween::Delay(.5f, To<&SlotCaseModule::Leave>(this))->SetUnscaled();
}

// ---- continuing. If the server answers late, the module may have been destroyed together with its screen. The player is then on
// another screen, which mustn't change.

// The player's decision counts, whatever the server answers. If the call has failed, the server will list the case again.
void SlotCaseModule::OnCaseGivenUp(Row<DServerCall>, int) {
  Cases().RemovePendingSlotCase(pendingCase);
  GoToNextScreen();
}

void SlotCaseModule::Leave() {
  if (IsOnRewardsScreen()) GoToNextScreen();
  else SetVisible(false, Transition::Instant);
}
void SlotCaseModule::GoToNextScreen() {
  UI::Spinner::Hide();
  ChooseNextRaceCase();
  PressNext();
}

// If another case lacks a slot, the rewards screen shows it next.
void SlotCaseModule::ChooseNextRaceCase() const {
  PendingRewards::Current.raceCase = IsDestroyed() ? nullptr : Cases().GetCaseWithoutSlot();
}
// Continues the screen as its "next" button does.
void SlotCaseModule::PressNext() const {
  const Ref<UIScreenBase> screen = IsDestroyed() ? nullptr : UIScreenManager::GetCurrentScreenInstance();
  if (screen) screen->HandleNextButton();
}
