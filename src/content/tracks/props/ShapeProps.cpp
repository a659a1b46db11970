#include "content/tracks/props/ShapeProps.h"
#include <algorithm>
#include <cmath>

namespace content {

void ShapeProps::Add() {
  AddChevrons();
  if (course.HasCover()) AddGallery();
  switch (course.shape) {
    case Shape::Fork: AddIsland(); break;
    case Shape::Leap: AddLargeRamp(); break;
    case Shape::Jump:
      // Arrows on the road lead to a narrow ramp from the piece's beginning on.
      if (course.hasNarrowRamp) PaintRamp(course.rampEnd - jumpRampLength, /*firstArrow=*/6);
      AddRampEdge();
      break;
    case Shape::Chicane:
      AddDeflector(Course::firstBarrier, -1);
      AddDeflector(Course::secondBarrier, 1);
      break;
    default: break;
  }
}

// Marks the upper edge of a ramp, for which players should aim.
void ShapeProps::AddRampEdge() {
  constexpr float depth = 4, lift = .06f;  // m; lifted a little above the road, so that the surfaces don't intersect
  const auto line = [this](float d) {
    return RoadLine([this, d](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float halfWidth = course.hasNarrowRamp ? course.rampProfile.baseHalfWidth : Course::halfRoadWidth;
  const float middle = course.rampProfile.center, step = halfWidth / 2;
  for (float d = middle - halfWidth; d < middle + halfWidth; d += step)
    AddBand(*piece.scenery, course, line(d), line(d + step), {0xFFC81E, Surface::Hazard}, course.rampEnd - depth, course.rampEnd,
        [=](float z, bool isRight) { return Vector4(isRight ? d + step : d, z, 0, 0); });
  for (float d : RampPosts(course.rampProfile, course.hasNarrowRamp)) {
    SetOriginAtRoadLevel(rampPostZ, d);
    props.Box({0, 0, 0}, {.5f, 5, .5f}, {0xFFD21E, Surface::Hazard});  // the post
    props.Column({0, 5, 0}, .26f, .5f, .45f, 8, {0x4A4E56});           // a bowl for the fire, with embers
    props.Column({0, 5.4f, 0}, .44f, .36f, .16f, 8, {0xFF8A2C, Surface::Glow});
  }
}

static const Brush darkSteel{0x3A3F48};  // posts, and the backs of boards

// Adds chevron boards along the outside of a bend, behind the wall. In areas without room there, they hang on the wall, above the
// cars that slide along it. Tight bends have larger boards, so that they are visible in time at full speed.
void ShapeProps::AddChevrons() {
  // Boards stand where the road's curvature is at least this. BendsOf has a higher minimum, so the boards begin ahead of the
  // bend.
  constexpr float minCurvature = .0035f;  // radians a metre
  const bool isOnWall = course.style.closed && course.area != Area::Cave;
  const bool isTight = course.shape == Shape::Sweep || course.shape == Shape::S;
  constexpr float largeBoard = 1.5f;  // scale
  for (float z = 24; z < course.length - 20; z += 12) {
    const float curvature = course.Curvature(z);
    if (std::abs(curvature) < minCurvature) continue;
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (isOnWall) AddChevronOnWall(z, outerSide);
    else AddChevronOnPost(z, outerSide, isTight ? largeBoard : 1);
  }
}

void ShapeProps::AddChevronOnWall(float z, float outerSide) {
  constexpr float fromWall = 1.1f, height = 3.1f;  // m
  const float d = outerSide * course.Widened(z, course.style.WallDistance(outerSide) - fromWall);
  props.SetOrigin(course.At(z, d, height), course.Heading(z));
  AddChevronBoard(outerSide, 1);
}

void ShapeProps::AddChevronOnPost(float z, float outerSide, float scale) {
  const float d = outerSide * course.Widened(z, course.style.WallDistance(outerSide) + scale);  // its edge is at the wall
  props.SetOrigin(course.At(z, d, std::max(course.GroundHeight(course.style, z, d), 0.f)), course.Heading(z));
  props.Beam({0, -.5f, .1f}, {0, 1.3f, .1f}, .14f, darkSteel);
  AddChevronBoard(outerSide, scale);
}

void ShapeProps::AddChevronBoard(float outerSide, float scale) {
  props.Box({0, 1.1f, 0}, {2 * scale, 1.3f * scale, .08f}, Brush::Chevron(-outerSide), darkSteel);
}

// Adds a barrier that leads from the wall into the road. Cars that hit it slide along. z: its inner end is 17 m further on
void ShapeProps::AddDeflector(float z, float side) {
  // Distance in m at which the barrier begins behind the wall: its blunt end would stop cars that slide along the wall
  constexpr float behindWall = .6f;
  constexpr float length = 17;       // m along the road to its inner end
  constexpr float flatness = 2.75f;  // length of the barrier along the road for each metre across, so that cars slide along it
  constexpr float thickness = .7f, height = 1.1f;  // m

  // Distances of the barrier's ends from the road's middle, in m
  const float outerEnd = course.style.WallDistance(side) + behindWall, innerEnd = Course::halfRoadWidth - 3;
  const Vector3 from = course.At(z + length - flatness * (outerEnd - innerEnd), side * outerEnd);
  const Vector3 to = course.At(z + length, side * innerEnd);
  const float barrierLength = Distance(from, to), yaw = std::atan2(to.x - from.x, to.z - from.z);
  props.SetOrigin(from, yaw);
  AddSolidBox({0, 0, barrierLength / 2}, {thickness, height, barrierLength});
  // The part beside the road is so high that no car flies behind it.
  const float besideRoad = barrierLength * (outerEnd - Course::halfRoadWidth) / (outerEnd - innerEnd);
  AddSolidBox({0, 0, besideRoad / 2}, {thickness, 8, besideRoad});

  constexpr int blocks = 7;
  const Brush red{0xD8402C}, white{0xEDEAE2};
  for (int block = 0; block < blocks; ++block)
    props.Box({0, 0, (float(block) + .5f) * barrierLength / blocks}, {thickness, height, barrierLength / blocks - .12f},
        block % 2 ? white : red, white);

  // The board stands behind the barrier, so that it hides no passing car.
  SetOriginAtRoadLevel(z + length - 1, side * (Course::halfRoadWidth - 1.2f));
  props.Box({0, 1.3f, 0}, {3.6f, 1.4f, .1f}, Brush::Chevron(-side), darkSteel);
  for (float x : {-1.3f, 1.3f}) props.Beam({x, 0, .1f}, {x, 1.4f, .1f}, .12f, darkSteel);
}

// ---- the island between the branches of a fork

// Returns half of the island's width. The island fills the space between the two branches, and is a little wider, for its kerb.
float ShapeProps::IslandHalfWidth(float z) const {
  constexpr float branchWidth = Course::halfRoadWidth + 3;
  return std::max(0.f, course.HalfWidth(z) - branchWidth) * 1.1f;
}

void ShapeProps::AddIsland() {
  constexpr float minHalfWidth = .3f;  // m
  float from = 0, to = 0;              // z where the island begins and ends
  for (float z : course.rows) {
    if (IslandHalfWidth(z) <= minHalfWidth) continue;
    if (from <= 0) from = z;
    to = z;
  }
  AddIslandSurface(from, to);
  AddIslandFront(from);
  AddIslandLamps(from + 24, to - 16);
}

// Adds the island with its kerbs, and the walls round it.
void ShapeProps::AddIslandSurface(float from, float to) {
  constexpr float kerbWidth = .25f, height = .8f;  // m
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush kerb{.color = 0xE8E2D4, .surface = Surface::Kerb, .c = 1};  // shows the kerb's two colours at full strength
  const Brush paving = isSnowy ? Brush{0xD6E0EA, Surface::Snow} : Brush{0x9A927E, Surface::Concrete};
  const auto edge = [this](float side, float inwards, float h) {  // inwards: m from the island's foot
    return RoadLine([=, this](float z) { return course.At(z, side * std::max(.05f, IslandHalfWidth(z) - inwards), h); });
  };
  const RoadLine leftFoot = edge(-1, 0, 0), leftTop = edge(-1, kerbWidth, height);
  const RoadLine rightFoot = edge(1, 0, 0), rightTop = edge(1, kerbWidth, height);
  AddBand(*piece.scenery, course, leftFoot, leftTop, kerb, from, to);
  AddBand(*piece.scenery, course, leftTop, rightTop, paving, from, to);
  AddBand(*piece.scenery, course, rightTop, rightFoot, kerb, from, to);
  for (float side : {-1.f, 1.f}) {  // the walls, which are solid from the outside
    const RoadLine foot = edge(side, .4f, -1), top = edge(side, .4f, 1.5f);
    AddBandOnSide(*piece.walls, course, side, top, foot, invisible, from, to);
  }
}

// Adds the island's front: a bollard with chevrons, a blocker that AI drivers see, and a guide that leads the player's car past.
void ShapeProps::AddIslandFront(float from) {
  constexpr Vector3 blockerSize{7, 8, 1};
  constexpr Vector3 guideSize{9, 6, 44};  // begins to steer cars long before the bollard, and further to the side
  piece.sightBlockers.push_back({course.At(from - 2, 0, 3), blockerSize, course.Heading(from)});
  piece.noses.push_back({course.At(from, 0, 3), guideSize, course.Heading(from)});
  SetOriginAtRoadLevel(from + 1, 0);
  props.Column(Vector3(0), .9f, .9f, 1.1f, 8, {0xFFD21E, Surface::Hazard});
  props.Beam({0, 0, .5f}, {0, 2.4f, .5f}, .16f, darkSteel);
  for (float side : {-1.f, 1.f}) props.Box({side, 2.2f, .4f}, {2, 1.5f, .1f}, Brush::Chevron(side), darkSteel);
}

// Adds lamps or, under a roof, pillars.
void ShapeProps::AddIslandLamps(float from, float to) {
  constexpr float spacing = 20, bottom = .7f;  // m; bottom: slightly below the surface of the island
  const Brush post{0x4C525C};
  const float pillarHeight = course.area == Area::Cave ? 13 : 7;  // m
  for (float z = from; z < to; z += spacing) {
    SetOriginAtRoadLevel(z, 0);
    if (course.style.closed) {
      props.Box({0, bottom, 0}, {1.2f, pillarHeight, 1.8f}, {0x8E9294, Surface::Concrete});
      continue;
    }
    props.Column({0, bottom, 0}, .16f, .1f, 9, 5, post, Ends::Open);
    props.Box({0, 9.6f, 0}, {3.6f, .16f, .5f}, {0xFFE3B0, Surface::Glow}, post);
  }
}

void AddShapeProps(const Site& site) { ShapeProps(site).Add(); }

}  // namespace content
