#pragma once
#include "engine/core/Transform.h"

// Not used by the game yet. Rotates an object while the pointer is held and moved. A demo shows cases from all sides with it.
class CaseMouseOrbit : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;  // by default, that of the own object
  void AtCreation() override { target = object->Transform(); }
  void EachFrame() override;

 private:
  static constexpr float _sensitivity = .4f;  // degrees/pixel
  engine::Vector2 _mouseReference{0};         // position of the pointer in the last frame, in pixels
  bool _isRotating = false;
};
