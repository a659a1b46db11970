#include "game/vehicle/assembly/VehicleMaterialCache.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/Resources.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Material, engine::Ref, engine::Texture;

engine::Static<std::map<std::string, engine::Owned<Material>>> VehicleMaterialCache::materials;
engine::Static<std::map<std::string, Ref<Texture>>> VehicleMaterialCache::textures;

Ref<Material> VehicleMaterialCache::Get(const std::string& key, const std::string& path, Ref<engine::Shader> shader) {
  if (auto found = materials.find(key); found != materials.end()) return found->second.get();
  Ref<Material> source = engine::Resources::Load<Material>(path);
  if (!source) return nullptr;
  engine::Owned<Material>& copy = materials.emplace(key, source->Copy()).first->second;
  if (shader) copy->SetShader(shader);
  return copy.get();
}
Ref<Material> VehicleMaterialCache::GetWindowMaterial(DLevel::eEnvironment environment) {
  return Get("window_" + std::to_string(int(environment)),
      ResourceDirectory::vehicleMaterial +
          ("material_window_" + std::string(engine::EnumNames<DLevel::eEnvironment>::Of(environment))),
      nullptr);
}
Ref<Texture> VehicleMaterialCache::GetTexture(const std::string& assetPath) {
  Ref<Texture>& cached = textures[assetPath];
  if (!cached) cached = engine::Resources::Load<Texture>(assetPath);
  if (const Ref<engine::DeferredTexture> deferred = cached.As<engine::DeferredTexture>()) {
    // Frees the pixels of the others; textures in use keep them.
    for (auto& [path, other] : textures)
      if (auto otherDeferred = other.As<engine::DeferredTexture>(); otherDeferred && otherDeferred != deferred)
        otherDeferred->Unload();
    deferred->PaintNow();
  }
  return cached;
}
void VehicleMaterialCache::Clear() {
  materials.clear();
  for (auto& [path, texture] : textures)
    if (texture) engine::Resources::Unload(texture);
  textures.clear();
}
