#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"

namespace engine {

extern Display::Counts counts;  // of the frame that is being drawn

namespace {
struct ShadowMap {
  CardName depth, frame;
  int size = 0;
};
}  // namespace

// As large as the quality wants it, and bound.
static const ShadowMap& BindShadowMap() {
  static ShadowMap map;
  constexpr int sizes[] = {512, 1024, 1024, 1536, 2048, 4096};  // by level
  const int wanted = sizes[std::clamp(Quality().level, 0, 5)];
  glActiveTexture(GL_TEXTURE0);
  if (!map.depth || map.size != wanted) {
    map.size = wanted;
    map.depth = CardName(CardName::Texture);
    map.frame = CardName(CardName::Frame);
    glBindTexture(GL_TEXTURE_2D, map.depth);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, wanted, wanted, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, map.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.depth, 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  glBindTexture(GL_TEXTURE_2D, map.depth);
  return map;
}

// It covers what lies ahead, in steps of its own pixels so that edges don't crawl. Returns how wide one of them is, m.
float CameraDrawing::PlaceShadowMap(const Camera& camera, int size) {
  // As wide as far; as high as the ground looks from the sun, with what stands on it: a low sun would draw out its pixels.
  const DrawingQuality& quality = Quality();
  // Plain computers see no shadows far ahead: the pixels are few, and needed beside the player's car.
  const float furthest = quality.level < 3 ? 72 : 170;  // m
  const float reach = std::max(1.f, std::min({quality.shadowDistance, camera.farPlane, furthest}) / 1.8f), deep = reach * 3;
  const float steep = std::abs(values.sunWay.y);
  const float tallest = std::min(reach, quality.environmentShadows ? 20.f : 12.f);  // m; else only cars and roofs throw any
  const float high = std::min(reach, reach * steep + tallest * std::sqrt(1 - steep * steep));
  const Vector3 forward = camera.object->Transform()->Forward(), flat = Normalized(Vector3(forward.x, 0, forward.z));
  const Matrix4 look = glm::mat4_cast(Inverse(LookRotation(-values.sunWay, steep > .99f ? Vector3Forward : Vector3Up)));
  Vector3 middle(look * Vector4(values.eye + flat * (reach * 0.8f) + Vector3Up * (tallest * 0.4f), 0));
  const Vector2 texel = Vector2(reach, high) * (2 / float(size));
  middle.x = std::floor(middle.x / texel.x) * texel.x;
  middle.y = std::floor(middle.y / texel.y) * texel.y;
  values.shadowView = glm::orthoLH_NO(middle.x - reach, middle.x + reach, middle.y - high, middle.y + high,
                          middle.z - deep - quality.shadowNearOffset, middle.z + deep) *
      look;
  shadowPlanes = PlanesOf(values.shadowView);
  return texel.x;
}

// What of it throws a shadow, no finer than one of so many metres shows it; none.
static Mesh* CastingMesh(const Renderer& renderer, float texel) {
  Mesh* mesh = renderer.castsShadow ? renderer.GetMesh() : nullptr;
  if (mesh && mesh->shadow) mesh = mesh->shadow.get();  // also of one that is seen by its shadow only
  else if (!Quality().environmentShadows) return nullptr;
  const Ref<Material> material = renderer.SharedMaterial();
  if (!mesh || IsEmpty(*mesh) || (material && material->GetShader() && material->GetShader()->GetBlend() != Shader::Blend::None))
    return nullptr;
  while (!mesh->isGround && mesh->farCopy && mesh->farCopy->step < texel * 1.5f) mesh = mesh->farCopy.get();
  return mesh;
}

// They are closed: walls that look away from the sun add nothing but work, a third of all that shadows take in a town.
static bool IsHouse(const MeshOnCard::Range& range) {
  return range.surface == int(Surface::Facade) || range.surface == int(Surface::Shop);
}

void CameraDrawing::DrawShadows(const Camera& camera) {
  const ShadowMap& map = BindShadowMap();
  const float texel = PlaceShadowMap(camera, map.size);
  const float finest = Quality().level < 3 ? texel * 1.4f : texel;  // without a card shapes cost more than pixels
  glBindFramebuffer(GL_FRAMEBUFFER, map.frame);
  glViewport(0, 0, map.size, map.size);
  glClear(GL_DEPTH_BUFFER_BIT);
  if (!rehearsal.program && (values.shadowStrength <= 0 || values.sunColour == Vector3(0))) return;

  static std::vector<Renderer*> casting;
  casting.clear();
  Renderer::Find(shadowPlanes, camera.cullingMask, casting);
  static const Ref<Shader> shadow = Shader::Find("Shadow");
  program = &shadow->Compiled({});
  program->Use();
  program->Set("shadowing", values.shadowView);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2.5f, 6);
  glFrontFace(GL_CW);
  for (const Renderer* r : casting) {
    Mesh* mesh = CastingMesh(*r, finest);
    if (!mesh) continue;
    program->Set("model", r->ToWorld());
    const MeshOnCard& card = OnCard(*mesh);
    glBindVertexArray(card.vertices);
    for (size_t i = 0; i < card.ranges.size();) {
      const bool isHouse = IsHouse(card.ranges[i]);
      const int first = card.ranges[i].first;
      int count = 0;
      for (; i < card.ranges.size() && IsHouse(card.ranges[i]) == isHouse; ++i) count += card.ranges[i].count;
      (mesh->isGround || isHouse ? glEnable : glDisable)(GL_CULL_FACE);
      glCullFace(mesh->isGround ? GL_FRONT : GL_BACK);
      glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(first) * 4));
    }
    ++counts.shadowDraws;
  }
  if (rehearsal.program) DrawNothing(*program);
  glCullFace(GL_BACK);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace engine
