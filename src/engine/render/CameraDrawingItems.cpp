// How CameraDrawing finds what to draw, and in which order.
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Quality.h"

namespace engine {

static Material& DefaultMaterial() {
  static Owned<Material> material = Material::Create(Shader::Default());
  return *material;
}

void CameraDrawing::Collect(const Camera& camera) {
  visible.clear();
  solid.clear();
  fading.clear();
  blended.clear();
  Renderer::Find(camera.Planes(), camera.cullingMask, visible);
  const Vector3 eye = camera.object->Transform()->Position();
  for (Renderer* renderer : visible) {
    if (renderer->isShadowOnly) continue;
    Mesh* mesh = renderer->GetMesh();
    if (mesh && !IsEmpty(*mesh)) AddMesh(*renderer, *mesh, eye);
    // The distance is that of the object. So all particle systems of one effect have the same distance, and the stable sort below
    // keeps their order.
    if (!mesh && renderer->DrawsItself())
      blended.push_back({.renderer = renderer, .distance = Distance(renderer->object->Transform()->Position(), eye)});
  }
  std::ranges::sort(solid, {}, &Item::distance);
  std::ranges::stable_sort(blended, std::greater(), &Item::distance);
}

static Material& MaterialAt(const Renderer& renderer, int part) {
  Material* material = size_t(part) < renderer.materials.size() ? renderer.materials[size_t(part)].Get() : nullptr;
  return material ? *material : DefaultMaterial();
}

// Adds the parts of a mesh to the lists in which they are drawn.
void CameraDrawing::AddMesh(Renderer& renderer, Mesh& mesh, Vector3 eye) {
  const Bounds bounds = renderer.WorldBounds();
  const float radius = Magnitude(bounds.extents);
  const float nearestDistance = Distance(glm::clamp(eye, bounds.Min(), bounds.Max()), eye);
  // Solid objects are drawn from near to far, by their nearest point, since hidden pixels cost nothing. Large objects, such as
  // roads, are drawn later than that, because the objects on them hide parts of them. The ground is drawn a little later still.
  constexpr float sizeWeight = .4f;
  constexpr float groundDelay = 1;  // m
  const float solidOrder = nearestDistance + (radius * sizeWeight + (mesh.isGround ? groundDelay : 0));
  // Blended objects are sorted by their centres. An endless floor is behind everything that stands on it.
  constexpr float minEndlessRadius = 400;  // m
  const float centerDistance = radius > minEndlessRadius ? radius : Distance(bounds.center, eye);

  GpuMesh& gpuMesh = Upload(SelectDetail(mesh, renderer, nearestDistance));
  const bool isNearLamp = IsNearLamp(bounds);
  for (const GpuMesh::Range& range : gpuMesh.ranges) {
    Material& material = MaterialAt(renderer, range.part);
    Item item{.renderer = &renderer, .material = &material, .mesh = &gpuMesh, .range = range, .isNearLamp = isNearLamp};
    const Shader* shader = material.GetShader().Get();
    if (shader && shader->GetBlend() != Shader::Blend::None) {
      // Volumes are applied to solid surfaces, and so drawn before other blended objects.
      item.distance = shader->IsVolume() ? Infinity : centerDistance;
      blended.push_back(item);
    } else if (renderer.opacity < 1) {
      item.distance = centerDistance;
      fading.push_back(item);
    } else {
      item.distance = solidOrder;
      solid.push_back(item);
    }
  }
}

// Selects the coarsest copy whose grid is too fine to be seen at that distance.
Mesh& CameraDrawing::SelectDetail(Mesh& mesh, const Renderer& renderer, float distance) const {
  if (!mesh.nextLod) return mesh;
  Mesh* detail = &mesh;
  const float maxStepPixels =
      Quality().HasFineMeshes() ? 2.5f : 3.3f;  // largest size of a grid cell that isn't noticed on the screen
  const Matrix4 toWorld = renderer.ToWorld();
  const float scale = std::max({Magnitude(Vector3(toWorld[0])), Magnitude(Vector3(toWorld[1])), Magnitude(Vector3(toWorld[2]))});
  const float pixelsPerMeter = scale * pixelsAtOneMeter / std::max(distance, .01f);
  while (detail->nextLod && detail->nextLod->gridSize * pixelsPerMeter < maxStepPixels) detail = detail->nextLod.get();
  return *detail;
}

bool CameraDrawing::IsNearLamp(const Bounds& bounds) const {
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Vector3 lamp(values.lightPositions[i]);
    // The w component is the lamp's range.
    if (Distance(glm::clamp(lamp, bounds.Min(), bounds.Max()), lamp) < values.lightPositions[i].w) return true;
  }
  return false;
}

}  // namespace engine
