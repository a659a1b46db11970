#pragma once
#include "engine/core/Transform.h"

// Rotates its object at a constant speed.
class Rotate : public engine::Component {
 public:
  engine::Vector3 axis{0, 1, 0};  // factors of the speed about the object's own x, y and z axes
  float speed = 0;                // degrees/s

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
