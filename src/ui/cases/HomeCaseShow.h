#pragma once
#include "engine/core/Routine.h"
#include "ui/cases/CaseAnimation.h"

class SlotCaseModule;

// Shows the cases that the player has won, one after another, over the home screen: each falls in and flies into its slot. On the
// screen's own object. It waits for popups that are open, and nobody speaks to the player before it ends.
class HomeCaseShow : public engine::Component {
 public:
  void Begin();  // unless it runs
  bool IsRunning() const { return bool(running); }
  void Hurry();  // as a tap does

  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Play();
  engine::Routine GoToSlots();
  engine::Routine ShowNextCase();
  void End();

  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<CaseAnimation> caseAnimation;  // made when it is first needed
  engine::Ref<engine::RunningRoutine> running;
};
