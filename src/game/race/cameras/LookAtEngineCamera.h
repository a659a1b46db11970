#pragma once
#include "engine/core/Transform.h"

// Turns its object to the race's camera.
class LookAtEngineCamera : public engine::Component {
 public:
  engine::Vector3 rotationOffset{0};  // additional rotation in degrees
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
