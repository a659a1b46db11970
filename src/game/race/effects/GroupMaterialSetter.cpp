#include "game/race/effects/GroupMaterialSetter.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/net/Ciphers.h"
#include "engine/render/Renderer.h"

using engine::Ref;

REGISTER(GroupMaterialSetter);

void GroupMaterialSetter::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(material);
  CALL(SetMaterials);
}
void GroupMaterialSetter::SetMaterials() {
  for (const Ref<engine::MeshRenderer>& renderer :
      object->All<engine::MeshRenderer>(engine::Scope::Descendants, engine::Inactive::Include))
    renderer->SetSharedMaterial(material);
}

Ref<engine::MeshRenderer> MaterialLookupScript::GetMeshRenderer() const { return object->Get<engine::MeshRenderer>(); }
Ref<engine::Material> MaterialLookupScript::GetMaterial() const {
  const Ref<engine::MeshRenderer> renderer = GetMeshRenderer();
  return renderer ? renderer->SharedMaterial() : nullptr;
}
Ref<engine::Texture> MaterialLookupScript::GetTexture() const {
  const Ref<engine::Material> material = GetMaterial();
  return material ? material->GetTexture("_MainTex") : nullptr;
}
std::string MaterialLookupScript::GetHash() const {
  const Ref<engine::Material> material = GetMaterial();
  return GetMd5Hash(material ? material->name : "");
}
std::string MaterialLookupScript::GetMd5Hash(const std::string& text) { return engine::ToHex(engine::Md5(text)); }
