#pragma once
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/FrameValues.h"
#include "engine/render/LightTable.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Draws the view of one camera: shadows, solid objects from near to far, sky, blended objects from far to near. Develop turns the
// result into colours for the screen. CameraDrawingShadows.cpp draws the shadow map.
class CameraDrawing {
 public:
  void Draw(Camera& camera, unsigned frame, int x, int y);  // x, y: bottom left of its part of the framebuffer

  // For renderers that draw themselves, in their place among the blended objects.
  const FrameValues& Values() const { return values; }
  ShaderProgram& Use(Material& material, const Renderer& renderer, int kind = 0);
  Vector3 EyeVelocity() const { return eyeVelocity; }
  static void CountDraw(int triangles, int particles = 0);
  static void Send(const FrameValues& values);  // makes the values available to all shaders
  static void DrawScreen();                     // draws a triangle over the whole picture, with the current program

  // Drivers only finish a program at its first draw call, with the state of that call. A rehearsal draws nothing
  // with it, but in its usual place.
  struct Rehearsal {
    Ref<Shader> shader;
    ShaderProgram* program;
  };
  static inline Rehearsal rehearsal{};

 private:
  struct Item {
    Renderer* renderer;
    Material* material;
    MeshOnCard* mesh;
    MeshOnCard::Range range;
    float far;
    bool nearLamp;
  };

  void Collect(const Camera& camera);
  struct LampBox {  // a group of lamps close to each other
    int first, last;
    Bounds box;  // everything within their range
  };

  void SetValues(const Camera& camera);
  void GroupLamps(const Camera& camera);
  Mesh& SelectDetail(Mesh& mesh, const Renderer& renderer, float far) const;
  bool IsNearLamp(const Bounds& box) const;
  float PlaceShadowMap(const Camera& camera, int size);
  void DrawShadows(const Camera& camera);
  void DrawSolid(const Camera& camera);
  void DrawSky(const Camera& camera);
  void DrawLamps();
  void DrawBlended();
  void DrawFading();
  void DrawSmooth();
  void Develop(const Camera& camera, unsigned frame, int x, int y);
  void Draw(const Item& item);
  bool IsRehearsed(bool isBlended) const;
  void Rehearse();
  static void DrawNothing(ShaderProgram& program);

  LightTable* table = nullptr;
  FrameValues values{};
  Vector3 eyeVelocity{0};      // m/s
  FrustumPlanes shadowPlanes;  // bounds of the shadow map
  float pixelsAtOneMetre = 0;
  std::vector<Renderer*> seen;
  std::vector<Item> solid, fading, blended;
  std::vector<LampBox> lampBoxes;    // of the lamps that are drawn in a pass of their own
  ShaderProgram* program = nullptr;  // the current one
};

}  // namespace engine
