#include "engine/render/CameraDrawing.h"
#include <epoxy/gl.h>
#include <array>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"
#include "engine/render/Shapes.h"

namespace engine {

static Material& DefaultMaterial() {
  static Owned<Material> material = Material::Create(Shader::Default());
  return *material;
}

void CameraDrawing::CountDraw(int triangles, int particles) {
  ++counts.draws;
  counts.triangles += triangles;
  counts.particles += particles;
}

void CameraDrawing::DrawFullScreen() {
  static GlObject emptyVertexArray;
  if (!emptyVertexArray) emptyVertexArray = GlObject(GlObject::VertexArray);
  glBindVertexArray(emptyVertexArray);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

// ---- finding visible objects

void CameraDrawing::Collect(const Camera& camera) {
  constexpr float minEndlessRadius = 400;  // m
  visible.clear();
  solid.clear();
  fading.clear();
  blended.clear();
  Renderer::Find(camera.Planes(), camera.cullingMask, visible);
  const Vector3 eye = camera.object->Transform()->Position();
  for (Renderer* r : visible) {
    if (r->isShadowOnly) continue;
    const Bounds bounds = r->WorldBounds();
    // Blended objects are sorted by their centres. An endless floor is behind everything that stands on it.
    const float distance = Distance(glm::clamp(eye, bounds.Min(), bounds.Max()), eye);
    const float radius = Magnitude(bounds.extents);
    const float centreDistance = radius > minEndlessRadius ? radius : Distance(bounds.center, eye);
    Mesh* mesh = r->GetMesh();
    if (!mesh) {
      // Sorted by the emitter's position, so that the particle systems of one effect keep the order of their creation.
      if (r->DrawsItself())
        blended.push_back({r, nullptr, nullptr, {}, Distance(r->object->Transform()->Position(), eye), /*isNearLamp=*/true});
      continue;
    }
    if (IsEmpty(*mesh)) continue;
    GpuMesh& gpuMesh = Upload(SelectDetail(*mesh, *r, distance));
    const bool isNearLamp = IsNearLamp(bounds);
    // Roads and streets surround everything on them. They are drawn later, so that hidden parts of them cost nothing.
    const float groundOffset = radius * .4f + float(mesh->isGround);
    for (const GpuMesh::Range& range : gpuMesh.ranges) {
      Material* material = size_t(range.part) < r->materials.size() ? r->materials[size_t(range.part)].Get() : nullptr;
      if (!material) material = &DefaultMaterial();
      const Shader* shader = material->GetShader().Get();
      if (shader && shader->GetBlend() != Shader::Blend::None) {
        // Volumes are applied to solid surfaces, and so drawn before other blended objects.
        const float sortDistance = shader->IsVolume() ? Infinity : centreDistance;
        blended.push_back({r, material, &gpuMesh, range, sortDistance, isNearLamp});
      } else if (r->opacity < 1) fading.push_back({r, material, &gpuMesh, range, centreDistance, isNearLamp});
      else solid.push_back({r, material, &gpuMesh, range, distance + groundOffset, isNearLamp});
    }
  }
  std::sort(solid.begin(), solid.end(), [](const Item& a, const Item& b) { return a.distance < b.distance; });
  std::stable_sort(blended.begin(), blended.end(), [](const Item& a, const Item& b) { return a.distance > b.distance; });
}

// Selects the coarsest copy whose grid is too fine to be seen at that distance.
Mesh& CameraDrawing::SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const {
  Mesh* detail = &mesh;
  if (!mesh.nextLod) return mesh;
  const float maxStepPixels = Quality().level < 2 ? 3.3f : 2.5f;
  const float pixelsPerMetre = Magnitude(Vector3(renderer.ToWorld()[0])) * pixelsAtOneMetre / std::max(distance, .01f);
  while (detail->nextLod && detail->nextLod->gridSize * pixelsPerMetre < maxStepPixels) detail = detail->nextLod.get();
  return *detail;
}

bool CameraDrawing::IsNearLamp(const Bounds& bounds) const {
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Vector3 lamp(values.lightPositions[i]);
    if (Distance(glm::clamp(lamp, bounds.Min(), bounds.Max()), lamp) < values.lightPositions[i].w) return true;
  }
  return false;
}

// True if roads show neither snow nor reflections of shop windows. At night, these appear on wet roads and in puddles: the
// constants are those of surface.frag.
static bool AreRoadsBare(const FrameValues& values) {
  static const PropertyId snow = "_SnowOnRoad", shops = "_Shops";
  constexpr float puddle = .6f, minShine = .2f;
  const bool areShopsReflected = ShaderGlobals().GetFloat(shops) > 0 && values.litWindows * (values.wet + puddle) >= minShine;
  return ShaderGlobals().GetFloat(snow) <= 0 && !areShopsReflected;
}

// Shaders leave out what nothing in this picture needs, since software rendering executes every branch.
static uint32_t GlobalKeywordsFor(const FrameValues& values) {
  const bool isInHall = values.hall.y > 0;
  uint32_t keywords = Shader::KeywordsOfQuality(isInHall);
  if (isInHall) keywords |= Shader::InHall;
  if (AreRoadsBare(values)) keywords |= Shader::BareRoad;
  return keywords;
}

// Shifts the view by a part of a pixel each time. The steps, fractions of a pixel, distribute the shifts evenly for any number of
// pictures.
static Matrix4 JitteredProjection(const Camera& camera) {
  const Vector2 jitter = glm::fract(Vector2(.5f) + float(camera.accumulatedFrames) * Vector2(.7549f, .5698f)) - .5f;
  const Vector2 size(camera.PixelWidth(), camera.PixelHeight());
  return glm::translate(Matrix4(1), Vector3(jitter * 2.f / size, 0)) * camera.Projection();
}

void CameraDrawing::SetValues(const Camera& camera) {
  const Matrix4 viewMatrix = camera.WorldToCamera(), axes = glm::transpose(viewMatrix);
  values.viewProjection = JitteredProjection(camera) * viewMatrix;
  values.eye = camera.object->Transform()->Position();
  values.cameraMovement = camera.Velocity() * Clock::delta;
  values.samples = float(targets->samples);
  values.time = float(std::fmod(Clock::time, 3600.));  // precise enough even after days
  values.cameraRight = Vector3(axes[0]);
  values.cameraUp = Vector3(axes[1]);
  values.nearPlane = camera.nearPlane;
  values.farPlane = camera.farPlane;
  values.resolution = {targets->width, targets->height};
  pixelsAtOneMetre = camera.orthographic ? Infinity : camera.Projection()[1][1] * float(targets->height) / 2;
  eyeVelocity = camera.Velocity();
  SetLighting(values, camera);
  lampGroups.clear();
  if (GlobalKeywordsFor(values) & Shader::SeparateLamps) GroupLamps(camera);
}

// Sorts the lamps in `values` by group, and removes those that light nothing in view.
void CameraDrawing::GroupLamps(const Camera& camera) {
  lampGroups.clear();
  const FrameValues all = values;
  std::vector<int> remaining;
  for (int i = 0; i < int(all.lightCount); ++i)
    if (IsInside(camera.Planes(), {Vector3(all.lightPositions[i]), Vector3(all.lightPositions[i].w)})) remaining.push_back(i);
  int count = 0;
  while (!remaining.empty()) {
    const Vector4 lamp = all.lightPositions[remaining.front()];
    LampGroup group{count, count, {Vector3(lamp), Vector3(lamp.w)}};
    std::erase_if(remaining, [&](int i) {
      const Vector4 other = all.lightPositions[i];
      if (Distance(Vector3(other), Vector3(lamp)) > std::min(lamp.w, other.w) / 2) return false;
      group.bounds.Encapsulate(Vector3(other) - Vector3(other.w));
      group.bounds.Encapsulate(Vector3(other) + Vector3(other.w));
      values.lightPositions[count] = other;
      values.lightColors[count] = all.lightColors[i];
      values.lightDirections[count] = all.lightDirections[i];
      ++count;
      return true;
    });
    group.last = count;
    lampGroups.push_back(group);
  }
  values.lightCount = float(count);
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
  program->Set(&renderer.GetPropertyBlock(), &material);
  return *program;
}

void CameraDrawing::Draw(const Item& item) {
  const Matrix4 toWorld = item.renderer->ToWorld();
  const bool inShadow =
      item.renderer->receivesShadow && values.shadowStrength > 0 && IsInside(shadowPlanes, item.renderer->WorldBounds());
  ShaderProgram& used = Use(*item.material, *item.renderer, item.range.surface);
  used.Set("model", toWorld);
  used.Set("lampsHere", item.isNearLamp ? values.lightCount : 0);
  used.Set("shadowsHere", inShadow ? values.shadowStrength : 0);
  glFrontFace(glm::determinant(glm::mat3(toWorld)) < 0 ? GL_CCW : GL_CW);  // mirrored objects have reversed triangles
  glBindVertexArray(item.mesh->vertexArray);
  glDrawElements(GL_TRIANGLES, item.range.count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(item.range.first) * 4));
  CountDraw(item.range.count / 3);
}

void CameraDrawing::DrawInvisible(ShaderProgram& program) {
  program.Set("model", Matrix4(0));
  glBindVertexArray(Upload(*SquareMesh()).vertexArray);
  glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
}

bool CameraDrawing::IsWarmupDue(Pass pass) const {
  const Shader* shader = warmupDraw.shader.Get();
  if (!shader || shader->IsForSky() || shader->IsForScreen()) return false;
  return pass == (shader->GetBlend() == Shader::Blend::None ? Pass::Solid : Pass::Blended);
}

// Draws something invisible with the new program. Its vertices have the format that the shader expects.
void CameraDrawing::DrawWarmup() {
  program = warmupDraw.program;
  program->Use();
  program->Set(nullptr, nullptr);
  if (warmupDraw.shader->IsForParticles()) {
    static VertexStream stream({4, 4, 4, 4}, VertexStream::PerInstance);
    stream.Send(std::vector<std::array<Vector4, 4>>(1));
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, 1);
  } else if (warmupDraw.shader->IsForRibbons()) {
    static VertexStream stream({3, 4, 4});
    stream.Send(std::vector<std::array<float, 11>>(4));
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  } else DrawInvisible(*program);
}

void CameraDrawing::DrawSolid(const Camera& camera) {
  targets->BeginSolid(!lampGroups.empty());
  glEnable(GL_CULL_FACE);
  for (const Item& item : solid) Draw(item);
  if (IsWarmupDue(Pass::Solid)) DrawWarmup();
  if (camera.clear == Camera::Clear::Sky) DrawSky(camera);
}

void CameraDrawing::DrawSky(const Camera& camera) {
  static const Ref<Shader> sky = Shader::Find("Sky");
  const Matrix4 rotation = glm::mat4_cast(Inverse(camera.object->Transform()->Rotation()));
  program = warmupDraw.shader && warmupDraw.shader->IsForSky() ? warmupDraw.program : &sky->ProgramFor({});
  program->Use();
  program->Set("toWorld", glm::inverse(JitteredProjection(camera) * rotation));
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_CULL_FACE);
  DrawFullScreen();
  CountDraw(1);
}

// Shaders return premultiplied alpha, so that the same blending works for smoke and light. Only Over changes the target's alpha.
static void BeginBlending(Shader::Blend blend, bool isMesh, bool isVolume) {
  if (blend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
  else if (blend == Shader::Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
  else glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  SetCapability(GL_CULL_FACE, isVolume);
  SetCapability(GL_DEPTH_TEST, isMesh);
  glDepthFunc(isVolume ? GL_GEQUAL : GL_LEQUAL);  // a volume only affects surfaces in front of its inner faces
  glCullFace(isVolume ? GL_FRONT : GL_BACK);
}

void CameraDrawing::DrawLamps() {
  static const Ref<Shader> lamps = Shader::Find("Lamps");
  program = &lamps->ProgramFor(values.wet > 0 ? std::vector<std::string>{"WET"} : std::vector<std::string>());
  program->Use();
  glActiveTexture(GL_TEXTURE4);
  glBindTexture(GL_TEXTURE_2D, targets->Albedo());
  BeginBlending(Shader::Blend::Add, /*isMesh=*/true, /*isVolume=*/true);
  glFrontFace(GL_CW);
  const GpuMesh& cube = Upload(*CubeMesh());
  glBindVertexArray(cube.vertexArray);
  for (const LampGroup& group : lampGroups) {
    program->Set("model", glm::scale(glm::translate(Matrix4(1), group.bounds.center), group.bounds.extents * 2.f));
    program->Set("first", float(group.first));
    program->Set("last", float(group.last));
    glDrawElements(GL_TRIANGLES, cube.indexCount, GL_UNSIGNED_INT, nullptr);
    CountDraw(cube.indexCount / 3);
  }
}

// Writes the depth first, then draws only the nearest surfaces: a half-transparent car doesn't show its seats.
void CameraDrawing::DrawFading() {
  glEnable(GL_CULL_FACE);
  glCullFace(GL_BACK);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
  for (const Item& item : fading) Draw(item);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDepthMask(GL_FALSE);
  glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  for (const Item& item : fading) {
    glBlendColor(0, 0, 0, item.renderer->opacity);
    Draw(item);
  }
  fading.clear();
}

void CameraDrawing::DrawBlended() {
  const bool isWarmupDue = IsWarmupDue(Pass::Blended);
  const bool hasItems = !blended.empty() || !fading.empty() || isWarmupDue || !lampGroups.empty();
  targets->BeginBlended(hasItems);
  if (!hasItems) return;
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, targets->Depths());
  glEnable(GL_BLEND);
  glDepthMask(GL_FALSE);
  if (!lampGroups.empty()) DrawLamps();
  float nearestFading = Infinity;
  for (const Item& item : fading) nearestFading = std::min(nearestFading, item.distance);
  for (const Item& item : blended) {
    if (!fading.empty() && item.distance < nearestFading) DrawFading();
    const Shader* shader = item.mesh ? item.material->GetShader().Get() : nullptr;  // null: it draws itself
    BeginBlending(shader ? shader->GetBlend() : Shader::Blend::Over, shader, shader && shader->IsVolume());
    if (shader) Draw(item);
    else item.renderer->Paint(*this);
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

// Smooths the finished picture into the bound framebuffer: the first pass copies it and marks jagged edges by depth, the second
// only processes these. With software rendering, only the depth test keeps a shader from running.
void CameraDrawing::SmoothEdges() {
  static const Ref<Shader> smooth = Shader::Find("Smooth");
  targets->AttachDepth(true);
  glEnable(GL_DEPTH_TEST);
  for (const bool isMarking : {true, false}) {
    glDepthFunc(isMarking ? GL_ALWAYS : GL_LEQUAL);
    program = &smooth->ProgramFor(isMarking ? std::vector<std::string>{"MARKS"} : std::vector<std::string>());
    program->Use();
    DrawFullScreen();
  }
  glDisable(GL_DEPTH_TEST);
  targets->AttachDepth(false);
}

// Selects the shader that turns linear light into the colours of the screen, and its textures.
void CameraDrawing::UseFinish(const Camera& camera, unsigned halo) {
  static const PropertyId blur = "_OLZblur", boost = "_BoostRush";
  static const Ref<Shader> finish = Shader::Find("Finish");
  // The shader blurs the edges of the picture only above half of the maximum blur (25), or during a boost; see finish.vert.
  const bool hasRush = ShaderGlobals().GetFloat(blur) > 12.5f || ShaderGlobals().GetFloat(boost) > 0;
  std::vector<std::string> keywords;
  if (hasRush) keywords.push_back("RUSH");
  if (camera.clear != Camera::Clear::Sky) keywords.push_back("CUTOUT");
  program = warmupDraw.shader && warmupDraw.shader->IsForScreen() ? warmupDraw.program : &finish->ProgramFor(keywords);
  program->Use();
  program->Set(nullptr, nullptr);
  glActiveTexture(GL_TEXTURE3);
  glBindTexture(GL_TEXTURE_2D, halo);
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, targets->linearColors);
}

// Clears the camera's part of the bound framebuffer if the camera wants that, and sets how the picture is blended with it.
void CameraDrawing::BeginOutput(const Camera& camera, int x, int y) const {
  if (camera.clear == Camera::Clear::Color) {
    const Color& c = camera.background;
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, targets->width, targets->height);
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
  }
  if (camera.clear != Camera::Clear::Sky) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  } else if (camera.accumulatedFrames > 0) {
    glEnable(GL_BLEND);
    glBlendColor(0, 0, 0, 1 / float(camera.accumulatedFrames + 1));
    glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  }
}

void CameraDrawing::PostProcess(const Camera& camera, unsigned framebuffer, int x, int y) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  // In halls, such as the garage, little moves: jagged edges would be noticed, and there is time to smooth them.
  const bool isFine = Quality().level > 2 || values.hall.y > 0;
  UseFinish(camera, Quality().level > 0 ? targets->MakeHalo(isFine) : 0);
  const bool isSmoothed = targets->samples == 1 && camera.allowMultisampling && isFine;
  const bool isBlended = camera.clear != Camera::Clear::Sky || camera.accumulatedFrames > 0;  // with the existing picture
  if (isSmoothed) {
    glBindFramebuffer(GL_FRAMEBUFFER, targets->ScreenColorFramebuffer());
    glViewport(0, 0, targets->width, targets->height);
    DrawFullScreen();
    glBindTexture(GL_TEXTURE_2D, targets->screenColors);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glViewport(x, y, targets->width, targets->height);
  if (isSmoothed && !isBlended) return SmoothEdges();
  if (isSmoothed) {
    static const Ref<Shader> smooth = Shader::Find("Smooth");
    program = &smooth->ProgramFor({});
    program->Use();
  }
  BeginOutput(camera, x, y);
  DrawFullScreen();
  glDisable(GL_BLEND);
}

void CameraDrawing::Draw(Camera& camera, unsigned framebuffer, int x, int y) {
  const int samples = camera.allowMultisampling ? std::max(Quality().samples, camera.target ? camera.target->Samples() : 0) : 0;
  targets = &RenderTargets::For(
      camera.PixelWidth(), camera.PixelHeight(), samples, Quality().level < 3 && camera.clear == Camera::Clear::Sky);
  SetValues(camera);
  Collect(camera);
  Shader::SetGlobalKeywords(GlobalKeywordsFor(values));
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
