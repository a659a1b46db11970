#pragma once
#include "engine/core/Transform.h"

// A camera view that developers rotate with the left mouse button and zoom with the right one.
struct OrbitView {
  engine::Vector3 angles{0};  // degrees
  float zoom = 8;             // distance from the pivot in m, 1 to 10
  float dragSpeed = 1;        // degrees by which the view turns when the mouse moves by a pixel

  bool Update();  // called once per frame; true if the view has changed
  // The camera has to be a child of the pivot.
  void ApplyTo(engine::Transform& pivot, engine::Transform& camera, engine::Vector3 offset = engine::Vector3(0)) const;

 private:
  engine::Vector2 lastMousePosition{0};
};
