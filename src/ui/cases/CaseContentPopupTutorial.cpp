/*
 * Guides a new player through opening the cases of the first two versus races. When the popup
 * opens for a slot, CheckCasesTutorial points at the start button or, once the countdown was
 * started, at the free button. AdvanceTutorial moves the saved progress on after a case was
 * opened, and does nothing outside these two tutorials.
 */
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

namespace UI::Popups {

bool CaseContentPopup::IsTutorial() {
  return Tutorials().IsTutorialInProgress(Tutorial::VersusRace1) || Tutorials().IsTutorialInProgress(Tutorial::VersusRace2);
}

// After opening the case of the first versus race, the player buys an upgrade and drives the second versus race. After the case of
// the second versus race, the player drives a takedown race.
void CaseContentPopup::AdvanceTutorial() {
  using enum Tutorial;
  UserTutorialData& tutorials = Tutorials();
  // The branches must stay exclusive. The first one puts VersusRace2 in progress, so a separate
  // second check would complete it in the same call, before the player has driven that race.
  if (tutorials.IsTutorialInProgress(VersusRace1)) {
    tutorials.SetTutorialComplete(VersusRace1);
    tutorials.SetTutorialProgress(VersusRace2, VersusStep::DriveRace);
    tutorials.SetTutorialProgress(Upgrade, UpgradeStep::BuyUpgrade);
  } else if (tutorials.IsTutorialInProgress(VersusRace2)) {
    tutorials.SetTutorialComplete(VersusRace2);
    tutorials.SetTutorialProgress(EndlessTakedown, EndlessTakedownStep::DriveRace);
  }
}

void CaseContentPopup::CheckCasesTutorial() {
  if (caseData->caseType != eCaseType::Tutorial || !IsTutorial()) return;
  ConversationPopup::CloseFingerPopup();
  // An active slot has had its countdown started, so the start button is no longer the next step.
  if (Cases().IsSlotActive(caseSlot)) return ShowFreeCaseTutorial();
  UIPopupManager::DelayPopupShow(
      ConversationPopup::ShowFingerPopup(&startUnlockButton->rect, {.darkenBG = false}), ConversationPopup::PopupShortDelay);
}

void CaseContentPopup::ShowFreeCaseTutorial(float pointerDelay) {
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.TutorialSettings = {
      .TutorialTarget = &tutorialFreeButton->rect, .ShowPointer = true, .ButtonEnabled = true, .PointerDelay = pointerDelay};
  UIPopupManager::DelayPopupShow(
      ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_VersusFreeCase(), settings),
      ConversationPopup::PopupShortDelay);
}

}  // namespace UI::Popups
