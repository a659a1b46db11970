#pragma once
#include "engine/core/Scene.h"

namespace engine {
class Material;
}

// Applies one material to all meshes of its object and its children.
class GroupMaterialSetter : public engine::Component {
 public:
  engine::Ref<engine::Material> material;
  void SetMaterials();  // applies the material now; so far, only the race tester calls it
  void Declare(engine::Declaration& d) override;
};
