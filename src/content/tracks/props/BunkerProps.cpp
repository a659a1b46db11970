#include <algorithm>
#include <cmath>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

const Brush rib{0x5C625E}, door{0x7E8A8C};
const Brush stripes{0xE0B030, Surface::Hazard}, redLamp{0xFF3020, Surface::Glow};

// Adds the props of an underground military base. Lengths are in m: x to the right, y up, z along the road.
class BunkerProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddLamps();
  void AddRibs();
  void AddPipes();
  void AddSideDoors();
  void AddDrums();
  void AddBlastDoor(float z);

  void AddLandmark();
  void AddControlRooms(float from, float to);
  void AddMissileRacks(float from, float to);
  void AddMissile(float side, float height);

  const float wallDistance = course.style.WallDistance(1);  // distance of the walls on both sides from the road's middle
};

}  // namespace

// ---- what all bunkers have

void BunkerProps::AddLamps() {
  ForLampsInReach([&](float z) {
    const Vector3 light = LinearLight(course.style.lampColor) * 4.6f;
    piece.lamps.push_back({.position = course.At(z, 0, 6.2f), .color = light, .range = 16 + 1.4f * course.ExtraWidth(z)});
  });
  PlaceEvery(Course::lampSpacing / 2, Course::lampSpacing, [&](float z) {
    SetOriginAtRoadLevel(z, 0);
    props.Box({0, 7.05f + course.RoofRaise(z), 0}, {5, .2f, .7f}, {course.style.lampColor, Surface::Glow});
  });
}

// Adds ribs that follow the corners of the cross-section in BunkerStyle: up the wall, then along both parts of the roof.
void BunkerProps::AddRibs() {
  PlaceEvery(20, 20, [&](float z) {
    const float roofRaise = course.RoofRaise(z), extraWidth = course.ExtraWidth(z);
    // Returns a point of the cross-section, moved outwards where the road is wider.
    const auto point = [&](float d, float h) { return course.At(z, d + std::copysign(extraWidth, d), h); };
    props.SetOrigin(Vector3(0));
    for (float side : {-1.f, 1.f}) {
      props.Beam(point(side * 11.15f, -.5f), point(side * 11.15f, 5.8f + roofRaise), .9f, rib);  // leaves room for the camera
      props.Beam(point(side * 10.9f, 5.6f + roofRaise), point(side * 8.6f, 7.1f + roofRaise), .9f, rib);
    }
    props.Beam(point(-8.8f, 7.25f + roofRaise), point(8.8f, 7.25f + roofRaise), .8f, rib);
  });
}

// Adds pipes along the upper corners of the tunnel, not below the middle of the roof, since flying cars come near the roof.
void BunkerProps::AddPipes() {
  struct Pipe {
    float d, h;
    uint32_t color;
  };
  static constexpr Pipe pipes[] = {{-9.4f, 6.3f, 0x9AA4A8}, {-8.6f, 6.9f, 0x9AA4A8}, {8.8f, 6.7f, 0xC8402E}};
  constexpr float segmentLength = 20;
  props.SetOrigin(Vector3(0));
  for (const Pipe& pipe : pipes) {
    const auto pointAt = [&](float z) { return course.At(z, course.Widened(z, pipe.d), pipe.h + course.RoofRaise(z)); };
    for (float z = 0; z < course.length; z += segmentLength)
      props.Pipe(pointAt(z), pointAt(z + segmentLength), .28f, 6, {pipe.color});
  }
}

void BunkerProps::AddSideDoors() {
  PlaceEvery(30, 60, [&](float z) {
    const float side = dice.Side();
    SetOriginAtRoadLevel(z, side * wallDistance);
    props.Box(Vector3(0), {.5f, 4.9f, 6}, stripes);  // frame
    props.Box({-side * .1f, .2f, 0}, {.6f, 4.3f, 5}, door);
    props.Box({-side * .3f, 1.8f, 0}, {.5f, .4f, 3.4f}, rib);  // handle
    props.Box({-side * .2f, 5.1f, 0}, {.5f, .3f, 1.2f}, redLamp);
  });
}

// Adds drums in groups of three, one of them red. The groups are spread evenly over the piece.
void BunkerProps::AddDrums() {
  constexpr float drumDistance = 9.9f, drumSpacing = .9f;  // drumDistance: from the road's middle
  for (int group = 0; group < 4; ++group) {
    const float groupZ = course.length * (.12f + .22f * float(group));
    const float side = group % 2 ? 1.f : -1.f;
    for (int drum = 0; drum < 3; ++drum) {
      SetOriginAtRoadLevel(groupZ + float(drum) * drumSpacing, side * drumDistance);
      props.Column({0, .14f, 0}, .36f, .36f, 1.1f, 8, {drum == 0 ? 0xC8402Eu : 0x4E6A5Au});
    }
  }
}

// Adds a blast door, drawn back into the walls.
void BunkerProps::AddBlastDoor(float z) {
  constexpr float thickness = 1.8f, height = 7;
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  for (float side : {-1.f, 1.f}) {
    props.Box({side * (10.2f + extraWidth), 0, 0}, {2.4f, height, thickness}, stripes, door);  // half of the door
    props.Box({side * (9.2f + extraWidth), 4.4f, -1}, {.5f, .5f, .5f}, redLamp);
    // The collider is out of reach of cars that slide along the rail.
    AddSolidBox({side * (10.5f + extraWidth), 0, 0}, {1.8f, height, thickness});
  }
  const Vector3 lintelSize(20 + 2 * extraWidth, 1.4f + course.RoofRaise(z), thickness);
  props.Box({0, 6, 0}, lintelSize, stripes, door);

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
  piece.lamps.push_back({.position = course.At(z, 0, 5), .color = LinearLight(redLamp.color) * 3.f, .range = 15});
}

// ---- landmarks

// Adds a row of control rooms behind glass on each side.
void BunkerProps::AddControlRooms(float from, float to) {
  constexpr float spacing = 10;
  const Brush window = Brush::Shop(0x6C7478, {.seed = 5, .trade = Brush::Trade::Lobbies}), yellow{0xE0B030};
  for (float z = from; z < to; z += spacing)
    for (const float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z + spacing / 2, side * wallDistance);
      props.Box({0, .9f, 0}, {.24f, 4, 9.4f}, window);
      props.Box({0, 4.9f, 0}, {.5f, .3f, 9.8f}, yellow);  // ledge above the window
    }
}

// Adds missiles along the walls, in two rows above the camera.
void BunkerProps::AddMissileRacks(float from, float to) {
  for (float z = from; z < to; z += 13)
    for (const float side : {-1.f, 1.f}) {
      SetOriginAtRoadLevel(z, side * (wallDistance - .8f));
      for (const float height : {4.85f, 5.7f}) AddMissile(side, height + course.RoofRaise(z));
    }
}

// Adds a missile on two brackets. side: of the road, where the wall is
void BunkerProps::AddMissile(float side, float height) {
  const Brush white{0xDCE0DC}, red{0xC8402E}, steel{0x4C5256};
  props.Pipe({0, height, -4}, {0, height, 4}, .4f, 8, white, Ends::Closed);
  props.Pipe({0, height, -4.9f}, {0, height, -4}, .27f, 8, red, Ends::Closed);  // tip
  for (const float z : {-2.6f, 2.6f}) props.Box({side * .4f, height - .6f, z}, {1.3f, .18f, .4f}, steel);
  for (const float up : {-.6f, .6f}) props.Beam({0, height + up, 3.4f}, {0, height + up * .2f, 3.4f}, .2f, red);  // fins
}

void BunkerProps::AddLandmark() {
  const float middle = course.length * .5f;  // z of the blast door; the landmarks are behind the door
  enum class Landmark { ControlRooms, MissileRacks, None };
  switch (Landmark(PickKind(course, 3))) {
    case Landmark::ControlRooms: AddControlRooms(middle + 10, course.length - 30); break;
    case Landmark::MissileRacks: AddMissileRacks(middle + 16, course.length - 16); break;
    case Landmark::None: break;
  }
}

void BunkerProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.9f, .h = 2.3f, .height = .16f, .color = 0xFF4030});
  const bool hasUsualWalls = course.shape != Shape::Fork && course.shape != Shape::Narrow;
  const bool hasLandmark = hasUsualWalls && !course.HasRamp();  // cars that fly from a ramp would hit a landmark
  if (hasLandmark) AddLandmark();
  AddLamps();
  AddRibs();
  AddPipes();
  AddSideDoors();
  AddDrums();
  AddBlastDoor(LandmarkZ(course, .5f));
}

void AddBunkerProps(const Site& site) { BunkerProps(site).Add(); }

}  // namespace content
