#pragma once
#include "engine/core/Scene.h"

namespace engine {
class Material;
class MeshRenderer;
class Texture;
}  // namespace engine

// Gives all meshes of its object, and of those below it, one material.
class GroupMaterialSetter : public engine::Component {
 public:
  engine::Ref<engine::Material> material;
  void SetMaterials();
  void Declare(engine::Declaration& d) override;
};

// Tells what its object's mesh is drawn with.
struct MaterialLookupScript {
  engine::Ref<engine::SceneObject> object;
  engine::Ref<engine::MeshRenderer> GetMeshRenderer() const;
  engine::Ref<engine::Material> GetMaterial() const;       // none: the default one
  engine::Ref<engine::Texture> GetTexture() const;         // its "_MainTex"
  std::string GetHash() const;                             // of the material's name
  static std::string GetMd5Hash(const std::string& text);  // 32 hexadecimal digits
};
