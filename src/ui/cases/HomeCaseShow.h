#pragma once
#include "engine/core/Routine.h"
#include "ui/cases/CaseAnimation.h"

class SlotCaseModule;

// Shows newly won cases over the home screen, one after another: each drops in and flies to its slot. It begins once all popups are
// closed, and conversations wait for its end (HomeScreen::IsShowingCases). It is a component of the same object as HomeScreen.
class HomeCaseShow : public engine::Component {
 public:
  void Begin();  // no-op while it runs
  bool IsRunning() const { return bool(showRoutine); }
  void Hurry();  // completes the running animation, as a tap does

  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Play();  // runs the whole show; the functions below are its steps
  engine::Routine OpenRaceTab();
  engine::Routine ShowNextCase();
  bool HasMoreToShow() const;  // true if another case waits, and a slot is free for it
  void HideCase();

  engine::Ref<SlotCaseModule> slotCaseModule;
  engine::Ref<engine::RawImage> caseImage;   // shows the picture of caseAnimation
  engine::Ref<CaseAnimation> caseAnimation;  // created on demand
  engine::Ref<engine::RunningRoutine> showRoutine;
};
