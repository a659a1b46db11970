#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
class Graphic;
}  // namespace engine

// Parts that keep an object facing something, each frame.

class LookAtCamera : public engine::Component {
 public:
  engine::Ref<engine::Camera> cameraTarget;  // none: the main camera
  bool yOnly = false;                        // turns about the vertical only
  float xoff = 0, yoff = 0, zoff = 0;        // degrees that it is turned on
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

class LookTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  void SetTarget(engine::Ref<engine::Transform> to) { target = to; }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// The ring that says that something loads.
class SpinningRings : public engine::Component {
 public:
  engine::Ref<engine::Graphic> spinningGradient;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
