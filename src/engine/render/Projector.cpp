#include "engine/render/Projector.h"
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Shapes.h"

namespace engine {

REGISTER(Projector);

Mesh* Projector::GetMesh() const { return CubeMesh().Get(); }

Bounds Projector::LocalBounds() const {
  const float middle = (nearClipPlane + farClipPlane) / 2;
  return {.center = {0, 0, middle}, .extents = Extents()};
}

Matrix4 Projector::ToWorld() const {
  const Bounds box = LocalBounds();
  const Matrix4 atCenter = glm::translate(object->Transform()->LocalToWorld(), box.center);
  return glm::scale(atCenter, box.extents * 2.f);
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
