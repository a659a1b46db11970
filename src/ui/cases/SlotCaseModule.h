#pragma once
#include "game/meta/cases/PendingCase.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseAnimation.h"

class CaseSlot;
class DServerCall;
class DynamicHeadline;

// Brings in a case that was won. An instant one is opened at once; another one flies into a free slot, or, when there is none, is
// opened for gold or given up, unless the player makes room among the slots. A tap hurries it.
class SlotCaseModule : public UIModule {
 public:
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  // into which it flies; none: the screen goes on
  void SetCaseSlotsObject(const std::vector<engine::Ref<CaseSlot>>& slots) { caseSlots = slots; }
  void SetCaseData(engine::Shared<PendingCase> pending) { pendingCase = std::move(pending); }
  bool HasFailed() const { return hasFailed; }  // the last one still waits
  void Hurry();
  void OnOpenButtonPressed();
  void OnContinueButtonPressed();  // without it
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool NeedsSlot() const { return !pendingCase->Case->IsInstantCase(); }
  void AtCaseThere();
  void AskForRoom();
  void OnShapeChanged(bool) { MakeWayForSlots(); }
  void MakeWayForSlots();
  void OnCaseSlotPressed(int index);
  void OnSlotCaseClaimed(engine::Row<DServerCall> item, int error);
  void OnInstantCaseClaimed(Row<DServerCall> item, int error);
  void SetCaseInSlot();
  void OnCaseSetInSlot(Row<DServerCall> item, int error);
  void FlyToSlot();
  void AtCaseInSlot();
  void Leave();
  void OnCaseGivenUp(Row<DServerCall> item, int error);
  static void OnErrorClosed();
  void GoToNextScreen();
  void SetNextRaceCase() const;

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<DynamicHeadline> headline;
  engine::Ref<engine::TextLabel> headlineLabel, instantOpenCost;  // the label says where it comes from
  engine::Ref<engine::Image> backdrop;                            // dims what lies behind, where the case has no hall
  engine::Ref<engine::RectTransform> caseSlotsFullContainer;      // with the two buttons
  std::vector<engine::Ref<CaseSlot>> ownSlots;                    // shown when all are full
  std::vector<engine::Ref<CaseSlot>> caseSlots;
  std::vector<bool> filledSlots;  // before it came
  size_t slotIndexNewCase = 0;
  engine::Shared<PendingCase> pendingCase;
  engine::Ref<engine::Tween> reading;  // its name, before it flies
  double openedAt = 0;                 // s of real time
  bool hasFailed = false, isHurried = false;
};
