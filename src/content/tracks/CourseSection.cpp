// The cross-section of the land beside and above the road: a line of corners that begins at the road's edge.
#include <algorithm>
#include "content/tracks/Course.h"

namespace content {

// ---- the ground

// Returns how far a corner of natural ground is off its place in the cross-section: outwards, and up. The offset is the same at
// every seam between pieces, and varies in between.
Vector2 Course::RoughnessOffset(const SectionPoint& point, int index, float side, float z) const {
  if (point.roughness == 0) return Vector2(0);
  const bool isMiddleOfRoof = point.d == 0;  // where both halves of a roof meet, and have to agree
  const uint32_t cornerSeed = isMiddleOfRoof ? 7 : uint32_t(index * 2 + (side > 0));
  const float featureSize = 7 + point.roughness * 2;  // m

  // The bare numbers only have to differ, so that each corner and each axis gets its own noise.
  const float seamPlace = float(cornerSeed) * 1.7f, place = float(index) * 3.3f;
  const Vector2 atSeams(Noise(.5f, seamPlace, 44), Noise(.5f, seamPlace, 99));
  const Vector2 between(
      Noise(z / featureSize, place, seed * 57 + cornerSeed), Noise(z / featureSize, place, seed * 31 + cornerSeed));
  const Vector2 noise = atSeams + (between - atSeams) * SeamFade(z);

  const float outwards = isMiddleOfRoof ? 0 : noise.x * .5f;
  return Vector2(outwards, noise.y) * point.roughness;
}

// A ramp usually ends at the road's edge. Where cars would get stuck beside it, it continues to the wall.
int Course::CornersOnRamp(const AreaStyle& areaStyle, float side) {
  constexpr float roomToPass = 6;  // m
  const bool canPass = areaStyle.WallDistance(side) - halfRoadWidth >= roomToPass;
  return canPass ? 0 : areaStyle.WallIndex(side) + 1;
}

float Course::GroundHeight(const AreaStyle& areaStyle, float z, float d) const {
  const float side = d < 0 ? -1.f : 1.f, distance = std::abs(d);
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int cornersOnRamp = CornersOnRamp(areaStyle, side);
  const float rampAtEdge = RampHeight(z, halfRoadWidth);

  // Follows the section outwards, up to the two corners between which the place lies.
  Vector2 from(HalfWidth(z), rampAtEdge);  // x: m from the road's middle; y: height
  for (int i = 0; i < int(section.size()); ++i) {
    const Vector2 rough = RoughnessOffset(section[i], i, side, z);
    const float lift = i < cornersOnRamp ? rampAtEdge : 0;
    const Vector2 to(Widened(z, section[i].d) + rough.x, section[i].h + rough.y + lift);
    const bool leadsOutwards = to.x > from.x;  // otherwise, this part of the section is a roof or an underside
    if (distance <= to.x && leadsOutwards) {
      const float fraction = std::clamp((distance - from.x) / (to.x - from.x), 0.f, 1.f);
      return from.y + (to.y - from.y) * fraction;
    }
    from = to;
  }
  return from.y;
}

Vector3 Course::Corner(const AreaStyle& areaStyle, float side, int index, float z, float lift) const {
  const SectionPoint& point = areaStyle.Section(side)[index];
  const Vector2 rough = RoughnessOffset(point, index, side, z);
  constexpr float minRoofHeight = 3;  // m; higher points belong to the roof
  const float raise = point.h > minRoofHeight ? RoofRaise(z) : 0;
  return At(z, side * (Widened(z, point.d) + rough.x), point.h + rough.y + lift + raise);
}

// ---- roofs

bool Course::IsCovered(float z) const {
  constexpr float margin = 3;  // m
  return HasCover() && z > coverFrom - margin && z < coverTo + margin;
}

// Low roofs are raised where cars fly: from the end of a ramp on, and after the top of a crest.
float Course::RoofRaise(float z) const {
  constexpr float beforeRampEnd = 30, easingAtRamp = 34;  // m; the roof begins to rise while the car is still on the ramp
  constexpr float crestFrom = 20, easingAtCrest = 40;     // z, m
  switch (shape) {
    case Shape::Jump: return style.maxRoofRaise * Plateau(z, rampEnd - beforeRampEnd, length, easingAtRamp);
    case Shape::Crest: return style.maxRoofRaise * Plateau(z, crestFrom, length, easingAtCrest);
    default: return 0;
  }
}

}  // namespace content
