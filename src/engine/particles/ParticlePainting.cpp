// How ParticleSystem draws its particles, in the world and on canvases.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/interface/Canvas.h"
#include "engine/interface/ParticleImage.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Overlay.h"
#include "engine/render/Shader.h"
#include "engine/window/Screen.h"

namespace engine {

static Material& MaterialOf(const ParticleSystem& system) {
  static Owned<Material> defaultMaterial = Material::Create("Particles");
  const Ref<Material> ownMaterial = system.SharedMaterial();
  return ownMaterial ? *ownMaterial : *defaultMaterial;
}

// Returns the vertices of a system. They are only valid until the next call, since all systems share the memory.
static const std::vector<ParticleVertex>& VerticesOf(ParticleSystem& system, const ParticleSystem::Viewer& viewer) {
  static std::vector<ParticleVertex> vertices;
  vertices.clear();
  system.AppendVertices(vertices, viewer);
  return vertices;
}

// Sends particles to the graphics card, and draws them with the current program.
static void SendAndDraw(const std::vector<ParticleVertex>& vertices) {
  static VertexStream stream({4, 4, 4, 4}, VertexStream::PerInstance);  // the numbers of a ParticleVertex, in groups of four
  stream.Send(vertices);
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(vertices.size()));
}

void ParticleSystem::DrawNothing() { SendAndDraw(std::vector<ParticleVertex>(1)); }

static void DrawParticles(const std::vector<ParticleVertex>& vertices) {
  SendAndDraw(vertices);
  const int count = int(vertices.size());
  CameraDrawing::CountDraw(/*triangles=*/count * 2, /*particles=*/count);
}

void ParticleSystem::Paint(CameraDrawing& drawing) {
  const auto& vertices = VerticesOf(*this, {.position = drawing.Values().eye, .velocity = drawing.EyeVelocity()});
  drawing.Use(MaterialOf(*this), *this, int(settings.look)).Set("soft", settings.soft);
  DrawParticles(vertices);
}

// ---- on canvases

// Returns the view and the light for particles on a canvas. The camera looks straight at the canvas, and one unit is a pixel of the
// Screen. The light comes from all sides, and more of it from the upper left.
static FrameValues CanvasFrameValues(int width, int height) {
  constexpr float maxDepth = 1e4f;  // greatest distance of a visible particle from the canvas, in pixels
  const Vector2 screen = Vector2(width, height) / Screen::InterfaceScale();
  FrameValues values{};
  values.viewProjection = glm::orthoLH_NO(0.f, screen.x, 0.f, screen.y, -maxDepth, maxDepth);
  values.eye = {screen / 2.f, -10 * maxDepth};
  values.cameraRight = Vector3Right;
  values.cameraUp = Vector3Up;
  values.nearPlane = 1;  // not used: with the keyword Flat, shaders read no depths
  values.farPlane = 2;
  values.resolution = {width, height};
  values.time = ShaderTime();

  values.ambientUp = Vector3(0.55f);
  values.ambientDown = values.ambientUp;
  values.sunDirection = Normalized(Vector3(-0.4f, 0.7f, -0.6f));
  values.sunColor = Vector3(0.6f);
  return values;
}

// Draws the particles over the canvas that contains their system.
class ParticleSystem::CanvasOverlay : public Overlay {
 public:
  explicit CanvasOverlay(ParticleSystem& system) : system(system) {}
  // A ParticleImage draws the particles of its system instead.
  bool IsShown() const override { return !system.particles.empty() && !system.object->Get<ParticleImage>(); }
  void Paint(int width, int height) override {
    const auto& vertices = VerticesOf(system, {});
    CameraDrawing::Send(CanvasFrameValues(width, height));
    UseProgram();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawParticles(vertices);
  }

 private:
  void UseProgram() {
    Shader::SetGlobalKeywords(Shader::Flat);
    Material& material = MaterialOf(system);
    const auto& ownValues = system.GetPropertyBlock();
    ShaderProgram& program = material.GetShader()->ProgramFor(material, &ownValues, int(system.settings.look));
    program.Use();
    program.SetValues(&ownValues, &material);
  }

  ParticleSystem& system;
};

// Defined here, since the compiler needs the full definition of CanvasOverlay, which only this file has.
ParticleSystem::ParticleSystem() = default;
ParticleSystem::~ParticleSystem() = default;

// Creates or removes the overlay, and sets the scale of the particles.
void ParticleSystem::AdaptToCanvas() {
  Ref<Canvas> canvas = CanvasOf(*object);
  while (canvas && !canvas->IsLayer()) canvas = canvas->Outer();  // only layers have a place in the drawing order

  if (!canvas) {
    pixelsPerUnit = 1;
    canvasOverlay = nullptr;
    return;
  }
  pixelsPerUnit = canvas->ScaleFactor();
  if (!canvasOverlay) canvasOverlay = std::make_unique<CanvasOverlay>(*this);
  canvasOverlay->order = canvas->Order();
}

}  // namespace engine
