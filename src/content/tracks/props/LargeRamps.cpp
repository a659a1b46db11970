// The large ramps in the middle of wide roads: an unfinished bridge, stacked containers, rising pipes, a heap of earth, a ski jump.
// All have the same shape, so that a player who knows one recognises the others from afar. Lengths are in m.
#include "content/tracks/props/RampProps.h"

namespace content {

// The flanks stop cars from this distance on, from the ramp's beginning. Before it, they are so low that cars can drive over them.
static constexpr float wallStart = 8;
static constexpr float supportSpacing = 12.4f, supportHalfLength = 6;  // there is a small gap between two supports

// Adds a ramp for high jumps. It has no side walls, since a car that hits a wall would miss the jump. Instead, invisible guides
// steer cars either up the ramp or past it.
void RampProps::AddLargeRamp() {
  AddFlanks();
  AddGuides();
  PaintDeck(/*from=*/Start() + 2, /*firstArrow=*/Start() + 22);
  constexpr float firstSupport = 24;  // from the ramp's beginning, which is too low for supports
  for (float z = Start() + firstSupport; z < course.rampEnd; z += supportSpacing) AddSupports(z);
  AddUpperEnd();
}

// ---- flanks and guides

// Adds the ramp's flanks, with a kerb on top of each, and their colliders.
void RampProps::AddFlanks() {
  constexpr float kerbHeight = .35f;
  constexpr float gap = .06f;  // between a flank and the road's own slope, so that they don't flicker
  const float kerbInside = course.rampProfile.topHalfWidth, kerbOutside = course.rampProfile.baseHalfWidth + gap;
  for (float side : {-1.f, 1.f}) {
    // Returns a line along the ramp. h: above the ramp
    const auto lineOnRamp = [&](float distance, float h) {
      return RoadLine([=, this](float z) { return course.At(z, side * distance, course.RampHeight(z) + h); });
    };
    const auto addSurface = [&](const RoadLine& inner, const RoadLine& outer, const Brush& brush) {
      AddBandOnSide(*piece.scenery, course, side, inner, outer, brush, Start(), course.rampEnd);
    };
    const RoadLine foot = [=, this](float z) { return course.At(z, side * kerbOutside, -.5f); };
    const RoadLine innerEdge = lineOnRamp(kerbInside, kerbHeight), outerEdge = lineOnRamp(kerbOutside, kerbHeight);

    // The flank is passed from its top to its foot, so that it faces outwards: see AddBandOnSide.
    addSurface(outerEdge, foot, look.flank);
    addSurface(lineOnRamp(kerbInside, 0), innerEdge, {look.edgeColor});
    addSurface(innerEdge, outerEdge, Brush::HazardEdge(look.edgeColor));

    const RoadLine colliderTop = lineOnRamp(kerbOutside, -.3f);  // slightly below the deck
    AddBandOnSide(*piece.walls, course, side, colliderTop, foot, invisible, Start() + wallStart, course.rampEnd);
  }
}

// Marks the edges past which cars are led; see Piece::noses and rails.
void RampProps::AddGuides() {
  constexpr float width = 9, height = 14, centerHeight = 6;
  constexpr float noseLength = 44, railLength = 26;
  const float noseZ = Start() + wallStart;
  for (float side : {-1.f, 1.f}) {
    const float edge = side * course.rampProfile.baseHalfWidth;
    piece.noses.push_back({.center = course.At(noseZ, edge, centerHeight), .size = {width, height, noseLength}});
    for (float z = noseZ + railLength; z <= course.rampEnd; z += railLength)
      piece.rails.push_back({.center = course.At(z, edge, centerHeight), .size = {width, height, railLength}});
  }
}

// ---- supports. They don't stick out, since cars slide along the ramp.

void RampProps::AddSupports(float z) {
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f}) {
    switch (look.build) {
      case Look::Build::Bridge: AddBridgePier(z, side); break;
      case Look::Build::Containers: AddContainerStack(z, side); break;
      case Look::Build::Pipes: AddRisingPipes(z, side); break;
      case Look::Build::Earth: AddWoodenPosts(z, side); break;
      case Look::Build::Snow:
        AddWoodenPosts(z, side);
        AddFlag(z, side);
        break;
    }
  }
}

void RampProps::AddBridgePier(float z, float side) {
  const float x = side * (course.rampProfile.baseHalfWidth + .1f);
  props.Box({x, -.5f, 0}, {.3f, course.RampHeight(z) + .3f, 1.6f}, {Shade(look.flank.color, .86f), Surface::Concrete});
}

// Stacks as many containers as fit below the ramp, which is lowest at the stack's front end.
void RampProps::AddContainerStack(float z, float side) {
  static constexpr uint32_t colors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x8E3426};
  constexpr float layerHeight = containerSize.y + .02f;
  const float x = side * (course.rampProfile.baseHalfWidth - 1);
  const float room = course.RampHeight(z - supportHalfLength);
  for (int layer = 0; float(layer + 1) * layerHeight < room; ++layer)
    props.Box({x, float(layer) * layerHeight, 0}, containerSize, {dice.OneOf(colors), Surface::Ribbed});
}

// Adds two pipes that rise with the ramp, on a frame.
void RampProps::AddRisingPipes(float z, float side) {
  constexpr float end = supportHalfLength + .2f;  // the pipes of neighbouring supports overlap a little
  const float x = side * course.rampProfile.baseHalfWidth;
  const float lowHeight = course.RampHeight(z - supportHalfLength), highHeight = course.RampHeight(z + supportHalfLength);
  const auto addPipe = [&](float fraction, const Brush& brush) {  // fraction: of the ramp's height
    props.Pipe({x, fraction * lowHeight, -end}, {x, fraction * highHeight, end}, .26f, 8, brush);
  };
  addPipe(.35f, {0xBDB59C});
  addPipe(.7f, {0xC4622D});
  props.Box({x, -.5f, 0}, {.4f, course.RampHeight(z) + .4f, .5f}, {0x56605C});
}

// Adds posts that hold a heap of earth or snow.
void RampProps::AddWoodenPosts(float z, float side) {
  constexpr float spacing = 3;
  const float x = side * course.rampProfile.baseHalfWidth;
  for (float postZ = -supportHalfLength; postZ < supportHalfLength; postZ += spacing)
    props.Box({x, -.5f, postZ}, {.36f, course.RampHeight(z + postZ) + .6f, .4f}, {0x6E5238});
}

void RampProps::AddFlag(float z, float side) {
  const float x = side * (course.rampProfile.baseHalfWidth - .3f), height = course.RampHeight(z);
  props.Box({x, height, 0}, {.12f, 2.6f, .12f}, {0x3A4654});                                 // pole
  props.Box({x, height + 1.7f, .45f}, {.06f, .8f, .9f}, {look.edgeColor, Surface::Leaves});  // cloth
}

// ---- the upper end

// Adds the wall below the ramp's upper end, a striped edge, and a post with a lamp on each side.
void RampProps::AddUpperEnd() {
  const float height = course.RampHeight(course.rampEnd), halfWidth = course.rampProfile.baseHalfWidth;
  SetOriginAtRoadLevel(course.rampEnd, 0);
  props.Box({0, -.5f, .35f}, {2 * halfWidth, height + .4f, .3f}, look.flank);
  props.Box({0, height - .5f, .45f}, {2 * halfWidth, .45f, .2f}, {look.edgeColor, Surface::Hazard});
  if (look.build == Look::Build::Bridge) AddReinforcingSteel(halfWidth, height);

  constexpr float postHeight = 3.4f;
  for (float side : {-1.f, 1.f}) {
    const float x = side * (halfWidth - .2f);
    props.Box({x, height, 0}, {.4f, postHeight, .4f}, {look.edgeColor, Surface::Hazard});
    props.Box({x, height + postHeight, 0}, {.6f, .5f, .6f}, {0xFF5A3C, Surface::Glow});
  }
}

// Adds the steel that sticks out of an unfinished bridge. The origin is the road's middle below the ramp's upper end.
void RampProps::AddReinforcingSteel(float halfWidth, float rampHeight) {
  for (float x = .4f - halfWidth; x < halfWidth; x += .55f) {
    const float aside = dice.Between(-.3f, .3f), down = dice.Between(.9f, 1.6f), endZ = dice.Between(1.2f, 2.2f);
    props.Beam({x, rampHeight - .8f, .3f}, {x + aside, rampHeight - down, endZ}, .07f, {0x7A4A34});
  }
}

}  // namespace content
