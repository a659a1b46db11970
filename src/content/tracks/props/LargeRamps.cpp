// The large ramps in the middle of wide roads: an unfinished bridge, stacked containers below steel, a heap of earth, a ski jump.
// All have the same shape, so that a player who knows one recognises the others from afar.
#include "content/tracks/props/ShapeProps.h"

namespace content {

// How a large ramp looks in an area.
struct RampStyle {
  enum class Build { Bridge, Containers, Pipes, Earth, Snow } build;
  Brush wall;
  Brush deck;
  uint32_t edgeColor;
};
static constexpr float rampWallStart = 8;           // m from the beginning of a ramp up to which cars can drive over its low sides
static constexpr float rampSupportSpacing = 12.4f;  // m; supports are a little shorter
static constexpr float rampSupportHalfLength = 6;   // m

static RampStyle RampStyleOf(Area area) {
  using Build = RampStyle::Build;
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

// Adds a ramp for high jumps. It has no side walls, since a car that hits a wall would miss the jump. Instead, invisible guides
// steer cars either up the ramp or past it.
void ShapeProps::AddLargeRamp() {
  const RampStyle rampStyle = RampStyleOf(course.area);
  const float start = course.rampEnd - Course::largeRampLength;
  AddRampFlanks(start, rampStyle);
  AddRampGuides(start);
  PaintRamp(/*from=*/start + 2, /*firstArrow=*/start + 22);
  constexpr float firstSupport = 24;  // m from the beginning of the ramp, which is too low for supports before
  for (float z = start + firstSupport; z < course.rampEnd; z += rampSupportSpacing) AddRampSupports(z, rampStyle);
  AddRampEnd(rampStyle);
}

// Adds the ramp's flanks, with a kerb on top of each. They are colliders, except at their beginning, where they are so low that
// cars can drive over them.
void ShapeProps::AddRampFlanks(float start, const RampStyle& rampStyle) {
  constexpr float kerb = .35f;  // m above the ramp
  constexpr float gap = .06f;   // m between a flank and the road's own slope, so that they don't flicker
  const float top = course.rampProfile.topHalfWidth, base = course.rampProfile.baseHalfWidth + gap;
  const auto edgeAt = [this](float d, float h) {
    return RoadLine([=, this](float z) { return course.At(z, d, course.RampHeight(z) + h); });
  };
  for (float side : {-1.f, 1.f}) {
    const RoadLine foot = [this, d = side * base](float z) { return course.At(z, d, -.5f); };
    const RoadLine innerEdge = edgeAt(side * top, kerb), outerEdge = edgeAt(side * base, kerb);
    // The flank has to face outwards, so its upper edge is passed before its foot. The opposite order would make it face the road's
    // middle: see AddBandOnSide.
    AddBandOnSide(*piece.scenery, course, side, outerEdge, foot, rampStyle.wall, start, course.rampEnd);
    const RoadLine kerbFoot = edgeAt(side * top, 0);
    AddBandOnSide(*piece.scenery, course, side, kerbFoot, innerEdge, {rampStyle.edgeColor}, start, course.rampEnd);
    AddBandOnSide(
        *piece.scenery, course, side, innerEdge, outerEdge, Brush::HazardEdge(rampStyle.edgeColor), start, course.rampEnd);
    AddBandOnSide(*piece.walls, course, side, edgeAt(side * base, -.3f), foot, invisible, start + rampWallStart, course.rampEnd);
  }
}

// Marks the edges past which cars are led; see Piece::noses and rails.
void ShapeProps::AddRampGuides(float start) {
  constexpr float width = 9, height = 14, noseLength = 44, railLength = 26;  // m
  const float wallStart = start + rampWallStart;
  for (float side : {-1.f, 1.f}) {
    const float edge = side * course.rampProfile.baseHalfWidth;
    piece.noses.push_back({course.At(wallStart, edge, 6), {width, height, noseLength}});
    for (float z = wallStart + railLength; z <= course.rampEnd; z += railLength)
      piece.rails.push_back({course.At(z, edge, 6), {width, height, railLength}});
  }
}

// Paints the surface of any narrow ramp, so that the ramp is visible from afar.
void ShapeProps::PaintRamp(float from, float firstArrow) {
  constexpr float lift = .04f;  // m above the ramp
  const RampStyle rampStyle = RampStyleOf(course.area);
  const auto edge = [this](float d) {
    return RoadLine([=, this](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float middle = course.rampProfile.center, top = course.rampProfile.topHalfWidth;
  AddBand(*piece.scenery, course, edge(middle - top), edge(middle + top), rampStyle.deck, from, course.rampEnd);
  constexpr float arrowSpacing = 18, lastArrow = 8;  // m; lastArrow: at least this far before the ramp's end
  for (float z = firstArrow; z < course.rampEnd - lastArrow; z += arrowSpacing) PaintArrow(z, rampStyle.edgeColor);
}

// Paints an arrow that points up the ramp.
void ShapeProps::PaintArrow(float z, uint32_t color) {
  constexpr float depth = 6, thickness = 2.6f;  // m
  constexpr float lift = .09f;                  // m above the ramp, and above the surface that PaintRamp has painted
  const float middle = course.rampProfile.center, halfWidth = course.rampProfile.topHalfWidth * .75f;
  props.SetOrigin(Vector3(0));
  const auto corner = [&](float d, float offset) {
    return course.At(z + offset, middle + d, course.RampHeight(z + offset, middle) + lift);
  };
  const Brush paint{color};
  props.Quad(corner(-halfWidth, 0), corner(-halfWidth, thickness), corner(0, depth + thickness), corner(0, depth), paint);
  props.Quad(corner(0, depth), corner(0, depth + thickness), corner(halfWidth, thickness), corner(halfWidth, 0), paint);
}

// Adds supports on both sides of the ramp. They don't stick out, since cars slide along the ramp. Moves the origin to the support:
// the functions below draw relative to it, and need z only for the ramp's height there.
void ShapeProps::AddRampSupports(float z, const RampStyle& rampStyle) {
  for (float side : {-1.f, 1.f}) {
    SetOriginAtRoadLevel(z, 0);
    switch (rampStyle.build) {
      case RampStyle::Build::Bridge: AddBridgePier(z, side, rampStyle); break;
      case RampStyle::Build::Containers: AddContainerStack(z, side); break;
      case RampStyle::Build::Pipes: AddRampPipes(z, side); break;
      case RampStyle::Build::Earth: AddPosts(z, side); break;
      case RampStyle::Build::Snow:
        AddPosts(z, side);
        AddRampFlag(z, side, rampStyle);
        break;
    }
  }
}

void ShapeProps::AddBridgePier(float z, float side, const RampStyle& rampStyle) {
  const float x = side * (course.rampProfile.baseHalfWidth + .1f);
  props.Box({x, -.5f, 0}, {.3f, course.RampHeight(z) + .3f, 1.6f}, {Shade(rampStyle.wall.color, .86f), Surface::Concrete});
}

// Stacks as many containers as fit below the ramp at the lower end of the stack.
void ShapeProps::AddContainerStack(float z, float side) {
  static constexpr uint32_t colors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x8E3426};
  constexpr float layerHeight = 2.62f;  // m
  const float x = side * (course.rampProfile.baseHalfWidth - 1), space = course.RampHeight(z - rampSupportHalfLength);
  for (int level = 0; float(level + 1) * layerHeight < space; ++level)
    props.Box({x, float(level) * layerHeight, 0}, containerSize, {dice.OneOf(colors), Surface::Ribbed});
}

// Adds two pipes that rise with the ramp, on a frame.
void ShapeProps::AddRampPipes(float z, float side) {
  constexpr float end = rampSupportHalfLength + .2f;  // m; pipes overlap a little
  const float x = side * course.rampProfile.baseHalfWidth;
  const float lowHeight = course.RampHeight(z - rampSupportHalfLength), highHeight = course.RampHeight(z + rampSupportHalfLength);
  for (float h : {.35f, .7f})  // fractions of the ramp's height
    props.Pipe({x, h * lowHeight, -end}, {x, h * highHeight, end}, .26f, 8, {h < .5f ? 0xBDB59Cu : 0xC4622Du});
  props.Box({x, -.5f, 0}, {.4f, course.RampHeight(z) + .4f, .5f}, {0x56605C});
}

// Adds wooden posts that hold a heap of earth or snow.
void ShapeProps::AddPosts(float z, float side) {
  constexpr float spacing = 3;  // m
  for (float offset = -rampSupportHalfLength; offset < rampSupportHalfLength; offset += spacing)
    props.Box(
        {side * course.rampProfile.baseHalfWidth, -.5f, offset}, {.36f, course.RampHeight(z + offset) + .6f, .4f}, {0x6E5238});
}

void ShapeProps::AddRampFlag(float z, float side, const RampStyle& rampStyle) {
  const float x = side * (course.rampProfile.baseHalfWidth - .3f), height = course.RampHeight(z);
  props.Box({x, height, 0}, {.12f, 2.6f, .12f}, {0x3A4654});
  props.Box({x, height + 1.7f, .45f}, {.06f, .8f, .9f}, {rampStyle.edgeColor, Surface::Leaves});
}

void ShapeProps::AddRampEnd(const RampStyle& rampStyle) {
  const float height = course.RampHeight(course.rampEnd), edge = course.rampProfile.baseHalfWidth;
  SetOriginAtRoadLevel(course.rampEnd, 0);
  props.Box({0, -.5f, .35f}, {2 * edge, height + .4f, .3f}, rampStyle.wall);
  props.Box({0, height - .5f, .45f}, {2 * edge, .45f, .2f}, {rampStyle.edgeColor, Surface::Hazard});
  if (rampStyle.build == RampStyle::Build::Bridge)
    for (float x = .4f - edge; x < edge; x += .55f) {  // reinforcing steel sticks out
      const float aside = dice.Between(-.3f, .3f), down = dice.Between(.9f, 1.6f), z = dice.Between(1.2f, 2.2f);
      props.Beam({x, height - .8f, .3f}, {x + aside, height - down, z}, .07f, {0x7A4A34});
    }
  for (float side : {-1.f, 1.f}) {
    props.Box({side * (edge - .2f), height, 0}, {.4f, 3.4f, .4f}, {rampStyle.edgeColor, Surface::Hazard});
    props.Box({side * (edge - .2f), height + 3.4f, 0}, {.6f, .5f, .6f}, {0xFF5A3C, Surface::Glow});
  }
}

}  // namespace content
