#include <cmath>
#include <optional>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what makes a road lead through an industrial area: refineries, pipes, chimneys, tanks and factory halls. Lengths are in m: x
// to the right, y up, z along the road.
class IndustryProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr Brush rust{0xC4622D}, pale{0xBDB59C}, white{0xD3CBB4}, steel{0x56605C}, darkSteel{0x4E5658};

  // The pipes along the left side of the road
  static constexpr float pipeSpacing = 1.5f;  // between the middles of two pipes
  void AddPipes();
  void AddPipeFrame(float z);

  // Over the road
  std::optional<float> AddLandmark();  // returns the z of a railway bridge, if it adds one
  void AddPipeBridge(float z);

  // Refineries
  struct Column {
    Vector3 base;
    float radius, height;
    uint32_t paint;
    bool hasLamps;
  };
  void AddRefineries(std::optional<float> railwayZ);
  void AddRefinery(float z, float d);
  void AddRefineryColumn(const Column& column);

  // Further away
  struct Steam {  // a row of puffs
    uint32_t color;
    Vector3 firstCenter, firstSize;
    Vector3 drift, growth;  // from each puff to the next: change of its centre and its size
  };
  void AddBackground(const std::optional<SweepCenter>& sweepCenter);
  void AddCoolingTower(float z, float d);
  void AddChimney(float z, float d);
  void AddSteam(const Steam& steam);
  void AddOilTank(float z, float d, const Brush& paint);
  void AddGasTank(float z, float d);
  void AddFlare(float z, float d);
  void AddFactoryHalls(float side);
};

}  // namespace

// ---- the pipes along the road

// Adds three pipes, of which the middle one is higher.
void IndustryProps::AddPipes() {
  constexpr float segmentLength = 20;
  props.SetOrigin(Vector3(0));
  for (float z = 0; z < course.length; z += segmentLength)
    for (int i = 0; i < 3; ++i) {
      const bool isMiddle = i == 1;
      const RoadLine pipe = LineAt(nearestPipe.x - pipeSpacing * float(i), nearestPipe.y + (isMiddle ? .9f : 0));
      props.Pipe(pipe(z), pipe(z + segmentLength), .55f, 8, isMiddle ? rust : pale);
    }
}

// Adds a frame that carries the pipes: two legs and a crossbeam.
void IndustryProps::AddPipeFrame(float z) {
  SetOriginOnGround(z, nearestPipe.x - pipeSpacing);  // below the middle pipe
  for (float x : {-1.9f, 1.9f}) props.Beam({x, 0, 0}, {x, 2.7f, 0}, .34f, steel);
  props.Beam({-2.2f, 2.6f, 0}, {2.2f, 2.6f, 0}, .34f, steel);
}

// ---- over the road

std::optional<float> IndustryProps::AddLandmark() {
  enum class Landmark { Pipes, Conveyor, Railway };
  const float z = LandmarkZ(course, .55f);
  switch (Landmark(PickKind(course, course.sweep ? 2 : 3))) {  // a sweep leaves no room for trains
    case Landmark::Pipes: AddPipeBridge(z); return std::nullopt;
    case Landmark::Conveyor: AddConveyorGallery(z, /*from=*/{-52, 9}, /*to=*/{52, 24}, 0xB8602C); return std::nullopt;
    case Landmark::Railway: AddRailway(z, {.height = 11.5f, .ground = 0}); return z;
  }
  return std::nullopt;
}

// Adds three pipes across the road, which lead down to the ground at both ends.
void IndustryProps::AddPipeBridge(float z) {
  constexpr float beamY = 12, pipeY = beamY + .8f;
  piece.bridges.push_back({.z = z, .top = beamY + 2});
  SetOriginAtRoadLevel(z, 0);

  // Two legs on each side, and two beams on them. On the left, the pipes along the road leave less room.
  const float extraWidth = course.ExtraWidth(z);
  for (float x : {-13.5f - extraWidth, 14 + extraWidth})
    for (float legZ : {-2.f, 2.f}) props.Beam({x, 0, legZ}, {x, beamY + 2.4f, legZ}, .45f, steel);
  for (float beamZ : {-2.f, 2.f}) props.Beam({-18, beamY, beamZ}, {20, beamY, beamZ}, .4f, steel);

  constexpr float leftEnd = -20, rightEnd = 24;
  for (float pipeZ : {-1.4f, 0.f, 1.4f}) {
    const Brush& brush = pipeZ == 0 ? pale : rust;
    props.Pipe({leftEnd, pipeY, pipeZ}, {rightEnd, pipeY, pipeZ}, .6f, 8, brush);
    for (float x : {leftEnd, rightEnd}) props.Column({x, 0, pipeZ}, .6f, .6f, beamY + 1.4f, 8, brush);
  }
}

// ---- refineries

// Adds refineries, alternately on both sides, but none below a railway.
void IndustryProps::AddRefineries(std::optional<float> railwayZ) {
  constexpr float spacing = 84;            // between refineries on the same side
  constexpr float leftOffset = 40;         // from a refinery on the right to the next one on the left
  constexpr float right = 18, left = -24;  // from the road's middle; on the left, refineries stand behind the pipes
  constexpr float roomForTrains = 18;      // on each side of the railway
  const auto isFree = [&](float z) { return !railwayZ || std::abs(z - *railwayZ) >= roomForTrains; };
  for (float z = 20; z < course.length - 30; z += spacing) {
    if (isFree(z)) AddRefinery(z, right);
    if (isFree(z + leftOffset)) AddRefinery(z + leftOffset, left);
  }
}

// Adds four columns in two rows, joined by pipes, and a wall between the rows.
void IndustryProps::AddRefinery(float z, float d) {
  constexpr float columnSpacing = 7, rowSpacing = 9;
  static constexpr uint32_t paints[] = {0xB9B4A4, 0xB4582E, 0x5C7A6E, 0xB9B4A4};
  const float outward = d < 0 ? -1.f : 1.f;  // along x, away from the road
  const Vector3 middle(outward * 3, 0, 4);   // of the four columns, roughly
  SetOriginOnGround(z, d);
  float previousPipeY = 0;
  for (int i = 0; i < 4; ++i) {
    const int row = i / 2, numberInRow = i % 2;
    const float x = outward * (float(numberInRow) * columnSpacing + dice.Between(-1, 1));
    const float columnZ = float(row) * rowSpacing + dice.Between(-1, 1);
    const float radius = dice.Between(1, 1.9f), height = dice.Between(13, 30);
    const bool isNearRoad = numberInRow == 0;
    AddRefineryColumn({.base = {x, 0, columnZ}, .radius = radius, .height = height, .paint = paints[i], .hasLamps = isNearRoad});

    // A pipe to the middle of the group, where it ends at the height of the previous column's pipe
    const float pipeY = height * .7f;
    if (i > 0) props.Pipe({x, pipeY, columnZ}, {middle.x, previousPipeY, middle.z}, .35f, 6, darkSteel);
    previousPipeY = pipeY;
  }
  props.Box(middle, {16, 3, .6f}, {0xB9B4A4, Surface::Concrete});  // wall
}

// Adds a column with platforms all the way up. Their lamps are always on.
void IndustryProps::AddRefineryColumn(const Column& column) {
  const auto& [base, radius, height, paint, hasLamps] = column;
  props.Column(base, radius, radius, height, 9, {paint});
  for (float y = 5; y < height; y += 6.5f) {
    props.Box({base.x, y, base.z}, {radius * 3.1f, .25f, radius * 3.1f}, darkSteel);
    if (!hasLamps) continue;
    const float toCorner = radius * 1.5f;
    props.Box({base.x - toCorner, y + 1, base.z - toCorner}, {.3f, .3f, .3f}, {0xFFA850, Surface::Glow});
  }
}

// ---- further away

// Adds what stands further away. In a long bend, the side of the cooling tower has no room for halls and gas tanks.
void IndustryProps::AddBackground(const std::optional<SweepCenter>& sweepCenter) {
  const auto hasRoom = [&](float side) { return !sweepCenter || sweepCenter->side != side; };
  if (!sweepCenter) AddCoolingTower(course.length * .35f, dice.Chance(.5f) ? 120.f : -130.f);

  constexpr float oilTankD = 34;
  AddOilTank(46, oilTankD, white);
  AddOilTank(108, oilTankD, rust);
  AddOilTank(170, oilTankD, white);

  for (float z : {40.f, 40 + course.length / 2}) AddChimney(z, -48 - dice.Between(0, 20));
  for (float side : {-1.f, 1.f})
    if (hasRoom(side)) AddFactoryHalls(side);

  const float flareD = dice.Chance(.5f) ? 46.f : -44.f;
  AddFlare(dice.Between(20, course.length - 20), flareD);

  constexpr float right = 1;
  if (!hasRoom(right)) return;
  for (float z = dice.Between(10, 30); z < course.length - 10; z += 22) AddGasTank(z, right * 50);
}

// Adds a cooling tower, which is narrowest at its waist.
void IndustryProps::AddCoolingTower(float z, float d) {
  constexpr float waistY = 36, waistRadius = 18;
  const Brush shell{0xB4ACA0};
  props.SetOrigin(course.At(z, d, 0));
  props.Column(Vector3(0), /*bottomRadius=*/27, waistRadius, waistY, 16, shell, Ends::Open);
  props.Column({0, waistY, 0}, waistRadius, /*topRadius=*/20, /*height=*/20, 16, shell, Ends::Open);
  AddSteam({.color = 0xDCD2C4, .firstCenter = {0, 60, 0}, .firstSize = {36, 24, 34}, .drift = {10, 9, 0}, .growth = {8, 3, 0}});
}

// Adds a chimney with red rings.
void IndustryProps::AddChimney(float z, float d) {
  constexpr float ringSpacing = 5.2f;
  const float height = dice.Between(34, 58);
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), 2.4f, 1.5f, height, 10, pale);
  for (int ring = 1; ring < 4; ++ring)  // from the top down
    props.Column({0, height - ringSpacing * float(ring), 0}, 1.95f, 1.9f, 2.4f, 10, {0xC4472D}, Ends::Open);
  AddSteam({.color = 0xEAE0CC,
      .firstCenter = {0, height + 3, 0},
      .firstSize = Vector3(5.5f),
      .drift = {4.5f, 3.8f, 1},
      .growth = Vector3(2.8f)});
}

void IndustryProps::AddSteam(const Steam& steam) {
  for (int i = 0; i < 4; ++i)
    props.Puff(steam.firstCenter + steam.drift * float(i), steam.firstSize + steam.growth * float(i), dice.Next(),
        Brush::Translucent(steam.color, .5f));
}

// Adds a wide tank with a flat cone as its roof.
void IndustryProps::AddOilTank(float z, float d, const Brush& paint) {
  const float radius = dice.Between(7, 10), height = dice.Between(9, 17);
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), radius, radius, height, 14, {paint.color, Surface::Ribbed});
  props.Column({0, height, 0}, radius, /*topRadius=*/.2f, /*height=*/1.8f, 14, white, Ends::Open);
}

// Adds a ball with a red ring round its middle, on six legs.
void IndustryProps::AddGasTank(float z, float d) {
  constexpr float radius = 7, centerY = 9.5f;
  SetOriginOnGround(z, d);
  for (int leg = 0; leg < 6; ++leg) {
    const float angle = sixthOfTurn * float(leg);
    const Vector3 foot(std::sin(angle) * radius * .9f, 0, std::cos(angle) * radius * .9f);
    props.Beam(foot, foot + Vector3(0, centerY, 0), .5f, steel);
  }

  constexpr int rings = 6, sides = 12;
  constexpr float margin = .01f;  // gives the faces at both poles an area
  for (int ring = 0; ring < rings; ++ring) {
    const float lower = Pi * float(ring) / rings, upper = Pi * float(ring + 1) / rings;  // angles from the lowest point
    const Brush paint = ring == rings / 2 ? rust : Brush{0xD8D4C6};
    props.Column({0, centerY - radius * std::cos(lower), 0}, radius * std::sin(lower) + margin, radius * std::sin(upper) + margin,
        radius * (std::cos(lower) - std::cos(upper)), sides, paint, Ends::Open);
  }
}

// Adds a stack that burns surplus gas, in two flames.
void IndustryProps::AddFlare(float z, float d) {
  constexpr float height = 40;
  SetOriginOnGround(z, d);
  props.Column(Vector3(0), .9f, .6f, height, 6, {0x8A8F8C}, Ends::Open);
  for (const float angle : {.5f, 2.6f, 4.7f})  // guy ropes
    props.Beam({std::sin(angle) * 12, 0, std::cos(angle) * 12}, {0, height * .8f, 0}, .16f, steel);
  const Brush orange{0xFF7A1E, Surface::Glow}, yellow{0xFFB038, Surface::Glow};
  props.Puff({.8f, height + 2.6f, 0}, {2.6f, 5.4f, 2.6f}, course.seed, orange, {.sides = 7, .rings = 4});
  props.Puff({2.6f, height + 6, 0}, {2, 4, 2}, course.seed + 1, yellow, {.sides = 6, .rings = 4});
}

// Adds a row of factory halls with skylights, so that the land there isn't bare.
void IndustryProps::AddFactoryHalls(float side) {
  constexpr float width = 26;
  for (float z = dice.Between(0, 30); z < course.length - 40; z += dice.Between(50, 80)) {
    const float height = dice.Between(9, 16), depth = dice.Between(30, 44);
    const uint32_t color = dice.Chance(.4f) ? 0xA8603Cu : 0x9A9A8Cu;
    SetOriginOnGround(z + depth / 2, side * dice.Between(62, 76));
    props.Box(Vector3(0), {width, height, depth}, {color, Surface::Ribbed}, {Shade(color, .7f)});
    for (float skylightZ = 5 - depth / 2; skylightZ < depth / 2 - 3; skylightZ += 9)
      props.Box({0, height, skylightZ}, {width, 2.6f, 3}, {Shade(color, .8f)});
    // A row of lit windows towards the road
    props.Box({-side * width / 2, height - 3.4f, 0}, {.3f, 1.3f, depth - 6}, {0xFFC27A, Surface::Glow});
  }
}

void IndustryProps::Add() {
  const std::optional<SweepCenter> sweepCenter = FindSweepCenter(course);
  if (sweepCenter) {
    AddBendLights({.d = 11.7f, .h = .95f, .height = .16f, .color = 0xFFB050});
    AddCoolingTower(sweepCenter->z, sweepCenter->side * 68);  // the road leads round it
  }
  AddReflectors(11.9f, .9f);
  AddPipes();
  PlaceEvery(10, 20, [&](float z) {
    AddPipeFrame(z);
    AddLampPost(z, /*side=*/1, /*distance=*/12.2f, {.height = 8, .color = 0xFFD08A, .lightsRoad = true});
  });
  const std::optional<float> railwayZ = AddLandmark();
  AddRefineries(railwayZ);
  AddBackground(sweepCenter);
}

void AddIndustryProps(const Site& site) { IndustryProps(site).Add(); }

}  // namespace content
