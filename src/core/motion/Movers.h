#pragma once
#include "engine/core/Transform.h"

// Not used by templates yet: components that move their object in a straight line.

// Moves at a constant speed.
class Mover : public engine::Component {
 public:
  float speed = 10;                          // m/s
  bool useForward = false;                   // along its own forward direction instead of movementAmount
  engine::Vector3 movementAmount{-1, 0, 0};  // direction; its length multiplies the speed
  bool useLocal = true;                      // movementAmount is relative to the parent

  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Moves towards another object and stops there. Track pieces never hide the meshes of such an object.
class MoveTowards : public engine::Component {
 public:
  engine::Ref<engine::Transform> target1;
  float speed = 0;  // m/s

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
};
