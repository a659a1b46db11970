#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

const Brush iceShade{0x4E9CC0, Surface::Strata}, iceLight{0xB4DCEA, Surface::Strata};

// Adds what stands on the frozen sea and at its shore.
class IceProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddFlags();
  void AddIcebergs();
  void AddBlocks();
  void AddIcicles();
};

}  // namespace

void IceProps::AddFlags() {
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginOnGround(z, side * 10.4f);
      props.Box(Vector3(0), {.12f, 3, .12f}, {0x3A4654});                                      // pole
      props.Box({-side * .5f, 2.2f, 0}, {.9f, .7f, .06f}, Brush::Translucent(0xFF5A1C, .8f));  // cloth
    }
  });
}

// Adds icebergs in the sea, which is on the left.
void IceProps::AddIcebergs() {
  for (int i = 0; i < 9; ++i) {
    const float size = dice.Between(7, 24);
    const float yaw = dice.Between(0, 6), d = -dice.Between(60, 230), z = dice.Between(4, course.length - 4);
    props.SetOrigin(course.At(z, d, -2), yaw);
    props.Peak(Vector3(0), {size * 1.7f, size, size * 1.3f}, dice.Next(), iceShade, iceLight);
  }
}

// Adds blocks of ice along both sides of the road.
void IceProps::AddBlocks() {
  for (int i = 0; i < 8; ++i) {
    const float side = i % 2 ? 1.f : -1.f, size = dice.Between(.7f, 2.2f);
    const float d = side * dice.Between(11.4f, 12.6f), z = dice.Between(4, course.length - 4);
    SetOriginOnGround(z, d);
    props.Rock({0, -.3f, 0}, {size * 1.3f, size, size}, dice.Next(), iceLight);
  }
}

// Adds icicles that hang from the ledge of the wall.
void IceProps::AddIcicles() {
  constexpr int ledge = 3;  // index of the ledge's edge among the points on the right in IceStyle (Areas.cpp)
  for (float z = dice.Between(6, 16); z < course.length - 12; z += dice.Between(14, 30))
    for (int i = 0; i < 7; ++i) {  // a group of seven
      const float height = dice.Between(2.5f, 7);
      props.SetOrigin(course.Corner(course.style, /*side=*/1, ledge, z + 1.3f * float(i)));
      props.Column({-.5f, -height, 0}, .05f, height * .14f, height + .3f, 5, iceLight, Ends::Open);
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
