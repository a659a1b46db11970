#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what a road tunnel contains: lamps, ribs, cables, emergency exits and fans. Lengths are in m: x to the right, y up, z along
// the road.
class TunnelProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr float lampDistances[] = {-5, 5};  // to the right of the road's middle
  void AddLight();                                   // of the lamps
  void AddLamps();
  void AddRibs();
  void AddLinesOfLight(float z);
  void AddCables();
  void AddEmergencyExits();
  void AddFans();
};

}  // namespace

void TunnelProps::AddLight() {
  constexpr float range = 15, brightness = 4.6f;
  const Vector3 color = LinearLight(course.style.lampColor) * brightness;
  ForLampsInReach([&](float z) {
    for (float d : lampDistances) {
      const Vector3 position = course.At(z, course.Widened(z, d), course.style.lampHeight - .7f);
      piece.lamps.push_back({.position = position, .color = color, .range = range});
    }
  });
}

void TunnelProps::AddLamps() {
  PlaceEvery(Course::lampSpacing / 2, Course::lampSpacing, [&](float z) {
    SetOriginAtRoadLevel(z, 0);
    for (float d : lampDistances)
      props.Box({course.Widened(z, d), course.style.lampHeight - .2f, 0}, {.6f, .2f, 3.6f}, {0xFFC98A, Surface::Glow});
  });
}

// Adds ribs along the vault. A third of the pieces also have lines of light in front of them.
void TunnelProps::AddRibs() {
  const bool hasLines = PickKind(course, 3) == 0;
  const int top = int(course.style.right.size()) - 1;  // index of the cross-section's last corner
  PlaceEvery(20, 20, [&](float z) {
    props.SetOrigin(Vector3(0));
    for (float side : {-1.f, 1.f})
      for (int i = course.style.WallIndex(side); i < top; ++i)
        props.Beam(course.Corner(course.style, side, i, z), course.Corner(course.style, side, i + 1, z), .6f,
            {0xE4DCCC, Surface::Concrete});
    if (hasLines) AddLinesOfLight(z);
  });
}

// Adds light along a rib, except at its foot. The colour changes along the road.
void TunnelProps::AddLinesOfLight(float z) {
  const Brush light{Mix(0x2888FF, 0xFF3C9C, z / course.length), Surface::Glow};
  const Vector3 beforeRib(0, -.1f, -.32f);  // on the side that drivers see
  const int top = int(course.style.right.size()) - 1;
  for (float side : {-1.f, 1.f})
    for (int i = course.style.WallIndex(side) + 1; i < top; ++i)
      props.Beam(course.Corner(course.style, side, i, z) + beforeRib, course.Corner(course.style, side, i + 1, z) + beforeRib, .22f,
          light);
}

// Adds two cables along each wall.
void TunnelProps::AddCables() {
  constexpr float segmentLength = 10;
  props.SetOrigin(Vector3(0));
  for (float d : {-9.1f, 9.1f})
    for (float h : {5.6f, 5.95f}) {
      const RoadLine cable = LineAt(d, h);
      for (float z = 0; z < course.length; z += segmentLength) props.Pipe(cable(z), cable(z + segmentLength), .12f, 5, {0x4C525C});
    }
}

// Adds green doors at the foot of the wall, below a lit sign.
void TunnelProps::AddEmergencyExits() {
  PlaceEvery(30, 60, [&](float z) {
    const float side = dice.Side();
    SetOriginAtRoadLevel(z, side * 10);
    props.Box({side * .1f, .3f, 0}, {.6f, 3.2f, 3}, {0xE8ECE4});           // frame
    props.Box({side * .05f, .3f, 0}, {.6f, 2.7f, 2.2f}, {0x2FB070});       // door
    props.Box({0, 3.7f, 0}, {.6f, .6f, 1.8f}, {0x1FB060, Surface::Glow});  // sign
  });
}

// Adds two fans side by side below the vault.
void TunnelProps::AddFans() {
  constexpr float y = 6.3f;
  const Brush metal{0x9AA0A4}, opening{0x2C3036};
  SetOriginAtRoadLevel(course.length * .5f, 0);
  for (float x : {-3.f, 3.f}) {
    const auto addPipe = [&](float halfLength, float radius, int sides, const Brush& brush) {
      props.Pipe({x, y, -halfLength}, {x, y, halfLength}, radius, sides, brush, Ends::Closed);
    };
    addPipe(1.8f, .75f, 12, metal);  // housing
    addPipe(1.85f, .58f, 12, opening);
    addPipe(1.9f, .2f, 8, metal);  // hub
  }
}

void TunnelProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.25f, .h = 1.45f, .height = .2f, .color = 0x40B0FF});
  AddLight();
  AddLamps();
  AddRibs();
  AddCables();
  AddEmergencyExits();
  AddFans();
}

void AddTunnelProps(const Site& site) { TunnelProps(site).Add(); }

}  // namespace content
