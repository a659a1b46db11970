#pragma once
#include <map>
#include <string>
#include "engine/core/Static.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "game/data/races/DLevel.h"

// Copies of car materials, which all cars share, and the textures that cars use. Functions return null if the resource doesn't
// exist.
class VehicleMaterialCache {
 public:
  static engine::Ref<engine::Material> GetMaterial(const std::string& assetPath) { return Get(assetPath, assetPath, nullptr); }
  static engine::Ref<engine::Material> GetMaterialWithShader(engine::Ref<engine::Shader> shader, const std::string& assetPath) {
    return Get("[" + (shader ? shader->name : "") + "]" + assetPath, assetPath, shader);
  }
  // Returns the material of car windows that reflect this environment.
  static engine::Ref<engine::Material> GetWindowMaterial(DLevel::eEnvironment environment);
  // Loads the texture completely, and frees the pixels of the others to save memory.
  static engine::Ref<engine::Texture> GetTexture(const std::string& assetPath);
  static void Clear();  // call it after a race, then Vehicle::ApplyMaterials for cars that are still visible

 private:
  static engine::Ref<engine::Material> Get(const std::string& key, const std::string& path, engine::Ref<engine::Shader> shader);
  static engine::Static<std::map<std::string, engine::Owned<engine::Material>>> materials;
  static engine::Static<std::map<std::string, engine::Ref<engine::Texture>>> textures;
};
