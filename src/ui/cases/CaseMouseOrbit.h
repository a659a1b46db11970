#pragma once
#include "engine/core/Transform.h"

// Rotates an object while the pointer is held and moved. A demo uses it to show cases from all sides.
class CaseMouseOrbit : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  void AtCreation() override { target = object->Transform(); }
  void EachFrame() override;

 private:
  static constexpr float _sensitivity = .4f;  // degrees/pixel
  engine::Vector3 _mouseReference{0};
  bool _isRotating = false;
};
