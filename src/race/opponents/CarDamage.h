#pragma once

namespace KovraEngine {

enum class CarDamageFlags { None = 0, IgnoreCooldown = 1, Instakill = 2 };

struct CarDamage {
  float Amount = 0;                                    // of 100
  CarDamageFlags Flags = CarDamageFlags::None;
  bool HasFlag(CarDamageFlags flag) const { return int(Flags) & int(flag); }
};

}  // namespace KovraEngine
