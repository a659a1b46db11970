#pragma once

namespace KovraEngine {

enum class CarDamageFlags {  // bits
  None = 0,
  IgnoreCooldown = 1,  // damages the car even if it has just been hit
  Instakill = 2,       // the car crashes, whatever its health is
};

// Damage that is applied to a car.
struct CarDamage {
  float Amount;  // % of the car's health
  CarDamageFlags Flags;
  constexpr CarDamage(float amount = 0, CarDamageFlags flags = CarDamageFlags::None) : Amount(amount), Flags(flags) {}
  bool HasFlag(CarDamageFlags flag) const { return int(Flags) & int(flag); }

  // ---- not used by the game yet
  static const CarDamage Instakill;  // defined below, since the class is only complete there
};
inline constexpr CarDamage CarDamage::Instakill{0, CarDamageFlags::Instakill};

}  // namespace KovraEngine
