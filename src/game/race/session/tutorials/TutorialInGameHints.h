#pragma once
#include "engine/core/Transform.h"

// Shows the steering angle behind the player's car: a wedge that turns within a semicircle. Levels can also show a thumb in front
// of the camera, which sways as the player's thumb should.
class TutorialInGameHints : public engine::Component {
 public:
  engine::Ref<engine::Transform> thumb;
  engine::Ref<engine::Transform> thumbInner;  // the part that sways
  engine::Ref<engine::Transform> semicircle;
  engine::Ref<engine::Transform> wedge;

  void Init();  // attaches the thumb to the camera
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  float _thumbSin = 0;  // radians
};
