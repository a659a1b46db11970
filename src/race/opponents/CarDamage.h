#pragma once
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"

namespace KovraEngine {

enum class CarDamageFlags { None = 0, IgnoreCooldown = 1, Instakill = 2 };

struct CarDamage {
  float Amount = 0;                                    // of 100
  CarDamageFlags Flags = CarDamageFlags::None;
  bool HasFlag(CarDamageFlags flag) const { return int(Flags) & int(flag); }
};

}  // namespace KovraEngine

// How damage between cars is worked out, by the kind of race.
struct CarDamageSystem {
  static void SetTransformsForRace(Row<DRace>) { engine::NotBuilt("CarDamageSystem::SetTransformsForRace"); }
};
