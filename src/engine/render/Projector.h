#pragma once
#include "engine/render/Renderer.h"

namespace engine {

// Projects a picture onto all surfaces that face it within a box along its object's z axis, such as a car's soft shadow. Its
// material's shader is "Projector", or a similar one.
class Projector : public Renderer {
 public:
  Projector() { castsShadow = false; }
  float nearClipPlane = 0.1f;  // m; the beginning of the box
  float farClipPlane = 10;     // m; its end
  float orthographicSize = 1;  // half its height, metres
  float aspectRatio = 1;       // width by height

  Bounds LocalBounds() const override;
  Mesh* GetMesh() const override;
  Matrix4 ToWorld() const override;
  void Declare(Declaration& d) override;
  void AtEnable() override;

 private:
  Vector3 Extents() const { return {orthographicSize * aspectRatio, orthographicSize, (farClipPlane - nearClipPlane) / 2}; }
};

}  // namespace engine
