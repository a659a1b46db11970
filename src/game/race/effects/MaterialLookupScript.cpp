/*
 * Follows the chain from an object's renderer to its shared material, and from there to the
 * texture or the name; a missing link is passed on as null.
 */
#include "game/race/effects/MaterialLookupScript.h"
#include "engine/core/Text.h"
#include "engine/net/Ciphers.h"
#include "engine/render/Renderer.h"

using engine::Ref;

// The object has to be set first, since the lookups of material, texture and hash all start here.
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
  // Pieces without a material all share the hash of the empty text.
  return GetMd5Hash(material ? material->name : "");
}
std::string MaterialLookupScript::GetMd5Hash(const std::string& text) { return engine::ToHex(engine::Md5(text)); }
