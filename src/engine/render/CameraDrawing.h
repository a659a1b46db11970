#pragma once
#include <cstdint>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/FrameValues.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/RenderTargets.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Draws the view of one camera: shadows, solid objects from near to far, sky, blended objects from far to near. These passes write
// linear light. PostProcess adds glow and tone mapping, and writes the colours for the screen.
class CameraDrawing {
 public:
  struct Output {
    unsigned framebuffer;  // OpenGL name
    int x = 0;             // bottom left of the camera's part of the framebuffer, in pixels
    int y = 0;
  };
  void Draw(const Camera& camera, const Output& output);

  // ---- for renderers that draw themselves, in Renderer::Paint
  const FrameValues& Values() const { return values; }
  Vector3 EyeVelocity() const { return eyeVelocity; }  // m/s, of the camera
  // Makes the program for this material current, and sets its values. kind: see Shader::ProgramFor.
  ShaderProgram& Use(Material& material, const Renderer& renderer, int kind = 0);

  // ---- for everything that is drawn, also on canvases
  static void Send(const FrameValues& values);              // makes the values available to all shaders
  static void DrawFullScreen();                             // draws a triangle over the whole viewport, with the current program
  static void CountDraw(int triangles, int particles = 0);  // adds a draw call to `counts`
  static inline Display::Counts counts{};                   // statistics of the frame that is being drawn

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
  enum class Pass : uint8_t { Solid, Sky, Blended, Screen };
  enum class BlendedKind : uint8_t {
    Mesh,
    Volume,     // a box that changes the surfaces inside it, such as the light of a lamp
    SelfDrawn,  // particles and ribbons
  };

  // ---- preparation, in CameraDrawingValues.cpp
  void SelectTargets(const Camera& camera);
  void SetValues(const Camera& camera);
  // True if the picture stays transparent where nothing is drawn: then it is blended with what is behind it.
  static bool HasTransparentBackground(const Camera& camera) { return camera.clear != Camera::Clear::Sky; }

  // ---- items, in CameraDrawingItems.cpp
  void Collect(const Camera& camera);
  void AddMesh(Renderer& renderer, Mesh& mesh);
  Mesh& SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const;
  bool IsNearLamp(const Bounds& bounds) const;

  // ---- the shadow map, in CameraDrawingShadows.cpp
  void DrawShadows(const Camera& camera);
  void PlaceShadowMap(const Camera& camera, int size);

  // ---- passes that write linear light
  void DrawSolid(const Camera& camera);
  void DrawSky(const Camera& camera);
  void DrawBlended();
  static BlendedKind KindOf(const Shader& shader);
  static void BeginBlending(Shader::Blend blend, BlendedKind kind);
  void DrawBlendedItem(const Item& item);
  void DrawFading();
  void DrawItem(const Item& item);
  static void SetFrontFace(const Matrix4& toWorld);  // mirrored objects have reversed triangles
  void MakeCurrent(ShaderProgram& next);

  // ---- lamps, in CameraDrawingLamps.cpp
  void GroupLamps(const Camera& camera);
  void DrawLamps();

  // ---- warming up programs, in CameraDrawingWarmup.cpp
  static bool IsWarmupDue(Pass pass);  // true if the program to warm up is made for this pass
  void DrawWarmup();
  static void DrawInvisible(ShaderProgram& used);

  // ---- colours for the screen, in CameraDrawingFinish.cpp
  void PostProcess(const Camera& camera, const Output& output);
  void UseFinish(const Camera& camera, unsigned halo);
  void SmoothEdges(const Camera& camera, const Output& output);
  void DrawIntoOutput(const Camera& camera, const Output& output) const;
  void BindOutput(const Output& output) const;
  static bool BlendsWithOutput(const Camera& camera);  // true if the output keeps a part of its previous picture

  // ---- the current picture
  RenderTargets* targets = nullptr;
  ShaderProgram* program = nullptr;  // the current one
  FrameValues values{};
  uint32_t globalKeywords = 0;  // shader keywords for everything in this picture, such as Shader::InHall
  Matrix4 projection{1};        // the camera's, shifted for Camera::accumulatedFrames
  Vector3 eyeVelocity{0};       // m/s
  float pixelsAtOneMeter = 0;   // height in pixels of one meter at a distance of one meter

  // ---- the shadow map
  FrustumPlanes shadowPlanes;  // the area that it covers
  float shadowPixel = 0;       // m; width of its pixels

  // ---- what is drawn
  std::vector<Renderer*> visible;
  std::vector<Item> solid;
  std::vector<Item> fading;  // solid items with an opacity below 1
  std::vector<Item> blended;
  std::vector<LampGroup> lampGroups;  // groups of the lamps that are drawn in a separate pass
};

}  // namespace engine
