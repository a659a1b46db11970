#include "engine/interface/Graphic.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/interface/Painter.h"
#include "engine/render/Shader.h"

namespace engine {

void Graphic::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(color);
  FIELD(touchTarget);
  FIELD(shader);
}

void Graphic::SetShader(const std::string& name) {
  shader = name;
  const Ref<Shader> currentShader = ownMaterial ? ownMaterial->GetShader() : nullptr;
  const Ref<Shader> newShader = name.empty() ? nullptr : Shader::Find(name);
  if (currentShader == newShader) return;  // keeps the material's values, and a material that SetMaterial has set
  Owned<Material> newMaterial = Material::Create(newShader);
  SetMaterial(newMaterial.get());
  ownMaterial = std::move(newMaterial);
}

// Stores where each vertex lies within the element's rectangle. Gradients and other effects depend on it.
static void SetRelativePositions(ElementMesh& mesh, const Box& box, const Affine& toPixels) {
  const Vector2 size = glm::max(box.Size(), Vector2(1e-3f));  // avoids a division by 0
  for (ElementVertex& vertex : mesh.vertices) vertex.relativePosition = (toPixels.InverseOf(vertex.position) - box.min) / size;
}

void Graphic::BuildMesh(PictureAtlas& atlas, const DrawContext& context, const Box& box) {
  mesh.BeginNewVersion();
  Painter painter(mesh, atlas);
  Draw(painter, box, context);
  SetRelativePositions(mesh, box, context.toPixels);
  for (auto& part : object->Components()) {
    auto* effect = dynamic_cast<MeshEffect*>(part.get());
    if (effect && effect->IsEnabled()) effect->Modify(mesh, box, context);
  }
  mesh.UpdateSummary();
}

const ElementMesh& Graphic::MeshFor(PictureAtlas& atlas, const DrawContext& context) {
  const Box box = rect.Rect();
  const MeshInputs inputs{.context = context, .box = box, .atlasVersion = atlas.Version()};
  if (!needsRedraw && meshInputs == inputs) return mesh;
  needsRedraw = false;
  meshInputs = inputs;

  try {
    BuildMesh(atlas, context, box);
  } catch (...) {
    ReportException(this);
    mesh.BeginNewVersion();  // the element stays invisible until it changes
  }
  return mesh;
}

}  // namespace engine
