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

// Draws the view of one camera: shadows, solid objects from near to far, sky, blended objects from far to near. These passes write
// linear light. PostProcess adds glow and tone mapping, and writes the colours for the screen.
class CameraDrawing {
 public:
  void Draw(Camera& camera, unsigned framebuffer, int x, int y);  // x, y: bottom left of its part of the framebuffer

  // ---- for renderers that draw themselves, in Renderer::Paint
  const FrameValues& Values() const { return values; }
  // Makes the program for this material current, and sets its values. kind: see Shader::ProgramFor.
  ShaderProgram& Use(Material& material, const Renderer& renderer, int kind = 0);
  Vector3 EyeVelocity() const { return eyeVelocity; }  // m/s, of the camera

  // ---- for all passes
  // Adds a draw call to the statistics of the frame.
  static void CountDraw(int triangles, int particles = 0);
  static void Send(const FrameValues& values);  // makes the values available to all shaders
  static void DrawFullScreen();                 // draws a triangle over the whole picture, with the current program

  static inline Display::Counts counts{};  // statistics of the frame that is being drawn

  // ---- for ShaderWarmup
  // Drivers only finish compiling a program at its first draw call, for the OpenGL state of that call. That would delay a frame of
  // the game. So ShaderWarmup puts a new program here and draws a picture: CameraDrawing then draws something invisible with that
  // program, in the pass for which the program is made.
  struct WarmupDraw {
    Ref<Shader> shader;
    ShaderProgram* program;
  };
  static inline WarmupDraw warmupDraw{};

 private:
  struct Item {  // a part of a mesh with one material, or a renderer that draws itself (mesh: null)
    Renderer* renderer;
    Material* material = nullptr;
    GpuMesh* mesh = nullptr;
    GpuMesh::Range range{};
    float distance = 0;       // m; determines the drawing order
    bool isNearLamp = false;  // a lamp's light reaches the mesh
  };
  struct LampGroup {  // lamps close to each other
    int first;        // index in the lights of `values`
    int end;          // one past the last lamp
    Bounds bounds;    // contains the range of each lamp
  };
  enum class Pass : uint8_t { Solid, Blended };

  void SetValues(const Camera& camera);
  // True if the picture stays transparent where nothing is drawn: then it is blended with what is behind it.
  static bool HasTransparentBackground(const Camera& camera) { return camera.clear != Camera::Clear::Sky; }

  // ---- items, in CameraDrawingItems.cpp
  void Collect(const Camera& camera);
  void AddMesh(Renderer& renderer, Mesh& mesh, Vector3 eye);
  Mesh& SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const;
  bool IsNearLamp(const Bounds& bounds) const;

  // ---- lamps, in CameraDrawingLamps.cpp
  void GroupLamps(const Camera& camera);
  void DrawLamps();

  // ---- the shadow map, in CameraDrawingShadows.cpp
  void DrawShadows(const Camera& camera);
  void PlaceShadowMap(const Camera& camera, int size);

  // ---- passes
  void DrawSolid(const Camera& camera);
  void DrawSky(const Camera& camera);
  void DrawBlended();
  static void BeginBlending(Shader::Blend blend, bool isMesh, bool isVolume);
  void DrawFading();
  void DrawItem(const Item& item);
  static void SetFrontFace(const Matrix4& toWorld);  // mirrored objects have reversed triangles
  bool IsWarmupDue(Pass pass) const;                 // true if the program to warm up is used in this pass
  void DrawWarmup();
  static void DrawInvisible(ShaderProgram& used);

  // ---- colours for the screen, in CameraDrawingFinish.cpp
  void PostProcess(const Camera& camera, unsigned framebuffer, int x, int y);
  void UseFinish(const Camera& camera, unsigned halo);
  static bool IsBlended(const Camera& camera);  // true if the new picture is blended with the existing one
  void BeginOutput(const Camera& camera, int x, int y) const;
  void SmoothEdges();

  RenderTargets* targets = nullptr;
  FrameValues values{};
  uint32_t keywords = 0;       // shader keywords that apply to everything in this picture, such as Shader::InHall
  Vector3 eyeVelocity{0};      // m/s
  float pixelsAtOneMeter = 0;  // height in pixels of one meter at a distance of one meter

  FrustumPlanes shadowPlanes;  // the area that the shadow map covers
  float shadowPixel = 0;       // m; width of its pixels

  std::vector<Renderer*> visible;
  std::vector<Item> solid;
  std::vector<Item> fading;  // solid items with an opacity below 1
  std::vector<Item> blended;
  std::vector<LampGroup> lampGroups;  // groups of the lamps that are drawn in a separate pass
  ShaderProgram* program = nullptr;   // the current one
};

}  // namespace engine
