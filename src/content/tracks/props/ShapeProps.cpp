#include "content/tracks/props/ShapeProps.h"
#include <algorithm>
#include <cmath>

namespace content {

void ShapeProps::Add() {
  constexpr float firstBarrier = 80, secondBarrier = 145;  // z, of a chicane
  AddChevrons();
  if (course.HasCover()) AddGallery();
  switch (course.shape) {
    case Shape::Fork: AddIsland(); break;
    case Shape::Leap: AddGreatRamp(); break;
    case Shape::Jump:
      if (course.hasNarrowRamp) PaintRamp(course.rampEnd - jumpRampLength, /*firstArrow=*/6);
      AddRampEdge();
      break;
    case Shape::Chicane:
      AddDeflector(firstBarrier, -1);
      AddDeflector(secondBarrier, 1);
      break;
    default: break;
  }
}

// Marks the edge that players should aim for.
void ShapeProps::AddRampEdge() {
  constexpr float depth = 4, lift = .06f;  // m; lifted a little above the road, so that the surfaces don't intersect
  const auto line = [this](float d) {
    return Course::Line([this, d](float z) { return course.At(z, d, course.RampHeight(z, d) + lift); });
  };
  const float halfWidth = course.hasNarrowRamp ? course.rampProfile.baseHalfWidth : Course::halfRoadWidth;
  const float middle = course.rampProfile.centre, step = halfWidth / 2;
  for (float d = middle - halfWidth; d < middle + halfWidth; d += step)
    course.AddBand(*piece.scenery, line(d), line(d + step), {0xFFC81E, Surface::Hazard}, course.rampEnd - depth, course.rampEnd,
        [=](float z, bool isRight) { return Vector4(isRight ? d + step : d, z, 0, 0); });
  // Posts at both ends of the edge. A ramp beside the road's middle has only the one towards the wall. On a narrow ramp they stand
  // inside its edges, since cars fit between the ramp and the wall.
  const float postDistance = halfWidth + (course.hasNarrowRamp ? -.3f : .4f);
  for (float side : {-1.f, 1.f}) {
    if (side * middle < 0) continue;
    SetOriginAtRoadLevel(course.rampEnd - 2, middle + side * postDistance);
    props.Box(Vector3(0, 0, 0), Vector3(0.5f, 5, 0.5f), {0xFFD21E, Surface::Hazard});
    props.Column(Vector3(0, 5, 0), 0.26f, 0.5f, 0.45f, 8, {0x4A4E56});  // a bowl for the fire, with embers
    props.Column(Vector3(0, 5.4f, 0), 0.44f, 0.36f, 0.16f, 8, {0xFF8A2C, Surface::Glow});
  }
}

// Chevron boards along the outside of a bend: behind the wall or, without room there, on it and above the cars, since cars that
// slide along the wall would drive through them. Tight bends have larger ones, so that they are visible in time at full speed.
void ShapeProps::AddChevrons() {
  const bool isHung = course.style.closed && course.area != Area::Cave;
  const float size = !isHung && (course.shape == Shape::Sweep || course.shape == Shape::S) ? 1.5f : 1;
  for (float z = 24; z < course.length - 20; z += 12) {
    const float curvature = course.Curvature(z);
    if (std::abs(curvature) < 0.0035f) continue;  // nearly straight
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    const float d = outerSide * course.Widened(z, course.style.WallDistance(outerSide) + (isHung ? -1.1f : size));
    props.SetOrigin(course.At(z, d, isHung ? 3.1f : std::max(course.GroundHeight(course.style, z, d), 0.f)), course.Heading(z));
    if (!isHung) props.Beam(Vector3(0, -0.5f, 0.1f), Vector3(0, 1.3f, 0.1f), 0.14f, {0x3A3F48});
    props.Box(Vector3(0, 1.1f, 0), Vector3(2 * size, 1.3f * size, 0.08f), {0xFFD21E, Surface::Chevron, 0, -outerSide}, {0x3A3F48});
  }
}

// A barrier that leads from the wall into the road. Cars that hit it slide along.
void ShapeProps::AddDeflector(float z, float side) {
  constexpr float behindWall = 0.6f;  // m behind the wall, since the barrier's blunt end would stop cars that slide along the wall
  const float wall = course.style.WallDistance(side) + behindWall, inner = Course::halfRoadWidth - 3;
  // It runs 2.75 m along the road for each metre across, which is flat enough for cars to slide.
  const Vector3 from = course.At(z + 17 - 2.75f * (wall - inner), side * wall), to = course.At(z + 17, side * inner);
  const float barrierLength = Distance(from, to), yaw = std::atan2(to.x - from.x, to.z - from.z);
  props.SetOrigin(from, yaw);
  AddSolidBox(Vector3(0, 0, barrierLength / 2), Vector3(0.7f, 1.1f, barrierLength));
  // The part beside the road is so high that no car flies behind it.
  const float besideRoad = barrierLength * (wall - Course::halfRoadWidth) / (wall - inner);
  AddSolidBox(Vector3(0, 0, besideRoad / 2), Vector3(0.7f, 8, besideRoad));
  constexpr int blocks = 7;
  for (int block = 0; block < blocks; ++block)
    props.Box(Vector3(0, 0, (float(block) + 0.5f) * barrierLength / blocks), Vector3(0.7f, 1.1f, barrierLength / blocks - 0.12f),
        {block % 2 ? 0xEDEAE2u : 0xD8402Cu}, {0xEDEAE2});
  SetOriginAtRoadLevel(
      z + 16, side * (Course::halfRoadWidth - 1.2f));  // behind the barrier, so that the board hides no passing car
  props.Box(Vector3(0, 1.3f, 0), Vector3(3.6f, 1.4f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -side}, {0x3A3F48});
  for (float x : {-1.3f, 1.3f}) props.Beam(Vector3(x, 0, 0.1f), Vector3(x, 1.4f, 0.1f), 0.12f, {0x3A3F48});
}

void ShapeProps::AddIsland() {
  // Half the width of the island, between two roads of this width.
  constexpr float branchWidth = Course::halfRoadWidth + 3;
  const auto halfWidth = [this](float z) { return std::max(0.f, course.HalfWidth(z) - branchWidth) * 1.1f; };
  float from = 0, to = 0;  // z where the island begins and ends
  for (float z : course.rows)
    if (halfWidth(z) > 0.3f) {
      if (from <= 0) from = z;
      to = z;
    }
  const bool isSnowy = course.area == Area::Mountain || course.area == Area::Ice;
  const Brush kerb{0xE8E2D4, Surface::Kerb, 1},
      paving = isSnowy ? Brush{0xD6E0EA, Surface::Snow} : Brush{0x9A927E, Surface::Concrete};
  // Returns a line along the island's edge. shrink: m inwards
  auto line = [&](float s, float shrink, float h) {
    return Course::Line([=, this](float z) { return course.At(z, s * std::max(0.05f, halfWidth(z) - shrink), h); });
  };
  course.AddBand(*piece.scenery, line(-1, 0, 0), line(-1, 0.25f, 0.8f), kerb, from, to);
  course.AddBand(*piece.scenery, line(-1, 0.25f, 0.8f), line(1, 0.25f, 0.8f), paving, from, to);
  course.AddBand(*piece.scenery, line(1, 0.25f, 0.8f), line(1, 0, 0), kerb, from, to);
  for (float side : {-1.f, 1.f}) {
    const Course::Line base = line(side, 0.4f, -1), top = line(side, 0.4f, 1.5f);
    course.AddBandOnSide(*piece.walls, side, top, base, {0}, from, to);  // faces away from the island's middle
  }
  piece.sightBlockers.push_back({course.At(from - 2, 0, 3), Vector3(7, 8, 1), course.Heading(from)});
  piece.noses.push_back({course.At(from, 0, 3), Vector3(9, 6, 44), course.Heading(from)});

  // At the front a bollard, and chevrons to both sides.
  SetOriginAtRoadLevel(from + 1, 0);
  props.Column(Vector3(0), 0.9f, 0.9f, 1.1f, 8, {0xFFD21E, Surface::Hazard});
  props.Beam(Vector3(0, 0, 0.5f), Vector3(0, 2.4f, 0.5f), 0.16f, {0x3A3F48});
  props.Box(Vector3(-1, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, -1}, {0x3A3F48});
  props.Box(Vector3(1, 2.2f, 0.4f), Vector3(2, 1.5f, 0.1f), {0xFFD21E, Surface::Chevron, 0, 1}, {0x3A3F48});
  // Lamps, or under a roof, pillars.
  for (float z = from + 24; z < to - 16; z += 20) {
    SetOriginAtRoadLevel(z, 0);
    if (course.style.closed) {
      props.Box(Vector3(0, 0.7f, 0), Vector3(1.2f, course.area == Area::Cave ? 13 : 7, 1.8f), {0x8E9294, Surface::Concrete});
      continue;
    }
    props.Column(Vector3(0, 0.7f, 0), 0.16f, 0.1f, 9, 5, {0x4C525C}, Ends::Open);
    props.Box(Vector3(0, 9.6f, 0), Vector3(3.6f, 0.16f, 0.5f), {0xFFE3B0, Surface::Glow}, {0x4C525C});
  }
}

void AddShapeProps(const Site& site) { ShapeProps(site).Add(); }

}  // namespace content
