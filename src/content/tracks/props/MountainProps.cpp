#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

const Brush cableSteel{0x59636F}, cableRed{0xE0452C};

// Returns the distance between two masts of the cable car in m, which is shorter in a long bend.
float CableSpan(const Course& course) {
  constexpr float inBends = 110;  // m, roughly: the masts divide the piece evenly
  return course.sweep ? course.length / std::round(course.length / inBends) : course.length;
}

// The rope of a cable car over the valley. Between two masts it is a parabola, made of two halves that meet at its lowest point.
// Pieces of road meet where the rope is lowest.
class CableRope {
 public:
  explicit CableRope(const Course& course)
      : span(CableSpan(course)), masts(int(std::lround(course.length / span))), course(course) {}
  Vector3 MastTop(int mast) const { return course.At((float(mast) + .5f) * span, offset, height); }
  Vector3 PointAt(float position) const {  // position: number of spans from the piece's beginning
    const int mast = std::min(int(position), masts - 1);
    const float fraction = position - float(mast), nearness = 1 - std::abs(fraction - .5f) * 2;  // nearness: 1 at the mast
    const Vector3 lowest = LowestPointBefore(fraction < .5f ? mast : mast + 1), top = MastTop(mast);
    return Vector3(Lerp(lowest.x, top.x, nearness), Lerp(lowest.y, top.y, nearness * nearness), Lerp(lowest.z, top.z, nearness));
  }

  const float span;  // m between two masts
  const int masts;

 private:
  static constexpr float offset = 25, height = 22, sag = 5;  // m
  Vector3 LowestPointBefore(int mast) const {
    const bool isAtEndOfPiece = mast == 0 || mast == masts;
    if (isAtEndOfPiece) return course.At(float(mast) * span, offset, height - sag);
    return (MastTop(mast - 1) + MastTop(mast)) / 2.f - Vector3(0, sag, 0);
  }

  const Course& course;
};

// Adds what stands at a mountain pass in the snow.
class MountainProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddFir(float z, float d, float height);
  void AddFrozenFall(float z);
  void AddChalet(float z, float d);
  void AddVillage(float from);
  void AddChurch(float z, float d);
  void AddRadarDome(float z, float d);
  void AddCableCar();
  void AddCabin();
  void AddCableMast();
  void AddForest();
  void AddGuardRail();
  void AddSnowPoles();
  void AddRocks();
};

}  // namespace

void MountainProps::AddFir(float z, float d, float height) {
  d = course.Widened(z, d);
  // The fir stands a little below the ground, and is turned at random. An angle of up to 1 radian is enough, since a fir has six
  // equal sides.
  props.SetOrigin(course.At(z, d, course.GroundHeight(course.style, z, d) - .3f), dice.Between(0, 1));
  const uint32_t green = Mix(0x24463F, 0x3A6352, dice.Between(0, 1));
  props.Column(Vector3(0), height * .03f, height * .02f, height * .2f, 4, {0x4A3A32}, Ends::Open);
  for (int layer = 0; layer < 3; ++layer) {  // the tree's layers, from below: each is smaller and has more snow
    const float base = height * (.14f + .25f * float(layer));
    const float radius = height * (.24f - .055f * float(layer));
    const float layerHeight = height * (.42f - .04f * float(layer));
    const float snow = .12f + .2f * float(layer);
    props.Column({0, base, 0}, radius, .02f, layerHeight, 6, {Mix(green, 0xEAF2F8, snow), Surface::Leaves}, Ends::Open);
  }
}

// Adds a frozen waterfall: strands of ice from step to step of the rock.
void MountainProps::AddFrozenFall(float z) {
  props.SetOrigin(Vector3(0));
  for (int i = 0; i < 13; ++i) {
    const float strandZ = z + 1.3f * float(i - 6) + dice.Between(-.4f, .4f), thickness = dice.Between(1.2f, 2.1f);
    const Brush ice{Mix(0x7CC8EC, 0xE0F4FC, dice.Between(0, 1)), Surface::Leaves};  // light shines through
    const auto icePoint = [&](float d) {
      const float offset = -d - course.ExtraWidth(strandZ);
      return course.At(strandZ, offset, course.GroundHeight(course.style, strandZ, offset) + .5f);
    };
    // The ice runs up the rock, over the edges of its steps. In MountainStyle (Areas.cpp), these edges are 16, 21 and 26 m from the
    // road's middle.
    float lastD = dice.Between(12, 13.5f);
    for (const float d : {15.2f, 16.4f, 21.f, 23.5f, 26.4f, dice.Between(30, 36)}) {
      props.Beam(icePoint(lastD), icePoint(d), thickness, ice);
      lastD = d;
    }
    props.Column(icePoint(15.8f) - Vector3(0, 5.5f, 0), .1f, thickness * .4f, 5.5f, 5, ice, Ends::Open);  // icicles
  }
}

// Adds a log cabin below a steep roof, with smoke from its chimney.
void MountainProps::AddChalet(float z, float d) {
  static constexpr uint32_t logs[] = {0x6E4A34, 0x84583A, 0x5C4438, 0x3F6478};
  const uint32_t wood = dice.OneOf(logs);
  const float depth = dice.Between(8, 12), height = dice.Between(5, 7), width = dice.Between(7, 9);
  const Vector3 size(width, height, depth);
  SetOriginOnGround(z, d);
  props.Box({0, -4, 0}, size + Vector3(0, 4, 0), Brush::Facade(wood, {.style = .7f, .litWindows = .95f}), {wood});
  AddGable({0, size.y, 0}, {size.x, 4.4f, size.z}, {0xE4EDF4, Surface::Snow}, {Shade(wood, .8f)});
  // The chimney and its smoke.
  props.Box({size.x * .25f, size.y + 1, size.z * .2f}, {.9f, 4.4f, .9f}, {0x7C5A50}, {0xE4EDF4});
  for (int puff = 0; puff < 3; ++puff)
    props.Puff({size.x * .25f + float(puff), size.y + 6.4f + 1.8f * float(puff), size.z * .2f}, Vector3(.9f + .7f * float(puff)),
        dice.Next(), Brush::Translucent(0xD4DEE8, .5f), {.sides = 6, .rings = 4});
}

// Adds a village down the slope: chalets round a church, one of which stands behind it.
void MountainProps::AddVillage(float from) {
  constexpr int chalets = 5, behindChurch = 2;
  constexpr float spacing = 17;  // m
  for (int i = 0; i < chalets; ++i) AddChalet(from + spacing * float(i), i == behindChurch ? 38 : dice.Between(18, 24));
  AddChurch(from + spacing * behindChurch, 21);
}

// Adds a white church with a golden onion dome and a cross.
void MountainProps::AddChurch(float z, float d) {
  constexpr int sides = 8;
  constexpr float naveTop = 7, towerHeight = 6, domeBottom = naveTop + towerHeight;  // m
  constexpr float towerRadius = 2.2f, widestRadius = 3, neckRadius = 1.9f;           // m
  constexpr float belly = 1.4f, shoulder = 1.8f, tip = 3;                            // heights of the dome's parts, in m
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

// Adds a sphere of panels on a snowy building, with a warning light on top.
void MountainProps::AddRadarDome(float z, float d) {
  SetOriginOnGround(z, d);
  const Brush shell{0xDCE6EE}, seam{0x9CB0C4};
  props.Box({0, -5, 0}, {15, 9, 15}, {0x8C98A8, Surface::Concrete}, {0xE4EDF4, Surface::Snow});
  constexpr int rings = 5;
  constexpr float radius = 8, centerHeight = 9;         // m
  constexpr float firstAngle = .9f, angleRange = 2.2f;  // radians, from the lowest point of the sphere
  const auto angleOf = [](int ring) { return firstAngle + angleRange * float(ring) / rings; };
  for (int ring = 0; ring < rings; ++ring) {
    const float lower = angleOf(ring), upper = angleOf(ring + 1);
    props.Column({0, centerHeight - radius * std::cos(lower), 0}, radius * std::sin(lower), radius * std::sin(upper) + .01f,
        radius * (std::cos(lower) - std::cos(upper)), 10, ring % 2 ? seam : shell, Ends::Open);
  }
  props.Box({0, 17, 0}, {.6f, .6f, .6f}, {0xFF3020, Surface::Glow});
}

void MountainProps::AddCableCar() {
  const CableRope rope(course);
  constexpr float segmentLength = 16;                   // m, roughly
  const int segments = int(rope.span / segmentLength);  // straight parts of the rope, for each mast
  for (int mast = 0; mast < rope.masts; ++mast) {
    const float start = float(mast);  // position of the mast, in spans of the rope
    props.SetOrigin(Vector3(0));
    for (int i = 0; i < segments; ++i) {
      const float from = start + float(i) / float(segments), to = start + float(i + 1) / float(segments);
      props.Beam(rope.PointAt(from), rope.PointAt(to), .14f, cableSteel);
    }
    for (const float cabin : {.2f, .72f}) {
      props.SetOrigin(rope.PointAt(start + cabin), course.Heading((start + cabin) * rope.span));
      AddCabin();
    }
    props.SetOrigin(rope.MastTop(mast), course.Heading((start + .5f) * rope.span));
    AddCableMast();
  }
}

// Adds a cabin that hangs from the origin.
void MountainProps::AddCabin() {
  props.Beam({0, -3, 0}, Vector3(0), .16f, cableSteel);
  props.Box({0, -5.6f, 0}, {2.2f, 2.6f, 3}, cableRed, {0xF0EDE6});
  props.Box({0, -4.6f, 0}, {2.26f, 1, 2.6f}, {0x1C2630});  // windows
}

// Adds a mast whose top is the origin.
void MountainProps::AddCableMast() {
  constexpr float height = 34;                                                                  // m
  for (float x : {-2.6f, 2.6f}) props.Beam({x, -height, 0}, {x * .2f, 0, 0}, .7f, cableSteel);  // legs, which converge upwards
  constexpr float step = 7, leftSlope = .07f, rightSlope = .05f;  // m; the slopes keep the braces' ends roughly on the legs
  for (float y = -26; y < -4; y += step)                          // braces from the left leg up to the right one
    props.Beam({y * leftSlope, y, 0}, {-y * rightSlope, y + step, 0}, .3f, cableSteel);
  props.Beam({-4, 0, 0}, {4, 0, 0}, .8f, cableRed);  // carries the rope
}

void MountainProps::AddForest() {
  struct Strip {
    float side;
    float from, to;  // m from the road's middle
  };
  constexpr Strip downTheSlope{1, 15, 70}, besideRoad{-1, 17.5f, 21}, upTheSlope{-1, 32, 60};
  // The strips of land in which six successive firs stand. The next six repeat this pattern.
  constexpr std::array strips{upTheSlope, downTheSlope, downTheSlope, besideRoad, downTheSlope, downTheSlope};
  constexpr size_t firs = 44;
  for (size_t i = 0; i < firs; ++i) {
    const auto& [side, from, to] = strips[i % strips.size()];
    const float d = side * dice.Between(from, to), height = dice.Between(8, 17), z = dice.Between(2, course.length - 2);
    AddFir(z, d, height);
  }
}

// Adds the guard rail over the drop: its front, top and back, and the posts.
void MountainProps::AddGuardRail() {
  AddStrip({10.4f, .5f}, {10.3f, .95f}, {0xB9C3CC}, 0, course.length);
  AddStrip({10.3f, .95f}, {10.45f, .95f}, {0xD8402C}, 0, course.length);
  AddStrip({10.45f, .95f}, {10.45f, .5f}, {0x8A949E}, 0, course.length);
  PlaceEvery(2, 8, [&](float z) {
    SetOriginOnGround(z, 10.55f);
    props.Box({0, -.3f, 0}, {.16f, 1.2f, .16f}, {0x59636F});
  });
}

void MountainProps::AddSnowPoles() {
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) {
      SetOriginOnGround(z, side * 9.9f);
      props.Box(Vector3(0), {.16f, 2.6f, .16f}, {0xF2602C});
    }
  });
}

void MountainProps::AddRocks() {
  for (int i = 0; i < 5; ++i) {
    const float d = -dice.Between(11.5f, 13), z = dice.Between(6, course.length - 6);
    SetOriginOnGround(z, d);
    float size = dice.Between(1, 2.6f);
    props.Rock({0, -.3f, 0}, {size * 1.3f, size, size}, dice.Next(), {0x6F7C90, Surface::Strata});
  }
}

void MountainProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.2f, .h = 1.05f, .height = .12f, .color = 0xFF7A40});
  enum class Landmark { Village, FrozenFall, RadarDome, Railway };
  switch (Landmark(PickKind(course, course.sweep ? 3 : 4))) {  // a sweep leaves no room for trains
    case Landmark::Village: {
      // On sweeps, the village stands behind the cable car's second mast, which is in the middle of the second span.
      constexpr float roomForChalet = 18;  // m
      const float behindSecondMast = CableSpan(course) * 1.5f + roomForChalet;
      AddVillage(course.sweep ? behindSecondMast : LandmarkZ(course, .3f));
      break;
    }
    case Landmark::FrozenFall: AddFrozenFall(LandmarkZ(course, .4f)); break;
    case Landmark::RadarDome: AddRadarDome(course.length * .6f, -46); break;
    case Landmark::Railway: {
      // Some straight pieces have a falling footbridge (FallingBridge.cpp), and cars fly behind ramps.
      const bool hasRoomForBridge = course.shape != Shape::Straight && !course.HasRamp();
      if (hasRoomForBridge) AddRailway(LandmarkZ(course, .7f), {.height = 10.5f, .ground = -34});
      else AddFrozenFall(LandmarkZ(course, .6f));
      break;
    }
  }
  AddForest();
  AddGuardRail();
  AddSnowPoles();
  AddCableCar();
  AddRocks();
}

void AddMountainProps(const Site& site) { MountainProps(site).Add(); }

}  // namespace content
