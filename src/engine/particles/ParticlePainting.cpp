// How ParticleSystem draws its particles, in the world and on canvases.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/interface/Canvas.h"
#include "engine/interface/ParticleImage.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"
#include "engine/window/Screen.h"

namespace engine {

static Material& DefaultMaterial() {
  static Owned<Material> material = Material::Create("Particles");
  return *material;
}

static void SendAndDraw(const std::vector<ParticleVertex>& vertices) {
  static VertexStream stream({4, 4, 4, 4}, VertexStream::PerInstance);  // the numbers of a ParticleVertex, in groups of four
  stream.Send(vertices);
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(vertices.size()));
}

static void DrawAndCount(const std::vector<ParticleVertex>& vertices) {
  SendAndDraw(vertices);
  CameraDrawing::CountDraw(int(vertices.size()) * 2, int(vertices.size()));
}

void ParticleSystem::DrawNothing() { SendAndDraw(std::vector<ParticleVertex>(1)); }

// Returns the vertices of a system. They are only valid until the next call, since all systems share the memory.
static const std::vector<ParticleVertex>& VerticesOf(ParticleSystem& system, const ParticleSystem::Viewer& viewer) {
  static std::vector<ParticleVertex> vertices;
  vertices.clear();
  system.AppendVertices(vertices, viewer);
  return vertices;
}

void ParticleSystem::Paint(CameraDrawing& drawing) {
  const auto& vertices = VerticesOf(*this, {drawing.Values().eye, drawing.EyeVelocity()});
  drawing.Use(SharedMaterial() ? *SharedMaterial() : DefaultMaterial(), *this, int(settings.look)).Set("soft", settings.soft);
  DrawAndCount(vertices);
}

// ---- on canvases

// Returns the view and light for particles on a canvas. The view is straight, in pixels of the Screen. The light comes from all
// sides, and more of it from the upper left.
static FrameValues CanvasFrameValues(int width, int height) {
  constexpr float maxDepth = 1e4f;  // greatest distance of a visible particle from the canvas, in pixels
  const Vector2 screen = Vector2(width, height) / Screen::InterfaceScale();
  FrameValues values{};
  values.viewProjection = glm::orthoLH_NO(0.f, screen.x, 0.f, screen.y, -maxDepth, maxDepth);
  values.eye = {screen / 2.f, -10 * maxDepth};
  values.cameraRight = Vector3Right;
  values.cameraUp = Vector3Up;
  values.time = ShaderTime();
  values.ambientUp = Vector3(0.55f);
  values.ambientDown = values.ambientUp;
  values.sunDirection = Normalized(Vector3(-0.4f, 0.7f, -0.6f));
  values.sunColor = Vector3(0.6f);
  values.nearPlane = 1;  // not used: with the keyword Flat, shaders read no depths
  values.farPlane = 2;
  values.resolution = {width, height};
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
    Material& material = system.SharedMaterial() ? *system.SharedMaterial() : DefaultMaterial();
    Shader::SetGlobalKeywords(Shader::Flat);
    ShaderProgram& program = material.GetShader()->ProgramFor(material, &system.GetPropertyBlock(), int(system.settings.look));
    program.Use();
    program.SetValues(&system.GetPropertyBlock(), &material);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawAndCount(vertices);
  }

 private:
  ParticleSystem& system;
};

// The constructor is defined here, since CanvasOverlay is only complete in this file.
ParticleSystem::ParticleSystem() = default;
ParticleSystem::~ParticleSystem() = default;

// Creates the overlay for a system below a canvas, or removes it.
void ParticleSystem::UpdateCanvasOverlay() {
  // The innermost canvas that is painted on its own: only that has a place in the drawing order.
  Ref<Canvas> canvas = CanvasOf(*object);
  while (canvas && !canvas->IsSeparate() && !canvas->IsRoot()) canvas = canvas->Outer();
  pixelsPerUnit = canvas ? canvas->ScaleFactor() : 1;
  if (!canvas) return canvasOverlay.reset();
  if (!canvasOverlay) canvasOverlay = std::make_unique<CanvasOverlay>(*this);
  canvasOverlay->order = canvas->Order();
}

}  // namespace engine
