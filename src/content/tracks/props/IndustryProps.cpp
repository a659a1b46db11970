#include <algorithm>
#include <cmath>
#include <optional>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

const Brush rust{0xC4622D}, pale{0xBDB59C}, steel{0x56605C};

// Adds what makes a road lead through an industrial area: refineries, pipes, chimneys, tanks and factory halls.
class IndustryProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddLandmarkAndRefineries();
  void AddBackground(const std::optional<SweepCenter>& sweepCenter);
  void AddRefinery(float z, float d);
  void AddCoolingTower(float z, float d);
  void AddFlare(float z, float d);
  void AddStorageBall(float z, float d);
  void AddPipeRow();
  void AddPipeBridge(float z);
  void AddTank(float z, float d, uint32_t color);
  void AddChimney(float z, float d);
  void AddFactoryHalls(float side);
};

}  // namespace

// Adds a refinery: four columns in two rows, with platforms whose lamps are always on.
void IndustryProps::AddRefinery(float z, float d) {
  constexpr float columnSpacing = 7, rowSpacing = 9;  // m
  const Brush platform{0x4E5658};
  static constexpr uint32_t paints[] = {0xB9B4A4, 0xB4582E, 0x5C7A6E, 0xB9B4A4};
  SetOriginOnGround(z, d);
  const float outward = d < 0 ? -1.f : 1.f;  // along x, away from the road
  const Vector3 middle(outward * 3, 0, 4);   // of the group of columns, roughly
  float lastHeight = 0;
  for (int i = 0; i < 4; ++i) {
    const float x = outward * (float(i % 2) * columnSpacing + dice.Between(-1, 1));
    const float offsetZ = float(i / 2) * rowSpacing + dice.Between(-1, 1);
    const float radius = dice.Between(1, 1.9f), height = dice.Between(13, 30);
    props.Column({x, 0, offsetZ}, radius, radius, height, 9, {paints[i]});
    const bool hasLamps = i % 2 == 0;  // the columns nearer to the road
    for (float h = 5; h < height; h += 6.5f) {
      props.Box({x, h, offsetZ}, {radius * 3.1f, .25f, radius * 3.1f}, platform);
      if (hasLamps) props.Box({x - radius * 1.5f, h + 1, offsetZ - radius * 1.5f}, {.3f, .3f, .3f}, {0xFFA850, Surface::Glow});
    }
    // Joins this column to the middle of the group, at a height that differs from pipe to pipe.
    if (i > 0) props.Pipe({x, height * .7f, offsetZ}, {middle.x, lastHeight * .7f, middle.z}, .35f, 6, platform);
    lastHeight = height;
  }
  props.Box(middle, {16, 3, .6f}, {0xB9B4A4, Surface::Concrete});  // wall
}

void IndustryProps::AddCoolingTower(float z, float d) {
  props.SetOrigin(course.At(z, d, 0));
  const Brush shell{0xB4ACA0};
  props.Column(Vector3(0), 27, 18, 36, 16, shell, Ends::Open);
  props.Column({0, 36, 0}, 18, 20, 20, 16, shell, Ends::Open);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff({float(puff) * 10, 60 + float(puff) * 9, 0}, {36 + 8 * float(puff), 24 + 3 * float(puff), 34}, dice.Next(),
        Brush::Translucent(0xDCD2C4, .5f));
}

// Adds a flare stack that burns surplus gas.
void IndustryProps::AddFlare(float z, float d) {
  constexpr float height = 40;  // m
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), .9f, .6f, height, 6, {0x8A8F8C}, Ends::Open);
  for (const float angle : {.5f, 2.6f, 4.7f})  // guy ropes
    props.Beam({std::sin(angle) * 12, 0, std::cos(angle) * 12}, {0, height * .8f, 0}, .16f, steel);
  // Two flames.
  props.Puff({.8f, height + 2.6f, 0}, {2.6f, 5.4f, 2.6f}, course.seed, {0xFF7A1E, Surface::Glow}, {.sides = 7, .rings = 4});
  props.Puff({2.6f, height + 6, 0}, {2, 4, 2}, course.seed + 1, {0xFFB038, Surface::Glow}, {.sides = 6, .rings = 4});
}

// Adds a round gas tank on six legs.
void IndustryProps::AddStorageBall(float z, float d) {
  constexpr float radius = 7, centerHeight = 9.5f;  // m
  SetOriginOnGround(z, d);
  for (int leg = 0; leg < 6; ++leg) {
    const float angle = sixthOfTurn * float(leg);
    const Vector3 legBase(std::sin(angle) * radius * .9f, 0, std::cos(angle) * radius * .9f);
    props.Beam(legBase, legBase + Vector3(0, centerHeight, 0), .5f, steel);
  }
  constexpr int rings = 6, sides = 12;
  for (int ring = 0; ring < rings; ++ring) {
    // Angles from the lowest point of the ball.
    const float lower = Pi * float(ring) / rings, upper = Pi * float(ring + 1) / rings;
    const bool isRed = ring == rings / 2;
    props.Column({0, centerHeight - radius * std::cos(lower), 0}, radius * std::sin(lower) + .01f, radius * std::sin(upper) + .01f,
        radius * (std::cos(lower) - std::cos(upper)), sides, isRed ? rust : Brush{0xD8D4C6}, Ends::Open);
  }
}

// Adds pipes on frames along the left side of the road, and lamp posts along the right one.
void IndustryProps::AddPipeRow() {
  constexpr float pipeDistance = 1.5f;  // m between the middles of two pipes
  props.SetOrigin(Vector3(0));
  for (float z = 0; z < course.length; z += 20)
    for (int i = 0; i < 3; ++i) {
      const float d = nearestPipe.x - pipeDistance * float(i), h = nearestPipe.y + .9f * float(i % 2);  // the middle one is higher
      props.Pipe(
          course.At(z, course.Widened(z, d), h), course.At(z + 20, course.Widened(z + 20, d), h), .55f, 8, i == 1 ? rust : pale);
    }
  PlaceEvery(10, 20, [&](float z) {                      // the frames, and the lamp posts
    SetOriginOnGround(z, nearestPipe.x - pipeDistance);  // below the middle pipe
    for (float x : {-1.9f, 1.9f}) props.Beam({x, 0, 0}, {x, 2.7f, 0}, .34f, steel);
    props.Beam({-2.2f, 2.6f, 0}, {2.2f, 2.6f, 0}, .34f, steel);
    AddLampPost(z, 1, 12.2f, {.height = 8, .color = 0xFFD08A, .lightsRoad = true});
  });
}

// Adds pipes across the road.
void IndustryProps::AddPipeBridge(float z) {
  constexpr float height = 12;  // m
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  // Four legs, and the beams across the road. On the left, the row of pipes along the road leaves less room.
  for (float x : {-13.5f - extraWidth, 14 + extraWidth})
    for (float offsetZ : {-2.f, 2.f}) props.Beam({x, 0, offsetZ}, {x, height + 2.4f, offsetZ}, .45f, steel);
  for (float offsetZ : {-2.f, 2.f}) props.Beam({-18, height, offsetZ}, {20, height, offsetZ}, .4f, steel);
  constexpr float leftEnd = -20, rightEnd = 24;  // x of the pipes' ends
  for (int i = 0; i < 3; ++i) {                  // the pipes, which lead down at both ends
    const Brush& brush = i == 1 ? pale : rust;
    const float offsetZ = float(i) * 1.4f - 1.4f;
    props.Pipe({leftEnd, height + .8f, offsetZ}, {rightEnd, height + .8f, offsetZ}, .6f, 8, brush);
    for (float end : {leftEnd, rightEnd}) props.Column({end, 0, offsetZ}, .6f, .6f, height + 1.4f, 8, brush);
  }
  piece.bridges.push_back({z, height + 2});
}

// Adds a wide oil tank with a flat cone as its roof.
void IndustryProps::AddTank(float z, float d, uint32_t color) {
  SetOriginOnGround(z, d);
  const float radius = dice.Between(7, 10), height = dice.Between(9, 17);
  props.Column(Vector3(0), radius, radius, height, 14, {color, Surface::Ribbed}, Ends::Closed);
  props.Column({0, height, 0}, radius, .2f, 1.8f, 14, {0xD3CBB4}, Ends::Open);
}

// Adds a chimney with red rings and steam.
void IndustryProps::AddChimney(float z, float d) {
  SetOriginOnGround(z, d);
  float height = dice.Between(34, 58);
  props.Column(Vector3(0), 2.4f, 1.5f, height, 10, pale);
  constexpr float ringDistance = 5.2f;  // m
  for (int ring = 1; ring < 4; ++ring)
    props.Column({0, height - ringDistance * float(ring), 0}, 1.95f, 1.9f, 2.4f, 10, {0xC4472D}, Ends::Open);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff({float(puff) * 4.5f, height + 3 + float(puff) * 3.8f, float(puff)}, Vector3(5.5f + 2.8f * float(puff)), dice.Next(),
        Brush::Translucent(0xEAE0CC, .5f));
}

// Adds factory halls in the background, so that the land there isn't bare.
void IndustryProps::AddFactoryHalls(float side) {
  for (float z = dice.Between(0, 30); z < course.length - 40; z += dice.Between(50, 80)) {
    const float height = dice.Between(9, 16), depth = dice.Between(30, 44);
    constexpr float width = 26;
    const uint32_t color = dice.Chance(.4f) ? 0xA8603Cu : 0x9A9A8Cu;
    SetOriginOnGround(z + depth / 2, side * dice.Between(62, 76));
    props.Box(Vector3(0), {width, height, depth}, {color, Surface::Ribbed}, {Shade(color, .7f)});
    for (float offsetZ = 5 - depth / 2; offsetZ < depth / 2 - 3; offsetZ += 9)  // skylights
      props.Box({0, height, offsetZ}, {width, 2.6f, 3}, {Shade(color, .8f)});
    // A row of lit windows towards the road.
    props.Box({-side * width / 2, height - 3.4f, 0}, {.3f, 1.3f, depth - 6}, {0xFFC27A, Surface::Glow});
  }
}

void IndustryProps::Add() {
  const std::optional<SweepCenter> sweepCenter = FindSweepCenter(course);
  if (sweepCenter) {
    AddBendLights({.d = 11.7f, .h = .95f, .height = .16f, .color = 0xFFB050});
    AddCoolingTower(sweepCenter->z, sweepCenter->side * 68);
  }
  AddReflectors(11.9f, .9f);
  AddPipeRow();
  AddLandmarkAndRefineries();
  AddBackground(sweepCenter);
}

void IndustryProps::AddLandmarkAndRefineries() {
  enum class Landmark { Pipes, Conveyor, Railway };
  const Landmark kind = Landmark(PickKind(course, course.sweep ? 2 : 3));  // a sweep leaves no room for trains
  const float landmark = LandmarkZ(course, .55f);
  switch (kind) {
    case Landmark::Pipes: AddPipeBridge(landmark); break;
    case Landmark::Conveyor: AddConveyorGallery(landmark, {-52, 9}, {52, 24}, 0xB8602C); break;
    case Landmark::Railway: AddRailway(landmark, {.height = 11.5f, .ground = 0}); break;
  }
  constexpr float roomForTrains = 18;      // m that stay free on each side of a railway
  constexpr float spacing = 84;            // m from one refinery to the next on the same side
  constexpr float right = 18, left = -24;  // m to the right of the road's middle; on the left, refineries stand behind the pipes
  const auto isFree = [&](float z) { return kind != Landmark::Railway || std::abs(z - landmark) >= roomForTrains; };
  for (float z = 20; z < course.length - 30; z += spacing) {  // refineries, alternately on both sides
    if (isFree(z)) AddRefinery(z, right);
    if (isFree(z + 40)) AddRefinery(z + 40, left);
  }
}

// Adds what stands further away. In a long bend, the side of the cooling tower has no room for halls and gas tanks.
void IndustryProps::AddBackground(const std::optional<SweepCenter>& sweepCenter) {
  const auto hasRoom = [&](float side) { return !sweepCenter || sweepCenter->side != side; };
  if (!sweepCenter) AddCoolingTower(course.length * .35f, dice.Chance(.5f) ? 120.f : -130.f);
  for (int i = 0; i < 3; ++i) AddTank(46 + float(i) * 62, 34, i % 2 ? rust.color : 0xD3CBB4);            // a row on the right
  for (int i = 0; i < 2; ++i) AddChimney(40 + float(i) * course.length / 2, -48 - dice.Between(0, 20));  // behind the refineries
  for (float side : {-1.f, 1.f})
    if (hasRoom(side)) AddFactoryHalls(side);
  const float flareD = dice.Chance(.5f) ? 46.f : -44.f, flareZ = dice.Between(20, course.length - 20);
  AddFlare(flareZ, flareD);
  const float firstBall = dice.Between(10, 30);
  if (!hasRoom(1)) return;
  for (float z = firstBall; z < course.length - 10; z += 22) AddStorageBall(z, 50);
}

void AddIndustryProps(const Site& site) { IndustryProps(site).Add(); }

}  // namespace content
