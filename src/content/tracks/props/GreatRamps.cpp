// The great ramps in the middle of wide roads: an unfinished bridge, stacked containers below steel, a heap of earth, a ski jump.
// All have the same shape, so that a player who knows one recognises the others from afar.
#include <algorithm>
#include "content/tracks/props/ShapeProps.h"

namespace content {

// The construction of a great ramp.
struct RampStyle {
  enum class Build { Bridge, Containers, Pipes, Earth, Snow } build;
  Brush wall;
  Brush deck;
  uint32_t edgeColor;
};
using Build = RampStyle::Build;

static RampStyle RampStyleOf(Area area) {
  switch (area) {
    case Area::Docks: return {Build::Containers, {0x4C5A66, Surface::Ribbed}, {0x7C8A96, Surface::Ribbed}, 0xE2B22C};
    case Area::Industry: return {Build::Pipes, {0x6C746C, Surface::Ribbed}, {0x84867C, Surface::Ribbed}, 0xD9702A};
    case Area::Quarry: return {Build::Earth, {0xA07C50, Surface::Strata}, {0xB08A5C, Surface::Ground}, 0xF0B429};
    case Area::Mountain:
    case Area::Ice: return {Build::Snow, {0xA6B4C0, Surface::Strata}, {0xE4EEF6, Surface::Snow}, 0xF2602C};
    case Area::Downtown: return {Build::Bridge, {0x9C98A4, Surface::Concrete}, {0x8E8C98, Surface::Concrete}, 0xFFB02E};
    case Area::River: return {Build::Bridge, {0xD6C4A6, Surface::Concrete}, {0xC8B79A, Surface::Concrete}, 0xF2B705};
    default: return {Build::Bridge, {0xB8ACA0, Surface::Concrete}, {0xA8A098, Surface::Concrete}, 0xF2B705};
  }
}

// A great ramp has no side walls, since a car that touched one would leave the ramp without going up. Instead, cars are guided
// along between its edges, or past it.
void ShapeProps::AddGreatRamp() {
  constexpr float kerb = .35f;  // m above the ramp
  const RampStyle rampStyle = RampStyleOf(course.area);
  const float start = course.rampEnd - Course::greatRampLength;
  const float top = course.rampProfile.topHalfWidth, base = course.rampProfile.baseHalfWidth + .06f;
  const auto edgeAt = [this](float d, float h) {
    return Course::Line([=, this](float z) { return course.At(z, d, course.RampHeight(z) + h); });
  };
  const auto face = [this](Mesh& mesh, float side, const Course::Line& low, const Course::Line& high, const Brush& brush,
                        float from) { course.AddBandOnSide(mesh, side, high, low, brush, from, course.rampEnd); };
  for (float side : {-1.f, 1.f}) {
    // The flank, and the kerb's inner side and top.
    const Course::Line ground = [this, d = side * base](float z) { return course.At(z, d, -.5f); };
    face(*piece.scenery, side, ground, edgeAt(side * base, kerb), rampStyle.wall, start);
    face(*piece.scenery, -side, edgeAt(side * top, 0), edgeAt(side * top, kerb), {rampStyle.edgeColor}, start);
    course.AddBandOnSide(*piece.scenery, side, edgeAt(side * top, kerb), edgeAt(side * base, kerb),
        {rampStyle.edgeColor, Surface::Hazard, 1}, start, course.rampEnd);

    // wallStart: m along the ramp; up to there its flanks are so low that cars can drive over them. railLength: m, of each of the
    // rails that lead cars along the rest.
    constexpr float wallStart = 8, railLength = 26;
    face(*piece.walls, side, ground, edgeAt(side * base, -.3f), {0}, start + wallStart);
    piece.noses.push_back({course.At(start + wallStart, side * course.rampProfile.baseHalfWidth, 6), Vector3(9, 14, 44)});
    for (float z = start + wallStart + railLength; z <= course.rampEnd; z += railLength)
      piece.rails.push_back({course.At(z, side * course.rampProfile.baseHalfWidth, 6), Vector3(9, 14, railLength)});
  }
  PaintRamp(start + 2, start + 22);
  for (float z = start + 24; z < course.rampEnd; z += 12.4f) AddRampSupports(z, rampStyle);
  AddRampEnd(rampStyle);
}

// Paints the ramp's surface, so that the ramp is visible from afar.
void ShapeProps::PaintRamp(float from, float firstArrow) {
  constexpr float lift = .04f;  // m above the ramp
  const RampStyle rampStyle = RampStyleOf(course.area);
  const auto edge = [this](float d) {
    return Course::Line([=, this](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float middle = course.rampProfile.centre, top = course.rampProfile.topHalfWidth;
  course.AddBand(*piece.scenery, edge(middle - top), edge(middle + top), rampStyle.deck, from, course.rampEnd);
  for (float z = firstArrow; z < course.rampEnd - 8; z += 18) PaintArrow(z, rampStyle.edgeColor);
}

// Paints an arrow that points up the ramp.
void ShapeProps::PaintArrow(float z, uint32_t color) {
  constexpr float depth = 6, thickness = 2.6f;  // m
  const float middle = course.rampProfile.centre, halfWidth = course.rampProfile.topHalfWidth * .75f;
  props.SetOrigin(Vector3(0));
  const auto corner = [&](float d, float offset) {
    return course.At(z + offset, middle + d, course.RampHeight(z + offset, middle) + .09f);
  };
  const Brush paint{color};
  props.Quad(corner(-halfWidth, 0), corner(-halfWidth, thickness), corner(0, depth + thickness), corner(0, depth), paint);
  props.Quad(corner(0, depth), corner(0, depth + thickness), corner(halfWidth, thickness), corner(halfWidth, 0), paint);
}

// Adds the ramp's supports, which are flat, since cars slide along them.
void ShapeProps::AddRampSupports(float z, const RampStyle& rampStyle) {
  static constexpr uint32_t containers[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x8E3426};
  const float height = course.RampHeight(z), edge = course.rampProfile.baseHalfWidth;
  for (float side : {-1.f, 1.f}) {
    SetOriginAtRoadLevel(z, 0);
    switch (rampStyle.build) {
      case Build::Bridge:
        props.Box(
            {side * (edge + .1f), -.5f, 0}, {.3f, height + .3f, 1.6f}, {Shade(rampStyle.wall.color, .86f), Surface::Concrete});
        break;
      case Build::Containers:
        for (int level = 0; float(level + 1) * 2.62f < course.RampHeight(z - 6); ++level) {
          const uint32_t color = dice.OneOf(containers);
          props.Box({side * (edge - 1), float(level) * 2.62f, 0}, {2.44f, 2.6f, 12.2f}, {color, Surface::Ribbed});
        }
        break;
      case Build::Pipes:
        for (float h : {.35f, .7f})
          props.Pipe({side * edge, h * course.RampHeight(z - 6), -6.2f}, {side * edge, h * course.RampHeight(z + 6), 6.2f}, .26f, 8,
              {h < .5f ? 0xBDB59Cu : 0xC4622Du});
        props.Box({side * edge, -.5f, 0}, {.4f, height + .4f, .5f}, {0x56605C});
        break;
      case Build::Earth:
      case Build::Snow:
        for (float offset : {-6.f, -3.f, 0.f, 3.f})
          props.Box({side * edge, -.5f, offset}, {.36f, course.RampHeight(z + offset) + .6f, .4f}, {0x6E5238});
        if (rampStyle.build == Build::Earth) break;
        props.Box({side * (edge - .3f), height, 0}, {.12f, 2.6f, .12f}, {0x3A4654});
        props.Box({side * (edge - .3f), height + 1.7f, .45f}, {.06f, .8f, .9f}, {rampStyle.edgeColor, Surface::Leaves});
        break;
    }
  }
}

void ShapeProps::AddRampEnd(const RampStyle& rampStyle) {
  const float height = course.RampHeight(course.rampEnd), edge = course.rampProfile.baseHalfWidth;
  SetOriginAtRoadLevel(course.rampEnd, 0);
  props.Box({0, -.5f, .35f}, {2 * edge, height + .4f, .3f}, rampStyle.wall);
  props.Box({0, height - .5f, .45f}, {2 * edge, .45f, .2f}, {rampStyle.edgeColor, Surface::Hazard});
  if (rampStyle.build == Build::Bridge)
    for (float x = .4f - edge; x < edge; x += .55f)  // reinforcing steel sticks out
      props.Beam({x, height - .8f, .3f}, {x + dice.Between(-.3f, .3f), height - dice.Between(.9f, 1.6f), dice.Between(1.2f, 2.2f)},
          .07f, {0x7A4A34});
  for (float side : {-1.f, 1.f}) {
    props.Box({side * (edge - .2f), height, 0}, {.4f, 3.4f, .4f}, {rampStyle.edgeColor, Surface::Hazard});
    props.Box({side * (edge - .2f), height + 3.4f, 0}, {.6f, .5f, .6f}, {0xFF5A3C, Surface::Glow});
  }
}

}  // namespace content
