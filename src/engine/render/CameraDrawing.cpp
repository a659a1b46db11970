#include "engine/render/CameraDrawing.h"
#include <epoxy/gl.h>
#include "engine/core/Transform.h"

namespace engine {

void CameraDrawing::Draw(const Camera& camera, const Output& output) {
  SelectTargets(camera);
  SetValues(camera);
  lampGroups.clear();
  if (globalKeywords & Shader::SeparateLamps) GroupLamps(camera);
  Collect(camera);
  Shader::SetGlobalKeywords(globalKeywords);

  // The passes rely on this state, which the interface may have changed.
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glDepthFunc(GL_LESS);
  glDisable(GL_BLEND);
  glDisable(GL_SCISSOR_TEST);
  DrawShadows(camera);
  Send(values);
  DrawSolid(camera);
  DrawBlended();
  PostProcess(camera, output);
}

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

// ---- programs and items

void CameraDrawing::MakeCurrent(ShaderProgram& next) {
  program = &next;
  program->Use();
}

ShaderProgram& CameraDrawing::Use(Material& material, const Renderer& renderer, int kind) {
  const Ref<Shader> shader = material.GetShader() ? material.GetShader() : Shader::Default();
  ShaderProgram& wanted = shader->ProgramFor(material, &renderer.GetPropertyBlock(), kind);
  if (&wanted != program) MakeCurrent(wanted);
  program->SetValues(&renderer.GetPropertyBlock(), &material);
  return *program;
}

void CameraDrawing::SetFrontFace(const Matrix4& toWorld) {
  const bool isMirrored = glm::determinant(glm::mat3(toWorld)) < 0;
  glFrontFace(isMirrored ? GL_CCW : GL_CW);
}

void CameraDrawing::DrawItem(const Item& item) {
  const Renderer& renderer = *item.renderer;
  const Matrix4 toWorld = renderer.ToWorld();
  const bool isInShadowMap =
      renderer.receivesShadow && values.shadowStrength > 0 && Intersects(shadowPlanes, renderer.WorldBounds());
  ShaderProgram& used = Use(*item.material, renderer, item.range.surface);
  used.Set("model", toWorld);
  used.Set("lampsHere", item.isNearLamp ? values.lightCount : 0);
  used.Set("shadowsHere", isInShadowMap ? values.shadowStrength : 0);
  SetFrontFace(toWorld);
  glBindVertexArray(item.mesh->vertexArray);
  const size_t offset = size_t(item.range.first) * sizeof(uint32_t);
  glDrawElements(GL_TRIANGLES, item.range.count, GL_UNSIGNED_INT, reinterpret_cast<void*>(offset));
  CountDraw(item.range.count / 3);
}

// ---- solid objects and the sky

void CameraDrawing::DrawSolid(const Camera& camera) {
  targets->BeginSolid(/*keepsAlbedo=*/!lampGroups.empty());
  glEnable(GL_CULL_FACE);
  for (const Item& item : solid) DrawItem(item);
  if (IsWarmupDue(Pass::Solid)) DrawWarmup();
  if (camera.clear == Camera::Clear::Sky) DrawSky(camera);
}

void CameraDrawing::DrawSky(const Camera& camera) {
  static const Ref<Shader> sky = Shader::Find("Sky");
  const Matrix4 rotation = glm::mat4_cast(Inverse(camera.object->Transform()->Rotation()));
  MakeCurrent(IsWarmupDue(Pass::Sky) ? *warmupDraw.program : sky->ProgramFor({}));
  program->Set("toWorld", glm::inverse(projection * rotation));
  glDepthFunc(GL_LEQUAL);  // the sky lies on the far plane, so equal depths have to pass the test
  glDisable(GL_CULL_FACE);
  DrawFullScreen();
  CountDraw(1);
}

// ---- blended objects

CameraDrawing::BlendedKind CameraDrawing::KindOf(const Shader& shader) {
  if (shader.IsVolume()) return BlendedKind::Volume;
  return shader.IsForParticles() || shader.IsForRibbons() ? BlendedKind::SelfDrawn : BlendedKind::Mesh;
}

// Shaders return premultiplied alpha, so that the same blending works for smoke and light. Only Over changes the target's alpha.
void CameraDrawing::BeginBlending(Shader::Blend blend, BlendedKind kind) {
  if (blend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
  else if (blend == Shader::Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
  else glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

  // Particles and ribbons compare depths in the shader, to fade near surfaces.
  SetCapability(GL_DEPTH_TEST, kind != BlendedKind::SelfDrawn);
  // A volume is drawn by its inner faces, and only affects surfaces in front of them.
  const bool isVolume = kind == BlendedKind::Volume;
  SetCapability(GL_CULL_FACE, isVolume);
  glCullFace(isVolume ? GL_FRONT : GL_BACK);
  glDepthFunc(isVolume ? GL_GEQUAL : GL_LEQUAL);
}

void CameraDrawing::DrawBlendedItem(const Item& item) {
  if (item.mesh) {
    const Shader& shader = *item.material->GetShader();
    BeginBlending(shader.GetBlend(), KindOf(shader));
    DrawItem(item);
  } else {
    BeginBlending(Shader::Blend::Over, BlendedKind::SelfDrawn);
    item.renderer->Paint(*this);
  }
}

// Draws all fading objects. Writes their depth first, and then draws only the nearest surfaces: a half-transparent car doesn't show
// its seats.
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
}

void CameraDrawing::DrawBlended() {
  const bool isWarmupDue = IsWarmupDue(Pass::Blended);
  const bool hasItems = !blended.empty() || !fading.empty() || !lampGroups.empty() || isWarmupDue;
  targets->BeginBlended(/*readsDepth=*/hasItems);
  if (!hasItems) return;
  BindTexture(TextureUnit::Depths, targets->Depths());
  glEnable(GL_BLEND);
  glDepthMask(GL_FALSE);
  if (!lampGroups.empty()) DrawLamps();

  // Fading objects are drawn together, at the distance of the nearest one.
  float fadingDistance = Infinity;
  for (const Item& item : fading) fadingDistance = std::min(fadingDistance, item.distance);
  const auto firstNearer = std::ranges::find_if(blended, [&](const Item& item) { return item.distance < fadingDistance; });
  for (auto item = blended.begin(); item != firstNearer; ++item) DrawBlendedItem(*item);
  if (!fading.empty()) DrawFading();
  for (auto item = firstNearer; item != blended.end(); ++item) DrawBlendedItem(*item);

  if (isWarmupDue) {
    BeginBlending(warmupDraw.shader->GetBlend(), KindOf(*warmupDraw.shader));
    DrawWarmup();
  }
  glDepthMask(GL_TRUE);
  glCullFace(GL_BACK);
  glDisable(GL_BLEND);
}

}  // namespace engine
