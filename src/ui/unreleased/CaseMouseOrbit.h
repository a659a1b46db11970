#pragma once
#include "engine/core/Transform.h"

// Not used by the game yet. Rotates an object while the pointer is held and moved. `--demo cases` uses it to show a case from all
// sides.
class CaseMouseOrbit : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;  // what is rotated; by default, the object of this component
  void AtCreation() override { target = object->Transform(); }
  void EachFrame() override;

 private:
  static constexpr float _sensitivity = .4f;  // degrees/pixel
  engine::Vector2 _mouseReference{0};         // position of the pointer in the last frame, in pixels
  bool _isRotating = false;
};
