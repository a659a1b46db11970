#pragma once
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"

namespace UI {

// Rows of arrows to both sides that light up in waves: drag there.
class HUDSteeringArrows : public engine::Component {
 public:
  void Initialize();
  void AnimateSteeringArrows();
  void StopSteeringArrows();
  engine::Ref<engine::RectTransform> Container() const { return SteeringArrowsContainer; }
  void AtDestruction() override { StopSteeringArrows(); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Wave();
  template <class F> void EachArrow(F call);
  engine::Ref<engine::RectTransform> SteeringArrowsContainer;
  std::vector<engine::Ref<engine::Image>> SteerLeftArrows, SteerRightArrows;  // the first lights first
  engine::Ref<engine::RunningRoutine> wave;
};

}  // namespace UI
