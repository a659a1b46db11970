#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Camera;
}

// Not used by templates yet: keeps its object turned towards a camera.
class LookAtCamera : public engine::Component {
 public:
  engine::Ref<engine::Camera> cameraTarget;  // null: the main camera
  bool yOnly = false;                        // only turns about the vertical axis, and keeps the object's tilt

  // Degrees by which the object is turned further, once it faces the camera. With yOnly, only yoff has an effect.
  float xoff = 0;
  float yoff = 0;
  float zoff = 0;

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
