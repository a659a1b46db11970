// How CameraDrawing draws the shadow map: the distance of everything from the sun.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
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
  constexpr int sizes[] = {512, 1024, 1024, 1536, 2048, 4096};  // width of the shadow map in pixels, by quality level
  const int mapSize = sizes[std::clamp(Quality().level, 0, 5)];

  SelectUnit(TextureUnit::ShadowMap);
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

namespace {
// The part of the world that the shadow map shows, as seen from the sun. In m.
struct ShadowArea {
  float halfWidth;
  float halfHeight;
  float halfDepth;  // along the light; for everything whose shadow may fall into the area
  float maxHeight;  // of what casts shadows
};
}  // namespace

// On the ground, the area is a square, which begins a little behind the camera. This is the distance from the camera to the centre
// of the square, divided by half the square's width.
static constexpr float centerAhead = 0.8f;

// sunHeight: sine of the sun's angle above the horizon
static ShadowArea ChooseShadowArea(const Camera& camera, float sunHeight) {
  const DrawingQuality& quality = Quality();
  // Lower levels have no shadows far ahead: their few pixels are needed next to the player's car.
  const float maxDistance = quality.IsSmooth() ? 170 : 72;  // m
  const float distance = std::min({quality.shadowDistance, camera.farPlane, maxDistance});
  constexpr float endAhead = centerAhead + 1;
  const float halfWidth = std::max(1.f, distance / endAhead);
  // 20 m covers houses and trees. 12 m is enough if only cars and the roofs over roads cast shadows.
  const float maxHeight = std::min(halfWidth, quality.environmentShadows ? 20.f : 12.f);
  // A low sun sees the ground as a narrow strip. The map is only as high as this strip and the objects on it, so that none of its
  // pixels are wasted.
  const float halfHeight = std::min(halfWidth, halfWidth * sunHeight + maxHeight * std::sqrt(1 - sunHeight * sunHeight));
  const float halfDepth = halfWidth * 3;  // leaves room for objects between the sun and the area
  return {.halfWidth = halfWidth, .halfHeight = halfHeight, .halfDepth = halfDepth, .maxHeight = maxHeight};
}

// Fits the shadow map to the area ahead, and sets the values that depend on it. size: of the map, in pixels
void CameraDrawing::PlaceShadowMap(const Camera& camera, int size) {
  const float sunHeight = std::abs(values.sunDirection.y);
  const auto [halfWidth, halfHeight, halfDepth, maxHeight] = ChooseShadowArea(camera, sunHeight);
  const Vector3 forward = camera.object->Transform()->Forward();
  const Vector3 ahead = Normalized(Vector3(forward.x, 0, forward.z));
  const bool isSunOverhead = sunHeight > .99f;
  const Matrix4 sunView = glm::mat4_cast(Inverse(LookRotation(-values.sunDirection, isSunOverhead ? Vector3Forward : Vector3Up)));
  constexpr float objectCenter = .4f;  // share of maxHeight; few objects reach the full height
  const Vector3 areaCenter = values.eye + ahead * (halfWidth * centerAhead) + Vector3Up * (maxHeight * objectCenter);

  // The centre in the sun's view is rounded to whole pixels of the map. Otherwise, the edges of shadows would crawl while the
  // camera moves.
  Vector3 center(sunView * Vector4(areaCenter, 0));
  const Vector2 pixel = Vector2(halfWidth, halfHeight) * (2 / float(size));
  center.x = std::floor(center.x / pixel.x) * pixel.x;
  center.y = std::floor(center.y / pixel.y) * pixel.y;

  // A smaller depth is closer to the sun.
  values.shadowView = glm::orthoLH_NO(center.x - halfWidth, center.x + halfWidth, center.y - halfHeight, center.y + halfHeight,
                          center.z - halfDepth - Quality().shadowNearOffset, center.z + halfDepth) *
      sunView;
  shadowPlanes = PlanesOf(values.shadowView);
  shadowPixel = pixel.x;
}

// Returns the mesh that casts the renderer's shadow: its coarsest copy with grid cells smaller than maxGridSize. Null if it casts
// none.
static Mesh* CastingMesh(const Renderer& renderer, float maxGridSize) {
  Mesh* mesh = renderer.castsShadow ? renderer.GetMesh() : nullptr;
  if (!mesh) return nullptr;
  // IsEmpty is only called after this, since the shadow mesh may have triangles even if the visible mesh has none.
  if (mesh->shadow) mesh = mesh->shadow.get();
  else if (!Quality().environmentShadows) return nullptr;  // only cars and the roofs over roads have shadow meshes
  const Ref<Material> material = renderer.SharedMaterial();
  if (IsEmpty(*mesh) || (material && material->GetShader() && material->GetShader()->GetBlend() != Shader::Blend::None))
    return nullptr;
  while (!mesh->isGround && mesh->nextLod && mesh->nextLod->gridSize < maxGridSize) mesh = mesh->nextLod.get();
  return mesh;
}

// Buildings are closed, so their faces away from the sun can be skipped: that saves a third of the time for shadows in a town.
static bool IsClosed(const GpuMesh::Range& range) {
  return range.surface == int(Surface::Facade) || range.surface == int(Surface::Shop);
}

static void DrawCaster(const Mesh& mesh, const GpuMesh& gpuMesh) {
  glBindVertexArray(gpuMesh.vertexArray);
  // The ground's sunlit faces cast no shadow: see Mesh::isGround.
  glCullFace(mesh.isGround ? GL_FRONT : GL_BACK);
  // Successive ranges with the same culling share a draw call.
  size_t i = 0;
  while (i < gpuMesh.ranges.size()) {
    const bool isClosed = IsClosed(gpuMesh.ranges[i]);
    const int first = gpuMesh.ranges[i].first;
    int count = 0;
    for (; i < gpuMesh.ranges.size() && IsClosed(gpuMesh.ranges[i]) == isClosed; ++i) count += gpuMesh.ranges[i].count;
    SetCapability(GL_CULL_FACE, mesh.isGround || isClosed);
    glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(first) * sizeof(uint32_t)));
  }
}

void CameraDrawing::DrawShadows(const Camera& camera) {
  const ShadowMap& map = BindShadowMap();
  PlaceShadowMap(camera, map.size);
  glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffer);
  glViewport(0, 0, map.size, map.size);
  glClear(GL_DEPTH_BUFFER_BIT);
  const bool hasShadows = values.shadowStrength > 0 && values.sunColor != Vector3(0);
  if (!hasShadows && !warmupDraw.program) return;  // the map stays empty; a warm-up draws into it in any case

  static std::vector<Renderer*> casters;  // static, so that its memory is reused
  casters.clear();
  Renderer::Find(shadowPlanes, camera.cullingMask, casters);
  static const Ref<Shader> shadow = Shader::Find("Shadow");
  program = &shadow->ProgramFor({});
  program->Use();
  program->Set("shadowing", values.shadowView);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2.5f, 6);  // so that surfaces don't shade themselves

  // Details below one and a half pixels of the map wouldn't be visible. At low quality, the meshes are coarser still: without a
  // graphics card, triangles cost more than pixels.
  constexpr float visiblePixels = 1.5f;
  const float coarseness = Quality().IsSmooth() ? 1 : 1.4f;
  const float maxGridSize = shadowPixel * coarseness * visiblePixels;
  for (const Renderer* r : casters) {
    Mesh* mesh = CastingMesh(*r, maxGridSize);
    if (!mesh) continue;
    const Matrix4 toWorld = r->ToWorld();
    program->Set("model", toWorld);
    SetFrontFace(toWorld);
    DrawCaster(*mesh, Upload(*mesh));
    ++counts.shadowDraws;
  }
  if (warmupDraw.program) DrawInvisible(*program);
  glCullFace(GL_BACK);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace engine
