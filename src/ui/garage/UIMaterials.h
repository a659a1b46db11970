#pragma once
#include "engine/render/Material.h"

// Kept for the whole run.
struct UIMaterials {
  static engine::Ref<engine::Material> PIUnownedMaterial() {  // for what the player doesn't have yet: grey
    static const engine::Owned<engine::Material> grey = engine::Material::Create("Interface/Grey");
    return grey.get();
  }
};
