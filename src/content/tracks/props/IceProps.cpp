#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what stands on the frozen sea and at its shore. The open sea is on the left. Lengths are in m: x to the right, y up, z along
// the road.
class IceProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr Brush shadedIce{0x4E9CC0, Surface::Strata}, paleIce{0xB4DCEA, Surface::Strata};
  void AddFlags();
  void AddIcebergs();
  void AddBlocks();
  void AddIcicles();
};

}  // namespace

// Adds flags along both sides of the road. They blow towards its middle.
void IceProps::AddFlags() {
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginOnGround(z, side * 10.4f);
      props.Box(Vector3(0), {.12f, 3, .12f}, {0x3A4654});                                      // pole
      props.Box({-side * .5f, 2.2f, 0}, {.9f, .7f, .06f}, Brush::Translucent(0xFF5A1C, .8f));  // cloth
    }
  });
}

void IceProps::AddIcebergs() {
  constexpr float nearest = 60, farthest = 230;  // distance from the road's middle
  constexpr float footHeight = -2;               // below the water
  for (int i = 0; i < 9; ++i) {
    const float size = dice.Between(7, 24);
    const float yaw = dice.Between(0, 6);
    const float distance = dice.Between(nearest, farthest);
    const float z = dice.Between(4, course.length - 4);
    props.SetOrigin(course.At(z, -distance, footHeight), yaw);
    props.Peak(Vector3(0), {size * 1.7f, size, size * 1.3f}, dice.Next(), /*rock=*/shadedIce, /*snow=*/paleIce);
  }
}

// Adds blocks of ice along the foot of the walls, alternately on both sides.
void IceProps::AddBlocks() {
  for (int i = 0; i < 8; ++i) {
    const float side = i % 2 ? 1.f : -1.f;
    const float size = dice.Between(.7f, 2.2f);
    const float distance = dice.Between(11.4f, 12.6f);
    const float z = dice.Between(4, course.length - 4);
    SetOriginOnGround(z, side * distance);
    props.Rock({0, -.3f, 0}, {size * 1.3f, size, size}, dice.Next(), paleIce);
  }
}

// Adds groups of icicles that hang from the edge of the cliff on the right.
void IceProps::AddIcicles() {
  constexpr float right = 1, spacing = 1.3f;
  const int cliffEdge = course.style.WallIndex(right) + 2;  // behind the wall, the cliff rises in two steps
  for (float z = dice.Between(6, 16); z < course.length - 12; z += dice.Between(14, 30))
    for (int i = 0; i < 7; ++i) {
      const float length = dice.Between(2.5f, 7);
      props.SetOrigin(course.Corner(course.style, right, cliffEdge, z + spacing * float(i)));
      props.Column({-.5f, -length, 0}, /*bottomRadius=*/.05f, /*topRadius=*/length * .14f, length + .3f, 5, paleIce, Ends::Open);
    }
}

void IceProps::Add() {
  AddFlags();
  AddIcebergs();
  AddBlocks();
  AddIcicles();
  if (course.IsStartOrEnd()) return;               // the start and the finish have gates of their own
  const Brush blueIce{0x3CA6D0, Surface::Strata};  // a white arch would hardly be visible against the sky
  AddNaturalArch(LandmarkZ(course, .6f), /*halfWidth=*/13, blueIce);
}

void AddIceProps(const Site& site) { IceProps(site).Add(); }

}  // namespace content
