#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what makes a road lead through docks: stacks of containers, cranes, a grain terminal and a ship.
class DocksProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  // The landmark of a piece is a grain terminal or a quay crane, which loses its load in some races; see DroppedLoad.cpp.
  bool HasTerminal() const { return course.variant == 3; }
  struct Stacks {
    int across;     // number of stacks, away from the road
    int maxHeight;  // containers
  };
  void AddContainerRows(float landmark);  // landmark: z of the landmark
  void AddContainers(float z, float d, const Stacks& stacks);
  void AddCrane(float z);
  void AddShip(float z);
  void AddHull(const Brush& paint);
  void AddStackCrane(float z);
  void AddGrainTerminal(float z);
};

}  // namespace

void DocksProps::AddContainers(float z, float d, const Stacks& stacks) {
  const auto [across, maxHeight] = stacks;
  constexpr float stackDistance = 2.6f, layerHeight = 2.62f;  // m; slightly more than a container's width and height
  static const uint32_t colors[] = {0xB8472C, 0x2A7480, 0xB8472C, 0xD98A2B, 0x2A7480, 0xC9C4B6, 0x8E3426};
  SetOriginOnGround(z, d);
  for (int i = 0; i < across; ++i) {
    const int height = std::max(1, maxHeight - dice.Pick(2));
    for (int level = 0; level < height; ++level) {
      const uint32_t color = dice.OneOf(colors);
      const float x = (d < 0 ? -1.f : 1.f) * float(i) * stackDistance;
      const float shiftZ = dice.Between(-.15f, .15f), shiftX = dice.Between(-.06f, .06f);
      props.Box({x + shiftX, float(level) * layerHeight, shiftZ}, containerSize, {color, Surface::Ribbed},
          {Shade(color, .9f), Surface::Ribbed});
    }
  }
  AddSolidBox(Vector3(0), {2.5f, containerSize.y * float(maxHeight), containerSize.z});  // cars only reach the first stack
}

// Adds a quay crane astride the road, its boom out over the water.
void DocksProps::AddCrane(float z) {
  // m from the road's middle: behind the barrier, where cars don't hit the legs
  const float legDistance = 14 + course.ExtraWidth(z);
  constexpr float crossbeam = 13, legTop = 31, mastTop = 47;  // heights in m
  SetOriginAtRoadLevel(z, 0);
  const Brush paint{0xF0A81E}, dark{0x39424C}, cabin{0xE8E4DA}, tip{0xD8402C};

  // The frame: wheels, legs, and the beams that join them.
  for (float offsetZ : {-7.f, 7.f}) {
    for (float x : {-legDistance, legDistance}) {
      props.Box({x, 0, offsetZ}, {1.5f, 1.6f, 3.4f}, dark);
      props.Box({x, 1.6f, offsetZ}, {1.5f, 30, 1.5f}, paint);
      AddSolidBox({x, 0, offsetZ}, {1.5f, 8, 3.4f});
    }
    props.Beam({-legDistance, crossbeam, offsetZ}, {legDistance, crossbeam, offsetZ}, 1.2f, paint);
    props.Beam({-legDistance, crossbeam + .5f, offsetZ}, {legDistance, legTop, offsetZ}, .6f, paint);
    props.Beam({legDistance, legTop, offsetZ * .6f}, {5, mastTop, 0}, .8f, paint);
  }
  for (float x : {-legDistance, legDistance}) {
    props.Beam({x, crossbeam, -7}, {x, crossbeam, 7}, 1, paint);
    props.Beam({x, legTop, -7}, {x, legTop, 7}, 1, paint);
  }

  // The boom with its red end, and the cables that hold it.
  for (float offsetZ : {-2.2f, 2.2f}) {
    props.Beam({-24, craneBoomHeight, offsetZ}, {46, craneBoomHeight, offsetZ}, 1.6f, paint);
    props.Beam({46, craneBoomHeight, offsetZ}, {62, craneBoomHeight, offsetZ}, 1.6f, tip);
  }
  for (float x : {58.f, 32.f, -22.f}) props.Beam({5, mastTop, 0}, {x, 32, 0}, .35f, dark);
  props.Box({-16, 32, 0}, {9, 5, 6}, cabin);    // machine house
  props.Box({20, 28, 0}, {3, 2.8f, 3}, cabin);  // driver's cabin
}

static constexpr float deckY = 12;  // m above the ship's waterline

// Adds a container ship at the quay.
void DocksProps::AddShip(float z) {
  constexpr float quayDistance = 46;  // distance from the road's middle to the ship's middle, in m
  Vector3 berth = course.At(z, quayDistance, -2.5f);
  if (course.sweep) {                 // the quay bends, and a ship doesn't
    constexpr float halfLength = 80;  // m of quay that the ship needs
    for (float row : course.rows) {
      const Vector3 road = course.At(row, 0);
      if (std::abs(road.z - berth.z) < halfLength) berth.x = std::max(berth.x, road.x + quayDistance);
    }
  }

  props.SetOrigin(berth);
  static const uint32_t hulls[] = {0x8E2E22, 0x1E4E66, 0x2C3440};
  const Brush hull{dice.OneOf(hulls)}, white{0xD8D6CE};
  AddHull(hull);
  // The superstructure, its bridge, and the funnel.
  constexpr float houseHeight = 15, houseTop = deckY + houseHeight, houseZ = -42;
  props.Box({0, deckY, houseZ}, {22, houseHeight, 9}, Brush::Facade(white.color, {.style = .8f, .litWindows = .3f}), white);
  props.Box({0, houseTop, houseZ}, {30, 2.4f, 5}, white);
  props.Box({0, houseTop + 2, houseZ - 2}, {4, 7, 4}, hull);

  // The containers.
  static const uint32_t colors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x2A7480};
  for (float row = -30; row < 44; row += 13)
    for (float x : {-9.f, 0.f, 9.f}) {
      const Brush paint{dice.OneOf(colors), Surface::Ribbed};
      const int layers = 2 + dice.Pick(4);
      props.Box({x, deckY, row}, {8.6f, containerSize.y * float(layers), containerSize.z}, paint, paint);
    }
}

// Adds the ship's hull: both sides with the bow, the stern and the deck.
void DocksProps::AddHull(const Brush& paint) {
  constexpr float stern = -50, shoulder = 44;               // z; from the shoulder on, the sides converge
  constexpr float deckHalfWidth = 13, waterHalfWidth = 11;  // m
  const Vector3 bowBottom(0, 0, 63), bowTop(0, 13.5f, 68);
  for (float side : {-1.f, 1.f}) {
    const Vector3 sternBottom(side * waterHalfWidth, 0, stern), sternTop(side * deckHalfWidth, deckY, stern);
    const Vector3 shoulderTop(side * deckHalfWidth, deckY, shoulder), shoulderBottom(side * waterHalfWidth, 0, shoulder);
    const auto addPlate = [&](const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d) {
      if (side > 0) props.Quad(a, b, c, d, paint);
      else props.Quad(d, c, b, a, paint);  // faces to the left
    };
    addPlate(sternBottom, sternTop, shoulderTop, shoulderBottom);
    addPlate(shoulderBottom, shoulderTop, bowTop, bowBottom);
  }
  const Brush deck{0xE6E2D8};
  const Vector3 sternLeft(-deckHalfWidth, deckY, stern), sternRight(deckHalfWidth, deckY, stern);
  const Vector3 shoulderLeft(-deckHalfWidth, deckY, shoulder), shoulderRight(deckHalfWidth, deckY, shoulder);
  props.Quad({-waterHalfWidth, 0, stern}, sternLeft, sternRight, {waterHalfWidth, 0, stern}, paint);
  props.Quad(sternLeft, shoulderLeft, shoulderRight, sternRight, deck);
}

// Adds a crane astride the stacks of containers on the land's side.
void DocksProps::AddStackCrane(float z) {
  const Brush paint{0xD8452C}, dark{0x39424C};
  constexpr float legDistance = 11, height = 19;  // m: distance of the legs from the middle, height of the bridge
  SetOriginOnGround(z, -26);
  for (const float x : {-legDistance, legDistance})
    for (const float offsetZ : {-4.f, 4.f}) {
      props.Box({x, 0, offsetZ}, {1, height, 1}, paint);
      props.Box({x, 0, offsetZ}, {1.4f, 1.4f, 2.8f}, dark);
    }
  // The bridge, and the trolley that carries a container on its cables.
  for (const float offsetZ : {-4.f, 4.f}) props.Box({0, height, offsetZ}, {2 * legDistance + 3, 1.8f, 1}, paint);
  const float loadX = dice.Between(-6, 6);
  props.Box({loadX, height + .4f, 0}, {4, 2.2f, 9}, dark);
  for (const float offsetZ : {-3.f, 3.f}) props.Beam({loadX, 15.2f, offsetZ}, {loadX, height, offsetZ}, .14f, dark);
  props.Box({loadX, 12.6f, 0}, containerSize, {0x2A7480, Surface::Ribbed});
}

// Adds silos beside the road, and a gallery from them to the quay.
void DocksProps::AddGrainTerminal(float z) {
  const Brush white{0xE4DED0, Surface::Concrete}, dark{0x5C646C};
  constexpr float siloSpacing = 11.4f, siloDistance = 24;  // m; siloDistance: from the road's middle to the first row
  for (int row = 0; row < 2; ++row)
    for (int i = 0; i < 4; ++i) {
      SetOriginOnGround(z - 18 + siloSpacing * float(i), -siloDistance - siloSpacing * float(row));
      props.Column(Vector3(0), 5.5f, 5.5f, 25, 12, white);
    }
  SetOriginOnGround(z, -29.5f);  // the hall on top of the silos, and its tower
  props.Box({0, 25, 0}, {9, 5, 46}, {0xA8B0B0, Surface::Ribbed}, dark);
  props.Box({0, 30, 6}, {9, 9, 10}, {0xC8502F, Surface::Ribbed}, dark);
  AddConveyorGallery(z, {-26 - course.ExtraWidth(z), 27}, {27 + course.ExtraWidth(z), 19}, 0xC8502F);
  SetOriginOnGround(z, 26);  // the chute that loads ships
  props.Beam({0, -2, 0}, {0, 20, 0}, 1.2f, dark);
  props.Beam({0, 19, 0}, {12, 12, 0}, 1.4f, dark);
}

void DocksProps::AddContainerRows(float landmark) {
  constexpr float leftStacks = -16.5f, rightStacks = 17.5f, highStacks = -34;  // m to the right of the road's middle
  constexpr float room = 20, backgroundRoom = 44;                              // m that stay free on each side of the landmark
  // The stacks beside the road. The terminal needs room on both sides, a crane only on the right, below its boom.
  for (float z = 12; z < course.length - 6; z += 14) {
    const bool isBesideLandmark = std::abs(z - landmark) <= room;
    if (dice.Chance(.85f) && !(isBesideLandmark && HasTerminal()))
      AddContainers(z, leftStacks, {.across = 3, .maxHeight = 2 + dice.Pick(3)});
    if (!isBesideLandmark && dice.Chance(.6f)) AddContainers(z, rightStacks, {.across = 2, .maxHeight = 1 + dice.Pick(3)});
  }
  // The stacks in the background on the left
  for (float z = 16; z < course.length; z += 40)
    if (!HasTerminal() || std::abs(z - landmark) > backgroundRoom) AddContainers(z, highStacks, {.across = 4, .maxHeight = 5});
}

void DocksProps::Add() {
  if (course.sweep) AddBendLights({.d = 12.45f, .h = .85f, .height = .16f, .color = 0xFFC040});
  const float landmark = course.LandmarkZ(.5f);
  if (HasTerminal()) AddGrainTerminal(landmark);
  else AddCrane(landmark);
  AddShip(course.length * .45f);
  AddContainerRows(landmark);
  constexpr float stackCraneRoom = 34;  // m that stay free on each side of the landmark
  for (float z = dice.Between(20, 50); z < course.length - 10; z += dice.Between(90, 130))
    if (std::abs(z - landmark) > stackCraneRoom) AddStackCrane(z);
  PlaceEvery(45, 90, [&](float z) { AddLightMast(z, /*d=*/-29, /*height=*/27); });
  PlaceEvery(10, 20, [&](float z) {  // bollards
    SetOriginOnGround(z, 12.2f);
    props.Column(Vector3(0), .2f, .2f, 1, 6, {0xE2B22C, Surface::Hazard});
  });
  PlaceEvery(30, 40, [&](float z) { AddLampPost(z, -1, 12.4f, {.height = 11, .color = 0xE8EEF2}); });
}

void AddDocksProps(const Site& site) { DocksProps(site).Add(); }

}  // namespace content
