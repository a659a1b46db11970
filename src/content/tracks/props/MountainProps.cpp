#include <array>
#include <cmath>
#include "content/tracks/props/CableCar.h"

namespace content {
namespace {

// Adds what stands at a mountain pass in the snow. The slope is on the left, the valley on the right. Lengths are in m: x to the
// right, y up, z along the road.
class MountainProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr Brush snow{0xE4EDF4, Surface::Snow};

  // Along the road
  void AddForest();
  void AddFir(float z, float d, float height);
  void AddGuardRail();
  void AddSnowPoles();
  void AddRocks();

  // Landmarks
  void AddLandmark();
  void AddVillage(float from);
  void AddChalet(float z, float d);
  void AddChurch(float z, float d);
  void AddFrozenFall(float z);
  void AddIceStrand(float z);
  void AddRadarDome(float z, float d);
};

}  // namespace

// ---- along the road

void MountainProps::AddForest() {
  struct Strip {  // a strip of land along the road
    float side;
    float from, to;  // from the road's middle
  };
  constexpr Strip valley{.side = 1, .from = 15, .to = 70};
  constexpr Strip besideRoad{.side = -1, .from = 17.5f, .to = 21}, upTheSlope{.side = -1, .from = 32, .to = 60};
  constexpr std::array strips{upTheSlope, valley, valley, besideRoad, valley, valley};  // the firs take turns on these strips
  for (size_t i = 0; i < 44; ++i) {
    const auto& [side, from, to] = strips[i % strips.size()];
    const float distance = dice.Between(from, to);
    const float height = dice.Between(8, 17);
    const float z = dice.Between(2, course.length - 2);
    AddFir(z, side * distance, height);
  }
}

void MountainProps::AddFir(float z, float d, float height) {
  constexpr float buriedDepth = .3f;
  d = course.Widened(z, d);
  const float yaw = dice.Between(0, 1);  // enough for all directions, since a fir has six equal sides of about 1 radian
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d) - buriedDepth), yaw);
  const uint32_t green = Mix(0x24463F, 0x3A6352, dice.Between(0, 1));
  props.Column(Vector3(0), height * .03f, height * .02f, height * .2f, 4, {0x4A3A32}, Ends::Open);  // trunk

  // Each layer of branches is smaller than the one below it, and has more snow.
  for (int layer = 0; layer < 3; ++layer) {
    const float base = height * (.14f + .25f * float(layer));
    const float radius = height * (.24f - .055f * float(layer));
    const float layerHeight = height * (.42f - .04f * float(layer));
    const float snowiness = .12f + .2f * float(layer);
    const Brush branches{Mix(green, 0xEAF2F8, snowiness), Surface::Leaves};
    props.Column({0, base, 0}, radius, /*topRadius=*/.02f, layerHeight, 6, branches, Ends::Open);
  }
}

// Adds the guard rail over the drop: its front, top and back, and the posts.
void MountainProps::AddGuardRail() {
  constexpr Vector2 frontFoot{10.4f, .5f}, frontTop{10.3f, .95f}, backTop{10.45f, .95f}, backFoot{10.45f, .5f};  // d and h
  AddStrip(frontFoot, frontTop, {0xB9C3CC}, 0, course.length);
  AddStrip(frontTop, backTop, {0xD8402C}, 0, course.length);
  AddStrip(backTop, backFoot, {0x8A949E}, 0, course.length);
  PlaceEvery(2, 8, [&](float z) {
    SetOriginOnGround(z, 10.55f);
    props.Box({0, -.3f, 0}, {.16f, 1.2f, .16f}, {0x59636F});
  });
}

// Adds poles that mark the road when it is covered with snow.
void MountainProps::AddSnowPoles() {
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginOnGround(z, side * 9.9f);
      props.Box(Vector3(0), {.16f, 2.6f, .16f}, {0xF2602C});
    }
  });
}

// Adds rocks at the foot of the slope.
void MountainProps::AddRocks() {
  for (int i = 0; i < 5; ++i) {
    const float distance = dice.Between(11.5f, 13), z = dice.Between(6, course.length - 6);
    const float size = dice.Between(1, 2.6f);
    SetOriginOnGround(z, -distance);
    props.Rock({0, -.3f, 0}, {size * 1.3f, size, size}, dice.Next(), {0x6F7C90, Surface::Strata});
  }
}

// ---- landmarks

void MountainProps::AddLandmark() {
  enum class Landmark { Village, FrozenFall, RadarDome, Railway };
  switch (Landmark(PickKind(course, course.sweep ? 3 : 4))) {  // a sweep leaves no room for trains
    case Landmark::Village: {
      constexpr float roomForChalet = 18;  // m behind the cable car's second mast; only sweeps have a second one
      AddVillage(course.sweep ? CableCar(*this).MastZ(1) + roomForChalet : LandmarkZ(course, .3f));
      break;
    }
    case Landmark::FrozenFall: AddFrozenFall(LandmarkZ(course, .4f)); break;
    case Landmark::RadarDome: AddRadarDome(course.length * .6f, -46); break;
    case Landmark::Railway: {
      // Some straight pieces have a falling footbridge (FallingBridge.cpp), and cars fly after ramps.
      const bool hasRoomForBridge = course.shape != Shape::Straight && !course.HasRamp();
      if (hasRoomForBridge) AddRailway(LandmarkZ(course, .7f), {.height = 10.5f, .ground = -34});
      else AddFrozenFall(LandmarkZ(course, .6f));
      break;
    }
  }
}

// Adds a village down the slope: chalets in a row, and a church in front of the one in the middle.
void MountainProps::AddVillage(float from) {
  constexpr int chalets = 5, middle = 2;
  constexpr float spacing = 17;
  for (int i = 0; i < chalets; ++i) AddChalet(from + spacing * float(i), i == middle ? 38 : dice.Between(18, 24));
  AddChurch(from + spacing * middle, 21);
}

// Adds a log cabin below a steep roof, with smoke from its chimney.
void MountainProps::AddChalet(float z, float d) {
  static constexpr uint32_t logs[] = {0x6E4A34, 0x84583A, 0x5C4438, 0x3F6478};
  constexpr float cellarDepth = 4;  // below the ground, which slopes
  const uint32_t wood = dice.OneOf(logs);
  const float depth = dice.Between(8, 12), height = dice.Between(5, 7), width = dice.Between(7, 9);
  SetOriginOnGround(z, d);
  props.Box(
      {0, -cellarDepth, 0}, {width, height + cellarDepth, depth}, Brush::Facade(wood, {.style = .7f, .litWindows = .95f}), {wood});
  AddGable({0, height, 0}, {width, 4.4f, depth}, snow, {Shade(wood, .8f)});

  const float chimneyX = width * .25f, chimneyZ = depth * .2f;
  props.Box({chimneyX, height + 1, chimneyZ}, {.9f, 4.4f, .9f}, {0x7C5A50}, {snow.color});
  for (int i = 0; i < 3; ++i) {  // smoke, which drifts to the right and spreads
    const Vector3 puff(chimneyX + float(i), height + 6.4f + 1.8f * float(i), chimneyZ);
    const Vector3 size(.9f + .7f * float(i));
    props.Puff(puff, size, dice.Next(), Brush::Translucent(0xD4DEE8, .5f), {.sides = 6, .rings = 4});
  }
}

// Adds a white church with a golden onion dome and a cross.
void MountainProps::AddChurch(float z, float d) {
  constexpr int sides = 8;
  constexpr float naveTop = 7, towerHeight = 6, domeBottom = naveTop + towerHeight;
  constexpr float towerRadius = 2.2f, widestRadius = 3, neckRadius = 1.9f;
  constexpr float belly = 1.4f, shoulder = 1.8f, tip = 3;  // heights of the dome's parts
  const Brush white{0xE8E4DC}, gold{0xE8B040}, green{0x2F7F70};
  SetOriginOnGround(z, d);
  props.Box({0, -5, 0}, {8, naveTop + 5, 9}, white, green);
  props.Column({0, naveTop, 0}, 2.4f, towerRadius, towerHeight, sides, white);

  props.Column({0, domeBottom, 0}, towerRadius, widestRadius, belly, sides, gold, Ends::Open);
  props.Column({0, domeBottom + belly, 0}, widestRadius, neckRadius, shoulder, sides, gold, Ends::Open);
  props.Column({0, domeBottom + (belly + shoulder), 0}, neckRadius, .1f, tip, sides, gold, Ends::Open);

  constexpr float crossBottom = 19, crossTop = 21.4f, armsY = crossTop - 1, armLength = .7f;
  props.Beam({0, crossBottom, 0}, {0, crossTop, 0}, .2f, gold);
  props.Beam({-armLength, armsY, 0}, {armLength, armsY, 0}, .2f, gold);
}

// Adds a frozen waterfall, which consists of strands of ice side by side.
void MountainProps::AddFrozenFall(float z) {
  constexpr int strands = 13;
  constexpr float spacing = 1.3f;
  for (int i = 0; i < strands; ++i) AddIceStrand(z + spacing * float(i - strands / 2) + dice.Between(-.4f, .4f));
}

// Adds a strand of ice that runs up the rock, with an icicle at the edge of the lowest step.
void MountainProps::AddIceStrand(float z) {
  const float thickness = dice.Between(1.2f, 2.1f);
  const Brush ice{Mix(0x7CC8EC, 0xE0F4FC, dice.Between(0, 1)), Surface::Leaves};  // light shines through
  const float foot = dice.Between(12, 13.5f), top = dice.Between(30, 36);

  // The strand bends at the edges of the rock's steps, which are 16, 21 and 26 m from the road's middle: see MountainStyle in
  // Areas.cpp.
  const std::array distances{foot, 15.2f, 16.4f, 21.f, 23.5f, 26.4f, top};
  const auto pointAt = [&](float distance) {
    const float d = -distance - course.ExtraWidth(z);
    return course.At(z, d, course.GroundHeight(course.style, z, d) + .5f);
  };
  props.SetOrigin(Vector3(0));
  for (size_t i = 0; i + 1 < distances.size(); ++i) props.Beam(pointAt(distances[i]), pointAt(distances[i + 1]), thickness, ice);

  constexpr float icicleLength = 5.5f;
  props.Column(pointAt(15.8f) - Vector3(0, icicleLength, 0), .1f, thickness * .4f, icicleLength, 5, ice, Ends::Open);
}

// Adds a sphere of panels on a snowy building, with a warning light on top.
void MountainProps::AddRadarDome(float z, float d) {
  constexpr int rings = 5;
  constexpr float radius = 8, centerY = 9;
  constexpr float overlap = .01f;  // of each ring's upper edge over the next ring
  const Brush shell{0xDCE6EE}, seam{0x9CB0C4};
  SetOriginOnGround(z, d);
  props.Box({0, -5, 0}, {15, 9, 15}, {0x8C98A8, Surface::Concrete}, snow);

  const auto angleAt = [](int border) {              // radians from the lowest point of the sphere
    constexpr float firstAngle = .9f, range = 2.2f;  // the rest of the sphere is inside the building
    return firstAngle + range * float(border) / rings;
  };
  for (int ring = 0; ring < rings; ++ring) {
    const float lower = angleAt(ring), upper = angleAt(ring + 1);
    const float bottomRadius = radius * std::sin(lower), topRadius = radius * std::sin(upper) + overlap;
    const float height = radius * (std::cos(lower) - std::cos(upper));
    props.Column(
        {0, centerY - radius * std::cos(lower), 0}, bottomRadius, topRadius, height, 10, ring % 2 ? seam : shell, Ends::Open);
  }
  props.Box({0, centerY + radius, 0}, {.6f, .6f, .6f}, {0xFF3020, Surface::Glow});
}

void MountainProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.2f, .h = 1.05f, .height = .12f, .color = 0xFF7A40});
  AddLandmark();
  AddForest();
  AddGuardRail();
  AddSnowPoles();
  CableCar(*this).Add();
  AddRocks();
}

void AddMountainProps(const Site& site) { MountainProps(site).Add(); }

}  // namespace content
