#pragma once
#include "engine/render/Renderer.h"

namespace engine {

// Projects a picture onto all surfaces that face it within a box along its object's z axis, such as a car's soft shadow. Its
// material's shader is "Projector", or a similar one.
class Projector : public Renderer {
 public:
  Projector() { castsShadow = false; }
  float nearClipPlane = 0.1f;  // z at which the box begins, in m
  float farClipPlane = 10;     // z at which it ends, in m
  float orthographicSize = 1;  // half the height of the box, in m
  float aspectRatio = 1;       // width of the box divided by its height

  Bounds LocalBounds() const override;
  Mesh* GetMesh() const override;    // a cube with edges of 1 m
  Matrix4 ToWorld() const override;  // enlarges that cube to the box
  void Declare(Declaration& d) override;
  void AtEnable() override;

 private:
  Vector3 Extents() const { return {orthographicSize * aspectRatio, orthographicSize, (farClipPlane - nearClipPlane) / 2}; }
};

}  // namespace engine
