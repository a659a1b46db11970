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
  // ---- called before the module opens
  void SetCaseAnimation(engine::Ref<CaseAnimation> to) { caseAnimation = to; }
  void SetCaseData(engine::Shared<PendingCase> pending) { pendingCase = std::move(pending); }
  // Called only by the home screen, to whose slots the case can fly. On the rewards screen, the module ends as soon as the server
  // has put the case in a slot.
  void SetCaseSlotsObject(const std::vector<engine::Ref<CaseSlot>>& slots) { homeSlots = slots; }

  void Hurry();
  void OnOpenButtonPressed();                   // opens the case for gold
  void OnContinueButtonPressed();               // gives the case up
  bool HasFailed() const { return hasFailed; }  // true if the last case couldn't be put in a slot, and is still pending

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void ShowName();
  void OnCaseArrived();
  // Called with the server's answer for an instant case, or for a slot case that was opened for gold.
  void OnInstantCaseClaimed(Row<DServerCall> item, int error);

  // ---- all slots are full
  void ShowFullSlots();
  void OnOrientationChanged(bool) { MakeWayForSlots(); }
  void MakeWayForSlots();  // moves the case aside on a wide screen
  void OnCaseSlotPressed(int index);
  void OnSlotCaseClaimed(Row<DServerCall> item, int error);
  void OnCaseGivenUp(Row<DServerCall> item, int error);

  // ---- a slot is free: the steps in their order
  void SetCaseInSlot();
  void OnCaseSetInSlot(Row<DServerCall> item, int error);
  void FlyToSlot();
  void OnCaseInSlot();

  // ---- continuing
  bool IsOnRewardsScreen() const { return homeSlots.empty(); }  // false: the module is on the home screen
  void Leave();            // closes the module on the home screen, and continues the rewards screen
  void GoToNextScreen();   // continues the rewards screen, which may show another case
  void PressNext() const;  // the same as the screen's "next" button

  // ---- set by the template
  engine::Ref<DynamicHeadline> headline;         // the case's name
  engine::Ref<engine::TextLabel> headlineLabel;  // says that the case was bought
  engine::Ref<engine::TextLabel> instantOpenCost;
  engine::Ref<engine::Image> backdrop;                        // dims the home screen behind the case
  engine::Ref<engine::RectTransform> caseSlotsFullContainer;  // contains ownSlots and the two buttons
  std::vector<engine::Ref<CaseSlot>> ownSlots;                // shown if all slots are full

  // ---- set by the screen
  engine::Ref<CaseAnimation> caseAnimation;
  std::vector<engine::Ref<CaseSlot>> homeSlots;  // the home screen's slots; empty on the rewards screen
  engine::Shared<PendingCase> pendingCase;

  // ---- state
  double openTime = 0;  // real time in s
  bool isHurried = false;
  bool hasFailed = false;
  engine::Ref<engine::Tween> readingDelay;  // gives the player time to read the case's name before it flies
  size_t slotIndexNewCase = 0;              // index of the slot that received the case
};
