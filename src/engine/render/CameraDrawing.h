#pragma once
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/FrameValues.h"
#include "engine/render/LightTable.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Draws what one camera sees: shadows, solid things from near to far, sky, blended ones from far to near; then develops it.
//   CameraDrawingShadows.cpp  what the sun doesn't reach
class CameraDrawing {
 public:
  void Draw(Camera& camera, unsigned frame, int x, int y);  // x, y: the low left of its part of that frame buffer

  // For renderers that paint themselves, in their turn among the blended things.
  const FrameValues& Values() const { return values; }
  ShaderProgram& Use(Material& material, const Renderer& renderer, int kind = 0);
  Vector3 EyeVelocity() const { return eyeVelocity; }
  static void CountDraw(int triangles, int particles = 0);
  static void Send(const FrameValues& values);  // to all shaders
  static void DrawScreen();                     // a triangle over the whole picture, with the program in use

  // Drivers finish a program only when it is first drawn with, as it will be: these draw nothing with it, in its turn.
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
  struct LampBox {  // lamps that stand close together
    int first, last;
    Bounds box;  // all that they reach
  };

  void SetValues(const Camera& camera);
  void GroupLamps(const Camera& camera);
  Mesh& AsSeen(Mesh& mesh, const Renderer& renderer, float far) const;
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
  FrustumPlanes shadowPlanes;  // round all that the shadow map reaches
  float pixelsAtOneMetre = 0;
  std::vector<Renderer*> seen;
  std::vector<Item> solid, fading, blended;
  std::vector<LampBox> lampBoxes;    // of those that are laid on solid things apart
  ShaderProgram* program = nullptr;  // in use
};

}  // namespace engine
