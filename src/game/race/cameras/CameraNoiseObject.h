#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// Lets any object sway like a camera that is held by hand. Each frame adds noise to the object's pose, and removes that of the
// frame before, so other code can move the object, too.
class CameraNoiseObject : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void EachFrame() override;

 private:
  float time = 0;  // s since the noise began
  // Noise that the last frame has added to the object's pose.
  engine::Vector3 noisePosition{0};
  engine::Quaternion noiseRotation{1, 0, 0, 0};

  // ---- not used by the game yet: the noise of the last frame isn't removed, so that the object drifts away
  bool additivePosition = false;
  bool additiveRotation = false;
};

}  // namespace KovraEngine
