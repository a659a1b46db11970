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

extern Display::Counts counts;  // of the frame that is being drawn

static Material& DefaultMaterial() {
  static Owned<Material> material = Material::Create(Shader::Default());
  return *material;
}

void CameraDrawing::CountDraw(int triangles, int particles) {
  ++counts.draws;
  counts.triangles += triangles;
  counts.particles += particles;
}

void CameraDrawing::DrawScreen() {
  static CardName nothing;
  if (!nothing) nothing = CardName(CardName::Vertices);
  glBindVertexArray(nothing);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

// ---- finding visible objects

void CameraDrawing::Collect(const Camera& camera) {
  constexpr float endless = 400;  // m
  seen.clear();
  solid.clear();
  fading.clear();
  blended.clear();
  Renderer::Find(camera.Planes(), camera.cullingMask, seen);
  const Vector3 eye = camera.object->Transform()->Position();
  for (Renderer* r : seen) {
    if (r->isLeftOut) continue;
    const Bounds box = r->WorldBounds();
    // Blended objects are sorted by their centres. An endless floor is behind everything that stands on it.
    const float far = Distance(glm::clamp(eye, box.Min(), box.Max()), eye);
    const float reach = Magnitude(box.extents);
    const float middle = reach > endless ? reach : Distance(box.center, eye);
    Mesh* mesh = r->GetMesh();
    if (!mesh) {
      // Sorted by the emitter's position, so that the particle systems of one effect keep the order of their creation.
      if (r->IsPainted()) blended.push_back({r, nullptr, nullptr, {}, Distance(r->object->Transform()->Position(), eye), true});
      continue;
    }
    if (IsEmpty(*mesh)) continue;
    MeshOnCard& card = OnCard(SelectDetail(*mesh, *r, far));
    const bool lamps = IsNearLamp(box);
    // Roads and streets surround everything on them. They are drawn later, so that hidden parts of them cost nothing.
    const float behind = reach * .4f + float(mesh->isGround);
    for (const MeshOnCard::Range& range : card.ranges) {
      Material* material = size_t(range.part) < r->materials.size() ? r->materials[size_t(range.part)].Get() : nullptr;
      if (!material) material = &DefaultMaterial();
      const bool over = material->GetShader() && material->GetShader()->GetBlend() != Shader::Blend::None;
      // Volumes are applied to solid surfaces, and so drawn before other blended objects.
      const bool isLaid = over && material->GetShader()->IsVolume();
      const bool fades = !over && r->opacity < 1;
      const float order = isLaid ? Infinity : over || fades ? middle : far + behind;
      std::vector<Item>& drawn = over ? blended : fades ? fading : solid;
      drawn.push_back({r, material, &card, range, order, lamps});
    }
  }
  std::sort(solid.begin(), solid.end(), [](const Item& a, const Item& b) { return a.far < b.far; });
  std::stable_sort(blended.begin(), blended.end(), [](const Item& a, const Item& b) { return a.far > b.far; });
}

// Selects the coarsest copy whose grid is too fine to be seen at that distance.
Mesh& CameraDrawing::SelectDetail(Mesh& mesh, const Renderer& renderer, float far) const {
  Mesh* seen = &mesh;
  if (!mesh.farCopy) return mesh;
  const float maxStepPixels = Quality().level < 2 ? 3.3f : 2.5f;
  const float size = Magnitude(Vector3(renderer.ToWorld()[0])) * pixelsAtOneMetre / std::max(far, .01f);
  while (seen->farCopy && seen->farCopy->step * size < maxStepPixels) seen = seen->farCopy.get();
  return *seen;
}

bool CameraDrawing::IsNearLamp(const Bounds& box) const {
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Vector3 lamp(values.lightPlaces[i]);
    if (Distance(glm::clamp(lamp, box.Min(), box.Max()), lamp) < values.lightPlaces[i].w) return true;
  }
  return false;
}

// True if roads show neither snow nor reflections of shop windows, which only wet ones have at night: see surface.frag.
static bool AreRoadsBare(const FrameValues& values) {
  static const PropertyId snow = "_SnowOnRoad", shops = "_Shops";
  constexpr float puddle = .6f, least = .2f;
  const bool shine = ShaderGlobals().GetFloat(shops) > 0 && values.litWindows * (values.wet + puddle) >= least;
  return ShaderGlobals().GetFloat(snow) <= 0 && !shine;
}

// Features that the shaders leave out because nothing needs them: software rendering executes every branch.
static uint32_t LeftOut(const FrameValues& values) {
  const bool isInHall = values.hall.y > 0;
  return Shader::BeyondQuality(isInHall) | uint32_t(isInHall * Shader::OpenAir | AreRoadsBare(values) * Shader::Roadside);
}

// Shifts the view by a part of a pixel each time; the shifts are evenly distributed for any number of pictures.
static Matrix4 ShiftedProjection(const Camera& camera) {
  const Vector2 aside = glm::fract(Vector2(.5f) + float(camera.again) * Vector2(.7549f, .5698f)) - .5f;
  const Vector2 size(camera.PixelWidth(), camera.PixelHeight());
  return glm::translate(Matrix4(1), Vector3(aside * 2.f / size, 0)) * camera.Projection();
}

void CameraDrawing::SetValues(const Camera& camera) {
  const Matrix4 look = camera.WorldToCamera(), sides = glm::transpose(look);
  values.view = ShiftedProjection(camera) * look;
  values.eye = camera.object->Transform()->Position();
  values.travel = camera.Velocity() * Clock::delta;
  values.samples = float(table->samples);
  values.moment = float(std::fmod(Clock::time, 3600.));  // precise enough even after days
  values.across = Vector3(sides[0]);
  values.upwards = Vector3(sides[1]);
  values.lensNear = camera.nearPlane;
  values.lensFar = camera.farPlane;
  values.pixels = {table->width, table->height};
  pixelsAtOneMetre = camera.orthographic ? Infinity : camera.Projection()[1][1] * float(table->height) / 2;
  eyeVelocity = camera.Velocity();
  SetLightAndAir(values, camera);
  lampBoxes.clear();
  if (LeftOut(values) & Shader::LampsApart) GroupLamps(camera);
}

// Sorts the lamps in `values` by group, and removes those that light nothing in view.
void CameraDrawing::GroupLamps(const Camera& camera) {
  lampBoxes.clear();
  const FrameValues all = values;
  std::vector<int> left;
  for (int i = 0; i < int(all.lightCount); ++i)
    if (IsInside(camera.Planes(), {Vector3(all.lightPlaces[i]), Vector3(all.lightPlaces[i].w)})) left.push_back(i);
  int count = 0;
  while (!left.empty()) {
    const Vector4 one = all.lightPlaces[left.front()];
    LampBox group{count, count, {Vector3(one), Vector3(one.w)}};
    std::erase_if(left, [&](int i) {
      const Vector4 other = all.lightPlaces[i];
      if (Distance(Vector3(other), Vector3(one)) > std::min(one.w, other.w) / 2) return false;
      group.box.Encapsulate(Vector3(other) - Vector3(other.w));
      group.box.Encapsulate(Vector3(other) + Vector3(other.w));
      values.lightPlaces[count] = other;
      values.lightColours[count] = all.lightColours[i];
      values.lightWays[count++] = all.lightWays[i];
      return true;
    });
    group.last = count;
    lampBoxes.push_back(group);
  }
  values.lightCount = float(count);
}

void CameraDrawing::Send(const FrameValues& values) {
  static CardName buffer;
  if (!buffer) buffer = CardName(CardName::Buffer);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_STREAM_DRAW);
}

// ---- drawing

ShaderProgram& CameraDrawing::Use(Material& material, const Renderer& renderer, int kind) {
  const Ref<Shader> shader = material.GetShader() ? material.GetShader() : Shader::Default();
  ShaderProgram& wanted = shader->Compiled(material, &renderer.GetPropertyBlock(), kind);
  if (&wanted != program) {
    program = &wanted;
    program->Use();
  }
  program->Set(&renderer.GetPropertyBlock(), &material);
  return *program;
}

void CameraDrawing::Draw(const Item& item) {
  const Matrix4 place = item.renderer->ToWorld();
  const bool inShadow =
      item.renderer->receivesShadow && values.shadowStrength > 0 && IsInside(shadowPlanes, item.renderer->WorldBounds());
  ShaderProgram& used = Use(*item.material, *item.renderer, item.range.surface);
  used.Set("model", place);
  used.Set("lampsHere", item.nearLamp ? values.lightCount : 0);
  used.Set("shadowsHere", inShadow ? values.shadowStrength : 0);
  glFrontFace(glm::determinant(glm::mat3(place)) < 0 ? GL_CCW : GL_CW);  // mirrored objects have reversed triangles
  glBindVertexArray(item.mesh->vertices);
  glDrawElements(GL_TRIANGLES, item.range.count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(item.range.first) * 4));
  CountDraw(item.range.count / 3);
}

void CameraDrawing::DrawNothing(ShaderProgram& program) {
  program.Set("model", Matrix4(0));
  glBindVertexArray(OnCard(*SquareMesh()).vertices);
  glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
}

bool CameraDrawing::IsRehearsed(bool isBlended) const {
  const Shader* shader = rehearsal.shader.Get();
  return shader && !shader->IsForSky() && !shader->IsForScreen() && (shader->GetBlend() != Shader::Blend::None) == isBlended;
}

// Uses vertices in the format that the shader expects.
void CameraDrawing::Rehearse() {
  program = rehearsal.program;
  program->Use();
  program->Set(nullptr, nullptr);
  if (rehearsal.shader->IsForParticles()) {
    static VertexStream stream({4, 4, 4, 4}, true);
    stream.Send(std::vector<std::array<Vector4, 4>>(1));
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, 1);
  } else if (rehearsal.shader->IsForRibbons()) {
    static VertexStream stream({3, 4, 4});
    stream.Send(std::vector<std::array<float, 11>>(4));
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  } else DrawNothing(*program);
}

void CameraDrawing::DrawSolid(const Camera& camera) {
  table->BeginSolid(!lampBoxes.empty());
  glEnable(GL_CULL_FACE);
  for (const Item& item : solid) Draw(item);
  if (IsRehearsed(false)) Rehearse();
  if (camera.clear == Camera::Clear::Sky) DrawSky(camera);
}

void CameraDrawing::DrawSky(const Camera& camera) {
  static const Ref<Shader> sky = Shader::Find("Sky");
  const Matrix4 turned = glm::mat4_cast(Inverse(camera.object->Transform()->Rotation()));
  program = rehearsal.shader && rehearsal.shader->IsForSky() ? rehearsal.program : &sky->Compiled({});
  program->Use();
  program->Set("toWorld", glm::inverse(ShiftedProjection(camera) * turned));
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_CULL_FACE);
  DrawScreen();
  CountDraw(1);
}

// Shaders return premultiplied alpha, so that the same blending works for smoke and light.
static void BeginBlending(Shader::Blend blend, bool isMesh, bool isVolume) {
  if (blend == Shader::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
  else if (blend == Shader::Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
  else glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  (isVolume ? glEnable : glDisable)(GL_CULL_FACE);
  (isMesh ? glEnable : glDisable)(GL_DEPTH_TEST);
  glDepthFunc(isVolume ? GL_GEQUAL : GL_LEQUAL);  // a volume only affects surfaces in front of its inner faces
  glCullFace(isVolume ? GL_FRONT : GL_BACK);
}

void CameraDrawing::DrawLamps() {
  static const Ref<Shader> lamps = Shader::Find("Lamps");
  program = &lamps->Compiled(values.wet > 0 ? std::vector<std::string>{"WET"} : std::vector<std::string>());
  program->Use();
  glActiveTexture(GL_TEXTURE4);
  glBindTexture(GL_TEXTURE_2D, table->Paints());
  BeginBlending(Shader::Blend::Add, true, true);
  glFrontFace(GL_CW);
  const MeshOnCard& cube = OnCard(*CubeMesh());
  glBindVertexArray(cube.vertices);
  for (const LampBox& group : lampBoxes) {
    program->Set("model", glm::scale(glm::translate(Matrix4(1), group.box.center), group.box.extents * 2.f));
    program->Set("first", float(group.first));
    program->Set("last", float(group.last));
    glDrawElements(GL_TRIANGLES, cube.corners, GL_UNSIGNED_INT, nullptr);
    CountDraw(cube.corners / 3);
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
  const bool isRehearsed = IsRehearsed(true);
  const bool isAny = !blended.empty() || !fading.empty() || isRehearsed || !lampBoxes.empty();
  table->BeginBlended(isAny);
  if (!isAny) return;
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, table->Depths());
  glEnable(GL_BLEND);
  glDepthMask(GL_FALSE);
  if (!lampBoxes.empty()) DrawLamps();
  float nearest = Infinity;
  for (const Item& item : fading) nearest = std::min(nearest, item.far);
  for (const Item& item : blended) {
    if (!fading.empty() && item.far < nearest) DrawFading();
    const Shader* shader = item.mesh ? item.material->GetShader().Get() : nullptr;  // null: it draws itself
    BeginBlending(shader ? shader->GetBlend() : Shader::Blend::Over, shader, shader && shader->IsVolume());
    if (shader) Draw(item);
    else item.renderer->Paint(*this);
  }
  if (!fading.empty()) DrawFading();
  if (isRehearsed) {
    BeginBlending(rehearsal.shader->GetBlend(), rehearsal.shader->IsForMeshes(), rehearsal.shader->IsVolume());
    Rehearse();
  }
  glDepthMask(GL_TRUE);
  glCullFace(GL_BACK);
  glDisable(GL_BLEND);
}

// Smooths the finished picture into the bound framebuffer: the first pass copies it and marks jagged edges by depth, the second
// only processes these. With software rendering, only the depth test keeps a shader from running.
void CameraDrawing::DrawSmooth() {
  static const Ref<Shader> smooth = Shader::Find("Smooth");
  table->LendDepth(true);
  glEnable(GL_DEPTH_TEST);
  for (const bool isMarking : {true, false}) {
    glDepthFunc(isMarking ? GL_ALWAYS : GL_LEQUAL);
    program = &smooth->Compiled(isMarking ? std::vector<std::string>{"MARKS"} : std::vector<std::string>());
    program->Use();
    DrawScreen();
  }
  glDisable(GL_DEPTH_TEST);
  table->LendDepth(false);
}

void CameraDrawing::Develop(const Camera& camera, unsigned frame, int x, int y) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  // Halls hardly move: jagged edges are visible there, and there is time.
  const bool isFine = Quality().level > 2 || values.hall.y > 0;
  const unsigned halo = Quality().level > 0 ? table->MakeHalo(isFine) : 0;
  static const PropertyId blur = "_OLZblur", boost = "_BoostRush";
  static const Ref<Shader> finish = Shader::Find("Finish"), smooth = Shader::Find("Smooth");
  std::vector<std::string> keywords;
  if (ShaderGlobals().GetFloat(blur) > 12.5f || ShaderGlobals().GetFloat(boost) > 0) keywords.push_back("RUSH");
  if (camera.clear != Camera::Clear::Sky) keywords.push_back("CUTOUT");
  program = rehearsal.shader && rehearsal.shader->IsForScreen() ? rehearsal.program : &finish->Compiled(keywords);
  program->Use();
  program->Set(nullptr, nullptr);
  glActiveTexture(GL_TEXTURE3);
  glBindTexture(GL_TEXTURE_2D, halo);
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, table->light);
  const bool isSmoothed = table->samples == 1 && camera.allowMultisampling && isFine;
  const bool isLaid = camera.clear != Camera::Clear::Sky || camera.again > 0;  // blended with the existing picture
  if (isSmoothed) {
    glBindFramebuffer(GL_FRAMEBUFFER, table->ShownFrame());
    glViewport(0, 0, table->width, table->height);
    DrawScreen();
    glBindTexture(GL_TEXTURE_2D, table->shown);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(x, y, table->width, table->height);
  if (isSmoothed && !isLaid) return DrawSmooth();
  if (isSmoothed) {
    program = &smooth->Compiled({});
    program->Use();
  }
  if (camera.clear == Camera::Clear::Colour) {
    const Colour& c = camera.background;
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, table->width, table->height);
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
  }
  if (camera.clear != Camera::Clear::Sky) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  } else if (camera.again > 0) {
    glEnable(GL_BLEND);
    glBlendColor(0, 0, 0, 1 / float(camera.again + 1));
    glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  }
  DrawScreen();
  glDisable(GL_BLEND);
}

void CameraDrawing::Draw(Camera& camera, unsigned frame, int x, int y) {
  const int samples = camera.allowMultisampling ? std::max(Quality().samples, camera.target ? camera.target->Samples() : 0) : 0;
  table = &LightTable::For(
      camera.PixelWidth(), camera.PixelHeight(), samples, Quality().level < 3 && camera.clear == Camera::Clear::Sky);
  SetValues(camera);
  Collect(camera);
  Shader::LeaveOut(LeftOut(values));
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glDepthFunc(GL_LESS);
  glDisable(GL_BLEND);
  glDisable(GL_SCISSOR_TEST);
  DrawShadows(camera);
  Send(values);
  DrawSolid(camera);
  DrawBlended();
  Develop(camera, frame, x, y);
}

}  // namespace engine
