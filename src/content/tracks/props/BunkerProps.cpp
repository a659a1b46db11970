#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

const Brush rib{0x5C625E}, door{0x7E8A8C};
const Brush stripes{0xE0B030, Surface::Hazard}, redLamp{0xFF3020, Surface::Glow};

// Adds the props of an underground military base.
class BunkerProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddControlRoom(float from, float to);
  void AddMissileRacks(float from, float to);
  void AddLamps();
  void AddRibs();
  void AddPipes();
  void AddSideDoors();
  void AddDrums();
  void AddBlastDoor();

  const float wallDistance = course.style.WallDistance(1);  // distance of the walls on both sides from the road's middle, in m
};

}  // namespace

// Adds control rooms behind glass, on both sides.
void BunkerProps::AddControlRoom(float from, float to) {
  for (float z = from; z < to; z += 10)
    for (const float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z + 5, side * wallDistance);
      props.Box({0, .9f, 0}, {.24f, 4, 9.4f}, Brush::Shop(0x6C7478, {.seed = 5, .trade = Brush::Trade::Lobbies}));  // window
      props.Box({0, 4.9f, 0}, {.5f, .3f, 9.8f}, {0xE0B030});  // yellow ledge above it
    }
}

// Adds missiles on brackets along the walls.
void BunkerProps::AddMissileRacks(float from, float to) {
  const Brush white{0xDCE0DC}, red{0xC8402E}, steel{0x4C5256};
  for (float z = from; z < to; z += 13)
    for (const float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z, side * (wallDistance - .8f));
      for (const float h : {4.85f + course.RoofRaise(z), 5.7f + course.RoofRaise(z)}) {  // two rows, above the camera
        // Body and tip.
        props.Pipe({0, h, -4}, {0, h, 4}, .4f, 8, white, Ends::Closed);
        props.Pipe({0, h, -4.9f}, {0, h, -4}, .27f, 8, red, Ends::Closed);
        // Brackets and fins.
        for (const float offsetZ : {-2.6f, 2.6f}) props.Box({side * .4f, h - .6f, offsetZ}, {1.3f, .18f, .4f}, steel);
        for (const float up : {-.6f, .6f}) props.Beam({0, h + up, 3.4f}, {0, h + up * .2f, 3.4f}, .2f, red);
      }
    }
}

void BunkerProps::AddLamps() {
  ForLampsInReach([&](float z) {
    const float range = 16 + 1.4f * course.ExtraWidth(z);  // m
    piece.lamps.push_back({course.At(z, 0, 6.2f), LinearLight(course.style.lampColor) * 4.6f, range});
  });
  PlaceEvery(Course::lampSpacing / 2, Course::lampSpacing, [&](float z) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({0, 7.05f + course.RoofRaise(z), 0}, {5, .2f, .7f}, {course.style.lampColor, Surface::Glow});
  });
}

void BunkerProps::AddRibs() {
  PlaceEvery(20, 20, [&](float z) {
    const float roofRaise = course.RoofRaise(z), extraWidth = course.ExtraWidth(z);
    // Returns a point of the cross-section, moved outwards where the road is wider.
    const auto point = [&](float d, float h) { return course.At(z, d + std::copysign(extraWidth, d), h); };
    props.SetOrigin(Vector3(0));
    // The ribs follow the corners of the cross-section in BunkerStyle: up the wall, then along both parts of the roof.
    for (float side : {-1.f, 1.f}) {
      props.Beam(point(side * 11.15f, -.5f), point(side * 11.15f, 5.8f + roofRaise), .9f, rib);  // leaves room for the camera
      props.Beam(point(side * 10.9f, 5.6f + roofRaise), point(side * 8.6f, 7.1f + roofRaise), .9f, rib);
    }
    props.Beam(point(-8.8f, 7.25f + roofRaise), point(8.8f, 7.25f + roofRaise), .8f, rib);
  });
}

// Adds pipes along the upper corners of the tunnel, not below the middle of the roof, since flying cars come near the roof.
void BunkerProps::AddPipes() {
  for (const Vector2& pipe : {Vector2(-9.4f, 6.3f), {-8.6f, 6.9f}, {8.8f, 6.7f}}) {
    const auto pipePoint = [&](float z) { return course.At(z, course.Widened(z, pipe.x), pipe.y + course.RoofRaise(z)); };
    props.SetOrigin(Vector3(0));
    for (float z = 0; z < course.length; z += 20)
      props.Pipe(pipePoint(z), pipePoint(z + 20), .28f, 6, pipe.x > 0 ? Brush{0xC8402E} : Brush{0x9AA4A8});
  }
}

void BunkerProps::AddSideDoors() {
  PlaceEvery(30, 60, [&](float z) {
    const float side = dice.Side();
    SetOriginAtRoadLevel(z, side * wallDistance);
    // Frame, door, its handle, and a red lamp above.
    props.Box(Vector3(0), {.5f, 4.9f, 6}, stripes);
    props.Box({-side * .1f, .2f, 0}, {.6f, 4.3f, 5}, door);
    props.Box({-side * .3f, 1.8f, 0}, {.5f, .4f, 3.4f}, rib);
    props.Box({-side * .2f, 5.1f, 0}, {.5f, .3f, 1.2f}, redLamp);
  });
}

// Adds drums in groups of three, one of them red. The groups are spread evenly over the piece.
void BunkerProps::AddDrums() {
  for (int group = 0; group < 4; ++group)
    for (int drum = 0; drum < 3; ++drum) {
      const float side = group % 2 ? 1.f : -1.f;
      SetOriginAtRoadLevel(course.length * (.12f + .22f * float(group)) + float(drum) * .9f, side * 9.9f);
      props.Column({0, .14f, 0}, .36f, .36f, 1.1f, 8, {drum == 0 ? 0xC8402Eu : 0x4E6A5Au});
    }
}

// Adds a blast door, drawn back into the walls.
void BunkerProps::AddBlastDoor() {
  constexpr float thickness = 1.8f, height = 7;  // m
  const float z = course.LandmarkZ(.5f), extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f}) {  // the halves of the door, with warning lights
    props.Box({side * (10.2f + extraWidth), 0, 0}, {2.4f, height, thickness}, stripes, door);
    props.Box({side * (9.2f + extraWidth), 4.4f, -1}, {.5f, .5f, .5f}, redLamp);

    // The collider is out of reach of cars that slide along the rail.
    AddSolidBox({side * (10.5f + extraWidth), 0, 0}, {1.8f, height, thickness});
  }
  // The beam above the road.
  props.Box({0, 6, 0}, {20 + 2 * extraWidth, 1.4f + course.RoofRaise(z), thickness}, stripes, door);
  // Rails lead cars past the door, in bends too: from the wall, 14 m ahead of the door, to the door's edge.
  for (float side : {-1.f, 1.f}) {
    SetOriginAtRoadLevel(z, 0);
    AddRail({.position = props.ToMeshSpace({side * (11.4f + extraWidth), 0, -7.4f}),
        .yaw = course.Heading(z) - side * .33f,
        .side = side,
        .length = 14,
        .height = height,
        .brush = door});
  }
  constexpr float range = 15;  // m, of the warning light
  piece.lamps.push_back({course.At(z, 0, 5), LinearLight(redLamp.color) * 3.f, range});
}

void BunkerProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.9f, .h = 2.3f, .height = .16f, .color = 0xFF4030});
  const bool hasUsualWalls = course.shape != Shape::Fork && course.shape != Shape::Narrow;
  const bool hasLandmark = hasUsualWalls && !course.HasRamp();  // cars that fly from a ramp would hit a landmark
  if (hasLandmark) {
    enum class Landmark { ControlRoom, MissileRacks, None };
    const Landmark landmark = Landmark(course.PickKind(3));
    const float middle = course.length * .5f;  // where the blast door is; landmarks are behind it
    if (landmark == Landmark::ControlRoom) AddControlRoom(middle + 10, course.length - 30);
    if (landmark == Landmark::MissileRacks) AddMissileRacks(middle + 16, course.length - 16);
  }
  AddLamps();
  AddRibs();
  AddPipes();
  AddSideDoors();
  AddDrums();
  AddBlastDoor();
}

void AddBunkerProps(const Site& site) { BunkerProps(site).Add(); }

}  // namespace content
