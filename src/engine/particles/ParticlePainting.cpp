#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Frame.h"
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

static void Draw(const std::vector<ParticleVertex>& vertices) {
  static VertexStream stream({4, 4, 4, 4}, VertexStream::PerInstance);
  stream.Send(vertices);
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(vertices.size()));
  CameraDrawing::CountDraw(int(vertices.size()) * 2, int(vertices.size()));
}

void ParticleSystem::Paint(CameraDrawing& drawing) {
  static std::vector<ParticleVertex> vertices;
  vertices.clear();
  Write(vertices, {drawing.Values().eye, drawing.EyeVelocity()});
  drawing.Use(SharedMaterial() ? *SharedMaterial() : DefaultMaterial(), *this, int(settings.look)).Set("soft", settings.soft);
  Draw(vertices);
}

// ---- on canvases

// Draws the particles over the canvas that contains their system.
class ParticleSystem::CanvasOverlay : public Overlay {
 public:
  explicit CanvasOverlay(ParticleSystem& system) : system(system) {}
  // A ParticleImage draws the particles itself.
  bool IsShown() const override { return !system.particles.empty() && !system.object->Get<ParticleImage>(); }
  void Paint(int width, int height) override {
    static std::vector<ParticleVertex> vertices;
    vertices.clear();
    system.Write(vertices, {});
    FrameValues values{};  // even light from all sides, seen from far away
    const Vector2 screen = Vector2(width, height) / Screen::InterfaceScale();
    values.viewProjection = glm::orthoLH_NO(0.f, screen.x, 0.f, screen.y, -1e4f, 1e4f);
    values.eye = {screen / 2.f, -1e5f};
    values.cameraRight = Vector3Right;
    values.cameraUp = Vector3Up;
    values.time = float(std::fmod(Clock::time, 3600.));
    values.ambientUp = Vector3(0.55f);
    values.ambientDown = values.ambientUp;
    values.sunDirection = Normalized(Vector3(-0.4f, 0.7f, -0.6f));
    values.sunColor = Vector3(0.6f);
    values.nearPlane = 1;
    values.farPlane = 2;
    values.resolution = {width, height};
    CameraDrawing::Send(values);
    Material& material = system.SharedMaterial() ? *system.SharedMaterial() : DefaultMaterial();
    Shader::SetGlobalKeywords(Shader::Flat);
    ShaderProgram& program = material.GetShader()->ProgramFor(material, &system.GetPropertyBlock(), int(system.settings.look));
    program.Use();
    program.Set(&system.GetPropertyBlock(), &material);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    Draw(vertices);
  }

 private:
  ParticleSystem& system;
};

ParticleSystem::ParticleSystem() = default;
ParticleSystem::~ParticleSystem() = default;

void ParticleSystem::FindCanvas() {
  Ref<Canvas> canvas = CanvasOf(*object);
  while (canvas && !canvas->IsSeparate() && !canvas->IsRoot()) canvas = canvas->Outer();
  pixelsPerUnit = canvas ? canvas->ScaleFactor() : 1;
  if (!canvas) return canvasOverlay.reset();
  if (!canvasOverlay) canvasOverlay = std::make_unique<CanvasOverlay>(*this);
  canvasOverlay->order = canvas->Order();
}

}  // namespace engine
