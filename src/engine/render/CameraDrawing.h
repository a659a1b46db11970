#pragma once
#include <cstdint>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/FrameValues.h"
#include "engine/render/RenderTargets.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Draws the view of one camera: shadows, solid objects from near to far, sky, blended objects from far to near. Until then, colours
// are linear light. PostProcess adds glow and tone mapping, and writes the colours for the screen. CameraDrawingShadows.cpp draws
// the shadow map.
class CameraDrawing {
 public:
  void Draw(Camera& camera, unsigned framebuffer, int x, int y);  // x, y: bottom left of its part of the framebuffer

  // For renderers that draw themselves, in their place among the blended objects.
  const FrameValues& Values() const { return values; }
  // Makes the program for this material current, and sets its values. kind: see Shader::ProgramFor.
  ShaderProgram& Use(Material& material, const Renderer& renderer, int kind = 0);
  Vector3 EyeVelocity() const { return eyeVelocity; }
  // Adds a draw call to the statistics of the frame.
  static void CountDraw(int triangles, int particles = 0);
  static void Send(const FrameValues& values);  // makes the values available to all shaders
  static void DrawFullScreen();                 // draws a triangle over the whole picture, with the current program

  // Drivers only finish compiling a program at its first draw call, for the OpenGL state of that call. So that this doesn't delay a
  // frame of the game, something invisible is drawn with each new program, at the point where it is normally used.
  struct WarmupDraw {
    Ref<Shader> shader;
    ShaderProgram* program;
  };
  static inline WarmupDraw warmupDraw{};

  static inline Display::Counts counts{};  // of the frame that is being drawn

 private:
  struct Item {  // a part of a mesh with one material, or a renderer that draws itself (mesh: null)
    Renderer* renderer;
    Material* material;
    GpuMesh* mesh;
    GpuMesh::Range range;
    float distance;   // m; determines the drawing order
    bool isNearLamp;  // a lamp's light reaches it
  };

  void Collect(const Camera& camera);
  struct LampGroup {  // lamps close to each other
    int first;        // index in the lights of `values`
    int last;         // one past its end
    Bounds bounds;    // contains the range of each lamp
  };

  void SetValues(const Camera& camera);
  void GroupLamps(const Camera& camera);
  Mesh& SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const;
  bool IsNearLamp(const Bounds& bounds) const;
  float PlaceShadowMap(const Camera& camera, int size);
  void DrawShadows(const Camera& camera);
  void DrawSolid(const Camera& camera);
  void DrawSky(const Camera& camera);
  void DrawLamps();
  void DrawBlended();
  void DrawFading();
  void SmoothEdges();
  void PostProcess(const Camera& camera, unsigned framebuffer, int x, int y);
  void UseFinish(const Camera& camera, unsigned halo);
  void BeginOutput(const Camera& camera, int x, int y) const;
  void Draw(const Item& item);
  enum class Pass : uint8_t { Solid, Blended };
  bool IsWarmupDue(Pass pass) const;  // true if the program to warm up is used in this pass
  void DrawWarmup();
  static void DrawInvisible(ShaderProgram& program);

  RenderTargets* targets = nullptr;
  FrameValues values{};
  Vector3 eyeVelocity{0};      // m/s
  FrustumPlanes shadowPlanes;  // bounds of the shadow map
  float pixelsAtOneMetre = 0;
  std::vector<Renderer*> visible;
  std::vector<Item> solid;
  std::vector<Item> fading;  // solid ones with an opacity below 1
  std::vector<Item> blended;
  std::vector<LampGroup> lampGroups;  // of the lamps that are drawn in a pass of their own
  ShaderProgram* program = nullptr;   // the current one
};

}  // namespace engine
