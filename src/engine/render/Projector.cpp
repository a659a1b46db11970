#include "engine/render/Projector.h"
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Shapes.h"

namespace engine {

REGISTER(Projector);

Mesh* Projector::GetMesh() const { return CubeMesh().Get(); }
Bounds Projector::LocalBounds() const { return {Vector3(0, 0, (nearClipPlane + farClipPlane) / 2), Extents()}; }
Matrix4 Projector::ToWorld() const {
  return glm::scale(glm::translate(object->Transform()->LocalToWorld(), LocalBounds().center), Extents() * 2.f);
}

void Projector::AtEnable() {
  static Owned<Material> defaultMaterial = Material::Create("Projector");
  if (!SharedMaterial()) SetSharedMaterial(defaultMaterial.get());
  Renderer::AtEnable();
}

void Projector::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(nearClipPlane);
  FIELD(farClipPlane);
  FIELD(orthographicSize);
  FIELD(aspectRatio);
}

}  // namespace engine
