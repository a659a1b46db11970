#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Crystals and lanterns in a cave.
class CaveProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddCrystals(float z, int side);
  void AddLantern(float z);
  void AddStalactite(float z, float d);
  void AddLights();
  void AddRubble();
};

}  // namespace

void CaveProps::AddCrystals(float z, int side) {
  SetOrigin(z, float(side) * 11.3f);
  constexpr int facets = 5;
  for (int spike = 0; spike < 7; ++spike) {
    const float radius = dice.Between(0.3f, 0.9f), height = radius * dice.Between(3, 5.5f);
    const float baseZ = dice.Between(-2.6f, 2.6f), baseX = dice.Between(-1, 1);
    const float leanZ = dice.Between(-0.3f, 0.3f), leanX = dice.Between(-0.3f, 0.3f);
    const Vector3 base(baseX, -0.3f, baseZ), tip = base + Vector3(leanX, 1, leanZ) * height;
    const auto corner = [&](int i) {
      const float angle = 2 * Pi * float(i) / facets;
      return base + Vector3(std::sin(angle), 0, std::cos(angle)) * radius;
    };
    for (int i = 0; i < facets; ++i)  // facets differ in brightness, or the crystals would look flat
      props.Triangle(
          corner(i), tip, corner(i + 1), {Mix(0x0A4864, 0x74E8D8, float((i * 3 + 3) % facets) / (facets - 1)), Surface::Glow});
  }
}

// A lantern on a timber frame.
void CaveProps::AddLantern(float z) {
  const Brush timber{0x8A6A4A};
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f})
    props.Beam(Vector3(side * (10.4f + course.ExtraWidth(z)), -0.3f, 0), Vector3(side * (9.6f + course.ExtraWidth(z)), 8, 0), 0.6f,
        timber);
  props.Beam(Vector3(-10.6f - course.ExtraWidth(z), 8, 0), Vector3(10.6f + course.ExtraWidth(z), 8, 0), 0.7f, timber);
  props.Box(Vector3(0, 6.9f, 0), Vector3(0.7f, 0.8f, 0.7f), {0xFFB860, Surface::Glow});
}

// A stalactite that grows out of the roof, however rough the roof is.
void CaveProps::AddStalactite(float z, float d) {
  const Brush rock{0xA098AC, Surface::Strata};
  const int side = d < 0 ? -1 : 1;
  // Finds the part of the roof above `d`. The cross-section's corners run from the road up the wall to the middle of the roof.
  int innerCorner = int(course.style.right.size()) - 1;
  while (course.style.right[size_t(innerCorner) - 1].d < std::abs(d)) --innerCorner;
  const int outerCorner = innerCorner - 1;
  const float innerD = course.style.right[size_t(innerCorner)].d, outerD = course.style.right[size_t(outerCorner)].d;
  const Vector3 roof = Lerp(course.Corner(course.style, side, innerCorner, z), course.Corner(course.style, side, outerCorner, z),
      (std::abs(d) - innerD) / (outerD - innerD));
  const float height = dice.Between(2.2f, 4.8f);
  props.SetOrigin(roof);
  props.Column(Vector3(0, 0.8f - height, 0), 0.03f, height * dice.Between(0.22f, 0.36f), height, 7, rock, Ends::Open);
}

void CaveProps::AddLights() {
  // The light of lamps on the neighbouring pieces reaches this one, too.
  for (float z = -1.5f * Course::lampSpacing; z < course.length + 2 * Course::lampSpacing; z += Course::lampSpacing) {
    const CaveLight light = AddCaveLight(z, z < course.length / 2 ? 0 : course.length);
    if (z < 0 || z > course.length) continue;
    if (light.isLantern) AddLantern(z);
    else AddCrystals(z, light.side);
  }
}

void CaveProps::AddRubble() {
  for (int i = 0; i < 30; ++i) {
    float size = dice.Between(0.5f, 2.2f);
    const float d = (i % 2 ? 1.f : -1.f) * dice.Between(10.6f, 12.4f), z = dice.Between(3, course.length - 3);
    SetOrigin(z, d);
    props.Rock(Vector3(0, -0.3f, 0), Vector3(size * 1.4f, size, size * 1.3f), dice.Next(), {0x8C8494, Surface::Strata});
  }
}

void CaveProps::Add() {
  AddLights();
  AddRubble();
  for (int i = 0; i < 36; ++i) {
    const float d = dice.Between(-9, 9), z = dice.Between(2, course.length - 2);
    AddStalactite(z, d);
  }
}

void AddCaveProps(const Site& site) { CaveProps(site).Add(); }

}  // namespace content
