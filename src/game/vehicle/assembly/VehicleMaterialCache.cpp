/*
 * Loads materials and textures once and hands the same object to every car that asks for the same
 * key. Materials are copies that the cache owns, while textures are the loaded resources
 * themselves. Clear drops both, so cars that stay visible need their materials applied again.
 */
#include "game/vehicle/assembly/VehicleMaterialCache.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/Resources.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Material, engine::Ref, engine::Texture;

engine::Static<std::map<std::string, engine::Owned<Material>>> VehicleMaterialCache::materials;
engine::Static<std::map<std::string, Ref<Texture>>> VehicleMaterialCache::textures;

Ref<Material> VehicleMaterialCache::GetMaterialWithShader(Ref<engine::Shader> shader, const std::string& assetPath) {
  // A shader named "A" and the path "p" give the key "[A]p", so one material can be cached with
  // several shaders side by side.
  const std::string key = shader ? "[" + shader->name + "]" + assetPath : assetPath;
  if (auto found = materials.find(key); found != materials.end()) return found->second.get();
  const Ref<Material> source = engine::Resources::Load<Material>(assetPath);
  // Failures aren't stored, so the next call tries to load the material again.
  if (!source) return nullptr;
  // Copied because setting the shader would otherwise change the loaded resource for all its
  // users.
  engine::Owned<Material>& copy = materials.emplace(key, source->Copy()).first->second;
  if (shader) copy->SetShader(shader);
  return copy.get();
}

Ref<Material> VehicleMaterialCache::GetWindowMaterial(DLevel::eEnvironment environment) {
  const std::string name = "material_window_" + std::string(engine::EnumNames<DLevel::eEnvironment>::Of(environment));
  return GetMaterial(ResourceDirectory::vehicleMaterial + name);
}

// Frees the pixels of all textures except `kept`, since the paint textures of many cars would need too much memory. Textures in use
// keep their copy in the graphics memory.
static void KeepOnlyPixelsOf(const engine::DeferredTexture& kept, const std::map<std::string, Ref<Texture>>& textures) {
  for (const auto& [path, texture] : textures) {
    const Ref<engine::DeferredTexture> deferred = texture.As<engine::DeferredTexture>();
    if (deferred && deferred.Get() != &kept) deferred->Unload();
  }
}

Ref<Texture> VehicleMaterialCache::GetTexture(const std::string& assetPath) {
  Ref<Texture>& cached = textures[assetPath];
  // A failed load leaves null in the map, which makes the next call try again.
  if (!cached) cached = engine::Resources::Load<Texture>(assetPath);
  if (const Ref<engine::DeferredTexture> deferred = cached.As<engine::DeferredTexture>()) {
    // Frees the others before painting, so that their pixels and the new ones don't fill the
    // memory together.
    KeepOnlyPixelsOf(*deferred, textures);
    deferred->PaintNow();  // the car is about to be shown
  }
  return cached;
}

void VehicleMaterialCache::Clear() {
  materials.clear();
  // Unloading needs the entries, so it comes before the map is cleared.
  for (auto& [path, texture] : textures)
    if (texture) engine::Resources::Unload(texture);
  textures.clear();
}
