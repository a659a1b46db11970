#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what makes a road lead through docks: stacks of containers, cranes, a grain terminal and a ship. The water is on the right.
// Lengths are in m: x to the right, y up, z along the road.
class DocksProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  // The landmark of a piece is a grain terminal or a quay crane, which loses its load in some races; see DroppedLoad.cpp.
  const bool hasTerminal = course.variant == 3;
  const float landmarkZ = LandmarkZ(course, .5f);
  bool IsNearLandmark(float z, float distance) const { return std::abs(z - landmarkZ) <= distance; }
  void AddGrainTerminal();
  void AddQuayCrane();
  void AddCraneFrame(float legDistance);  // origin of AddCraneFrame and AddCraneBoom: the road's middle, below the crane
  void AddCraneBoom();

  void AddShip(float z);
  Vector3 BerthAt(float z) const;  // position of the ship's middle, on the waterline
  void AddHull(const Brush& paint);

  struct Stacks {
    int count;      // side by side, away from the road
    int maxHeight;  // containers
  };
  void AddStacks(float z, float d, const Stacks& stacks);
  void AddStacksBesideRoad();
  void AddStacksInBackground();
  void AddStackCranes();
  void AddStackCrane(float z);
};

}  // namespace

// ---- the landmark

// Adds silos beside the road, and a gallery from them to the quay.
void DocksProps::AddGrainTerminal() {
  const Brush white{0xE4DED0, Surface::Concrete}, dark{0x5C646C};
  constexpr uint32_t red = 0xC8502F;
  constexpr float siloSpacing = 11.4f, siloDistance = 24;  // siloDistance: from the road's middle to the first row
  constexpr float siloRadius = 5.5f, siloHeight = 25;
  for (int row = 0; row < 2; ++row)
    for (int i = 0; i < 4; ++i) {
      SetOriginOnGround(landmarkZ - 18 + siloSpacing * float(i), -siloDistance - siloSpacing * float(row));
      props.Column(Vector3(0), siloRadius, siloRadius, siloHeight, 12, white);
    }

  // The hall on top of the silos, and its tower
  SetOriginOnGround(landmarkZ, -29.5f);
  props.Box({0, siloHeight, 0}, {9, 5, 46}, {0xA8B0B0, Surface::Ribbed}, dark);
  props.Box({0, siloHeight + 5, 6}, {9, 9, 10}, {red, Surface::Ribbed}, dark);

  // The conveyor over the road, and the chute that loads ships
  const float extraWidth = course.ExtraWidth(landmarkZ);
  AddConveyorGallery(landmarkZ, /*from=*/{-26 - extraWidth, 27}, /*to=*/{27 + extraWidth, 19}, red);
  SetOriginOnGround(landmarkZ, 26);
  props.Beam({0, -2, 0}, {0, 20, 0}, 1.2f, dark);
  props.Beam({0, 19, 0}, {12, 12, 0}, 1.4f, dark);
}

static const Brush craneYellow{0xF0A81E}, craneDark{0x39424C};
static constexpr Vector3 craneMastTop{5, 47, 0};

// Adds a quay crane astride the road, with its boom out over the water.
void DocksProps::AddQuayCrane() {
  constexpr float behindBarrier = 14;  // from the road's middle, where cars don't hit the legs
  SetOriginAtRoadLevel(landmarkZ, 0);
  AddCraneFrame(behindBarrier + course.ExtraWidth(landmarkZ));
  AddCraneBoom();
}

// Adds wheels and legs, the beams that join them, and the mast.
void DocksProps::AddCraneFrame(float legDistance) {
  constexpr float crossbeam = 13, legTop = 31;  // heights
  constexpr float legZ = 7;
  for (float z : {-legZ, legZ}) {
    for (float x : {-legDistance, legDistance}) {
      props.Box({x, 0, z}, {1.5f, 1.6f, 3.4f}, craneDark);  // wheels
      props.Box({x, 1.6f, z}, {1.5f, 30, 1.5f}, craneYellow);
      AddSolidBox({x, 0, z}, {1.5f, 8, 3.4f});
    }
    props.Beam({-legDistance, crossbeam, z}, {legDistance, crossbeam, z}, 1.2f, craneYellow);
    props.Beam({-legDistance, crossbeam + .5f, z}, {legDistance, legTop, z}, .6f, craneYellow);  // brace
    props.Beam({legDistance, legTop, z * .6f}, craneMastTop, .8f, craneYellow);
  }
  for (float x : {-legDistance, legDistance})
    for (float y : {crossbeam, legTop}) props.Beam({x, y, -legZ}, {x, y, legZ}, 1, craneYellow);
}

// Adds the boom with its red end, the cables that hold it, and two cabins.
void DocksProps::AddCraneBoom() {
  constexpr float redFrom = 46;  // x
  for (float z : {-2.2f, 2.2f}) {
    props.Beam({-24, craneBoomHeight, z}, {redFrom, craneBoomHeight, z}, 1.6f, craneYellow);
    props.Beam({redFrom, craneBoomHeight, z}, {62, craneBoomHeight, z}, 1.6f, {0xD8402C});
  }
  for (float x : {58.f, 32.f, -22.f}) props.Beam(craneMastTop, {x, 32, 0}, .35f, craneDark);
  const Brush white{0xE8E4DA};
  props.Box({-16, 32, 0}, {9, 5, 6}, white);    // machine house
  props.Box({20, 28, 0}, {3, 2.8f, 3}, white);  // driver's cabin
}

// ---- the ship

static constexpr float deckY = 12;  // above the waterline

Vector3 DocksProps::BerthAt(float z) const {
  constexpr float quayDistance = 46;  // from the road's middle to the ship's middle
  Vector3 berth = course.At(z, quayDistance, -2.5f);
  if (!course.sweep) return berth;

  // The quay bends, and the ship doesn't. So the ship lies in front of the outermost part of the quay.
  constexpr float halfLength = 80;  // of the quay that the ship needs
  for (float row : course.rows) {
    const Vector3 road = course.At(row, 0);
    if (std::abs(road.z - berth.z) < halfLength) berth.x = std::max(berth.x, road.x + quayDistance);
  }
  return berth;
}

// Adds a container ship at the quay.
void DocksProps::AddShip(float z) {
  static constexpr uint32_t hullColors[] = {0x8E2E22, 0x1E4E66, 0x2C3440};
  static constexpr uint32_t containerColors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x2A7480};
  const Brush hull{dice.OneOf(hullColors)}, white{0xD8D6CE};
  props.SetOrigin(BerthAt(z));
  AddHull(hull);

  // The superstructure, its bridge, and the funnel
  constexpr float houseHeight = 15, houseTop = deckY + houseHeight, houseZ = -42;
  props.Box({0, deckY, houseZ}, {22, houseHeight, 9}, Brush::Facade(white.color, {.style = .8f, .litWindows = .3f}), white);
  props.Box({0, houseTop, houseZ}, {30, 2.4f, 5}, white);
  props.Box({0, houseTop + 2, houseZ - 2}, {4, 7, 4}, hull);

  // Containers, in three rows
  for (float stackZ = -30; stackZ < 44; stackZ += 13)
    for (float x : {-9.f, 0.f, 9.f}) {
      const Brush paint{dice.OneOf(containerColors), Surface::Ribbed};
      const int layers = 2 + dice.Pick(4);
      props.Box({x, deckY, stackZ}, {8.6f, containerSize.y * float(layers), containerSize.z}, paint);
    }
}

// Adds the ship's hull: both sides with the bow, the stern and the deck.
void DocksProps::AddHull(const Brush& paint) {
  constexpr float stern = -50, shoulder = 44;  // z; from the shoulder on, the sides converge
  constexpr float deckHalfWidth = 13, waterHalfWidth = 11;
  const Vector3 bowBottom(0, 0, 63), bowTop(0, 13.5f, 68);
  for (float side : {-1.f, 1.f}) {
    const Vector3 sternBottom(side * waterHalfWidth, 0, stern), sternTop(side * deckHalfWidth, deckY, stern);
    const Vector3 shoulderBottom(side * waterHalfWidth, 0, shoulder), shoulderTop(side * deckHalfWidth, deckY, shoulder);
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

// ---- containers

// Adds a row of container stacks, which begins at this place and leads away from the road.
void DocksProps::AddStacks(float z, float d, const Stacks& stacks) {
  constexpr float stackSpacing = 2.6f, layerHeight = 2.62f;  // slightly more than a container's width and height
  static constexpr uint32_t colors[] = {0xB8472C, 0x2A7480, 0xB8472C, 0xD98A2B, 0x2A7480, 0xC9C4B6, 0x8E3426};
  const float awayFromRoad = d < 0 ? -1.f : 1.f;
  SetOriginOnGround(z, d);
  for (int i = 0; i < stacks.count; ++i) {
    const int height = std::max(1, stacks.maxHeight - dice.Pick(2));
    for (int layer = 0; layer < height; ++layer) {
      const uint32_t color = dice.OneOf(colors);
      const float shiftZ = dice.Between(-.15f, .15f), shiftX = dice.Between(-.06f, .06f);
      const Vector3 base(awayFromRoad * float(i) * stackSpacing + shiftX, float(layer) * layerHeight, shiftZ);
      props.Box(base, containerSize, {color, Surface::Ribbed}, {Shade(color, .9f), Surface::Ribbed});
    }
  }
  AddSolidBox(Vector3(0), {2.5f, containerSize.y * float(stacks.maxHeight), containerSize.z});  // cars only reach the first stack
}

// Adds stacks on both sides of the road. The terminal needs room on both sides, a crane only on the right, below its boom.
void DocksProps::AddStacksBesideRoad() {
  constexpr float left = -16.5f, right = 17.5f;  // from the road's middle
  for (float z = 12; z < course.length - 6; z += 14) {
    const bool isBesideLandmark = IsNearLandmark(z, 20);
    const bool hasLeftStacks = dice.Chance(.85f) && !(isBesideLandmark && hasTerminal);
    if (hasLeftStacks) AddStacks(z, left, {.count = 3, .maxHeight = 2 + dice.Pick(3)});
    const bool hasRightStacks = !isBesideLandmark && dice.Chance(.6f);
    if (hasRightStacks) AddStacks(z, right, {.count = 2, .maxHeight = 1 + dice.Pick(3)});
  }
}

void DocksProps::AddStacksInBackground() {
  for (float z = 16; z < course.length; z += 40) {
    const bool isBehindTerminal = hasTerminal && IsNearLandmark(z, 44);
    if (!isBehindTerminal) AddStacks(z, /*d=*/-34, {.count = 4, .maxHeight = 5});
  }
}

void DocksProps::AddStackCranes() {
  for (float z = dice.Between(20, 50); z < course.length - 10; z += dice.Between(90, 130))
    if (!IsNearLandmark(z, 34)) AddStackCrane(z);
}

// Adds a crane astride the stacks on the left, with a container on its cables.
void DocksProps::AddStackCrane(float z) {
  const Brush red{0xD8452C}, dark{0x39424C};
  constexpr float legX = 11, legZ = 4, bridgeY = 19;
  SetOriginOnGround(z, -26);
  for (const float x : {-legX, legX})
    for (const float offsetZ : {-legZ, legZ}) {
      props.Box({x, 0, offsetZ}, {1, bridgeY, 1}, red);
      props.Box({x, 0, offsetZ}, {1.4f, 1.4f, 2.8f}, dark);  // wheels
    }
  for (const float offsetZ : {-legZ, legZ}) props.Box({0, bridgeY, offsetZ}, {2 * legX + 3, 1.8f, 1}, red);

  // The trolley, its cables and the container
  const float trolleyX = dice.Between(-6, 6);
  props.Box({trolleyX, bridgeY + .4f, 0}, {4, 2.2f, 9}, dark);
  for (const float offsetZ : {-3.f, 3.f}) props.Beam({trolleyX, 15.2f, offsetZ}, {trolleyX, bridgeY, offsetZ}, .14f, dark);
  props.Box({trolleyX, 12.6f, 0}, containerSize, {0x2A7480, Surface::Ribbed});
}

void DocksProps::Add() {
  if (course.sweep) AddBendLights({.d = 12.45f, .h = .85f, .height = .16f, .color = 0xFFC040});
  if (hasTerminal) AddGrainTerminal();
  else AddQuayCrane();
  AddShip(course.length * .45f);
  AddStacksBesideRoad();
  AddStacksInBackground();
  AddStackCranes();
  PlaceEvery(45, 90, [&](float z) { AddLightMast(z, /*d=*/-29, /*height=*/27); });
  PlaceEvery(10, 20, [&](float z) {  // bollards
    SetOriginOnGround(z, 12.2f);
    props.Column(Vector3(0), .2f, .2f, 1, 6, {0xE2B22C, Surface::Hazard});
  });
  PlaceEvery(30, 40, [&](float z) { AddLampPost(z, /*side=*/-1, /*distance=*/12.4f, {.height = 11, .color = 0xE8EEF2}); });
}

void AddDocksProps(const Site& site) { DocksProps(site).Add(); }

}  // namespace content
