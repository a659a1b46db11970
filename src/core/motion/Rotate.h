#pragma once
#include "engine/core/Transform.h"

namespace engine {
class Graphic;
}

// Rotates its object at a constant speed.
class Rotate : public engine::Component {
 public:
  engine::Vector3 axis{0, 1, 0};  // in the object's own space; its length multiplies the speed
  float speed = 0;                // degrees/s
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Rotates the ring of a loading indicator.
class SpinningRings : public engine::Component {
 public:
  engine::Ref<engine::Graphic> spinningGradient;  // the part that turns
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};
