#pragma once

namespace KovraEngine {

enum class CarDamageFlags { None = 0, IgnoreCooldown = 1, Instakill = 2 };  // bits

// What a car is to suffer.
struct CarDamage {
  static const CarDamage Instakill;
  float Amount = 0;  // of 100
  CarDamageFlags Flags = CarDamageFlags::None;
  constexpr CarDamage(float amount = 0, CarDamageFlags flags = CarDamageFlags::None) : Amount(amount), Flags(flags) {}
  constexpr operator float() const { return Amount; }
  bool HasFlag(CarDamageFlags flag) const { return int(Flags) & int(flag); }
};
inline constexpr CarDamage CarDamage::Instakill{0, CarDamageFlags::Instakill};

}  // namespace KovraEngine
