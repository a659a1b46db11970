#include "content/tracks/props/RampProps.h"

namespace content {

RampProps::Look RampProps::LookIn(Area area) {
  using enum Look::Build;
  switch (area) {  // order of the values: build, flank, deck, edges
    case Area::Docks: return {Containers, {0x4C5A66, Surface::Ribbed}, {0x7C8A96, Surface::Ribbed}, 0xE2B22C};
    case Area::Industry: return {Pipes, {0x6C746C, Surface::Ribbed}, {0x84867C, Surface::Ribbed}, 0xD9702A};
    case Area::Quarry: return {Earth, {0xA07C50, Surface::Strata}, {0xB08A5C, Surface::Ground}, 0xF0B429};
    case Area::Mountain:
    case Area::Ice: return {Snow, {0xA6B4C0, Surface::Strata}, {0xE4EEF6, Surface::Snow}, 0xF2602C};
    case Area::Downtown: return {Bridge, {0x9C98A4, Surface::Concrete}, {0x8E8C98, Surface::Concrete}, 0xFFB02E};
    case Area::River: return {Bridge, {0xD6C4A6, Surface::Concrete}, {0xC8B79A, Surface::Concrete}, 0xF2B705};
    default: return {Bridge, {0xB8ACA0, Surface::Concrete}, {0xA8A098, Surface::Concrete}, 0xF2B705};
  }
}

// ---- small ramps

void RampProps::AddSmallRamp() {
  constexpr float firstArrow = 6;  // z; arrows on the road lead to a narrow ramp from the piece's beginning on
  if (course.hasNarrowRamp) PaintDeck(course.rampEnd - jumpRampLength, firstArrow);
  MarkUpperEdge();
  AddFireBowls();
}

// Adds stripes along the ramp's upper edge, for which players should aim.
void RampProps::MarkUpperEdge() {
  constexpr float depth = 4;
  constexpr float lift = .06f;  // above the ramp, so that the two surfaces don't intersect
  const auto line = [this](float d) {
    return RoadLine([this, d](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float halfWidth = course.hasNarrowRamp ? course.rampProfile.baseHalfWidth : Course::halfRoadWidth;
  const float middle = course.rampProfile.center, bandWidth = halfWidth / 2;
  for (float left = middle - halfWidth; left < middle + halfWidth; left += bandWidth) {
    const float right = left + bandWidth;
    // The shader draws the stripes by these positions, so they continue from band to band.
    const BandDetail detail = [=](float z, bool isOnRightLine) { return Vector4(isOnRightLine ? right : left, z, 0, 0); };
    AddBand(*piece.scenery, course, line(left), line(right), {0xFFC81E, Surface::Hazard}, course.rampEnd - depth, course.rampEnd,
        detail);
  }
}

// Adds posts at the ramp's upper end. They carry bowls with embers, in which RoadsideFires.cpp may light fires.
void RampProps::AddFireBowls() {
  constexpr float postHeight = 5;
  for (float d : RampPosts(course.rampProfile, course.hasNarrowRamp)) {
    SetOriginAtRoadLevel(rampPostZ, d);
    props.Box(Vector3(0), {.5f, postHeight, .5f}, {0xFFD21E, Surface::Hazard});
    props.Column({0, postHeight, 0}, .26f, .5f, .45f, 8, {0x4A4E56});                        // bowl
    props.Column({0, postHeight + .4f, 0}, .44f, .36f, .16f, 8, {0xFF8A2C, Surface::Glow});  // embers
  }
}

// ---- the paint of narrow ramps, which makes them visible from afar

void RampProps::PaintDeck(float from, float firstArrow) {
  constexpr float lift = .04f;  // above the ramp
  const auto edge = [this](float d) {
    return RoadLine([=, this](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float middle = course.rampProfile.center, top = course.rampProfile.topHalfWidth;
  AddBand(*piece.scenery, course, edge(middle - top), edge(middle + top), look.deck, from, course.rampEnd);

  constexpr float arrowSpacing = 18, beforeEnd = 8;  // beforeEnd: minimum distance from the last arrow to the ramp's end
  for (float z = firstArrow; z < course.rampEnd - beforeEnd; z += arrowSpacing) PaintArrow(z);
}

void RampProps::PaintArrow(float z) {
  constexpr float depth = 6, thickness = 2.6f;  // along the road
  constexpr float lift = .09f;                  // above the ramp, and above the painted deck
  const float middle = course.rampProfile.center, halfWidth = course.rampProfile.topHalfWidth * .75f;
  // x: to the right of the ramp's middle; forward: from the arrow's beginning
  const auto point = [&](float x, float forward) {
    return course.At(z + forward, middle + x, course.RampHeight(z + forward, middle) + lift);
  };
  const Brush paint{look.edgeColor};
  props.SetOrigin(Vector3(0));
  props.Quad(point(-halfWidth, 0), point(-halfWidth, thickness), point(0, depth + thickness), point(0, depth), paint);
  props.Quad(point(0, depth), point(0, depth + thickness), point(halfWidth, thickness), point(halfWidth, 0), paint);
}

}  // namespace content
