#pragma once
#include <map>
#include <string>
#include "engine/core/Static.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "game/data/races/DLevel.h"

// The materials and textures that cars share. Functions return null if the resource doesn't exist.
class VehicleMaterialCache {
 public:
  static engine::Ref<engine::Material> GetMaterial(const std::string& assetPath) {
    return GetMaterialWithShader(/*shader=*/nullptr, assetPath);
  }
  // Returns a copy of the material with this shader; null keeps the material's own shader.
  static engine::Ref<engine::Material> GetMaterialWithShader(engine::Ref<engine::Shader> shader, const std::string& assetPath);
  // Returns the material of car windows that reflect this environment.
  static engine::Ref<engine::Material> GetWindowMaterial(DLevel::eEnvironment environment);
  // Loads the texture completely, and frees the pixels of the others to save memory.
  static engine::Ref<engine::Texture> GetTexture(const std::string& assetPath);
  static void Clear();  // call it after a race, then Vehicle::ApplyMaterials for cars that are still visible

 private:
  static engine::Static<std::map<std::string, engine::Owned<engine::Material>>> materials;  // by path, with the shader's name
  static engine::Static<std::map<std::string, engine::Ref<engine::Texture>>> textures;      // by path
};
