#pragma once
#include "engine/core/Transform.h"

// Keeps its object facing the race's camera.
class LookAtEngineCamera : public engine::Component {
 public:
  engine::Vector3 rotationOffset{0};  // degrees that it is turned on
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
