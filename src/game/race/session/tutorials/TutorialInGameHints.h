#pragma once
#include "engine/core/Transform.h"

// Shows behind the player's car how far it is being steered: a wedge that turns within a semicircle. A thumb before the camera,
// for levels that show it, sways as the player's should.
class TutorialInGameHints : public engine::Component {
 public:
  engine::Ref<engine::Transform> thumb, thumbInner, semicircle, wedge;

  void Init();  // the thumb goes where the camera goes
  void AfterFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  float _thumbSin = 0;  // radians
};
