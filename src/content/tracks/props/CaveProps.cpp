#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds the props of a cave: lamps, which are crystals or lanterns, stalactites and rubble.
class CaveProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddCrystals(float z, float side);
  void AddLantern(float z);
  Vector3 RoofAbove(float z, float d) const;
  void AddStalactite(float z, float d);
  void AddLights();
  void AddRubble();
};

}  // namespace

void CaveProps::AddCrystals(float z, float side) {
  SetOriginOnGround(z, side * 11.3f);
  constexpr int facets = 5;
  for (int spike = 0; spike < 7; ++spike) {
    const float radius = dice.Between(.3f, .9f), height = radius * dice.Between(3, 5.5f);
    const float baseZ = dice.Between(-2.6f, 2.6f), baseX = dice.Between(-1, 1);
    const float leanZ = dice.Between(-.3f, .3f), leanX = dice.Between(-.3f, .3f);
    const Vector3 base(baseX, -.3f, baseZ), tip = base + Vector3(leanX, 1, leanZ) * height;
    const auto corner = [&](int i) {
      const float angle = 2 * Pi * float(i) / facets;
      return base + Vector3(std::sin(angle), 0, std::cos(angle)) * radius;
    };
    // Neighbouring facets differ in brightness, or the crystals would look flat.
    static constexpr float brightness[facets] = {.75f, .25f, 1, .5f, 0};
    for (int i = 0; i < facets; ++i)
      props.Triangle(corner(i), tip, corner(i + 1), {Mix(0x0A4864, 0x74E8D8, brightness[i]), Surface::Glow});
  }
}

// Adds a lantern on a timber frame.
void CaveProps::AddLantern(float z) {
  const Brush timber{0x8A6A4A};
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f})
    props.Beam({side * (10.4f + extraWidth), -.3f, 0}, {side * (9.6f + extraWidth), 8, 0}, .6f, timber);
  props.Beam({-10.6f - extraWidth, 8, 0}, {10.6f + extraWidth, 8, 0}, .7f, timber);
  props.Box({0, 6.9f, 0}, {.7f, .8f, .7f}, {0xFFB860, Surface::Glow});
}

// Returns the point of the rough roof over a place of the road.
Vector3 CaveProps::RoofAbove(float z, float d) const {
  const float side = d < 0 ? -1.f : 1.f, distance = std::abs(d);
  const std::vector<SectionPoint>& section = course.style.Section(side);
  // The section's corners run from the road up the wall, and over the road to the middle of the roof.
  size_t inner = section.size() - 1;
  while (section[inner - 1].d < distance) --inner;
  const size_t outer = inner - 1;
  const float fraction = (distance - section[inner].d) / (section[outer].d - section[inner].d);
  return Lerp(course.Corner(course.style, side, int(inner), z), course.Corner(course.style, side, int(outer), z), fraction);
}

void CaveProps::AddStalactite(float z, float d) {
  const Brush rock{0xA098AC, Surface::Strata};
  const float height = dice.Between(2.2f, 4.8f);
  props.SetOrigin(RoofAbove(z, d));
  props.Column({0, .8f - height, 0}, .03f, height * dice.Between(.22f, .36f), height, 7, rock, Ends::Open);
}

void CaveProps::AddLights() {
  ForLampsInReach([&](float z) {
    // Counts lamps from the nearer end of the piece, so that crystals and lanterns alternate across the border, too.
    const float nearerEnd = z < course.length / 2 ? 0 : course.length;
    const CaveLight light = AddCaveLight(z, nearerEnd);
    const bool isOnPiece = z >= 0 && z <= course.length;
    if (!isOnPiece) return;  // the lamp stands on a neighbouring piece, and only its light reaches this piece
    if (light.isLantern) AddLantern(z);
    else AddCrystals(z, light.side);
  });
}

void CaveProps::AddRubble() {
  for (int i = 0; i < 30; ++i) {
    const float size = dice.Between(.5f, 2.2f);
    const float d = (i % 2 ? 1.f : -1.f) * dice.Between(10.6f, 12.4f), z = dice.Between(3, course.length - 3);
    SetOriginOnGround(z, d);
    props.Rock({0, -.3f, 0}, {size * 1.4f, size, size * 1.3f}, dice.Next(), {0x8C8494, Surface::Strata});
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
