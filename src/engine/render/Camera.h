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
  // How the camera's part of the screen or texture is cleared before drawing. Depth and Nothing both keep the picture that is
  // there.
  ENUM_IN_CLASS(Clear, Sky, Color, Depth, Nothing);

  float fieldOfView = 60;  // vertical, degrees
  bool orthographic = false;
  float orthographicSize = 5;    // half the height, metres
  float nearPlane = 0.3f;        // m
  float farPlane = 1000;         // m
  int cullingMask = -1;          // bit mask of the layers that it draws
  float depth = 0;               // order of drawing: cameras with a lower value draw first
  Vector4 viewport{0, 0, 1, 1};  // x, y, width, height: its part of the target, as fractions
  Clear clear = Clear::Sky;
  Color background{0.19f, 0.30f, 0.47f, 0};  // for Clear::Color
  Ref<RenderTexture> target;                 // null: the screen
  bool allowMultisampling = true;
  // Number of earlier pictures that the next picture is averaged with, each shifted by a part of a pixel. This smooths edges, thin
  // lines and sparks of a still view. The caller increases the number after each picture, and sets it to 0 to start again. Only for
  // cameras with a sky and without image effects.
  int accumulatedFrames = 0;

  static Ref<Camera> Main();                     // the first enabled one whose object's tag is "MainCamera"
  static Ref<Camera> Current();                  // the one that is drawing
  static const std::vector<Camera*>& Running();  // sorted by depth

  void Render();           // draws once, immediately, even if it is disabled
  int PixelWidth() const;  // width of the area that the camera draws: its part of the target
  int PixelHeight() const;
  // Width divided by height of the area that the camera draws.
  float Aspect() const { return aspect ? *aspect : float(PixelWidth()) / float(PixelHeight()); }
  void SetAspect(float widthByHeight) { aspect = widthByHeight; }  // for a picture that is stretched later
  void ResetAspect() { aspect.reset(); }                           // returns to the aspect of the area that the camera draws

  Matrix4 WorldToCamera() const;
  Matrix4 Projection() const;
  FrustumPlanes Planes() const;
  Vector3 WorldToViewport(Vector3 position) const;  // 0 to 1 from the bottom left; z: metres in front
  Vector3 WorldToScreen(Vector3 position) const;    // pixels from the bottom left of the target; z: metres in front
  Vector3 ViewportToWorld(Vector3 point) const;
  struct Ray {
    Vector3 origin;
    Vector3 direction;
  };
  Ray ScreenRay(Vector2 pixel) const;

  Vector3 Velocity() const { return velocity; }  // m/s, over the last frame; 0 after the camera was moved elsewhere

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  void MeasureVelocity();
  Vector2 TargetSize() const;  // pixels

  std::optional<float> aspect;
  Vector3 lastPosition{0};
  Vector3 velocity{0};
  int64_t lastFrame = -2;  // frame in which the velocity was last measured; -2, so that frame 0 doesn't count as the next one
};

// A component of a camera's object: the sky behind everything. Without it, or while it is disabled, ShaderGlobals define the sky.
class Skybox : public Component {
 public:
  Ref<Material> material;
  void Declare(Declaration& d) override;
};

// A component of a camera's object that changes the picture after the camera has drawn. Effects run in component order; disabled
// ones cost nothing.
class ImageEffect : public Component {
 public:
  virtual void Apply(RenderTexture& source, RenderTexture& destination) = 0;

  // ---- for Apply
  static void Copy(RenderTexture& source, RenderTexture& destination);
  static void Draw(RenderTexture& source, RenderTexture& destination, Material& material);  // reads the source as "_MainTex"
  static void Blend(RenderTexture& target, Material& material);                             // blends the material over the target
};

// Interface of components on a camera's object that draw into its target after everything else: fades, debug lines.
class AfterCamera {
 public:
  virtual void AtCameraDone(Camera& camera, RenderTexture& target) = 0;

 protected:
  ~AfterCamera() = default;
};

}  // namespace engine
