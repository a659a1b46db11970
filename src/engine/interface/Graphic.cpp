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
  const bool hasMaterial = bool(ownMaterial) == !name.empty();  // not yet while `shader` only comes from a template: see AtLoaded
  if (shader == name && hasMaterial) return;
  shader = name;
  if (ownMaterial || !name.empty()) SetMaterial(nullptr);  // otherwise, the material is one from SetMaterial and stays
  ownMaterial = name.empty() ? nullptr : Material::Create(name);
  if (ownMaterial) SetMaterial(ownMaterial.get());
}

const ElementMesh& Graphic::MeshFor(Painter& painter, const DrawContext& context) {
  const Box box = rect.Rect();
  if (!needsRedraw && cached.atlasVersion == painter.Atlas().Version() && cached.context == context && cached.box == box)
    return cached.mesh;
  needsRedraw = false;
  cached.atlasVersion = painter.Atlas().Version();
  cached.context = context;
  cached.box = box;
  painter.Begin(cached.mesh);
  Draw(painter, box, context);
  painter.End(box, context);
  for (auto& part : object->Components()) {  // effects change the finished mesh, in the order of the components
    auto* effect = dynamic_cast<MeshEffect*>(part.get());
    if (effect && effect->IsEnabled()) effect->Modify(cached.mesh, box, context);
  }
  cached.mesh.UpdateSummary();
  return cached.mesh;
}

}  // namespace engine
