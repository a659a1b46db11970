#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// Lets any object sway like a camera that is held by hand.
class CameraNoiseObject : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    position = engine::Vector3Zero;
    rotation = {1, 0, 0, 0};
  }
  void EachFrame() override;

  // ---- not used by the game yet: the noise adds up, so that the object drifts away
  bool additivePosition = false;
  bool additiveRotation = false;

 private:
  engine::Vector3 position{0};  // added in the last frame
  engine::Quaternion rotation{1, 0, 0, 0};
  float time = 0;
};

}  // namespace KovraEngine
