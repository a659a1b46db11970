/*
 * Puts one shared material on a whole group of mesh renderers, each time SetMaterials is called.
 */
#include "game/race/effects/GroupMaterialSetter.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Renderer.h"

using engine::Ref;

REGISTER(GroupMaterialSetter);

void GroupMaterialSetter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(material);
  CALL(SetMaterials);
}
void GroupMaterialSetter::SetMaterials() {
  // Inactive objects are included, so parts that are shown later already have the material.
  for (const Ref<engine::MeshRenderer>& renderer :
      object->All<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetSharedMaterial(material);
}
