#pragma once
#include <cstdint>
#include <optional>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"
#include "engine/render/Frustum.h"
#include "engine/render/Material.h"

namespace engine {

// Looks along its object's z axis and draws what it sees: each frame while it is enabled, or when Render is called.
class Camera : public Component {
 public:
  static Ref<Camera> Main();                     // the first enabled camera whose object has the tag "MainCamera"
  static Ref<Camera> Current();                  // the camera that is drawing now
  static const std::vector<Camera*>& Running();  // all enabled cameras, in the order in which they draw

  // ---- what it sees
  float fieldOfView = 60;      // vertical, degrees
  bool orthographic = false;   // draws objects in the same size at each distance; fieldOfView has no effect then
  float orthographicSize = 5;  // half the visible height, m
  float nearPlane = 0.3f;      // m
  float farPlane = 1000;       // m
  int cullingMask = -1;        // bit mask of the layers that it draws

  // ---- where it draws
  Ref<RenderTexture> target;     // null: the screen
  Vector4 viewport{0, 0, 1, 1};  // its part of the target, as fractions: x and y of the bottom left, width, height
  float depth = 0;               // cameras with a lower depth draw first

  // ---- how it draws
  // What is behind the objects: the sky, a colour, or the picture that the target already has (both Depth and Nothing).
  ENUM_IN_CLASS(Clear, Sky, Color, Depth, Nothing);
  Clear clear = Clear::Sky;
  Color background{0.19f, 0.30f, 0.47f, 0};  // for Clear::Color
  bool allowMultisampling = true;            // false: edges stay jagged at every quality level
  // Number of earlier pictures that the next picture is averaged with, each shifted by a part of a pixel. This smooths edges, thin
  // lines and sparks of a still view. The caller increases the number after each picture, and sets it to 0 to start again. Only for
  // cameras with a sky and without image effects.
  int accumulatedFrames = 0;

  void Render();  // draws once, immediately, even if the camera is disabled

  // ---- the area that it draws: its part of the target
  int PixelWidth() const;
  int PixelHeight() const;
  // Width divided by height.
  float Aspect() const { return aspect ? *aspect : float(PixelWidth()) / float(PixelHeight()); }
  void SetAspect(float widthByHeight) { aspect = widthByHeight; }  // for a picture that is stretched later
  void ResetAspect() { aspect.reset(); }                           // uses the aspect ratio of the camera's area again

  // ---- positions in the world and in the picture
  Matrix4 WorldToCamera() const;
  Matrix4 Projection() const;
  FrustumPlanes Planes() const;
  Vector3 WorldToViewport(Vector3 position) const;  // 0 to 1 from the bottom left; z: metres in front
  Vector3 ViewportToWorld(Vector3 point) const;     // the inverse of WorldToViewport
  Vector3 WorldToScreen(Vector3 position) const;    // pixels from the bottom left of the target; z: metres in front
  struct Ray {
    Vector3 origin;
    Vector3 direction;
  };
  Ray ScreenRay(Vector2 pixel) const;  // the line on which everything appears at this pixel of the target

  Vector3 Velocity() const { return velocity; }  // m/s, over the last frame; 0 after the camera was moved elsewhere

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  void MeasureVelocity();      // called for each picture
  Vector2 TargetSize() const;  // pixels

  std::optional<float> aspect;  // width / height; empty: that of the camera's area
  Vector3 velocity{0};
  Vector3 lastPosition{0};
  std::optional<int64_t> lastFrame;  // frame in which position and velocity were measured
};

// A component of a camera's object: the sky behind everything. Without it, or while it is disabled, ShaderGlobals define the sky.
class Skybox : public Component {
 public:
  Ref<Material> material;
  void Declare(Declaration& d) override;
};

}  // namespace engine
