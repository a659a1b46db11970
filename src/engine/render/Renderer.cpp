#include "engine/render/Renderer.h"
#include "engine/core/Declaration.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"

namespace engine {

REGISTER(MeshRenderer);

void Renderer::AtEnable() { Living<Renderer>().push_back(this); }
void Renderer::AtDisable() {
  std::erase(Living<Renderer>(), this);
  seen = false;
  SetVisible(false);
}

void Renderer::SetVisible(bool to) {
  if (std::exchange(visible, to) == to) return;
  for (auto& c : object->All<Component>()) {
    if (!c) continue;
    if (to) Tell<&Component::AtVisible>(c.Get());
    else Tell<&Component::AtInvisible>(c.Get());
  }
}

void Renderer::Find(const FrustumPlanes& planes, int layers, std::vector<Renderer*>& found, bool byCamera) {
  for (Renderer* r : Living<Renderer>())
    if (layers >> r->object->layer & 1 && IsInside(planes, r->WorldBounds())) r->seen |= byCamera, found.push_back(r);
}

void Renderer::TellWhoIsVisible() {
  static std::vector<Ref<Renderer>> changed;           // those told may end others
  for (Renderer* r : Living<Renderer>()) if (r->seen != r->visible) changed.push_back(r);
  for (auto& r : changed) if (r) r->SetVisible(r->seen);
  changed.clear();
  for (Renderer* r : Living<Renderer>()) r->seen = false;
}

Matrix4 Renderer::ToWorld() const { return object->Transform()->LocalToWorld(); }

Bounds Renderer::WorldBounds() const {
  const Transform& place = *object->Transform();
  const Bounds local = LocalBounds();
  if (known.place == place.Version() && known.local.center == local.center && known.local.extents == local.extents) return known.world;
  const Matrix4& m = place.LocalToWorld();
  Vector3 extents(0);
  for (int i = 0; i < 3; ++i) extents += glm::abs(Vector3(m[i])) * local.extents[i];
  known = {place.Version(), local, {Vector3(m * Vector4(local.center, 1)), extents}};
  return known.world;
}

void Renderer::SetSharedMaterial(Ref<Material> to) {
  if (materials.empty()) materials.push_back(to);
  else materials.front() = to;
}

Ref<Material> Renderer::OwnMaterial(size_t index) {
  if (index >= materials.size()) materials.resize(index + 1);
  Ref<Material>& material = materials[index];
  for (auto& mine : own) if (mine.get() == material.Get()) return material;
  own.push_back(material ? material->Copy() : Material::Create("Surface"));
  return material = own.back().get();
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
