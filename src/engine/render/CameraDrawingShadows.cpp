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
  int size = 0;  // pixels
};

// The part of the world that the shadow map shows, as seen from the sun. In m.
struct ShadowArea {
  float halfWidth;
  float halfHeight;
  float halfDepth;       // along the light; for everything whose shadow may fall into the area
  float centerDistance;  // how far its centre is ahead of the camera, along the ground
  float maxHeight;       // of what casts shadows
};
}  // namespace

// ---- the shadow map and its place

static void CreateShadowMap(ShadowMap& map, int size) {
  map.size = size;
  map.depth = GlObject(GlObject::Texture);
  map.framebuffer = GlObject(GlObject::Framebuffer);
  glBindTexture(GL_TEXTURE_2D, map.depth);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, size, size, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, map.depth, 0);
  glDrawBuffer(GL_NONE);
  glReadBuffer(GL_NONE);
}

// Binds the shadow map, in the size for the current quality.
static const ShadowMap& BindShadowMap() {
  static ShadowMap map;
  constexpr int sizes[] = {512, 1024, 1024, 1536, 2048, 4096};  // width of the shadow map in pixels, by quality level
  const int size = sizes[std::clamp(Quality().level, 0, 5)];
  SelectUnit(TextureUnit::ShadowMap);
  if (!map.depth || map.size != size) CreateShadowMap(map, size);
  glBindTexture(GL_TEXTURE_2D, map.depth);
  return map;
}

// sunHeight: sine of the sun's angle above the horizon
static ShadowArea ChooseShadowArea(const Camera& camera, float sunHeight) {
  const DrawingQuality& quality = Quality();
  // Lower levels have no shadows far ahead: their few pixels are needed next to the player's car.
  const float maxDistance = quality.IsSmooth() ? 170 : 72;  // m
  const float distance = std::min({quality.shadowDistance, camera.farPlane, maxDistance});

  // On the ground, the area is a square, which begins a little behind the camera.
  constexpr float centerAhead = 0.8f;          // from the camera to the square's centre, in halves of its width
  constexpr float endAhead = centerAhead + 1;  // from the camera to the square's far side
  const float halfWidth = std::max(1.f, distance / endAhead);

  // 20 m covers houses and trees. 12 m is enough if only cars and the roofs over roads cast shadows.
  const float maxHeight = std::min(halfWidth, quality.environmentShadows ? 20.f : 12.f);
  // A low sun sees the ground as a narrow strip. The map is only as high as this strip and the objects on it, so that none of its
  // pixels are wasted.
  const float sunCosine = std::sqrt(1 - sunHeight * sunHeight);
  return {
      .halfWidth = halfWidth,
      .halfHeight = std::min(halfWidth, halfWidth * sunHeight + maxHeight * sunCosine),
      .halfDepth = halfWidth * 3,  // leaves room for objects between the sun and the area
      .centerDistance = halfWidth * centerAhead,
      .maxHeight = maxHeight,
  };
}

// Fits the shadow map to the area ahead, and sets the values that depend on it. size: of the map, in pixels
void CameraDrawing::PlaceShadowMap(const Camera& camera, int size) {
  const float sunHeight = std::abs(values.sunDirection.y);
  const ShadowArea area = ChooseShadowArea(camera, sunHeight);
  const Vector3 forward = camera.object->Transform()->Forward();
  const Vector3 ahead = Normalized(Vector3(forward.x, 0, forward.z));
  constexpr float objectCenter = .4f;  // share of maxHeight; few objects reach the full height
  const Vector3 areaCenter = values.eye + ahead * area.centerDistance + Vector3Up * (area.maxHeight * objectCenter);

  const bool isSunOverhead = sunHeight > .99f;
  const Matrix4 sunView = glm::mat4_cast(Inverse(LookRotation(-values.sunDirection, isSunOverhead ? Vector3Forward : Vector3Up)));

  // The centre in the sun's view is rounded to whole pixels of the map. Otherwise, the edges of shadows would crawl while the
  // camera moves.
  Vector3 center(sunView * Vector4(areaCenter, 0));
  const Vector2 pixel = Vector2(area.halfWidth, area.halfHeight) * (2 / float(size));
  center.x = std::floor(center.x / pixel.x) * pixel.x;
  center.y = std::floor(center.y / pixel.y) * pixel.y;

  const float nearest = center.z - area.halfDepth - Quality().shadowNearOffset;  // a smaller depth is closer to the sun
  const float furthest = center.z + area.halfDepth;
  const Matrix4 mapProjection = glm::orthoLH_NO(center.x - area.halfWidth, center.x + area.halfWidth, center.y - area.halfHeight,
      center.y + area.halfHeight, nearest, furthest);
  values.shadowView = mapProjection * sunView;
  shadowPlanes = PlanesOf(values.shadowView);
  shadowPixel = pixel.x;
}

// ---- what casts shadows

static bool IsTransparent(const Renderer& renderer) {
  const Ref<Material> material = renderer.SharedMaterial();
  return material && material->GetShader() && material->GetShader()->GetBlend() != Shader::Blend::None;
}

// Returns the mesh that casts the renderer's shadow: its coarsest copy with grid cells smaller than maxGridSize. Null if it casts
// none.
static Mesh* CastingMesh(const Renderer& renderer, float maxGridSize) {
  if (!renderer.castsShadow || !renderer.GetMesh() || IsTransparent(renderer)) return nullptr;
  Mesh* mesh = renderer.GetMesh();
  if (mesh->shadow) mesh = mesh->shadow.get();
  else if (!Quality().environmentShadows) return nullptr;  // only cars and the roofs over roads have shadow meshes
  if (IsEmpty(*mesh)) return nullptr;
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
  const bool isWarmup = warmupDraw.program;  // a warm-up draws something invisible into the map, even without a sun
  const bool hasShadows = values.shadowStrength > 0 && values.sunColor != Vector3(0);
  if (!hasShadows && !isWarmup) return;

  static std::vector<Renderer*> casters;  // static, so that its memory is reused
  casters.clear();
  Renderer::Find(shadowPlanes, camera.cullingMask, casters);
  static const Ref<Shader> shadow = Shader::Find("Shadow");
  MakeCurrent(shadow->ProgramFor({}));
  program->Set("shadowing", values.shadowView);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2.5f, 6);  // so that surfaces don't shade themselves

  // Details below one and a half pixels of the map wouldn't be visible. At low quality, the meshes are coarser still: without a
  // graphics card, triangles cost more than pixels.
  constexpr float visiblePixels = 1.5f;
  const float coarseness = Quality().IsSmooth() ? 1 : 1.4f;
  const float maxGridSize = shadowPixel * coarseness * visiblePixels;
  for (const Renderer* caster : casters) {
    Mesh* mesh = CastingMesh(*caster, maxGridSize);
    if (!mesh) continue;
    const Matrix4 toWorld = caster->ToWorld();
    program->Set("model", toWorld);
    SetFrontFace(toWorld);
    DrawCaster(*mesh, Upload(*mesh));
    ++counts.shadowDraws;
  }
  if (isWarmup) DrawInvisible(*program);
  glCullFace(GL_BACK);
  glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace engine
