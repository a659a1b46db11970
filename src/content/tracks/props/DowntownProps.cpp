#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/props/HouseRows.h"

namespace content {
namespace {

// A street in the city, with trees, lamps, and a footbridge, lanterns or a gate over it.
class DowntownProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddTree(float z, float d, float crownHeight);
  void AddNeonArrows();
  void AddLanterns(float from);
  void AddSkywalk(float z);
  void AddStreetGate(float z);
  void AddCurvedRoof(float halfWidth, float base);
};

}  // namespace

// Adds a tree that never hides the player's car: the camera usually passes below its crown. When the camera is as high as the
// crown, the crown gets thinner.
void DowntownProps::AddTree(float z, float d, float crownHeight) {
  constexpr float trunkHeight = 6.4f;  // m
  SetOriginOnGround(z, d);
  const size_t trunkStart = props.Target().vertices.size();
  props.Column(Vector3(0), .16f, .12f, trunkHeight + crownHeight * .2f, 5, {0x4A3E38}, Ends::Open);
  ThinNearCamera(props, trunkStart);
  const size_t crownStart = props.Target().vertices.size();
  const uint32_t random = course.seed * 41 + uint32_t(z);  // each tree always gets the same number
  const float offset = random % 2 ? .2f : -.2f;
  const auto leaves = [&](Vector3 position, Vector3 size, uint32_t color) {
    const uint32_t seed = random + color;  // gives each lump another shape
    props.Puff(Vector3(0, trunkHeight, 0) + position * crownHeight, size * crownHeight, seed, Brush::Translucent(color, .15f),
        {.sides = 6, .rings = 4});
  };
  leaves({-offset, .34f, .1f}, {1, .7f, 1}, 0x456641);
  leaves({offset * 1.2f, .46f, offset}, {.84f, .62f, .84f}, 0x517446);
  leaves({-offset * .2f, .64f, 0}, {.7f, .6f, .7f}, 0x5F834B);
  ThinAtCameraHeight(props, crownStart);
}

// Adds arrows of light to the houses along the outside of each long bend.
void DowntownProps::AddNeonArrows() {
  for (const Course::Bend& bend : course.Bends())
    for (float z = bend.from; z < bend.to; z += 8) {
      const float fraction = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, fraction), Surface::Glow};
      SetOriginAtRoadLevel(z, bend.outerSide * 14.8f);
      for (const float up : {-1.5f, 1.5f}) props.Beam({0, 6.7f + up, -1}, {0, 6.7f, .9f}, .34f, light);
    }
}

// Adds lanterns on ropes over the street, from house to house.
void DowntownProps::AddLanterns(float from) {
  constexpr float rowSpacing = 9, lowestPoint = 10.6f, sag = 2.2f;  // m; sag: how far the ropes hang down in their middle
  using Pair = std::array<uint32_t, 2>;                             // colours that alternate
  static constexpr Pair pairs[] = {{0xFF5A2C, 0xFFB43C}, {0xFF4FA0, 0x35C8FF}, {0xFFD890, 0xFFD890}};
  const Pair& colors = dice.OneOf(pairs);
  for (int row = 0; row < 6; ++row) {
    const float z = from + rowSpacing * float(row), halfWidth = 15.4f + course.ExtraWidth(z);  // m
    SetOriginAtRoadLevel(z, 0);
    constexpr int segments = 8;
    const auto ropePoint = [&](int i) {
      const float fraction = float(i) / (segments / 2) - 1;  // -1 at the left house, 1 at the right one
      return Vector3(halfWidth * fraction, lowestPoint + sag * std::pow(fraction, 2.f), 0);
    };
    for (int i = 0; i < segments; ++i) {
      props.Beam(ropePoint(i), ropePoint(i + 1), .06f, {0x2C3038});
      if (i == 0) continue;
      const Brush lantern{colors[size_t(row + i) % 2], Surface::Glow};
      props.Column(ropePoint(i) - Vector3(0, 1, 0), .15f, .46f, .45f, 6, lantern, Ends::Open);
      props.Column(ropePoint(i) - Vector3(0, .55f, 0), .46f, .15f, .45f, 6, lantern, Ends::Open);
    }
  }
}

// Adds a closed footbridge between two houses.
void DowntownProps::AddSkywalk(float z) {
  const float width = 34 + 2 * course.ExtraWidth(z);  // m
  SetOriginAtRoadLevel(z, 0);
  props.Box({0, 14, 0}, {width, 5, 6}, Brush::Facade(0x3C5878, {.style = .3f, .litWindows = .8f}), {0x39424C});
  props.Box({0, 13.8f, 0}, {width, .2f, 6.2f}, {0xC4C6CE, Surface::Concrete});  // visible from below
  for (float x : {-6.f, 0.f, 6.f}) props.Box({x, 13.7f, 0}, {3.2f, .1f, .5f}, {0xFFE6BE, Surface::Glow});
}

// Adds the gate of a city quarter: red pillars, and roofs with upturned ends.
void DowntownProps::AddStreetGate(float z) {
  const Brush red{0xB8321E}, gold{0xE8B040};
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  // The pillars, and the beams that they carry.
  for (const float x : {-14.2f - extraWidth, 14.2f + extraWidth}) {
    props.Column({x, 0, 0}, .7f, .7f, 13, 8, red);
    props.Box({x, 0, 0}, {2, 1.2f, 2}, {0xB4A898, Surface::Concrete});
  }
  props.Box({0, 10.4f, 0}, {30 + 2 * extraWidth, 1, 1}, red);
  props.Box({0, 12.4f, 0}, {32 + 2 * extraWidth, .7f, 1.2f}, gold);
  for (const float x : {-9.f, -3.f, 3.f, 9.f}) props.Box({x, 11.4f, 0}, {.8f, 1, .6f}, red);
  // The wide roof, and a smaller one above it, on a beam of its own.
  constexpr float upperHalfWidth = 8;  // m
  AddCurvedRoof(17 + extraWidth, 13.1f);
  props.Box({0, 14, 0}, {2 * upperHalfWidth - 3, 1.8f, 1}, red);
  AddCurvedRoof(upperHalfWidth, 15.6f);
  // Two lanterns.
  for (const float x : {-10.f, 10.f}) props.Column({x, 8.7f, 0}, .8f, .8f, 1.5f, 8, {0xFF5A2C, Surface::Glow});
}

// Adds a roof across the road. base: height of its eaves in the middle, m
void DowntownProps::AddCurvedRoof(float halfWidth, float base) {
  constexpr int segments = 8;
  constexpr float ridge = 1.3f, edge = -.4f, upturn = 1.9f;  // heights in m, relative to the eaves
  constexpr float depth = 2.4f;                              // m from the ridge to the eaves
  const Brush tiles{0x1F7A6C}, gold{0xE8B040}, red{0xB8321E};
  const auto roofPoint = [&](int segment, float height, float offsetZ) {
    const float x = 2 * float(segment) / segments - 1;  // -1 and 1 at the ends
    return Vector3(x * halfWidth, base + height + upturn * std::pow(std::abs(x), 3.f), offsetZ);
  };
  for (int i = 0; i < segments; ++i) {
    // Front and back: the slope, and its golden edge.
    for (const float offsetZ : {-depth, depth}) {
      const int left = offsetZ < 0 ? i : i + 1, right = offsetZ < 0 ? i + 1 : i;  // as seen from this side
      props.Quad(
          roofPoint(left, 0, offsetZ), roofPoint(left, ridge, 0), roofPoint(right, ridge, 0), roofPoint(right, 0, offsetZ), tiles);
      props.Quad(roofPoint(left, edge, offsetZ), roofPoint(left, 0, offsetZ), roofPoint(right, 0, offsetZ),
          roofPoint(right, edge, offsetZ), gold);
    }
    // The underside.
    props.Quad(
        roofPoint(i, edge, depth), roofPoint(i, edge, -depth), roofPoint(i + 1, edge, -depth), roofPoint(i + 1, edge, depth), red);
  }
}

void DowntownProps::Add() {
  if (course.sweep) AddNeonArrows();
  HouseRows(*this).Add();
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) AddLampPost(z, side, 9.4f, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
  });
  PlaceEvery(20, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      const float crown = dice.Between(2.8f, 3.7f);
      if (course.IsCovered(z)) continue;
      AddTree(z, side * 11.2f, crown);
      SetOriginOnGround(z + 5, side * 9.2f);  // a bollard
      props.Column(Vector3(0), .14f, .12f, .9f, 4, {0x2C3038}, Ends::Open);
    }
  });
  const float landmark = course.LandmarkZ(.55f);
  enum class Landmark { Skywalk, Lanterns, Gate };
  switch (course.HasCover() ? Landmark::Skywalk : Landmark(course.PickKind(3))) {
    case Landmark::Skywalk: AddSkywalk(landmark); break;
    case Landmark::Lanterns: AddLanterns(std::max(landmark - 24, 6.f)); break;  // the rows are centred on the landmark's place
    case Landmark::Gate: AddStreetGate(landmark); break;
  }
  AddGantry(course.LandmarkZ(.25f), {.steel = 0x39424C, .signs = 2});
}

void AddDowntownProps(const Site& site) { DowntownProps(site).Add(); }

}  // namespace content
