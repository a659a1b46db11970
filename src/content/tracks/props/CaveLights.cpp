#include "content/tracks/props/CaveLights.h"
#include <cmath>

namespace content {

CaveLamp CaveLampAt(float z, float end) {
  // Lamps are numbered from `end`, halfway between two lamps: 0 is the last lamp before `end`, 1 the first lamp after it.
  const int number = int(std::lround((z - end) / Course::lampSpacing + .5f));
  if (number % 2 != 0) return CaveLamp::Lantern;
  return number % 4 == 0 ? CaveLamp::CrystalsOnRight : CaveLamp::CrystalsOnLeft;
}

void AddCaveLight(const Site& site, float z, CaveLamp lamp) {
  const float extraWidth = site.course.ExtraWidth(z);
  if (lamp == CaveLamp::Lantern) {
    const Vector3 light = LinearLight(StyleOf(Area::Cave).lampColor) * 3.4f;
    site.piece.lamps.push_back({.position = site.course.At(z, 0, 6.8f), .color = light, .range = 21 + 1.4f * extraWidth});
    return;
  }
  constexpr uint32_t crystalColor = 0x18B8B0;
  const float side = lamp == CaveLamp::CrystalsOnRight ? 1.f : -1.f;
  const Vector3 position = site.course.At(z, side * (10.2f + extraWidth), 2.6f);
  site.piece.lamps.push_back({.position = position, .color = LinearLight(crystalColor) * 4.2f, .range = 25 + extraWidth});
}

}  // namespace content
