#pragma once
#include "engine/core/Transform.h"

// A camera view that developers rotate with the left mouse button and zoom with the right one.
struct OrbitView {
  engine::Vector3 angles{0};  // degrees
  float zoom = 8;             // distance from the pivot in m, 1 to 10
  float dragSpeed = 1;        // movement for each pixel that the mouse moves: degrees of rotation, or tenths of a metre of zoom

  bool Update();  // called once per frame; true while the developer rotates or zooms
  // The camera has to be a child of the pivot. offset: of the middle of the picture from the pivot, in the pivot's space
  void ApplyTo(engine::Transform& pivot, engine::Transform& camera, engine::Vector3 offset = engine::Vector3(0)) const;

 private:
  engine::Vector2 lastMousePosition{0};
};
