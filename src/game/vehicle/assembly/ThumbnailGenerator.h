#pragma once
#include <string>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
class Texture;
}  // namespace engine

// Framing of a thumbnail that shows everything below this object.
class Thumbnail : public engine::Component {
 public:
  float angleY = -35;              // degrees; direction from the car to the camera
  float angleX = 30;               // degrees; elevation of the camera
  float fieldOfViewVertical = 38;  // degrees
  int pixelWidth = 256;
  int pixelHeight = 256;
  int pixelPadding = 16;

  engine::Bounds BoundsMerged() const;
  // Returns the camera position from which a sphere, with the longest side of the bounding box as its diameter, fits within the
  // padding. cameraOffset: additional distance in m.
  engine::Vector3 GetCameraPosition(float cameraOffset = 0) const;
  void SetCamera(engine::Camera& camera, float cameraOffset = 0) const;
  void Declare(engine::Declaration& d) override;
};

// Renders thumbnails of objects and labels, isolated from the rest of the scene. The game doesn't call it yet, only a demo does;
// for cars, use VehicleThumbnails.
class ThumbnailGenerator {
 public:
  static int GetPadding(int width, int height);  // default padding in pixels
  // Renders an object, framed so that all of it is visible, in the colours of the garage. These colours stay active afterwards.
  static engine::Owned<engine::Texture> Create(
      const Thumbnail& framing, engine::Color background = {0, 0, 0, 1}, float cameraOffset = 0);
  // Renders the scene, with all layers, in front of the given background. The camera keeps this background afterwards.
  static engine::Owned<engine::Texture> Create(engine::Color background, int width, int height, engine::Camera& camera);
  // Renders what the camera shows, with its current settings.
  static engine::Owned<engine::Texture> Render(engine::Camera& camera, int width, int height);
  static engine::Owned<engine::Texture> RenderLabel(int width, int height, const std::string& label);  // white on transparent
};
