#pragma once
#include "meta/cases/PendingCase.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/framework/UIModule.h"
#include "ui/widgets/KovraButton.h"

class DServerCall;
class UIPopupBase;

// Brings in a case that was won. An instant one is opened at once; another one goes to a free slot, or, when there is none, is
// opened for gold or given up.
class SlotCaseModule : public UIModule {
 public:
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  void SetCaseData(engine::Shared<PendingCase> pending) { pendingCase = std::move(pending); }
  void SetCaseData(eCaseType type, Row<DCase> of);     // that the server hasn't noted yet
  void OnOpenButtonPressed();
  void OnContinueButtonPressed();                      // without it
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool NeedsSlot() const { return !pendingCase->Case->IsInstantCase(); }
  void AtCaseThere();
  void OnInstantCaseClaimed(Row<DServerCall> item, int error);
  void OnCaseSetInSlot(Row<DServerCall> item, int error);
  void OnCaseGivenUp(Row<DServerCall>, int) { GoToNextScreen(); }
  static void OnErrorClosed();
  void GoToNextScreen();

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<engine::TextLabel> headline, instantOpenCost;
  engine::Ref<engine::RectTransform> caseSlotsFullContainer;           // with the two buttons
  engine::Shared<PendingCase> pendingCase;
};
