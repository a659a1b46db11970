#pragma once
#include "engine/core/Transform.h"

// Shows the steering angle behind the player's car: a wedge that turns within a semicircle. There also is a thumb in front of the
// camera, which sways as the player's thumb should when steering by touch; TutorialSystem doesn't show it yet.
class TutorialInGameHints : public engine::Component {
 public:
  engine::Ref<engine::Transform> thumb;
  engine::Ref<engine::Transform> thumbInner;  // the part that sways
  engine::Ref<engine::Transform> semicircle;
  engine::Ref<engine::Transform> wedge;

  void Init();  // attaches the thumb to the camera; called when the steering lesson begins
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowSteering();
  void SwayThumb();
  float _thumbPhase = 0;  // radians; the sine of this phase is the thumb's position
};
