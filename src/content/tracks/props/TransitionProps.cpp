#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CaveLights.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Props.h"

namespace content {
namespace {

// Adds what a tunnel between two areas needs: the walls round its mouths, the hill over it, lamps, and houses before it where a
// city ends.
class TransitionProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  enum class End { Entrance, Exit };
  void AddPortal(End end);
  void AddHill();
  void AddStreet(float from, float to);
  void AddLampsUnderRoofs();
  Area AreaAt(float z) const;

  const AreaStyle& tube = StyleOf(Area::Tunnel);
};

// The wall round a mouth of the tunnel. Its points lie in the plane of the tunnel's first row of vertices, since a wall
// perpendicular to the road would leave a gap.
struct Portal {
  const Course& course;
  const std::vector<SectionPoint>& arch;  // half of the tunnel's cross-section
  float z;
  float facing;  // direction from here into the tunnel: 1 forwards along the road, -1 backwards

  static constexpr Vector2 center{0, 2};

  // Returns a corner of the arch, moved away from `center` by a factor. offset: m that it stands out from the wall, away from the
  // tunnel
  Vector3 PointAt(float side, size_t corner, float scale, float offset) const {
    const Vector2 p = center + (Vector2(arch[corner].d, arch[corner].h) - center) * scale;
    return course.At(z, side * p.x, p.y) - Vector3(0, 0, facing * offset);
  }
  // Adds a face that is visible from outside of the tunnel. a to d: clockwise on the left of an entrance. On the right, and at an
  // exit, the corners are mirrored, and this function reverses their order.
  void AddFace(MeshBuilder& builder, float side, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d,
      const Brush& brush) const {
    const bool isMirrored = side * facing > 0;
    if (isMirrored) builder.Quad(a, d, c, b, brush);
    else builder.Quad(a, b, c, d, brush);
  }
  // Adds a ring round the mouth. inner, outer: scales of the arch
  void AddRing(MeshBuilder& builder, float inner, float outer, float offset, const Brush& brush) const {
    for (size_t i = 0; i + 1 < arch.size(); ++i)
      for (float side : {-1.f, 1.f})
        AddFace(builder, side, PointAt(side, i, inner, offset), PointAt(side, i, outer, offset),
            PointAt(side, i + 1, outer, offset), PointAt(side, i + 1, inner, offset), brush);
  }
  // Continues the wall downwards, since the ground lies far below beside a raised road.
  void AddFoot(MeshBuilder& builder, float outerScale, const Brush& brush) const {
    const Vector3 down(0, -30, 0);
    for (float side : {-1.f, 1.f}) {
      // The foot follows the lower edge of the wall, from the mouth outwards. Points above the centre aren't part of it.
      Vector3 last = PointAt(side, 0, 1, 0);
      for (size_t i = 0; arch[i].h < center.y; ++i) {
        const Vector3 next = PointAt(side, i, outerScale, 0);
        AddFace(builder, side, last + down, next + down, next, last, brush);
        last = next;
      }
    }
  }
};

// One end of the hill over the tunnel.
struct HillEnd {
  const AreaStyle& style;  // style of the area whose land the hill continues
  float z;
  bool isAtTop;  // towards a closed area the hill ends at its top, since its back is never visible
};

// Returns one end of the hill. A closed area has no land: there the hill continues the other area's land, and ends at its top.
static HillEnd HillEndAt(const Course& course, const AreaStyle& own, const AreaStyle& other, float portalZ) {
  if (own.closed) return {.style = other, .z = course.length / 2, .isAtTop = true};
  return {.style = own, .z = portalZ, .isAtTop = false};
}

// The hill over the tunnel: the land of one area turns into that of the other, and rises between.
class Hill {
 public:
  static constexpr int columns = 22, sections = 12;  // across the road, and along it
  explicit Hill(const Course& course) : course(course) {}
  Vector3 PointAt(int column, int section) const;

  const Course& course;
  const HillEnd begin = HillEndAt(course, course.style, course.nextStyle, course.coverFrom + behindWall);
  const HillEnd end = HillEndAt(course, course.nextStyle, course.style, course.coverTo - behindWall);

 private:
  static constexpr float behindWall = .6f;  // m, from the portal
  float DistanceOf(int column) const;
  float RiseAt(float fraction) const;
  float LandHeight(const HillEnd& hillEnd, float x) const;
};

}  // namespace

void TransitionProps::Add() {
  constexpr float clearance = 12;  // m, between the last house and the tunnel
  const size_t firstTriangle = piece.scenery->triangles.size();
  AddPortal(End::Entrance);
  AddPortal(End::Exit);
  if (!course.style.closed || !course.nextStyle.closed) AddHill();
  AppendTriangles(*piece.shadowCaster->shadow, *piece.scenery, firstTriangle);  // portals and hill darken the road
  AddLampsUnderRoofs();
  if (course.area == Area::Downtown) AddStreet(0, course.coverFrom - clearance);
  if (course.nextArea == Area::Downtown) AddStreet(course.coverTo + clearance, course.length);
}

// Adds the wall round a mouth of the tunnel, wide enough to hide the end of an area's ground, and a sign over the entrance.
void TransitionProps::AddPortal(End end) {
  constexpr float wallScale = 2.7f;  // size of the wall, as a multiple of the tunnel's arch
  const bool isEntrance = end == End::Entrance;
  const float z = isEntrance ? course.coverFrom : course.coverTo;
  const Portal portal{.course = course, .arch = tube.right, .z = z, .facing = isEntrance ? 1.f : -1.f};
  const Brush wall{0x9C968A, Surface::Ground}, rim{0xF0B429, Surface::Hazard}, coping{0xE2DCCE, Surface::Ground};
  props.SetOrigin(Vector3(0));
  // Rim and coping stand out from the wall by .35 and .5 m.
  portal.AddRing(props, 1, wallScale, 0, wall);
  portal.AddRing(props, 1, 1.09f, .35f, rim);
  portal.AddRing(props, wallScale * .93f, wallScale, .5f, coping);
  portal.AddFoot(props, wallScale, wall);
  if (!isEntrance) return;
  SetOriginAtRoadLevel(z, 0);
  const Brush name = SignBrush(0x1E4F96, Board::Tunnel, uint32_t(course.nextArea));
  props.Box({0, 9.6f, -.5f}, {13, 2.4f, .3f}, name, {0x39424C});
}

// ---- the hill

// Returns the distance of a column of points from the road's middle, in m to the right. They are closer together near the road.
float Hill::DistanceOf(int column) const {
  constexpr int half = columns / 2;
  constexpr float distances[half] = {5, 13, 20, 27, 34, 48, 70, 110, 170, 240, 330};
  return column < half ? -distances[half - 1 - column] : distances[column - half];
}

// Returns how high the hill is between its ends, from 0 to 1.
float Hill::RiseAt(float fraction) const {
  constexpr float roundedQuarterTurn = 1.57f, roundedHalfTurn = 3.14f;  // radians; exact angles would move existing hills
  if (end.isAtTop) return std::sin(fraction * roundedQuarterTurn);
  return begin.isAtTop ? std::cos(fraction * roundedQuarterTurn) : std::sin(fraction * roundedHalfTurn);
}

// Returns the height of an open area's land, slightly below its surface. Raised roads have none beside them.
float Hill::LandHeight(const HillEnd& hillEnd, float x) const {
  return hillEnd.style.HasLand() ? course.GroundHeight(hillEnd.style, hillEnd.z, x) - .6f : -25;
}

// Returns how high the hill has to be at least, so that it covers the back of the portals.
static float MinHillHeight(float x) {
  constexpr float top = 15, aboveTunnel = 9, tunnelHalfWidth = 14, portalHalfWidth = 30;  // m
  const float height = top - x * x / 70;
  if (std::abs(x) < tunnelHalfWidth) return std::max(height, aboveTunnel);
  return std::abs(x) < portalHalfWidth ? height : -Infinity;
}

Vector3 Hill::PointAt(int column, int section) const {
  const float x = DistanceOf(column), fraction = float(section) / sections;
  const float z = begin.z + (end.z - begin.z) * fraction;
  constexpr float height = 34, squaredWidth = 22000;     // m, m²
  constexpr float meanHeight = 1.15f, unevenness = .4f;  // factors on the height
  constexpr float bumpWidth = 36, bumpLength = 26;       // m, across the road and along it
  const float roughness = meanHeight + unevenness * Noise(x / bumpWidth, z / bumpLength, course.seed);
  const float bump = height * std::exp(-x * x / squaredWidth) * roughness;
  const float land = LandHeight(begin, x) * (1 - fraction) + LandHeight(end, x) * fraction;
  return course.At(z, x, std::max(land + bump * RiseAt(fraction), MinHillHeight(x)));
}

void TransitionProps::AddHill() {
  const Hill hill(course);
  const Brush before = hill.begin.style.landscape.Land(), after = hill.end.style.landscape.Land();
  props.SetOrigin(Vector3(0));
  for (int i = 0; i + 1 < Hill::columns; ++i) {
    for (int j = 0; j < Hill::sections; ++j) {
      const Brush& ground = j < Hill::sections * 2 / 3 ? before : after;  // the next area's ground begins behind the top
      props.Triangle(hill.PointAt(i, j), hill.PointAt(i, j + 1), hill.PointAt(i + 1, j + 1), ground);
      props.Triangle(hill.PointAt(i, j), hill.PointAt(i + 1, j + 1), hill.PointAt(i + 1, j), ground);
    }
    // Walls at both ends close the gap below the hill, except above the tunnel's mouth.
    const int columnsFromMiddle = std::abs(i - Hill::columns / 2 + 1);
    const bool isAboveMouth = columnsFromMiddle < 2;
    if (isAboveMouth) continue;
    const Vector3 down(0, -40, 0);
    const Vector3 a = hill.PointAt(i, 0), b = hill.PointAt(i + 1, 0);
    const Vector3 c = hill.PointAt(i, Hill::sections), d = hill.PointAt(i + 1, Hill::sections);
    if (!hill.begin.isAtTop) props.Quad(a + down, a, b, b + down, before);
    if (!hill.end.isAtTop) props.Quad(d + down, d, c, c + down, after);
  }
}

// ---- what stands before and in the tunnel

// Adds houses of a city, which stand right in front of its tunnels.
void TransitionProps::AddStreet(float from, float to) {
  constexpr float depth = 24, width = 26;  // m
  for (float z = from + depth / 2; z < to; z += depth)
    for (float side : {-1.f, 1.f}) {
      const uint32_t choice = uint32_t(z) * 7 + uint32_t(side + 1) * 5;
      props.SetOrigin(course.At(z, side * (Course::houseDistance + width / 2), 0), course.Heading(z));
      AddTownHouse({.size = {width, 26 + float(choice % 5) * 9, depth - 1.5f}, .color = choice % 2 ? 0x3C5878u : 0x50607Eu});
      props.SetOrigin(course.At(z, side * 9.4f, .2f), course.Heading(z));
      AddLampPostHere(side, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
    }
}

Area TransitionProps::AreaAt(float z) const {
  if (z < course.coverFrom) return course.area;
  return z > course.coverTo ? course.nextArea : Area::Tunnel;
}

// Adds lamps in the tunnel, and in roofed areas before and behind the tunnel, so that no stretch is dark.
void TransitionProps::AddLampsUnderRoofs() {
  // One lamp beyond each end still lights this piece. ForLampsInReach goes further, for wide roads, but transitions have none.
  for (float z = -Course::lampSpacing / 2; z < course.length + Course::lampSpacing; z += Course::lampSpacing) {
    const Area area = AreaAt(z);
    const AreaStyle& areaStyle = StyleOf(area);
    if (!areaStyle.closed) continue;
    if (area == Area::Cave) {
      AddCaveLight(*this, z, CaveLampAt(z, /*end=*/z < course.coverFrom ? 0 : course.length));
      continue;
    }
    const float height = areaStyle.lampHeight;
    SetOriginAtRoadLevel(z, 0);
    for (float d : {-5.f, 5.f}) {
      piece.lamps.push_back({course.At(z, d, height - .7f), LinearLight(areaStyle.lampColor) * 4.6f, /*range=*/15});
      const bool isOnPiece = z > 0 && z < course.length;
      if (isOnPiece) props.Box({d, height - .2f, 0}, {.6f, .2f, 3.6f}, {areaStyle.lampColor, Surface::Glow});
    }
  }
}

void AddTransitionProps(const Site& site) { TransitionProps(site).Add(); }

}  // namespace content
