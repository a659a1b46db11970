#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/props/HouseRows.h"
#include "content/tracks/props/Thinning.h"

namespace content {
namespace {

// A street in the city, with trees, lamps, and a footbridge, lanterns or a gate over it. Lengths are in m: x to the right, y up, z
// along the road.
class DowntownProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddStreetLamps();
  void AddTreesAndBollards();
  void AddTree(float z, float d, float crownHeight);
  void AddNeonArrows();

  // Landmarks
  void AddLandmark();
  void AddSkywalk(float z);
  void AddLanterns(float from);
  void AddLanternRope(float halfWidth, const std::array<uint32_t, 2>& colors);  // the origin is the road's middle
  void AddStreetGate(float z);
  void AddCurvedRoof(float halfWidth, float eavesY);
};

}  // namespace

// ---- what all streets have

void DowntownProps::AddStreetLamps() {
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) AddLampPost(z, side, /*distance=*/9.4f, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
  });
}

void DowntownProps::AddTreesAndBollards() {
  PlaceEvery(20, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      const float crownHeight = dice.Between(2.8f, 3.7f);
      if (course.IsCovered(z)) continue;
      AddTree(z, side * 11.2f, crownHeight);
      SetOriginOnGround(z + 5, side * 9.2f);
      props.Column(Vector3(0), .14f, .12f, .9f, 4, {0x2C3038}, Ends::Open);  // bollard
    }
  });
}

// Adds a tree that never hides the player's car: the camera usually passes below its crown. When the camera is as high as the
// crown, the crown gets thinner.
void DowntownProps::AddTree(float z, float d, float crownHeight) {
  constexpr float trunkHeight = 6.4f;
  SetOriginOnGround(z, d);
  const size_t trunkStart = props.Target().vertices.size();
  props.Column(Vector3(0), .16f, .12f, trunkHeight + crownHeight * .2f, 5, {0x4A3E38}, Ends::Open);
  ThinNearCamera(props, trunkStart);

  // Three lumps of leaves, one above the other. Their places and sizes are relative to the height of the crown.
  const size_t crownStart = props.Target().vertices.size();
  const uint32_t treeSeed = course.seed * 41 + uint32_t(z);  // each tree always gets the same number
  const float offset = treeSeed % 2 ? .2f : -.2f;
  const auto addLeaves = [&](Vector3 center, Vector3 size, uint32_t green) {
    const uint32_t seed = treeSeed + green;  // gives each lump another shape
    props.Puff(Vector3(0, trunkHeight, 0) + center * crownHeight, size * crownHeight, seed, Brush::Translucent(green, .15f),
        {.sides = 6, .rings = 4});
  };
  addLeaves({-offset, .34f, .1f}, {1, .7f, 1}, 0x456641);
  addLeaves({offset * 1.2f, .46f, offset}, {.84f, .62f, .84f}, 0x517446);
  addLeaves({-offset * .2f, .64f, 0}, {.7f, .6f, .7f}, 0x5F834B);
  ThinAtCameraHeight(props, crownStart);
}

// Adds arrows of light to the houses along the outside of each long bend. They point ahead.
void DowntownProps::AddNeonArrows() {
  constexpr float height = 6.7f, halfHeight = 1.5f;
  for (const Bend& bend : BendsOf(course))
    for (float z = bend.from; z < bend.to; z += 8) {
      const float fraction = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, fraction), Surface::Glow};
      SetOriginAtRoadLevel(z, bend.outerSide * 14.8f);
      const Vector3 tip(0, height, .9f);
      for (const float up : {-halfHeight, halfHeight}) props.Beam({0, height + up, -1}, tip, .34f, light);
    }
}

// ---- landmarks

void DowntownProps::AddLandmark() {
  enum class Landmark { Skywalk, Lanterns, Gate };
  const float z = LandmarkZ(course, .55f);
  switch (course.HasCover() ? Landmark::Skywalk : Landmark(PickKind(course, 3))) {
    case Landmark::Skywalk: AddSkywalk(z); break;
    case Landmark::Lanterns: AddLanterns(std::max(z - 24, 6.f)); break;  // the rows are centred on the landmark's place
    case Landmark::Gate: AddStreetGate(z); break;
  }
}

// Adds a closed footbridge between two houses, with lamps below it.
void DowntownProps::AddSkywalk(float z) {
  constexpr float floorY = 14;
  const float width = 34 + 2 * course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  props.Box({0, floorY, 0}, {width, 5, 6}, Brush::Facade(0x3C5878, {.style = .3f, .litWindows = .8f}), {0x39424C});
  props.Box({0, floorY - .2f, 0}, {width, .2f, 6.2f}, {0xC4C6CE, Surface::Concrete});
  for (float x : {-6.f, 0.f, 6.f}) props.Box({x, floorY - .3f, 0}, {3.2f, .1f, .5f}, {0xFFE6BE, Surface::Glow});
}

// Adds lanterns on ropes over the street, from house to house.
void DowntownProps::AddLanterns(float from) {
  static constexpr std::array<uint32_t, 2> colorPairs[] = {{0xFF5A2C, 0xFFB43C}, {0xFF4FA0, 0x35C8FF}, {0xFFD890, 0xFFD890}};
  constexpr float rowSpacing = 9;
  std::array<uint32_t, 2> colors = dice.OneOf(colorPairs);
  for (int row = 0; row < 6; ++row) {
    const float z = from + rowSpacing * float(row);
    SetOriginAtRoadLevel(z, 0);
    AddLanternRope(/*halfWidth=*/15.4f + course.ExtraWidth(z), colors);
    std::swap(colors[0], colors[1]);
  }
}

// Adds a rope of straight segments. A lantern hangs at each joint, in one of two colours in turn.
void DowntownProps::AddLanternRope(float halfWidth, const std::array<uint32_t, 2>& colors) {
  constexpr int segments = 8;
  constexpr float lowestPoint = 10.6f, sag = 2.2f;  // sag: how far the rope hangs down in its middle
  const auto joint = [&](int i) {
    const float fraction = float(i) / (segments / 2) - 1;  // -1 at the left house, 1 at the right one
    return Vector3(halfWidth * fraction, lowestPoint + sag * std::pow(fraction, 2.f), 0);
  };
  for (int i = 0; i < segments; ++i) {
    props.Beam(joint(i), joint(i + 1), .06f, {0x2C3038});
    if (i == 0) continue;  // at the house
    const Brush lantern{colors[size_t(i) % 2], Surface::Glow};
    props.Column(joint(i) - Vector3(0, 1, 0), .15f, .46f, .45f, 6, lantern, Ends::Open);
    props.Column(joint(i) - Vector3(0, .55f, 0), .46f, .15f, .45f, 6, lantern, Ends::Open);
  }
}

// Adds the gate of a city quarter: red pillars, and roofs with upturned ends.
void DowntownProps::AddStreetGate(float z) {
  const Brush red{0xB8321E}, gold{0xE8B040}, stone{0xB4A898, Surface::Concrete}, light{0xFF5A2C, Surface::Glow};
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  for (const float x : {-14.2f - extraWidth, 14.2f + extraWidth}) {
    props.Column({x, 0, 0}, .7f, .7f, 13, 8, red);
    props.Box({x, 0, 0}, {2, 1.2f, 2}, stone);
  }

  // Two beams on the pillars, joined by short posts
  props.Box({0, 10.4f, 0}, {30 + 2 * extraWidth, 1, 1}, red);
  props.Box({0, 12.4f, 0}, {32 + 2 * extraWidth, .7f, 1.2f}, gold);
  for (const float x : {-9.f, -3.f, 3.f, 9.f}) props.Box({x, 11.4f, 0}, {.8f, 1, .6f}, red);

  // The wide roof, and a smaller one above it on a beam of its own
  constexpr float upperHalfWidth = 8;
  AddCurvedRoof(17 + extraWidth, 13.1f);
  props.Box({0, 14, 0}, {2 * upperHalfWidth - 3, 1.8f, 1}, red);
  AddCurvedRoof(upperHalfWidth, 15.6f);

  for (const float x : {-10.f, 10.f}) props.Column({x, 8.7f, 0}, .8f, .8f, 1.5f, 8, light);  // lanterns
}

// Adds a roof across the road. eavesY: height of its eaves in the middle; they rise towards both ends
void DowntownProps::AddCurvedRoof(float halfWidth, float eavesY) {
  constexpr int segments = 8;
  constexpr float upturn = 1.9f;                         // by which the ends are higher than the middle
  constexpr float depth = 2.4f;                          // from the ridge to the eaves
  constexpr float eaves = 0, ridge = 1.3f, edge = -.4f;  // heights relative to the eaves; edge: lower edge of the golden rim
  const Brush tiles{0x1F7A6C}, gold{0xE8B040}, red{0xB8321E};
  const auto roofPoint = [&](int segment, float height, float z) {
    const float fraction = 2 * float(segment) / segments - 1;  // -1 and 1 at the ends
    return Vector3(fraction * halfWidth, eavesY + height + upturn * std::pow(std::abs(fraction), 3.f), z);
  };
  for (int i = 0; i < segments; ++i) {
    // Front and back: the slope, and its golden rim
    for (const float z : {-depth, depth}) {
      const int left = z < 0 ? i : i + 1, right = z < 0 ? i + 1 : i;  // as seen from this side
      props.Quad(
          roofPoint(left, eaves, z), roofPoint(left, ridge, 0), roofPoint(right, ridge, 0), roofPoint(right, eaves, z), tiles);
      props.Quad(roofPoint(left, edge, z), roofPoint(left, eaves, z), roofPoint(right, eaves, z), roofPoint(right, edge, z), gold);
    }
    // The underside
    props.Quad(
        roofPoint(i, edge, depth), roofPoint(i, edge, -depth), roofPoint(i + 1, edge, -depth), roofPoint(i + 1, edge, depth), red);
  }
}

void DowntownProps::Add() {
  if (course.sweep) AddNeonArrows();
  HouseRows(*this).Add();
  AddStreetLamps();
  AddTreesAndBollards();
  AddLandmark();
  AddGantry(LandmarkZ(course, .25f), {.steel = 0x39424C, .signs = 2});
}

void AddDowntownProps(const Site& site) { DowntownProps(site).Add(); }

}  // namespace content
