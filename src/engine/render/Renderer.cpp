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
  return layers >> renderer.object->layer & 1 && IsInside(planes, renderer.WorldBounds());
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
  if (cached.transformVersion == transform.Version() && cached.local.center == local.center &&
      cached.local.extents == local.extents)
    return cached.world;
  cached = {transform.Version(), local, local.Transformed(transform.LocalToWorld())};
  return cached.world;
}

void Renderer::SetSharedMaterial(Ref<Material> to) {
  if (materials.empty()) materials.push_back(to);
  else materials.front() = to;
}

// Returns the renderer's own copy if it was made before; otherwise, copies the shared material.
Ref<Material> Renderer::OwnMaterial(size_t index) {
  if (index >= materials.size()) materials.resize(index + 1);
  Ref<Material>& material = materials[index];
  for (auto& known : ownMaterials)
    if (known.get() == material.Get()) return material;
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
