#pragma once
#include "engine/core/Transform.h"

// A view that a developer turns with the left mouse button and brings nearer with the right one.
struct OrbitView {
  engine::Vector3 angles{0};  // degrees
  float zoom = 8;             // m, 1 to 10
  float dragSpeed = 1;        // degrees for a pixel

  bool Update();  // each frame; true: it has changed
  // the camera lies below the pivot
  void Place(engine::Transform& pivot, engine::Transform& camera, engine::Vector3 offset = engine::Vector3(0)) const;

 private:
  engine::Vector2 mouseDownPos{0};
};
