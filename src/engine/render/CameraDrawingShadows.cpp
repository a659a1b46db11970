#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"

namespace engine {

namespace {
struct ShadowMap {
  GlObject depth;
  GlObject framebuffer;
  int size = 0;
};
}  // namespace

// Binds the shadow map, in the size for the current quality.
static const ShadowMap& BindShadowMap() {
  static ShadowMap map;
  constexpr int sizes[] = {512, 1024, 1024, 1536, 2048, 4096};  // by level
  const int mapSize = sizes[std::clamp(Quality().level, 0, 5)];
  glActiveTexture(GL_TEXTURE0);
  if (!map.depth || map.size != mapSize) {
    map.size = mapSize;
    map.depth = GlObject(GlObject::Texture);
    map.framebuffer = GlObject(GlObject::Framebuffer);
    glBindTexture(GL_TEXTURE_2D, map.depth);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, mapSize, mapSize, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.depth, 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  glBindTexture(GL_TEXTURE_2D, map.depth);
  return map;
}

// Fits the shadow map to the area ahead, in steps of its own pixels so that edges don't crawl. Returns the width of a pixel in m.
float CameraDrawing::PlaceShadowMap(const Camera& camera, int size) {
  // On the ground the area is a square, from a little behind the camera to the greatest distance of shadows. Its height is that of
  // the ground as seen from the sun, and of the objects on it: more would stretch the pixels of a low sun.
  const DrawingQuality& quality = Quality();
  // Lower levels have no shadows far ahead: their few pixels are needed next to the player's car.
  const float maxDistance = quality.level < 3 ? 72 : 170;  // m
  const float halfWidth = std::max(1.f, std::min({quality.shadowDistance, camera.farPlane, maxDistance}) / 1.8f),
              halfDepth = halfWidth * 3;
  const float sunHeight = std::abs(values.sunDirection.y);
  // The height of what casts shadows, in m: houses and trees, or only cars and the roofs over roads.
  const float maxHeight = std::min(halfWidth, quality.environmentShadows ? 20.f : 12.f);
  const float halfHeight = std::min(halfWidth, halfWidth * sunHeight + maxHeight * std::sqrt(1 - sunHeight * sunHeight));
  const Vector3 forward = camera.object->Transform()->Forward(), ahead = Normalized(Vector3(forward.x, 0, forward.z));
  const Matrix4 sunView =
      glm::mat4_cast(Inverse(LookRotation(-values.sunDirection, sunHeight > .99f ? Vector3Forward : Vector3Up)));
  Vector3 centre(sunView * Vector4(values.eye + ahead * (halfWidth * 0.8f) + Vector3Up * (maxHeight * 0.4f), 0));
  const Vector2 texel = Vector2(halfWidth, halfHeight) * (2 / float(size));
  centre.x = std::floor(centre.x / texel.x) * texel.x;
  centre.y = std::floor(centre.y / texel.y) * texel.y;
  values.shadowView = glm::orthoLH_NO(centre.x - halfWidth, centre.x + halfWidth, centre.y - halfHeight, centre.y + halfHeight,
                          centre.z - halfDepth - quality.shadowNearOffset, centre.z + halfDepth) *
      sunView;
  shadowPlanes = PlanesOf(values.shadowView);
  return texel.x;
}

// The mesh that casts the renderer's shadow, no finer than a pixel of the shadow map shows it; null if there is none.
static Mesh* CastingMesh(const Renderer& renderer, float texel) {
  Mesh* mesh = renderer.castsShadow ? renderer.GetMesh() : nullptr;
  if (mesh && mesh->shadow) mesh = mesh->shadow.get();  // the mesh itself may have no triangles
  else if (!Quality().environmentShadows) return nullptr;
  const Ref<Material> material = renderer.SharedMaterial();
  if (!mesh || IsEmpty(*mesh) || (material && material->GetShader() && material->GetShader()->GetBlend() != Shader::Blend::None))
    return nullptr;
  while (!mesh->isGround && mesh->nextLod && mesh->nextLod->gridSize < texel * 1.5f) mesh = mesh->nextLod.get();
  return mesh;
}

// Houses are closed, so their faces away from the sun can be skipped: that saves a third of the time for shadows in a town.
static bool IsHouse(const GpuMesh::Range& range) {
  return range.surface == int(Surface::Facade) || range.surface == int(Surface::Shop);
}

void CameraDrawing::DrawShadows(const Camera& camera) {
  const ShadowMap& map = BindShadowMap();
  const float texel = PlaceShadowMap(camera, map.size);
  const float finest = Quality().level < 3 ? texel * 1.4f : texel;  // with software rendering, triangles cost more than pixels
  glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffer);
  glViewport(0, 0, map.size, map.size);
  glClear(GL_DEPTH_BUFFER_BIT);
  if (!warmupDraw.program && (values.shadowStrength <= 0 || values.sunColor == Vector3(0))) return;

  static std::vector<Renderer*> casters;
  casters.clear();
  Renderer::Find(shadowPlanes, camera.cullingMask, casters);
  static const Ref<Shader> shadow = Shader::Find("Shadow");
  program = &shadow->ProgramFor({});
  program->Use();
  program->Set("shadowing", values.shadowView);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2.5f, 6);  // so that surfaces don't shade themselves
  glFrontFace(GL_CW);
  for (const Renderer* r : casters) {
    Mesh* mesh = CastingMesh(*r, finest);
    if (!mesh) continue;
    program->Set("model", r->ToWorld());
    const GpuMesh& gpuMesh = Upload(*mesh);
    glBindVertexArray(gpuMesh.vertexArray);
    // Successive ranges with the same culling share a draw call.
    size_t i = 0;
    while (i < gpuMesh.ranges.size()) {
      const bool isHouse = IsHouse(gpuMesh.ranges[i]);
      const int first = gpuMesh.ranges[i].first;
      int count = 0;
      for (; i < gpuMesh.ranges.size() && IsHouse(gpuMesh.ranges[i]) == isHouse; ++i) count += gpuMesh.ranges[i].count;
      SetCapability(GL_CULL_FACE, mesh->isGround || isHouse);
      glCullFace(mesh->isGround ? GL_FRONT : GL_BACK);
      glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(first) * 4));
    }
    ++counts.shadowDraws;
  }
  if (warmupDraw.program) DrawInvisible(*program);
  glCullFace(GL_BACK);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace engine
