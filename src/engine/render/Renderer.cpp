#include "engine/render/Renderer.h"
#include "engine/core/Declaration.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace engine {

REGISTER(MeshRenderer);

void Renderer::AtEnable() { LiveInstances<Renderer>().push_back(this); }
void Renderer::AtDisable() { std::erase(LiveInstances<Renderer>(), this); }

static bool IsInView(const Renderer& renderer, const FrustumPlanes& planes, int layers) {
  const bool isOnLayer = layers >> renderer.object->layer & 1;
  return isOnLayer && Intersects(planes, renderer.WorldBounds());
}

void Renderer::Find(const FrustumPlanes& planes, int layers, std::vector<Renderer*>& found) {
  for (Renderer* r : LiveInstances<Renderer>())
    if (IsInView(*r, planes, layers)) found.push_back(r);
}

bool Renderer::IsVisible() const {
  return IsEnabled() && object->IsActive() && std::ranges::any_of(Camera::Running(), [&](const Camera* camera) {
    return IsInView(*this, camera->Planes(), camera->cullingMask);
  });
}

Matrix4 Renderer::ToWorld() const { return object->Transform()->LocalToWorld(); }

Bounds Renderer::WorldBounds() const {
  const Transform& transform = *object->Transform();
  const Bounds local = LocalBounds();
  const bool hasSameBox = cachedBounds.local.center == local.center && cachedBounds.local.extents == local.extents;
  if (hasSameBox && cachedBounds.transformVersion == transform.Version()) return cachedBounds.world;
  cachedBounds = {
      .transformVersion = transform.Version(),
      .local = local,
      .world = local.Transformed(transform.LocalToWorld()),
  };
  return cachedBounds.world;
}

void Renderer::SetSharedMaterial(Ref<Material> to) {
  if (materials.empty()) materials.push_back(to);
  else materials.front() = to;
}

Ref<Material> Renderer::OwnMaterial(size_t index) {
  if (index >= materials.size()) materials.resize(index + 1);
  Ref<Material>& material = materials[index];
  const bool isOwn = std::ranges::any_of(ownMaterials, [&](const auto& own) { return own.get() == material.Get(); });
  if (isOwn) return material;
  ownMaterials.push_back(material ? material->Copy() : Material::Create("Surface"));
  material = ownMaterials.back().get();
  return material;
}

void Renderer::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(materials);
  FIELD(castsShadow);
  FIELD(receivesShadow);
}

void MeshRenderer::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(mesh);
}

}  // namespace engine
