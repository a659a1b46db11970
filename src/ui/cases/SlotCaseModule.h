#pragma once
#include <utility>
#include <vector>
#include "game/meta/cases/PendingCase.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseAnimation.h"

class CaseSlot;
class DServerCall;
class DynamicHeadline;

// Brings in a case that was won. A tap speeds up the animation. Then:
//   an instant case    needs no slot: it is claimed, and the rewards screen opens it
//   a free slot        the server puts the case there, and it flies to the slot
//   all slots full     the player opens the case for gold, gives it up, or opens a case from a slot to make room
class SlotCaseModule : public UIModule {
 public:
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  // Called by the home screen: sets the slots to which the case can fly. The rewards screen has no such slots, and continues as
  // soon as the server has put the case in a slot.
  void SetCaseSlotsObject(const std::vector<engine::Ref<CaseSlot>>& slots) { caseSlots = slots; }
  void SetCaseData(engine::Shared<PendingCase> pending) { pendingCase = std::move(pending); }
  bool HasFailed() const { return hasFailed; }  // true if the last case couldn't be put in a slot, and is still pending
  void Hurry();
  void OnOpenButtonPressed();
  void OnContinueButtonPressed();  // gives the case up
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool NeedsSlot() const { return !pendingCase->Case->IsInstantCase(); }
  void OnCaseArrived();
  void OnInstantCaseClaimed(Row<DServerCall> item, int error);  // also called for a slot case that was opened for gold

  // ---- all slots are full
  void ShowFullSlots();
  void OnOrientationChanged(bool) { MakeWayForSlots(); }
  void MakeWayForSlots();  // moves the case aside on a wide screen
  void OnCaseSlotPressed(int index);
  void OnSlotCaseClaimed(Row<DServerCall> item, int error);

  // ---- a slot is free: the steps in their order
  void SetCaseInSlot();
  void OnCaseSetInSlot(Row<DServerCall> item, int error);
  void FlyToSlot();
  void OnCaseInSlot();

  // ---- continuing
  bool IsOnRewardsScreen() const { return caseSlots.empty(); }  // otherwise on the home screen, which has slots
  void OnCaseGivenUp(Row<DServerCall> item, int error);
  void Leave();                     // closes the module on the home screen, and continues the rewards screen
  void GoToNextScreen();            // leaves the rewards screen
  void ChooseNextRaceCase() const;  // chooses the next case without a slot, if any, for the rewards screen
  void PressNext() const;           // continues the rewards screen as its "next" button does

  engine::Ref<CaseAnimation> caseAnimation;
  engine::Ref<DynamicHeadline> headline;
  engine::Ref<engine::TextLabel> headlineLabel;  // says that the case was bought
  engine::Ref<engine::TextLabel> instantOpenCost;
  engine::Ref<engine::Image> backdrop;                        // dims the home screen behind the case
  engine::Ref<engine::RectTransform> caseSlotsFullContainer;  // contains the two buttons
  std::vector<engine::Ref<CaseSlot>> ownSlots;                // shown if all slots are full
  // Slots on the home screen to which the case can fly; empty on the rewards screen.
  std::vector<engine::Ref<CaseSlot>> caseSlots;
  std::vector<bool> filledSlots;  // which slots were full before the case arrived
  size_t slotIndexNewCase = 0;    // index of the slot that received the case
  engine::Shared<PendingCase> pendingCase;
  engine::Ref<engine::Tween> readingDelay;  // gives the player time to read the case's name before it flies
  double openTime = 0;                      // s of real time
  bool hasFailed = false;
  bool isHurried = false;
};
