#pragma once
#include "engine/core/Transform.h"

// Smoothly moves its object towards a position relative to a target.
class LerpToOffsetPosition : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;  // null: the object doesn't move
  engine::Vector3 offset{0};              // m
  bool useLocalCoordinates = true;        // the offset turns with the target
  float lerpAmount = 2;                   // how fast it follows: at 2, two thirds of the distance are left after .2 s
  void SetTarget(engine::Ref<engine::Transform> to) { target = to; }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Makes a drone follow a target and look at it, by means of a LerpToOffsetPosition and a LookTowards on the same object.
class DroneController : public engine::Component {
 public:
  void SetTarget(engine::Ref<engine::Transform> target);
};
