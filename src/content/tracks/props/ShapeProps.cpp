#include "content/tracks/props/ShapeProps.h"
#include <algorithm>
#include <cmath>
#include "content/tracks/props/RampProps.h"

namespace content {

void ShapeProps::Add() {
  AddChevrons();
  if (course.HasCover()) AddGallery();
  switch (course.shape) {
    case Shape::Fork: AddIsland(); break;
    case Shape::Jump: RampProps(*this).AddSmallRamp(); break;
    case Shape::Leap: RampProps(*this).AddLargeRamp(); break;
    case Shape::Chicane:
      AddDeflector(Course::firstBarrier, /*side=*/-1);
      AddDeflector(Course::secondBarrier, /*side=*/1);
      break;
    default: break;
  }
}

static const Brush boardSteel{0x3A3F48};  // posts, and the backs of boards

// ---- signs at bends

// Adds chevron boards along the outside of a bend, behind the wall. In areas without room there, they hang on the wall, above the
// cars that slide along it. Tight bends have larger boards, so that they are visible in time at full speed.
void ShapeProps::AddChevrons() {
  constexpr float minCurvature = .0035f;  // radians a metre; less than that of a Bend, so that the boards begin before the bend
  const bool isOnWall = course.style.closed && course.area != Area::Cave;
  const bool isTight = course.shape == Shape::Sweep || course.shape == Shape::S;
  for (float z = 24; z < course.length - 20; z += 12) {
    const float curvature = course.Curvature(z);
    if (std::abs(curvature) < minCurvature) continue;
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (isOnWall) AddChevronOnWall(z, outerSide);
    else AddChevronOnPost(z, outerSide, /*scale=*/isTight ? 1.5f : 1);
  }
}

void ShapeProps::AddChevronOnWall(float z, float outerSide) {
  constexpr float fromWall = 1.1f, height = 3.1f;
  const float d = outerSide * course.Widened(z, course.style.WallDistance(outerSide) - fromWall);
  props.SetOrigin(course.At(z, d, height), course.Heading(z));
  AddChevronBoard(outerSide, /*scale=*/1);
}

void ShapeProps::AddChevronOnPost(float z, float outerSide, float scale) {
  const float halfBoard = scale;  // half of the board's width, so that its edge is at the wall
  const float d = outerSide * course.Widened(z, course.style.WallDistance(outerSide) + halfBoard);
  const float ground = course.GroundHeight(course.style, z, d);
  props.SetOrigin(course.At(z, d, std::max(ground, 0.f)), course.Heading(z));
  props.Beam({0, -.5f, .1f}, {0, 1.3f, .1f}, .14f, boardSteel);
  AddChevronBoard(outerSide, scale);
}

void ShapeProps::AddChevronBoard(float outerSide, float scale) {
  const float innerSide = -outerSide;  // to which the arrows point
  props.Box({0, 1.1f, 0}, {2 * scale, 1.3f * scale, .08f}, Brush::Chevron(innerSide), boardSteel);
}

// ---- the barriers of a chicane

static constexpr float deflectorReach = 17;  // from the barrier's z to its inner end, along the road
static constexpr float deflectorThickness = .7f, deflectorHeight = 1.1f;

// Adds a barrier that leads from the wall into the road. Cars that hit it slide along it.
void ShapeProps::AddDeflector(float z, float side) {
  constexpr float behindWall = .6f;  // where the barrier begins, since its blunt end would stop cars that slide along the wall
  constexpr float flatness = 2.75f;  // length along the road for each metre across
  const float outerDistance = course.style.WallDistance(side) + behindWall;  // from the road's middle to both ends
  const float innerDistance = Course::halfRoadWidth - 3;
  const float outerZ = z + deflectorReach - flatness * (outerDistance - innerDistance);
  const Vector3 outerEnd = course.At(outerZ, side * outerDistance);
  const Vector3 innerEnd = course.At(z + deflectorReach, side * innerDistance);

  const float length = Distance(outerEnd, innerEnd);
  props.SetOrigin(outerEnd, std::atan2(innerEnd.x - outerEnd.x, innerEnd.z - outerEnd.z));
  AddSolidBox({0, 0, length / 2}, {deflectorThickness, deflectorHeight, length});
  // The part beside the road is so high that no car flies behind it.
  const float besideRoad = length * (outerDistance - Course::halfRoadWidth) / (outerDistance - innerDistance);
  AddSolidBox({0, 0, besideRoad / 2}, {deflectorThickness, 8, besideRoad});

  AddDeflectorBlocks(length);
  AddDeflectorBoard(z, side);
}

// Adds the blocks of a barrier, red and white in turn, from the origin along its z axis.
void ShapeProps::AddDeflectorBlocks(float length) {
  constexpr int blocks = 7;
  constexpr float gap = .12f;
  const Brush red{0xD8402C}, white{0xEDEAE2};
  for (int block = 0; block < blocks; ++block)
    props.Box({0, 0, (float(block) + .5f) * length / blocks}, {deflectorThickness, deflectorHeight, length / blocks - gap},
        /*side=*/block % 2 ? white : red, /*top=*/white);
}

// Adds a board with arrows behind the barrier, where it hides no passing car.
void ShapeProps::AddDeflectorBoard(float z, float side) {
  SetOriginAtRoadLevel(z + deflectorReach - 1, side * (Course::halfRoadWidth - 1.2f));
  props.Box({0, 1.3f, 0}, {3.6f, 1.4f, .1f}, Brush::Chevron(-side), boardSteel);
  for (float x : {-1.3f, 1.3f}) props.Beam({x, 0, .1f}, {x, 1.4f, .1f}, .12f, boardSteel);
}

// ---- the island between the branches of a fork

// Returns half of the island's width. The island fills the space between the two branches, and is a little wider, for its kerb.
float ShapeProps::IslandHalfWidth(float z) const {
  constexpr float branchWidth = Course::halfRoadWidth + 3;
  return std::max(0.f, course.HalfWidth(z) - branchWidth) * 1.1f;
}

void ShapeProps::AddIsland() {
  constexpr float minHalfWidth = .3f;  // at both ends
  std::vector<float> islandRows = course.rows;
  std::erase_if(islandRows, [&](float z) { return IslandHalfWidth(z) <= minHalfWidth; });
  const float from = islandRows.front(), to = islandRows.back();
  AddIslandSurface(from, to);
  AddIslandFront(from);
  AddIslandLamps(from + 24, to - 16);
}

// Adds the island with its kerbs, and the walls round it.
void ShapeProps::AddIslandSurface(float from, float to) {
  constexpr float kerbWidth = .25f, height = .8f;
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush kerb{.color = 0xE8E2D4, .surface = Surface::Kerb, .detailZ = 1};  // shows the kerb's two colours at full strength
  const Brush paving = isSnowy ? Brush{0xD6E0EA, Surface::Snow} : Brush{0x9A927E, Surface::Concrete};
  // Returns a line along one side of the island. inwards: distance from the island's foot
  const auto edge = [this](float side, float inwards, float h) {
    return RoadLine([=, this](float z) { return course.At(z, side * std::max(.05f, IslandHalfWidth(z) - inwards), h); });
  };
  const RoadLine leftFoot = edge(-1, 0, 0), leftTop = edge(-1, kerbWidth, height);
  const RoadLine rightFoot = edge(1, 0, 0), rightTop = edge(1, kerbWidth, height);
  AddBand(*piece.scenery, course, leftFoot, leftTop, kerb, from, to);
  AddBand(*piece.scenery, course, leftTop, rightTop, paving, from, to);
  AddBand(*piece.scenery, course, rightTop, rightFoot, kerb, from, to);

  for (float side : {-1.f, 1.f}) {
    // From the top to the foot, so that the wall is solid from outside the island: see AddBandOnSide.
    const RoadLine wallTop = edge(side, .4f, 1.5f), wallFoot = edge(side, .4f, -1);
    AddBandOnSide(*piece.walls, course, side, wallTop, wallFoot, invisible, from, to);
  }
}

// Adds the island's front: a bollard with chevrons, a blocker that AI drivers see, and a guide that leads the player's car past.
void ShapeProps::AddIslandFront(float from) {
  constexpr Vector3 blockerSize{7, 8, 1};
  constexpr Vector3 guideSize{9, 6, 44};  // begins to steer cars long before the bollard, and further to the side
  const float yaw = course.Heading(from);
  piece.sightBlockers.push_back({.center = course.At(from - 2, 0, 3), .size = blockerSize, .yaw = yaw});
  piece.noses.push_back({.center = course.At(from, 0, 3), .size = guideSize, .yaw = yaw});
  SetOriginAtRoadLevel(from + 1, 0);
  props.Column(Vector3(0), .9f, .9f, 1.1f, 8, {0xFFD21E, Surface::Hazard});
  props.Beam({0, 0, .5f}, {0, 2.4f, .5f}, .16f, boardSteel);
  for (float side : {-1.f, 1.f}) props.Box({side, 2.2f, .4f}, {2, 1.5f, .1f}, Brush::Chevron(side), boardSteel);
}

// Adds lamps or, under a roof, pillars.
void ShapeProps::AddIslandLamps(float from, float to) {
  constexpr float spacing = 20;
  constexpr float bottom = .7f;  // slightly below the surface of the island
  const Brush post{0x4C525C};
  const float pillarHeight = course.area == Area::Cave ? 13 : 7;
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
