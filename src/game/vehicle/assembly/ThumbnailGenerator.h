#pragma once
#include "engine/core/Colour.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
class Texture;
}  // namespace engine

// How a picture frames all that is drawn below this object.
class Thumbnail : public engine::Component {
 public:
  float angleY = -35, angleX = 30;  // degrees: from which side, and from how high
  float fieldOfViewVertical = 38;   // degrees
  int pixelWidth = 256, pixelHeight = 256, pixelPadding = 16;

  engine::Bounds BoundsMerged() const;
  // Where the camera stands so that a ball round all of it has room within the margin; offset: m further away
  engine::Vector3 GetCameraPosition(float cameraOffset = 0) const;
  void SetCamera(engine::Camera& camera, float cameraOffset = 0) const;
  void Declare(engine::Declaration& d) override;
};

// Makes pictures of anything, and of words, apart from what else stands in the scene.
class ThumbnailGenerator {
 public:
  static int GetPadding(int width, int height);  // the usual margin, in pixels
  static engine::Owned<engine::Texture> Create(
      const Thumbnail& framing, engine::Colour background = {0, 0, 0, 1}, float cameraOffset = 0);
  static engine::Owned<engine::Texture> Create(engine::Colour background, int width, int height, engine::Camera& camera);
  static engine::Owned<engine::Texture> Render(engine::Camera& camera, int width, int height);         // as it stands
  static engine::Owned<engine::Texture> RenderLabel(int width, int height, const std::string& label);  // white on nothing
};
