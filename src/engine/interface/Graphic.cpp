#include "engine/interface/Graphic.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Painter.h"

namespace engine {

void Graphic::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(color);
  FIELD(touchTarget);
  FIELD(shader);
}

void Graphic::SetShader(const std::string& name) {
  // A template sets `shader` without creating the material, so equal names aren't enough.
  const bool isMaterialCurrent = bool(ownMaterial) == !name.empty();
  if (shader == name && isMaterialCurrent) return;
  shader = name;
  if (!name.empty()) {
    ownMaterial = Material::Create(name);
    SetMaterial(ownMaterial.get());
  } else if (ownMaterial) {  // otherwise, the material is one from SetMaterial and stays
    SetMaterial(nullptr);
    ownMaterial = nullptr;
  }
}

const ElementMesh& Graphic::MeshFor(Painter& painter, const DrawContext& context) {
  const Box box = rect.Rect();
  const MeshInputs inputs{.context = context, .box = box, .atlasVersion = painter.Atlas().Version()};
  if (!needsRedraw && meshInputs == inputs) return mesh;
  needsRedraw = false;
  meshInputs = inputs;
  painter.Begin(mesh);
  Draw(painter, box, context);
  painter.End(box, context);
  for (auto& part : object->Components()) {  // effects change the finished mesh, in the order of the components
    auto* effect = dynamic_cast<MeshEffect*>(part.get());
    if (effect && effect->IsEnabled()) effect->Modify(mesh, box, context);
  }
  mesh.UpdateSummary();
  return mesh;
}

}  // namespace engine
