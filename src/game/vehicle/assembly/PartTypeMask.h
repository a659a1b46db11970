#pragma once
#include <initializer_list>
#include <string>
#include "game/data/cars/DPart.h"

// A set of part types.
struct PartTypeMask {
  int Mask = 0;  // bit n: part type n

  constexpr PartTypeMask() = default;
  constexpr explicit PartTypeMask(int mask) : Mask(mask) {}
  constexpr PartTypeMask(std::initializer_list<DPart::ePartType> types) {
    for (auto type : types) Set(type);
  }
  static constexpr PartTypeMask All() { return PartTypeMask(-1); }  // includes None
  constexpr void Set(DPart::ePartType type) { Mask |= BitOf(type); }
  constexpr void Unset(DPart::ePartType type) { Mask &= ~BitOf(type); }
  constexpr bool IsSet(DPart::ePartType type) const { return Mask & BitOf(type); }
  bool operator==(const PartTypeMask&) const = default;
  std::string ToString() const;  // "PartTypeMask(Front|Paint)"

 private:
  // Returns the bit for a type of part. The type None is -1, and has bit 31.
  static constexpr int BitOf(DPart::ePartType type) { return int(1u << (unsigned(type) % 32)); }
};
