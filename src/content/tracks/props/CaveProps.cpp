#include <algorithm>
#include <cmath>
#include "content/tracks/props/CaveLights.h"
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds the props of a cave: lamps, which are crystals or lanterns, stalactites and rubble. Lengths are in m: x to the right, y up,
// z along the road.
class CaveProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddLamps();
  void AddLantern(float z);
  void AddCrystals(float z, float side);
  void AddRubble();
  void AddStalactites();
  Vector3 RoofAbove(float z, float d) const;
};

}  // namespace

// ---- lamps

void CaveProps::AddLamps() {
  ForLampsInReach([&](float z) {
    const float nearerEnd = z < course.length / 2 ? 0 : course.length;
    const CaveLamp lamp = CaveLampAt(z, nearerEnd);
    AddCaveLight(*this, z, lamp);
    const bool isOnPiece = z >= 0 && z <= course.length;
    if (!isOnPiece) return;  // the lamp stands on a neighbouring piece, and only its light reaches this piece
    switch (lamp) {
      case CaveLamp::Lantern: AddLantern(z); break;
      case CaveLamp::CrystalsOnLeft: AddCrystals(z, -1); break;
      case CaveLamp::CrystalsOnRight: AddCrystals(z, 1); break;
    }
  });
}

// Adds a lantern that hangs from a timber frame over the road.
void CaveProps::AddLantern(float z) {
  const Brush timber{0x8A6A4A};
  const float extraWidth = course.ExtraWidth(z);
  constexpr float frameHeight = 8;
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f}) {
    const Vector3 foot(side * (10.4f + extraWidth), -.3f, 0), top(side * (9.6f + extraWidth), frameHeight, 0);
    props.Beam(foot, top, .6f, timber);
  }
  props.Beam({-10.6f - extraWidth, frameHeight, 0}, {10.6f + extraWidth, frameHeight, 0}, .7f, timber);
  props.Box({0, 6.9f, 0}, {.7f, .8f, .7f}, {0xFFB860, Surface::Glow});
}

// Adds a crystal that tapers from its base to its tip.
static void AddCrystal(MeshBuilder& props, const Vector3& base, const Vector3& tip, float radius) {
  // Neighbouring facets differ in brightness, or the crystal would look flat.
  static constexpr float brightness[] = {.75f, .25f, 1, .5f, 0};
  constexpr int facets = int(std::size(brightness));
  const auto corner = [&](int i) {
    const float angle = 2 * Pi * float(i) / facets;
    return base + Vector3(std::sin(angle), 0, std::cos(angle)) * radius;
  };
  for (int i = 0; i < facets; ++i)
    props.Triangle(corner(i), tip, corner(i + 1), {Mix(0x0A4864, 0x74E8D8, brightness[i]), Surface::Glow});
}

// Adds a group of crystals that lean in different directions.
void CaveProps::AddCrystals(float z, float side) {
  constexpr float buried = .3f;
  SetOriginOnGround(z, side * 11.3f);
  for (int i = 0; i < 7; ++i) {
    const float radius = dice.Between(.3f, .9f), height = radius * dice.Between(3, 5.5f);
    const float baseZ = dice.Between(-2.6f, 2.6f), baseX = dice.Between(-1, 1);
    const float leanZ = dice.Between(-.3f, .3f), leanX = dice.Between(-.3f, .3f);
    const Vector3 base(baseX, -buried, baseZ);
    AddCrystal(props, base, /*tip=*/base + Vector3(leanX, 1, leanZ) * height, radius);
  }
}

// ---- rocks

void CaveProps::AddRubble() {
  for (int i = 0; i < 30; ++i) {
    const float size = dice.Between(.5f, 2.2f), distance = dice.Between(10.6f, 12.4f), z = dice.Between(3, course.length - 3);
    const float side = i % 2 ? 1.f : -1.f;
    SetOriginOnGround(z, side * distance);
    props.Rock({0, -.3f, 0}, {size * 1.4f, size, size * 1.3f}, dice.Next(), {0x8C8494, Surface::Strata});
  }
}

void CaveProps::AddStalactites() {
  constexpr float inRoof = .8f;  // part of the height that is hidden in the rough roof
  for (int i = 0; i < 36; ++i) {
    const float d = dice.Between(-9, 9), z = dice.Between(2, course.length - 2);
    const float height = dice.Between(2.2f, 4.8f), topRadius = height * dice.Between(.22f, .36f);
    props.SetOrigin(RoofAbove(z, d));
    props.Column({0, inRoof - height, 0}, .03f, topRadius, height, 7, {0xA098AC, Surface::Strata}, Ends::Open);
  }
}

// Returns the point of the roof over a place of the road.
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

void CaveProps::Add() {
  AddLamps();
  AddRubble();
  AddStalactites();
}

void AddCaveProps(const Site& site) { CaveProps(site).Add(); }

}  // namespace content
