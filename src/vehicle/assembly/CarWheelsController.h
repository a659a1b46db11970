#pragma once
#include <algorithm>
#include "engine/core/Transform.h"

namespace KovraEngine { class DriftHandling; }

namespace KovraEngine::Vehicles {

// Turns and places a car's drawn wheels, and says how the car sheet's lengths are meant for them.
class CarWheelsController : public engine::Component {
 public:
  bool isWheelsParent = false;                         // they stand below it, not below the car
  virtual float TransformRadius(float radius) const { return radius; }
  virtual float TransformSpringLength(float length) const { return length; }
  virtual float TransformWheelCompression(float length) const { return length; }
  virtual void RotateWheels(DriftHandling&, engine::Vector3, engine::Vector3, float, float) {}
};

// Four or more wheels on tyres.
class StandardWheels : public CarWheelsController {
 public:
  float TransformRadius(float radius) const override { return std::max(.001f, 1.2f * radius); }
  float TransformSpringLength(float length) const override { return std::max(.15f, 1.33f * length); }
  float TransformWheelCompression(float length) const override { return std::max(.06f, length); }
};

}  // namespace KovraEngine::Vehicles
