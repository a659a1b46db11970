#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace engine {
class Material;
class MeshRenderer;
class Texture;
}  // namespace engine

// Looks up the material of a road piece, for the testers' tool "road".
struct MaterialLookupScript {
  engine::Ref<engine::SceneObject> object;
  engine::Ref<engine::MeshRenderer> GetMeshRenderer() const;
  engine::Ref<engine::Material> GetMaterial() const;       // null if the mesh has none of its own
  engine::Ref<engine::Texture> GetTexture() const;         // the texture "_MainTex"
  std::string GetHash() const;                             // hash of the material's name, by which testers identify it
  static std::string GetMd5Hash(const std::string& text);  // 32 hexadecimal digits
};
