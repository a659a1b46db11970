#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what a road tunnel contains: lamps, ribs, cables, emergency exits and fans.
class TunnelProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddLamps();
  void AddRibs();
  void AddCables();
  void AddEmergencyExits();
  void AddFans();
};

}  // namespace

static constexpr float lampDistances[] = {-5, 5};  // m to the right of the road's middle

void TunnelProps::AddLamps() {
  constexpr float range = 15, brightness = 4.6f;  // range: m
  ForLampsInReach([&](float z) {
    for (float d : lampDistances) {
      const Vector3 position = course.At(z, course.Widened(z, d), course.style.lampHeight - .7f);
      piece.lamps.push_back({position, LinearLight(course.style.lampColor) * brightness, range});
    }
  });
  PlaceEvery(Course::lampSpacing / 2, Course::lampSpacing, [&](float z) {
    SetOriginAtRoadLevel(z, 0);
    for (float d : lampDistances)
      props.Box({course.Widened(z, d), course.style.lampHeight - .2f, 0}, {.6f, .2f, 3.6f}, {0xFFC98A, Surface::Glow});
  });
}

// Adds ribs along the vault. A third of the pieces also have lines of light, whose colour changes along the road.
void TunnelProps::AddRibs() {
  // Indices of corners in TunnelStyle (Areas.cpp): the wall's foot, and the lower edge of its coloured band.
  constexpr int foot = 1, band = 2;
  const int top = int(course.style.right.size()) - 1;
  const bool hasLines = PickKind(course, 3) == 0;
  PlaceEvery(20, 20, [&](float z) {
    props.SetOrigin(Vector3(0));
    for (float side : {-1.f, 1.f})
      for (int i = foot; i < top; ++i)
        props.Beam(course.Corner(course.style, side, i, z), course.Corner(course.style, side, i + 1, z), .6f,
            {0xE4DCCC, Surface::Concrete});
    if (!hasLines) return;
    const Brush light{Mix(0x2888FF, 0xFF3C9C, z / course.length), Surface::Glow};
    const Vector3 beforeRib(0, -.1f, -.32f);  // on the side that drivers see
    for (float side : {-1.f, 1.f})
      for (int i = band; i < top; ++i)
        props.Beam(course.Corner(course.style, side, i, z) + beforeRib, course.Corner(course.style, side, i + 1, z) + beforeRib,
            .22f, light);
  });
}

void TunnelProps::AddCables() {
  for (float d : {-9.1f, 9.1f})
    for (float h : {5.6f, 5.95f}) {
      props.SetOrigin(Vector3(0));
      for (float z = 0; z < course.length; z += 10)
        props.Pipe(course.At(z, course.Widened(z, d), h), course.At(z + 10, course.Widened(z + 10, d), h), .12f, 5, {0x4C525C});
    }
}

// Adds green doors at the foot of the wall, below a lit sign.
void TunnelProps::AddEmergencyExits() {
  PlaceEvery(30, 60, [&](float z) {
    const float side = dice.Side();
    SetOriginAtRoadLevel(z, side * 10);
    // Frame, door and sign.
    props.Box({side * .1f, .3f, 0}, {.6f, 3.2f, 3}, {0xE8ECE4});
    props.Box({side * .05f, .3f, 0}, {.6f, 2.7f, 2.2f}, {0x2FB070});
    props.Box({0, 3.7f, 0}, {.6f, .6f, 1.8f}, {0x1FB060, Surface::Glow});
  });
}

void TunnelProps::AddFans() {
  SetOriginAtRoadLevel(course.length * .5f, 0);
  for (float d : {-3.f, 3.f}) {  // housing, opening and hub
    props.Pipe({d, 6.3f, -1.8f}, {d, 6.3f, 1.8f}, .75f, 12, {0x9AA0A4}, Ends::Closed);
    props.Pipe({d, 6.3f, -1.85f}, {d, 6.3f, 1.85f}, .58f, 12, {0x2C3036}, Ends::Closed);
    props.Pipe({d, 6.3f, -1.9f}, {d, 6.3f, 1.9f}, .2f, 8, {0x9AA0A4}, Ends::Closed);
  }
}

void TunnelProps::Add() {
  if (course.sweep) AddBendLights({.d = 10.25f, .h = 1.45f, .height = .2f, .color = 0x40B0FF});
  AddLamps();
  AddRibs();
  AddCables();
  AddEmergencyExits();
  AddFans();
}

void AddTunnelProps(const Site& site) { TunnelProps(site).Add(); }

}  // namespace content
