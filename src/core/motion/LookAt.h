#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
class Graphic;
}  // namespace engine

// Components that turn an object towards something in each frame.

class LookAtCamera : public engine::Component {
 public:
  engine::Ref<engine::Camera> cameraTarget;  // null: the main camera
  bool yOnly = false;                        // only rotates around the vertical axis
  float xoff = 0;                            // degrees of additional rotation; without effect if yOnly is set
  float yoff = 0;                            // degrees
  float zoff = 0;                            // as xoff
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

// The rotating ring of loading indicators.
class SpinningRings : public engine::Component {
 public:
  engine::Ref<engine::Graphic> spinningGradient;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
