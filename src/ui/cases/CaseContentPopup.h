#pragma once
#include "data/store/DCase.h"
#include "profile/server/DServerCall.h"
#include "ui/framework/UIPopupBase.h"
#include "ui/widgets/CountdownTimersManager.h"
#include "ui/widgets/KovraButton.h"

namespace UI::Popups {

// What a case in a slot holds, and what can be done with it: begin to open it, hurry it for gold, or wait for another one. In the
// tutorial it costs nothing.
class CaseContentPopup : public UIPopupBase {
 public:
  static engine::Ref<CaseContentPopup> ShowCaseContentPopup(int slot, ClosedCallback closed);            // none when one is open
  static void CountForTutorial();                      // a case has been opened, whichever way

  void OnStartUnlockCaseClicked();
  void OnOpenNowClicked();
  void Tutorial_OnOpenFreeClicked();
  void ButtonClose() { ClosePopup(); }
  void AnimateIn() override;
  void OnPopupClosed() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  static bool IsTutorial();                            // a versus race of it has just been won
  void Initialise(int slot);
  void ShowVariant();
  void ShowContents();
  void StartCountdown();
  void CheckCasesTutorial();
  void ShowFreeCaseTutorial(float pointerDelay);
  void OnUnlockStarted(Row<DServerCall> item, int error);
  void OnCaseTimeUpdated(float seconds, int64_t ticks);
  void Rush();
  void OnRushCasePopupOpenNowReturned(Row<DServerCall> item, int error);

  int caseSlot = 0;
  Row<DCase> caseData;
  engine::Ref<engine::TextLabel> caseName, timeText, timeCaption, costText, cashAmount, cardAmount, rarities;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::Image> currencyImage;
  engine::Ref<KovraButton> startUnlockButton, openNowButton, tutorialFreeButton;
  engine::Ref<engine::SceneObject> otherUnlockInProgress;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Popups
