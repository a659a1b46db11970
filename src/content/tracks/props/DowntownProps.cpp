#include <algorithm>
#include <cmath>
#include "content/tracks/props/HouseRows.h"

namespace content {
namespace {

// A street in the city, with trees, lamps and something that crosses it.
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
};

}  // namespace

// A tree that hides no car: for cars below it on the pavement, the camera passes below the crown, too; after a leap, it passes
// through.
void DowntownProps::AddTree(float z, float d, float crownHeight) {
  constexpr float trunkHeight = 6.4f;
  SetOrigin(z, d);
  const size_t trunkStart = props.Target().vertices.size();
  props.Column(Vector3(0), 0.16f, 0.12f, trunkHeight + crownHeight * 0.2f, 5, {0x4A3E38}, Ends::Open);
  FadeNearCamera(props, trunkStart);
  AddSolidBox(Vector3(0), Vector3(0.4f, trunkHeight, 0.4f));
  const size_t crownStart = props.Target().vertices.size();
  const uint32_t random = course.seed * 41 + uint32_t(z);
  const float offset = random % 2 ? 0.2f : -0.2f;
  const auto leaves = [&](Vector3 position, Vector3 size, uint32_t color) {  // the sun shines through
    props.Puff(Vector3(0, trunkHeight, 0) + position * crownHeight, size * crownHeight, random + color,
        {color, Surface::Leaves, 0.15f}, {.sides = 6, .rings = 4});
  };
  leaves({-offset, 0.34f, 0.1f}, {1, 0.7f, 1}, 0x456641);
  leaves({offset * 1.2f, 0.46f, offset}, {0.84f, 0.62f, 0.84f}, 0x517446);
  leaves({-offset * 0.2f, 0.64f, 0}, {0.7f, 0.6f, 0.7f}, 0x5F834B);
  FadeAtCameraHeight(props, crownStart);
}

// Arrows of light on the houses at the outside.
void DowntownProps::AddNeonArrows() {
  for (const Course::Bend& bend : course.Bends())
    for (float z = bend.from; z < bend.to; z += 8) {
      const float fraction = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, fraction), Surface::Glow};
      SetOriginAtRoadLevel(z, bend.outerSide * 14.8f);
      for (const float up : {-1.5f, 1.5f}) props.Beam(Vector3(0, 6.7f + up, -1), Vector3(0, 6.7f, 0.9f), 0.34f, light);
    }
}

// Lanterns over the street, from house to house.
void DowntownProps::AddLanterns(float from) {
  static constexpr uint32_t lights[][2] = {{0xFF5A2C, 0xFFB43C}, {0xFF4FA0, 0x35C8FF}, {0xFFD890, 0xFFD890}};
  const uint32_t* light = dice.OneOf(lights);
  for (int row = 0; row < 6; ++row) {
    const float z = from + 9 * float(row), halfWidth = 15.4f + course.ExtraWidth(z);  // m
    SetOriginAtRoadLevel(z, 0);
    constexpr int segments = 8;
    const auto ropePoint = [&](int i) {
      const float fraction = float(i) / (segments / 2) - 1;  // -1 at the left house, 1 at the right one
      return Vector3(halfWidth * fraction, 10.6f + 2.2f * std::pow(fraction, 2.f), 0);
    };
    for (int i = 0; i < segments; ++i) {
      props.Beam(ropePoint(i), ropePoint(i + 1), 0.06f, {0x2C3038});
      if (i == 0) continue;
      const Brush lantern{light[(row + i) % 2], Surface::Glow};
      props.Column(ropePoint(i) - Vector3(0, 1, 0), 0.15f, 0.46f, 0.45f, 6, lantern, Ends::Open);
      props.Column(ropePoint(i) - Vector3(0, 0.55f, 0), 0.46f, 0.15f, 0.45f, 6, lantern, Ends::Open);
    }
  }
}

// A closed footbridge between two houses.
void DowntownProps::AddSkywalk(float z) {
  const float width = 34 + 2 * course.ExtraWidth(z);  // m
  SetOriginAtRoadLevel(z, 0);
  props.Box(Vector3(0, 14, 0), Vector3(width, 5, 6), {0x3C5878, Surface::Facade, 0.3f, 0.8f}, {0x39424C});
  props.Box(Vector3(0, 13.8f, 0), Vector3(width, 0.2f, 6.2f), {0xC4C6CE, Surface::Concrete});  // visible from below
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, 13.7f, 0), Vector3(3.2f, 0.1f, 0.5f), {0xFFE6BE, Surface::Glow});
}

// The gate of a city quarter: red pillars, and roofs with upturned ends.
void DowntownProps::AddStreetGate(float z) {
  const Brush red{0xB8321E}, roof{0x1F7A6C}, gold{0xE8B040};
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  // The pillars, and the beams that they carry.
  for (const float x : {-14.2f - extraWidth, 14.2f + extraWidth}) {
    props.Column(Vector3(x, 0, 0), 0.7f, 0.7f, 13, 8, red);
    props.Box(Vector3(x, 0, 0), Vector3(2, 1.2f, 2), {0xB4A898, Surface::Concrete});
  }
  props.Box(Vector3(0, 10.4f, 0), Vector3(30 + 2 * extraWidth, 1, 1), red);
  props.Box(Vector3(0, 12.4f, 0), Vector3(32 + 2 * extraWidth, 0.7f, 1.2f), gold);
  for (const float x : {-9.f, -3.f, 3.f, 9.f}) props.Box(Vector3(x, 11.4f, 0), Vector3(0.8f, 1, 0.6f), red);
  // The wide roof, and a smaller one above it, on a beam of its own.
  for (const auto& [halfWidth, base] : {std::pair(17 + extraWidth, 13.1f), {8.f, 15.6f}}) {
    const bool isUpperRoof = halfWidth < 10;
    if (isUpperRoof) props.Box(Vector3(0, 14, 0), Vector3(2 * halfWidth - 3, 1.8f, 1), red);
    constexpr int segments = 8;
    for (int i = 0; i < segments; ++i) {
      const auto roofPoint = [&, halfWidth = halfWidth, base = base](int segment, float height, float offsetZ) {
        const float x = 2 * float(segment) / segments - 1;
        return Vector3(x * halfWidth, base + height + 1.9f * std::pow(std::abs(x), 3.f), offsetZ);
      };
      for (const float offsetZ : {-2.4f, 2.4f}) {  // front and back: the slope, and its golden edge
        const int left = offsetZ < 0 ? i : i + 1, right = offsetZ < 0 ? i + 1 : i;  // as seen from this side
        props.Quad(
            roofPoint(left, 0, offsetZ), roofPoint(left, 1.3f, 0), roofPoint(right, 1.3f, 0), roofPoint(right, 0, offsetZ), roof);
        props.Quad(roofPoint(left, -0.4f, offsetZ), roofPoint(left, 0, offsetZ), roofPoint(right, 0, offsetZ),
            roofPoint(right, -0.4f, offsetZ), gold);
      }
      // The underside.
      props.Quad(roofPoint(i, -0.4f, 2.4f), roofPoint(i, -0.4f, -2.4f), roofPoint(i + 1, -0.4f, -2.4f),
          roofPoint(i + 1, -0.4f, 2.4f), red);
    }
  }
  // Two lanterns.
  for (const float x : {-10.f, 10.f}) props.Column(Vector3(x, 8.7f, 0), 0.8f, 0.8f, 1.5f, 8, {0xFF5A2C, Surface::Glow});
}

void DowntownProps::Add() {
  if (course.sweep) AddNeonArrows();
  HouseRows(*this).Add();
  PlaceEvery(10, 20, [&](float z) {
    for (int side : {-1, 1}) AddLampPost(z, side, 9.4f, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
  });
  PlaceEvery(20, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      const float crown = dice.Between(2.8f, 3.7f);
      if (course.IsCovered(z)) continue;
      AddTree(z, side * 11.2f, crown);
      SetOrigin(z + 5, side * 9.2f);  // a bollard
      props.Column(Vector3(0), 0.14f, 0.12f, 0.9f, 4, {0x2C3038}, Ends::Open);
    }
  });
  const float landmark = course.LandmarkZ(0.55f);
  enum class Landmark { Skywalk, Lanterns, Gate };
  switch (course.HasCover() ? Landmark::Skywalk : Landmark(course.PickKind(3))) {
    case Landmark::Skywalk: AddSkywalk(landmark); break;
    case Landmark::Lanterns: AddLanterns(std::max(landmark - 24, 6.f)); break;
    case Landmark::Gate: AddStreetGate(landmark); break;
  }
  AddGantry(course.LandmarkZ(0.25f), {.steel = 0x39424C, .signs = 2});
}

void AddDowntownProps(const Site& site) { DowntownProps(site).Add(); }

}  // namespace content
