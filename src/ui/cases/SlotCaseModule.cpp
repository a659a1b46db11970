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

// If another case lacks a slot, the rewards screen shows it next.
static void ChooseNextRaceCase() { PendingRewards::Current.raceCase = Cases().GetCaseWithoutSlot(); }

// ---- arrival

void SlotCaseModule::OnOpen() {
  UIModule::OnOpen();
  caseSlotsFullContainer->object->SetActive(false);
  isHurried = false;
  openTime = Clock::realTime;
  hasFailed = !caseAnimation || !pendingCase || !pendingCase->Case;
  if (hasFailed) {
    Tween::Delay(0, To<&SlotCaseModule::Leave>(this))->SetUnscaled();  // in the next frame, since the module is still opening
    return;
  }
  ShowName();
  Tween::KillAll(backdrop);
  backdrop->SetAlpha(0);
  Tween::Fade(backdrop, .9f, .2f)->SetUnscaled();

  caseAnimation->Reset();
  caseAnimation->SetCase(*pendingCase->Case);
  caseAnimation->OnCaseCameIn = To<&SlotCaseModule::OnCaseArrived>(this);
  caseAnimation->DropIn();
  Data_Audio::sounds().UICaseSlam()->Play();
}

void SlotCaseModule::ShowName() {
  const bool wasBought = pendingCase->Case->caseType == eCaseType::StoreCase;
  headlineLabel->object->SetActive(wasBought);
  headline->Label()->SetText(pendingCase->Case->GetCopyText());
  headline->Animate({.delay = .2f, .force = true});
}

void SlotCaseModule::Hurry() {
  isHurried = true;
  if (caseAnimation) caseAnimation->Hurry();
  if (readingDelay) readingDelay->CompleteWithCallbacks();
}

void SlotCaseModule::OnCaseArrived() {
  if (pendingCase->Case->IsInstantCase()) {
    UI::Spinner::Show();
    const delegateLoaded onClaimed = To<&SlotCaseModule::OnInstantCaseClaimed>(this);
    return Cases().ClaimInstantCase(pendingCase, Header::HoldUpdates(Header::Until::CaseOpened, onClaimed));
  }
  Header::EndHold();  // the race's cash and gold, which GameScreen has held back, may appear now
  if (Cases().AreAllCaseSlotsFull()) ShowFullSlots();
  else SetCaseInSlot();
}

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
  ChooseNextRaceCase();
  // Cases are only opened like this on the rewards screen, which now shows the contents.
  if (const Ref<RewardsScreen> screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>())
    screen->SendRewardDataToModule();
}

// ---- all slots are full

void SlotCaseModule::ShowFullSlots() {
  instantOpenCost->SetText("<sprite name=Gold_Black> " + std::to_string(UserCaseData::PriceWithoutSlot(pendingCase)));
  for (size_t i = 0; i < ownSlots.size(); ++i) ownSlots[i]->SetSlot(int(i));
  if (!caseSlotsFullContainer->object->IsSwitchedOn()) {
    const float delay = Canvas::shape == eShape::Landscape ? .7f : 0;  // s; on a wide screen, the case moves aside first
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
  const std::string_view typeName = EnumNames<eCaseType>::Of(type);
  const std::string_view stateName = EnumNames<CaseSlotState>::Of(slot.State());
  RewardsScreen::Track({"Case", std::string(typeName), std::string(stateName)});

  if (Cases().IsSlotClaimable(index)) {
    UI::Spinner::Show();
    const delegateLoaded onClaimed = To<&SlotCaseModule::OnSlotCaseClaimed>(this);
    return Cases().AttemptToClaimSlot(index, Header::HoldUpdates(Header::Until::CaseOpened, onClaimed));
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
  const delegateLoaded onClaimed = To<&SlotCaseModule::OnInstantCaseClaimed>(this);
  Cases().AttemptToInstaClaimSlotCase(pendingCase, Header::HoldUpdates(Header::Until::CaseOpened, onClaimed));
}

void SlotCaseModule::OnContinueButtonPressed() {
  UI::Spinner::Show();
  Cases().IgnoreUnwantedCase(pendingCase, To<&SlotCaseModule::OnCaseGivenUp>(this));
}
// The player's decision counts, whatever the server answers. If the call has failed, the server will list the case again.
void SlotCaseModule::OnCaseGivenUp(Row<DServerCall>, int) {
  Cases().RemovePendingSlotCase(pendingCase);
  GoToNextScreen();
}

// ---- a slot is free

void SlotCaseModule::SetCaseInSlot() {
  std::vector<bool> filledSlots;
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) filledSlots.push_back(Cases().IsSlotFilled(i));
  UI::Spinner::Show();
  Cases().SetCaseInSlot(pendingCase, To(this, [this, filledSlots](Row<DServerCall> item, int error) {
    for (size_t i = 0; i < filledSlots.size(); ++i)  // the server has chosen the slot
      if (filledSlots[i] != Cases().IsSlotFilled(int(i))) slotIndexNewCase = i;
    OnCaseSetInSlot(item, error);
  }));
}

void SlotCaseModule::OnCaseSetInSlot(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  hasFailed = error != ErrorCode::SUCCESS;
  if (hasFailed) ShowUnhandledError(item, error);
  if (IsDestroyed()) return;
  if (hasFailed || IsOnRewardsScreen()) return Leave();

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

  const engine::RectTransform& slotRect = homeSlots.at(slotIndexNewCase)->PictureRect();
  const Vector2 slotCenter = slotRect.ToScreen()(slotRect.Rect().Center());  // pixels
  const float slotWidth = slotRect.Width() * slotRect.LossyScale().x;        // pixels
  const Vector2 screen(Screen::Width(), Screen::Height());
  caseAnimation->FlyTo(slotCenter / screen, slotWidth / screen.x, To<&SlotCaseModule::OnCaseInSlot>(this));
  if (isHurried) caseAnimation->Hurry();
}

void SlotCaseModule::OnCaseInSlot() {
  caseAnimation->Reset();
  for (size_t i = 0; i < homeSlots.size(); ++i) homeSlots[i]->SetSlot(int(i));
  const Ref<CaseSlot> slot = homeSlots.at(slotIndexNewCase);
  slot->Flash();
  slot->EmitParticles(/*emit=*/true, /*delay=*/.1f);
  Tween::Delay(.5f, To<&SlotCaseModule::Leave>(this))->SetUnscaled();
}

// ---- continuing

void SlotCaseModule::Leave() {
  if (IsOnRewardsScreen()) GoToNextScreen();
  else SetVisible(false, Transition::Instant);
}
void SlotCaseModule::GoToNextScreen() {
  UI::Spinner::Hide();
  ChooseNextRaceCase();
  PressNext();
}

// If the server has answered late, this module may have been destroyed with its screen. The player is then on another screen, which
// mustn't change.
void SlotCaseModule::PressNext() const {
  const Ref<UIScreenBase> screen = IsDestroyed() ? nullptr : UIScreenManager::GetCurrentScreenInstance();
  if (screen) screen->HandleNextButton();
}
