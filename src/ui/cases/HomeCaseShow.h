#pragma once
#include "engine/core/Routine.h"
#include "ui/cases/CaseAnimation.h"

class SlotCaseModule;

// Shows newly won cases over the home screen, one after another: each drops in and flies to its slot. It is a component of the same
// object as HomeScreen. It begins once all popups are closed, and conversations wait for its end (HomeScreen::IsShowingCases).
class HomeCaseShow : public engine::Component {
 public:
  void Begin();  // no-op while it runs
  bool IsRunning() const { return bool(showRoutine); }
  void Hurry();  // speeds up the animation, as a tap does

  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Play();
  engine::Routine GoToSlots();  // opens the race tab, which contains the slots
  engine::Routine ShowNextCase();
  bool HasMoreToShow() const;  // true if another case waits, and a slot is free for it
  void End();

  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<CaseAnimation> caseAnimation;  // created on demand
  engine::Ref<engine::RunningRoutine> showRoutine;
};
