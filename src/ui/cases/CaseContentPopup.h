#pragma once
#include "profile/DServerCall.h"
#include "ui/framework/CountdownTimersManager.h"
#include "ui/framework/KovraButton.h"
#include "ui/framework/UIPopupBase.h"

class DCase;

namespace UI::Popups {

// What a case in a slot holds, and how the player gets at it: its time begins, or gold opens it now. The first cases of the
// tutorial are opened for nothing.
class CaseContentPopup : public UIPopupBase {
 public:
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(int slot, const ClosedCallback& callback);                 // none: it is open
  void InitialiseRush(int slot, const ClosedCallback& callback);
  void OnStartUnlockCaseClicked();
  void OnOpenNowClicked();
  void Tutorial_OnOpenFreeClicked();
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowVariant();
  void ShowContents();
  void CheckCasesTutorial();
  void ShowFreeCaseTutorial(float pointerDelay);
  void OnUnlockStarted(Row<DServerCall> item, int error);
  void OnGoldGiven(Row<DServerCall> item, int error);
  void OnOpened(Row<DServerCall> item, int error);
  void OnCaseTimeUpdated(float seconds, int64_t ticks);
  void OnCaseTimeExpired() { if (!IsGone()) ClosePopup(); }

  int caseSlot = 0;
  Row<DCase> caseData;
  CountdownTimersManager::Timer timer;
  engine::Ref<engine::TextLabel> caseName, timeText, instantUnlockCost, cashAmount, cardAmount;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::Image> currencyImage;
  engine::Ref<KovraButton> StartUnlockButton, OpenNowButton, tutorialFreeButton;
  engine::Ref<engine::SceneObject> OtherUnlockInProgress;
};

}  // namespace UI::Popups
