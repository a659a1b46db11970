#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// Lets any object sway like a camera that is held by hand.
class CameraNoiseObject : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    noisePosition = engine::Vector3Zero;
    noiseRotation = {1, 0, 0, 0};
  }
  void EachFrame() override;

  // ---- not used by the game yet: the noise of the last frame isn't removed, so that the object drifts away
  bool additivePosition = false;
  bool additiveRotation = false;

 private:
  // Noise that the last frame has added to the object's pose.
  engine::Vector3 noisePosition{0};
  engine::Quaternion noiseRotation{1, 0, 0, 0};
  float time = 0;
};

}  // namespace KovraEngine
