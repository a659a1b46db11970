#pragma once

namespace KovraEngine {

enum class CarDamageFlags { None = 0, IgnoreCooldown = 1, Instakill = 2 };  // bits

// Damage that is applied to a car.
struct CarDamage {
  static const CarDamage Instakill;
  float Amount = 0;  // in percent
  CarDamageFlags Flags = CarDamageFlags::None;
  constexpr CarDamage(float amount = 0, CarDamageFlags flags = CarDamageFlags::None) : Amount(amount), Flags(flags) {}
  constexpr operator float() const { return Amount; }
  bool HasFlag(CarDamageFlags flag) const { return int(Flags) & int(flag); }
};
inline constexpr CarDamage CarDamage::Instakill{0, CarDamageFlags::Instakill};

}  // namespace KovraEngine
