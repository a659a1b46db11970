#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Props.h"

namespace content {
namespace {

// The tunnel from one area to another, and the hill over it.
class TransitionProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  enum class End { Entrance, Exit };
  void AddPortal(End end);
  void AddHill();
  float LandHeight(const AreaStyle& areaStyle, float z, float x) const;
  void AddStreet(float from, float to);
  void AddLampsUnderRoofs();

  const AreaStyle& tube = StyleOf(Area::Tunnel);
};

}  // namespace

void TransitionProps::Add() {
  constexpr float clearance = 12;  // m, between the last house and the tunnel
  const size_t firstTriangle = piece.scenery->triangles.size();
  AddPortal(End::Entrance);
  AddPortal(End::Exit);
  if (!course.style.closed || !course.next.closed) AddHill();
  AppendTriangles(*piece.shadowCaster->shadow, *piece.scenery, firstTriangle);
  AddLampsUnderRoofs();
  if (course.area == Area::Downtown) AddStreet(0, course.coverFrom - clearance);
  if (course.nextArea == Area::Downtown) AddStreet(course.coverTo + clearance, course.length);
}

// The wall round the tunnel's mouth, wide enough to hide the end of an area's ground.
void TransitionProps::AddPortal(End end) {
  const bool isEntrance = end == End::Entrance;
  const float z = isEntrance ? course.coverFrom : course.coverTo;
  const float facing = isEntrance ? 1 : -1;  // along the z axis
  const std::vector<SectionPoint>& arch = tube.right;
  const Brush wall{0x9C968A, Surface::Ground}, rim{0xF0B429, Surface::Hazard}, coping{0xE2DCCE, Surface::Ground};
  const Vector2 centre(0, 2);
  constexpr float outerScale = 2.7f;
  props.SetOrigin(Vector3(0));
  // Returns a point in the plane of the tunnel's first row of vertices. A wall perpendicular to the road would leave a gap.
  auto archPoint = [&](float side, size_t point, float scale, float offset) {
    Vector2 p = centre + (Vector2(arch[point].d, arch[point].h) - centre) * scale;
    return course.At(z, side * p.x, p.y) - Vector3(0, 0, facing * offset);
  };
  // Adds a quad that faces away from the tunnel. a to d: clockwise on the left of an entrance; mirrored elsewhere
  auto quad = [&](float side, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
    if (side * facing > 0) props.Quad(a, d, c, b, brush);
    else props.Quad(a, b, c, d, brush);
  };
  auto ring = [&](float inner, float outer, float offset, const Brush& brush) {
    for (size_t i = 0; i + 1 < arch.size(); ++i)
      for (float side : {-1.f, 1.f})
        quad(side, archPoint(side, i, inner, offset), archPoint(side, i, outer, offset), archPoint(side, i + 1, outer, offset),
            archPoint(side, i + 1, inner, offset), brush);
  };
  // The wall, a yellow rim round the mouth, and a coping on top.
  ring(1, outerScale, 0, wall);
  ring(1, 1.09f, 0.35f, rim);
  ring(outerScale * 0.93f, outerScale, 0.5f, coping);
  // Beside a raised road the ground lies far below.
  const Vector3 down(0, -30, 0);
  for (float side : {-1.f, 1.f}) {
    Vector3 last = archPoint(side, 0, 1, 0);
    for (size_t i = 0; arch[i].h < centre.y; ++i) {
      const Vector3 next = archPoint(side, i, outerScale, 0);
      quad(side, last + down, next + down, next, last, wall);
      last = next;
    }
  }
  if (!isEntrance) return;
  SetOriginAtRoadLevel(z, 0);
  const Brush name{0x1E4F96, Surface::Sign, SignNumber(Board::Tunnel, uint32_t(course.nextArea))};
  props.Box(Vector3(0, 9.6f, -0.5f), Vector3(13, 2.4f, 0.3f), name, {0x39424C});
}

// The hill over the tunnel: the land of one area turns into that of the other, and rises between. Towards a closed area it ends at its
// top, since its back is never visible.
void TransitionProps::AddHill() {
  constexpr int columns = 22, sections = 12;
  constexpr float edges[columns / 2] = {5, 13, 20, 27, 34, 48, 70, 110, 170, 240, 330};  // m from the road's middle
  constexpr float behindWall = .6f;                                                      // m
  const bool comesFromClosedArea = course.style.closed, leadsToClosedArea = course.next.closed;
  const float from = comesFromClosedArea ? course.length / 2 : course.coverFrom + behindWall;
  const float to = leadsToClosedArea ? course.length / 2 : course.coverTo - behindWall;
  const AreaStyle& firstOpenStyle = comesFromClosedArea ? course.next : course.style;
  const AreaStyle& lastOpenStyle = leadsToClosedArea ? course.style : course.next;

  const auto riseAt = [&](float t) {  // t: from 0 where the hill begins to 1 where it ends
    constexpr float quarterTurn = 1.57f, halfTurn = 3.14f;
    if (leadsToClosedArea) return std::sin(t * quarterTurn);
    return comesFromClosedArea ? std::cos(t * quarterTurn) : std::sin(t * halfTurn);
  };
  const auto minHeight = [](float x) {  // what the portal's wall holds back
    const float height = 15 - x * x / 70;
    if (std::abs(x) < 14) return std::max(height, 9.f);
    return std::abs(x) < 30 ? height : -Infinity;
  };
  const auto point = [&](int column, int section) {
    const float x = column < columns / 2 ? -edges[columns / 2 - 1 - column] : edges[column - columns / 2];
    const float t = float(section) / sections, z = from + (to - from) * t;
    const float bump = 34 * std::exp(-x * x / 22000) * (1.15f + 0.4f * Noise(x / 36, z / 26, course.seed));
    const float land = LandHeight(firstOpenStyle, from, x) * (1 - t) + LandHeight(lastOpenStyle, to, x) * t;
    return course.At(z, x, std::max(land + bump * riseAt(t), minHeight(x)));
  };

  props.SetOrigin(Vector3(0));
  const Brush before = firstOpenStyle.landscape.Land(), after = lastOpenStyle.landscape.Land();
  for (int i = 0; i + 1 < columns; ++i) {
    for (int j = 0; j < sections; ++j) {
      const Brush& ground = j < sections * 2 / 3 ? before : after;
      props.Triangle(point(i, j), point(i, j + 1), point(i + 1, j + 1), ground);
      props.Triangle(point(i, j), point(i + 1, j + 1), point(i + 1, j), ground);
    }
    const bool isAboveMouth = std::abs(i - columns / 2 + 1) < 2;  // of the tunnel
    if (isAboveMouth) continue;
    const Vector3 down(0, -40, 0);
    const Vector3 a = point(i, 0), b = point(i + 1, 0), c = point(i, sections), d = point(i + 1, sections);
    if (!comesFromClosedArea) props.Quad(a + down, a, b, b + down, before);
    if (!leadsToClosedArea) props.Quad(d + down, d, c, c + down, after);
  }
}

// Returns the height of an open area's land, slightly below its surface. Raised roads have none beside them.
float TransitionProps::LandHeight(const AreaStyle& areaStyle, float z, float x) const {
  const bool hasLand = areaStyle.right.back().d >= 100;
  return hasLand ? course.GroundHeight(areaStyle, z, x) - 0.6f : -25;
}

// Houses of a city, which stand right in front of its tunnels.
void TransitionProps::AddStreet(float from, float to) {
  constexpr float depth = 24, width = 26;  // m
  for (float z = from + depth / 2; z < to; z += depth)
    for (int side : {-1, 1}) {
      const uint32_t choice = uint32_t(z) * 7 + uint32_t(side + 1) * 5;
      props.SetOrigin(course.At(z, float(side) * (Course::houseDistance + width / 2), 0), course.Heading(z));
      AddTownHouse({.size = {width, 26 + float(choice % 5) * 9, depth - 1.5f}, .color = choice % 2 ? 0x3C5878u : 0x50607Eu});
      props.SetOrigin(course.At(z, float(side) * 9.4f, 0.2f), course.Heading(z));
      AddLampPostHere(side, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
    }
}

// Adds the lamps of the tunnel, and before and behind it those of roofed areas, so that no stretch is dark.
void TransitionProps::AddLampsUnderRoofs() {
  const auto styleAt = [&](float z) -> const AreaStyle& {
    if (z < course.coverFrom) return course.style;
    return z > course.coverTo ? course.next : tube;
  };
  for (float z = -Course::lampSpacing / 2; z < course.length + Course::lampSpacing; z += Course::lampSpacing) {
    const AreaStyle& areaStyle = styleAt(z);
    if (!areaStyle.closed) continue;
    if (&areaStyle == &StyleOf(Area::Cave)) {
      AddCaveLight(z, z < course.coverFrom ? 0 : course.length);
      continue;
    }
    const float height = areaStyle.lampHeight;
    SetOriginAtRoadLevel(z, 0);
    for (float d : {-5.f, 5.f}) {
      piece.lamps.push_back({course.At(z, d, height - 0.7f), LinearLight(areaStyle.lampColor) * 4.6f, /*range=*/15});
      if (z > 0 && z < course.length)
        props.Box(Vector3(d, height - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f), {areaStyle.lampColor, Surface::Glow});
    }
  }
}

void AddTransitionProps(const Site& site) { TransitionProps(site).Add(); }

}  // namespace content
