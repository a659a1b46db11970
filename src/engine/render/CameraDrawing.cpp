#include "engine/render/CameraDrawing.h"
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Lines.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"
#include "engine/render/Shapes.h"

namespace engine {

void CameraDrawing::CountDraw(int triangles, int particles) {
  ++counts.draws;
  counts.triangles += triangles;
  counts.particles += particles;
}

void CameraDrawing::DrawFullScreen() {
  // The vertex shader computes the three corners, but OpenGL demands a vertex array.
  static GlObject emptyVertexArray;
  if (!emptyVertexArray) emptyVertexArray = GlObject(GlObject::VertexArray);
  glBindVertexArray(emptyVertexArray);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

// ---- values

// Returns true if roads show neither snow nor reflections of shop windows, which appear at night, on wet roads and in puddles.
static bool AreRoadsBare(const FrameValues& values) {
  static const PropertyId snow = "_SnowOnRoad", shops = "_Shops";
  constexpr float puddle = .6f;    // wetness that a puddle adds, as in surface.frag
  constexpr float minShine = .2f;  // reflections are visible from this product on, as in surface.frag
  const bool areShopsReflected = ShaderGlobals().GetFloat(shops) > 0 && values.litWindows * (values.wet + puddle) >= minShine;
  return ShaderGlobals().GetFloat(snow) <= 0 && !areShopsReflected;
}

// Returns the keywords for all shaders of this picture. With these, shaders leave out effects that the picture doesn't need, since
// software rendering executes every branch.
static uint32_t GlobalKeywordsFor(const FrameValues& values) {
  const bool isInHall = values.IsInHall();
  uint32_t keywords = Shader::KeywordsOfQuality(isInHall);
  if (isInHall) keywords |= Shader::InHall;
  if (AreRoadsBare(values)) keywords |= Shader::BareRoad;
  return keywords;
}

// Shifts the view by another part of a pixel for each accumulated picture (see Camera::accumulatedFrames); the first one isn't
// shifted. The steps are those of the R2 sequence, which distributes any number of points evenly.
static Matrix4 JitteredProjection(const Camera& camera) {
  constexpr Vector2 step(.7549f, .5698f);
  const Vector2 jitter = glm::fract(Vector2(.5f) + float(camera.accumulatedFrames) * step) - .5f;
  const Vector2 size(camera.PixelWidth(), camera.PixelHeight());
  return glm::translate(Matrix4(1), Vector3(jitter * 2.f / size, 0)) * camera.Projection();
}

void CameraDrawing::SetValues(const Camera& camera) {
  const Matrix4 viewMatrix = camera.WorldToCamera();
  const Matrix4 axes = glm::transpose(viewMatrix);  // of the camera, in the world
  values.viewProjection = JitteredProjection(camera) * viewMatrix;
  values.eye = camera.object->Transform()->Position();
  values.cameraMovement = camera.Velocity() * Clock::delta;
  values.samples = float(targets->samples);
  values.time = ShaderTime();
  values.cameraRight = Vector3(axes[0]);
  values.cameraUp = Vector3(axes[1]);
  values.nearPlane = camera.nearPlane;
  values.farPlane = camera.farPlane;
  values.resolution = {targets->width, targets->height};
  pixelsAtOneMeter = camera.orthographic ? Infinity : camera.Projection()[1][1] * float(targets->height) / 2;
  eyeVelocity = camera.Velocity();
  SetLighting(values, camera);

  lampGroups.clear();
  keywords = GlobalKeywordsFor(values);
  if (keywords & Shader::SeparateLamps) GroupLamps(camera);
}

void CameraDrawing::Send(const FrameValues& values) {
  static GlObject buffer;
  if (!buffer) buffer = GlObject(GlObject::Buffer);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_STREAM_DRAW);
}

// ---- drawing

ShaderProgram& CameraDrawing::Use(Material& material, const Renderer& renderer, int kind) {
  const Ref<Shader> shader = material.GetShader() ? material.GetShader() : Shader::Default();
  ShaderProgram& wanted = shader->ProgramFor(material, &renderer.GetPropertyBlock(), kind);
  if (&wanted != program) {
    program = &wanted;
    program->Use();
  }
  program->SetValues(&renderer.GetPropertyBlock(), &material);
  return *program;
}

void CameraDrawing::SetFrontFace(const Matrix4& toWorld) {
  const bool isMirrored = glm::determinant(glm::mat3(toWorld)) < 0;
  glFrontFace(isMirrored ? GL_CCW : GL_CW);
}

void CameraDrawing::DrawItem(const Item& item) {
  const Matrix4 toWorld = item.renderer->ToWorld();
  const bool isInShadowMap =
      item.renderer->receivesShadow && values.shadowStrength > 0 && IsInside(shadowPlanes, item.renderer->WorldBounds());
  ShaderProgram& used = Use(*item.material, *item.renderer, item.range.surface);
  used.Set("model", toWorld);
  used.Set("lampsHere", item.isNearLamp ? values.lightCount : 0);
  used.Set("shadowsHere", isInShadowMap ? values.shadowStrength : 0);
  SetFrontFace(toWorld);
  glBindVertexArray(item.mesh->vertexArray);
  glDrawElements(GL_TRIANGLES, item.range.count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(item.range.first) * 4));
  CountDraw(item.range.count / 3);
}

void CameraDrawing::DrawInvisible(ShaderProgram& used) {
  used.Set("model", Matrix4(0));  // shrinks the mesh to a point
  glBindVertexArray(Upload(*SquareMesh()).vertexArray);
  glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
}

bool CameraDrawing::IsWarmupDue(Pass pass) const {
  const Shader* shader = warmupDraw.shader.Get();
  if (!shader || shader->IsForSky() || shader->IsForScreen()) return false;
  return pass == (shader->GetBlend() == Shader::Blend::None ? Pass::Solid : Pass::Blended);
}

// Draws something invisible with a new program, so that the program is ready once it is needed: particles, a ribbon or a mesh,
// since the vertices must have the format that the program expects.
void CameraDrawing::DrawWarmup() {
  program = warmupDraw.program;
  program->Use();
  program->SetValues(nullptr, nullptr);
  if (warmupDraw.shader->IsForParticles()) ParticleSystem::DrawNothing();
  else if (warmupDraw.shader->IsForRibbons()) LineRenderer::DrawNothing();
  else DrawInvisible(*program);
}

void CameraDrawing::DrawSolid(const Camera& camera) {
  targets->BeginSolid(!lampGroups.empty());
  glEnable(GL_CULL_FACE);
  for (const Item& item : solid) DrawItem(item);
  if (IsWarmupDue(Pass::Solid)) DrawWarmup();
  if (camera.clear == Camera::Clear::Sky) DrawSky(camera);
}

void CameraDrawing::DrawSky(const Camera& camera) {
  static const Ref<Shader> sky = Shader::Find("Sky");
  const Matrix4 rotation = glm::mat4_cast(Inverse(camera.object->Transform()->Rotation()));
  // While a sky shader is warmed up, its program is used instead of the usual sky program.
  program = warmupDraw.shader && warmupDraw.shader->IsForSky() ? warmupDraw.program : &sky->ProgramFor({});
  program->Use();
  program->Set("toWorld", glm::inverse(JitteredProjection(camera) * rotation));
  glDepthFunc(GL_LEQUAL);  // the sky lies on the far plane, so equal depths have to pass the test
  glDisable(GL_CULL_FACE);
  DrawFullScreen();
  CountDraw(1);
}

// Shaders return premultiplied alpha, so that the same blending works for smoke and light. Only Over changes the target's alpha.
void CameraDrawing::BeginBlending(Shader::Blend blend, bool isMesh, bool isVolume) {
  if (blend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
  else if (blend == Shader::Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
  else glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  SetCapability(GL_CULL_FACE, isVolume);
  SetCapability(GL_DEPTH_TEST, isMesh);           // particles and ribbons compare depths in the shader, to fade near surfaces
  glDepthFunc(isVolume ? GL_GEQUAL : GL_LEQUAL);  // a volume only affects surfaces in front of its inner faces
  glCullFace(isVolume ? GL_FRONT : GL_BACK);
}

// Draws all fading objects, and empties their list. Writes the depth first, then draws only the nearest surfaces: a
// half-transparent car doesn't show its seats.
void CameraDrawing::DrawFading() {
  glEnable(GL_CULL_FACE);
  glCullFace(GL_BACK);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
  for (const Item& item : fading) DrawItem(item);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDepthMask(GL_FALSE);
  glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  for (const Item& item : fading) {
    glBlendColor(0, 0, 0, item.renderer->opacity);
    DrawItem(item);
  }
  fading.clear();
}

void CameraDrawing::DrawBlended() {
  const bool isWarmupDue = IsWarmupDue(Pass::Blended);
  const bool hasItems = !blended.empty() || !fading.empty() || isWarmupDue || !lampGroups.empty();
  targets->BeginBlended(hasItems);
  if (!hasItems) return;
  BindTexture(TextureUnit::Depths, targets->Depths());
  glEnable(GL_BLEND);
  glDepthMask(GL_FALSE);
  if (!lampGroups.empty()) DrawLamps();

  // Fading objects are drawn together, at the distance of the nearest one.
  float nearestFading = Infinity;
  for (const Item& item : fading) nearestFading = std::min(nearestFading, item.distance);
  for (const Item& item : blended) {
    if (!fading.empty() && item.distance < nearestFading) DrawFading();
    if (item.mesh) {
      const Shader& shader = *item.material->GetShader();
      BeginBlending(shader.GetBlend(), /*isMesh=*/true, shader.IsVolume());
      DrawItem(item);
    } else {
      BeginBlending(Shader::Blend::Over, /*isMesh=*/false, /*isVolume=*/false);
      item.renderer->Paint(*this);
    }
  }
  if (!fading.empty()) DrawFading();

  if (isWarmupDue) {
    BeginBlending(warmupDraw.shader->GetBlend(), warmupDraw.shader->IsForMeshes(), warmupDraw.shader->IsVolume());
    DrawWarmup();
  }
  glDepthMask(GL_TRUE);
  glCullFace(GL_BACK);
  glDisable(GL_BLEND);
}

void CameraDrawing::Draw(Camera& camera, unsigned framebuffer, int x, int y) {
  const int wantedSamples = std::max(Quality().samples, camera.target ? camera.target->Samples() : 0);
  const int samples = camera.allowMultisampling ? wantedSamples : 0;
  const bool needsAlpha = HasTransparentBackground(camera);  // low precision has no alpha channel
  const bool isLowPrecision = !Quality().IsSmooth() && !needsAlpha;
  targets = &RenderTargets::For(camera.PixelWidth(), camera.PixelHeight(), samples, isLowPrecision);
  SetValues(camera);
  Collect(camera);
  Shader::SetGlobalKeywords(keywords);

  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glDepthFunc(GL_LESS);
  glDisable(GL_BLEND);
  glDisable(GL_SCISSOR_TEST);
  DrawShadows(camera);
  Send(values);
  DrawSolid(camera);
  DrawBlended();
  PostProcess(camera, framebuffer, x, y);
}

}  // namespace engine
