// How CameraDrawing finds what to draw, and in which order.
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Quality.h"

namespace engine {

void CameraDrawing::Collect(const Camera& camera) {
  visible.clear();
  solid.clear();
  fading.clear();
  blended.clear();
  Renderer::Find(camera.Planes(), camera.cullingMask, visible);
  for (Renderer* renderer : visible) {
    if (renderer->isShadowOnly) continue;
    Mesh* mesh = renderer->GetMesh();
    if (mesh && !IsEmpty(*mesh)) AddMesh(*renderer, *mesh);
    // The distance is that of the object. So all particle systems of one effect have the same distance, and the stable sort below
    // keeps their order.
    if (!mesh && renderer->DrawsItself())
      blended.push_back({.renderer = renderer, .distance = Distance(PositionOf(*renderer), values.eye)});
  }
  std::ranges::sort(solid, {}, &Item::distance);
  std::ranges::stable_sort(blended, std::greater(), &Item::distance);
}

static Material& MaterialAt(const Renderer& renderer, int part) {
  static const Owned<Material> defaultMaterial = Material::Create(Shader::Default());
  Material* material = size_t(part) < renderer.materials.size() ? renderer.materials[size_t(part)].Get() : nullptr;
  return material ? *material : *defaultMaterial;
}

// Adds the parts of a mesh to the lists in which they are drawn.
void CameraDrawing::AddMesh(Renderer& renderer, Mesh& mesh) {
  const Bounds bounds = renderer.WorldBounds();
  const float radius = Magnitude(bounds.extents);
  const float nearestDistance = Distance(glm::clamp(values.eye, bounds.Min(), bounds.Max()), values.eye);

  // Solid objects are drawn from near to far, by their nearest point, since hidden pixels cost nothing. But large objects, such as
  // roads, count as further away, since the objects on them hide parts of them. The ground counts as a little further still.
  constexpr float sizeWeight = .4f;
  constexpr float groundDistance = 1;  // m
  const float solidDistance = nearestDistance + (radius * sizeWeight + (mesh.isGround ? groundDistance : 0));

  // Blended objects are sorted by their centres. An endless floor is behind everything that stands on it.
  constexpr float minEndlessRadius = 400;  // m
  const float blendedDistance = radius > minEndlessRadius ? radius : Distance(bounds.center, values.eye);

  GpuMesh& gpuMesh = Upload(SelectDetail(mesh, renderer, nearestDistance));
  const bool isNearLamp = IsNearLamp(bounds);
  for (const GpuMesh::Range& range : gpuMesh.ranges) {
    Material& material = MaterialAt(renderer, range.part);
    Item item{.renderer = &renderer, .material = &material, .mesh = &gpuMesh, .range = range, .isNearLamp = isNearLamp};
    const Shader* shader = material.GetShader().Get();
    if (shader && shader->GetBlend() != Shader::Blend::None) {
      // Volumes change what is solid, so they are drawn before all other blended objects.
      item.distance = shader->IsVolume() ? Infinity : blendedDistance;
      blended.push_back(item);
    } else if (renderer.opacity < 1) {
      item.distance = blendedDistance;
      fading.push_back(item);
    } else {
      item.distance = solidDistance;
      solid.push_back(item);
    }
  }
}

static float LargestScale(const Matrix4& toWorld) {
  return std::max({Magnitude(Vector3(toWorld[0])), Magnitude(Vector3(toWorld[1])), Magnitude(Vector3(toWorld[2]))});
}

// Selects the coarsest copy of a mesh whose grid is too fine to be seen at that distance.
Mesh& CameraDrawing::SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const {
  if (!mesh.nextLod) return mesh;
  const float maxCellPixels = Quality().HasFineMeshes() ? 2.5f : 3.3f;  // largest cell of the grid that isn't noticed
  const float pixelsPerMeter = LargestScale(renderer.ToWorld()) * pixelsAtOneMeter / std::max(distance, .01f);
  Mesh* detail = &mesh;
  while (detail->nextLod && detail->nextLod->gridSize * pixelsPerMeter < maxCellPixels) detail = detail->nextLod.get();
  return *detail;
}

bool CameraDrawing::IsNearLamp(const Bounds& bounds) const {
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Vector3 lamp(values.lightPositions[i]);
    const float range = values.lightPositions[i].w;
    if (Distance(glm::clamp(lamp, bounds.Min(), bounds.Max()), lamp) < range) return true;
  }
  return false;
}

}  // namespace engine
