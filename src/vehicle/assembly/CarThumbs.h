#pragma once
#include "vehicle/assembly/VehicleDescriptor.h"

namespace engine { class Texture; }

// Pictures of cars by what they look like: taken once, then kept in files on the device. For what isn't a car of the game, the
// one that says so.
struct CarThumbs {
  using Thumb = engine::Ref<engine::Texture>;
  static Thumb GetDefaultCarThumb(Row<DCar> car) { return GetSpecialCarThumb(car, nullptr); }
  static Thumb GetPlayerCarThumb(Row<DCar> car);       // as the player's own one looks; else the default one
  static Thumb GetSpecialCarThumb(Row<DCar> car, const KovraEngine::Vehicles::VehicleDescriptor* carVisuals);          // none or empty: the default one
  static void DeleteAllCachedThumbs();
};
