#include "ui/cases/SlotCaseModule.h"
#include "data/sheets/audio/sounds.h"
#include "data/store/DRewardable.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "profile/Profile.h"
#include "profile/UserCaseData.h"
#include "profile/server/ErrorCode.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/results/RewardsScreen.h"

using namespace engine;

REGISTER(SlotCaseModule);

void SlotCaseModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(headline); FIELD(instantOpenCost); FIELD(caseSlotsFullContainer);
  CALL(OnOpenButtonPressed); CALL(OnContinueButtonPressed);
}

void SlotCaseModule::SetCaseData(eCaseType type, Row<DCase> of) {
  SetCaseData(MakeShared<PendingCase>("TEMP", PendingCase::PendingCategory::Unknown, "", of ? of->id : "", type));
}

void SlotCaseModule::OnOpen() {
  UIModule::OnOpen();
  caseSlotsFullContainer->object->SetActive(false);
  if (!caseAnimation || !pendingCase || !pendingCase->Case) return GoToNextScreen();
  headline->SetText(pendingCase->Case->GetCopyText());
  caseAnimation->Reset();
  caseAnimation->SetCase(*pendingCase->Case);
  caseAnimation->OnCaseCameIn = To<&SlotCaseModule::AtCaseThere>(this);
  caseAnimation->DropIn();
  Data_Audio::sounds().UICaseSlam()->Play();
}

void SlotCaseModule::AtCaseThere() {
  if (!NeedsSlot()) return Cases().ClaimInstantCase(pendingCase, To<&SlotCaseModule::OnInstantCaseClaimed>(this));
  if (!Cases().AreAllCaseSlotsFull()) {
    UI::Spinner::Show(false, nullptr);
    return Cases().SetCaseInSlot(pendingCase, To<&SlotCaseModule::OnCaseSetInSlot>(this));
  }
  const int64_t hours = int64_t(pendingCase->Case->timeToOpen);
  instantOpenCost->SetText("<sprite name=Gold> " + std::to_string(DRewardable::CalculateRushCost(hours * 3600 * Clock::TicksPerSecond)));
  caseSlotsFullContainer->object->SetActive(true);
}

void SlotCaseModule::OnOpenButtonPressed() {
  UI::Spinner::Show(false, nullptr);
  Cases().AttemptToInstaClaimSlotCase(pendingCase, To<&SlotCaseModule::OnInstantCaseClaimed>(this));
}
void SlotCaseModule::OnContinueButtonPressed() {
  UI::Spinner::Show(false, nullptr);
  Cases().IgnoreUnwantedCase(pendingCase, To<&SlotCaseModule::OnCaseGivenUp>(this));
}

void SlotCaseModule::OnInstantCaseClaimed(Row<DServerCall> item, int error) {
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) {
    if (UserCaseData::IsResyncError(error)) Cases().ClearPendingCache(), Cases().ResyncCases(error);
    return UIPopupManager::ShowUnhandledError(item, error, nullptr, {static_cast<Object*>(nullptr), &SlotCaseModule::OnErrorClosed});
  }
  Cases().SetupCaseRevealRewards();
  Cases().ClearGeneratedCase();
  RewardsScreen::ClearRaceCaseReward();
  if (const Ref<RewardsScreen> screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()) screen->SendRewardDataToModule();
}
void SlotCaseModule::OnErrorClosed() { UIScreenManager::SwitchScreen(UIScreenType::Home, false, true); }

void SlotCaseModule::OnCaseSetInSlot(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) UIPopupManager::ShowUnhandledError(item, error, nullptr, nullptr);
  GoToNextScreen();
}

void SlotCaseModule::GoToNextScreen() {
  UI::Spinner::Hide();
  RewardsScreen::ClearRaceCaseReward();
  if (const Ref<UIScreenBase> screen = IsGone() ? nullptr : UIScreenManager::GetCurrentScreenInstance()) screen->HandleNextButton();
}
