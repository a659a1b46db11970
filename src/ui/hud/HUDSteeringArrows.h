#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"

namespace UI {

// Rows of arrows to the left and right that light up in waves, to show where to drag.
class HUDSteeringArrows : public engine::Component {
 public:
  void Initialize();  // hides the arrows
  void AnimateSteeringArrows();
  void StopSteeringArrows();
  engine::Ref<engine::RectTransform> Container() const { return SteeringArrowsContainer; }
  void AtDestruction() override { StopSteeringArrows(); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Wave();
  template <class F> void EachArrow(F call);
  engine::Ref<engine::RectTransform> SteeringArrowsContainer;
  // In the order in which they light up
  std::vector<engine::Ref<engine::Image>> SteerLeftArrows;
  std::vector<engine::Ref<engine::Image>> SteerRightArrows;
  engine::Ref<engine::RunningRoutine> wave;
};

}  // namespace UI
