#pragma once
#include "engine/render/Material.h"

// Shared materials that exist for the whole run.
struct UIMaterials {
  static engine::Ref<engine::Material> PIUnownedMaterial() {  // grey, for what the player doesn't have yet
    static const engine::Owned<engine::Material> grey = engine::Material::Create("Interface/Grey");
    return grey.get();
  }
};
