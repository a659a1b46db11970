#include "content/tracks/Signs.h"
#include "content/tracks/props/CaveLights.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/TransitionHill.h"

namespace content {
namespace {

// Adds what a tunnel between two areas needs: the walls round its mouths, the hill over it, lamps, and houses in front of it where
// a city ends. Lengths are in m: x to the right, y up, z along the road.
class TransitionProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  enum class End { Entrance, Exit };
  void AddPortal(End end);
  void AddSign();
  void AddStreet(float from, float to);
  void AddLampsUnderRoofs();
  void AddLamps(const AreaStyle& areaStyle, float z);
  Area AreaAt(float z) const;
};

// The wall round a mouth of the tunnel. It consists of rings between scaled copies of the tunnel's arch. At a scale of 1, a point
// is at the edge of the mouth. All points lie in the plane of the tunnel's first row of vertices, since a wall perpendicular to the
// road would leave a gap.
struct Portal {
  const Course& course;
  const std::vector<SectionPoint>& arch;  // half of the tunnel's cross-section, from the road's edge to the top
  float z;
  float facing;  // direction from here into the tunnel: 1 forwards along the road, -1 backwards

  static constexpr Vector2 center{0, 2};  // about which the arch is scaled

  // offset: by which the point stands out from the wall, away from the tunnel
  Vector3 PointAt(float side, size_t corner, float scale, float offset) const {
    const Vector2 point = center + (Vector2(arch[corner].d, arch[corner].h) - center) * scale;
    return course.At(z, side * point.x, point.y) - Vector3(0, 0, facing * offset);
  }

  // Adds a face that is visible from outside of the tunnel. a to d: clockwise on the left of an entrance. On the right, and at an
  // exit, the corners are mirrored, and this function reverses their order.
  void AddFace(MeshBuilder& builder, float side, const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d,
      const Brush& brush) const {
    const bool isMirrored = side * facing > 0;
    if (isMirrored) builder.Quad(a, d, c, b, brush);
    else builder.Quad(a, b, c, d, brush);
  }

  struct Ring {
    float innerScale, outerScale;
    float offset;
    Brush brush;
  };
  void AddRing(MeshBuilder& builder, const Ring& ring) const {
    const auto& [inner, outer, offset, brush] = ring;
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
      Vector3 last = PointAt(side, 0, /*scale=*/1, /*offset=*/0);
      for (size_t i = 0; arch[i].h < center.y; ++i) {
        const Vector3 next = PointAt(side, i, outerScale, /*offset=*/0);
        AddFace(builder, side, last + down, next + down, next, last, brush);
        last = next;
      }
    }
  }
};

}  // namespace

void TransitionProps::Add() {
  constexpr float clearance = 12;  // between the last house and the tunnel
  const size_t firstTriangle = piece.scenery->triangles.size();
  AddPortal(End::Entrance);
  AddPortal(End::Exit);
  const bool hasOpenArea = !course.style.closed || !course.nextStyle.closed;
  if (hasOpenArea) TransitionHill(course).AddTo(props);
  AppendTriangles(*piece.shadowCaster->shadow, *piece.scenery, firstTriangle);  // portals and hill darken the road

  AddLampsUnderRoofs();
  if (course.area == Area::Downtown) AddStreet(0, course.coverFrom - clearance);
  if (course.nextArea == Area::Downtown) AddStreet(course.coverTo + clearance, course.length);
}

// Adds the wall round a mouth of the tunnel, wide enough to hide the end of an area's ground.
void TransitionProps::AddPortal(End end) {
  constexpr float wallScale = 2.7f;
  const bool isEntrance = end == End::Entrance;
  const Portal portal{
      .course = course,
      .arch = StyleOf(Area::Tunnel).right,
      .z = isEntrance ? course.coverFrom : course.coverTo,
      .facing = isEntrance ? 1.f : -1.f,
  };
  const Brush wall{0x9C968A, Surface::Ground}, rim{0xF0B429, Surface::Hazard}, coping{0xE2DCCE, Surface::Ground};
  props.SetOrigin(Vector3(0));
  portal.AddRing(props, {.innerScale = 1, .outerScale = wallScale, .offset = 0, .brush = wall});
  portal.AddRing(props, {.innerScale = 1, .outerScale = 1.09f, .offset = .35f, .brush = rim});
  portal.AddRing(props, {.innerScale = wallScale * .93f, .outerScale = wallScale, .offset = .5f, .brush = coping});
  portal.AddFoot(props, wallScale, wall);
  if (isEntrance) AddSign();
}

// Adds a sign over the entrance with the name of the next area.
void TransitionProps::AddSign() {
  SetOriginAtRoadLevel(course.coverFrom, 0);
  const Brush name = SignBrush(0x1E4F96, Board::Tunnel, uint32_t(course.nextArea));
  props.Box({0, 9.6f, -.5f}, {13, 2.4f, .3f}, name, {0x39424C});
}

// Adds houses and lamps on both sides of the road. A city's houses stand right in front of its tunnels.
void TransitionProps::AddStreet(float from, float to) {
  constexpr float depth = 24, width = 26;
  for (float z = from + depth / 2; z < to; z += depth)
    for (float side : {-1.f, 1.f}) {
      const uint32_t choice = uint32_t(z) * 7 + uint32_t(side + 1) * 5;  // varies the houses' heights and colours
      const float height = 26 + float(choice % 5) * 9;
      props.SetOrigin(course.At(z, side * (Course::houseDistance + width / 2), 0), course.Heading(z));
      AddTownHouse({.size = {width, height, depth - 1.5f}, .color = choice % 2 ? 0x3C5878u : 0x50607Eu});
      props.SetOrigin(course.At(z, side * 9.4f, .2f), course.Heading(z));
      AddLampPostHere(side, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
    }
}

// ---- lamps under roofs

Area TransitionProps::AreaAt(float z) const {
  if (z < course.coverFrom) return course.area;
  return z > course.coverTo ? course.nextArea : Area::Tunnel;
}

// Adds lamps in the tunnel, and in roofed areas before and after the tunnel, so that no stretch is dark.
void TransitionProps::AddLampsUnderRoofs() {
  // One lamp beyond each end still lights this piece. ForLampsInReach goes further, for wide roads, but transitions have none.
  for (float z = -Course::lampSpacing / 2; z < course.length + Course::lampSpacing; z += Course::lampSpacing) {
    const Area area = AreaAt(z);
    const float end = z < course.coverFrom ? 0 : course.length;  // the nearer end of the piece
    if (area == Area::Cave) AddCaveLight(*this, z, CaveLampAt(z, end));
    else if (StyleOf(area).closed) AddLamps(StyleOf(area), z);
  }
}

// Adds the light of two lamps side by side. The lamps themselves are only added on this piece.
void TransitionProps::AddLamps(const AreaStyle& areaStyle, float z) {
  const float height = areaStyle.lampHeight;
  const bool isOnPiece = z > 0 && z < course.length;
  SetOriginAtRoadLevel(z, 0);
  for (float d : {-5.f, 5.f}) {
    const Vector3 color = LinearLight(areaStyle.lampColor) * 4.6f;
    piece.lamps.push_back({.position = course.At(z, d, height - .7f), .color = color, .range = 15});
    if (isOnPiece) props.Box({d, height - .2f, 0}, {.6f, .2f, 3.6f}, {areaStyle.lampColor, Surface::Glow});
  }
}

void AddTransitionProps(const Site& site) { TransitionProps(site).Add(); }

}  // namespace content
