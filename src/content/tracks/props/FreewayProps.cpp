#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what stands in the desert beside a freeway. On the left, this is behind the opposite carriageway. Lengths are in m: x to the
// right, y up, z along the road.
class FreewayProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddRoadsideStop(float z, float d);
  void AddWindFarm();
  void AddWindTurbine(float z, float d);
  void AddPowerLine(float d, float height);

  void AddCactus(float z, float d, float height);
  void AddPlants();
  void AddNeedles(float z, float d);
  void AddTableMountains();

  void AddCrossing();
  void AddPostsAndLamps();
};

}  // namespace

// ---- roadside stops. Their origin is the middle of the forecourt. They are on the left, so x leads towards the road.

static const Brush stopWhite{0xEDE6D6}, stopRed{0xD8402C}, stopTeal{0x2A8C88}, stopSteel{0x5A5550};

// Adds a roof on four posts, lit from below, with the pumps under it.
static void AddCanopy(MeshBuilder& props) {
  constexpr float middleX = 5, middleZ = -13, height = 5;
  for (const float z : {-20.f, -6.f})
    for (const float x : {1.f, 9.f}) props.Box({x, 0, z}, {.6f, height, .6f}, stopWhite);
  props.Box({middleX, height, middleZ}, {14, 1.2f, 22}, stopRed, stopWhite);
  props.Box({middleX, height - .1f, middleZ}, {12, .1f, 20}, {0xFFF0D0, Surface::Glow});
  for (const float z : {-18.f, -13.f, -8.f}) props.Box({middleX, .1f, z}, {1, 1.9f, 1.6f}, stopTeal);  // pumps
}

static void AddShop(MeshBuilder& props) {
  props.Box({-6, 0, 14}, {11, 4.6f, 20}, Brush::Shop(0xE8DCC4, {.seed = 7, .trade = Brush::Trade::Bars}), stopWhite);
  props.Box({-6, 4.6f, 14}, {12.4f, .8f, 21.4f}, stopTeal, stopWhite);  // roof
}

// Adds a disc and a poster on two masts.
static void AddTallSign(MeshBuilder& props, const Vector3& base) {
  for (const float x : {-1.6f, 1.6f}) props.Beam(base + Vector3(x, 0, 0), base + Vector3(x, 20, 0), .5f, stopSteel);
  props.Column(base + Vector3(0, 19, 0), 3.4f, 3.4f, 3.2f, 12, stopRed);
  props.Box(base + Vector3(0, 13.6f, 0), {8, 4, .6f}, SignBrush(0x2C5AA8, Board::Advert, /*text=*/3), stopSteel);
}

// Adds a petrol station with food, below a sign that is visible from far away.
void FreewayProps::AddRoadsideStop(float z, float d) {
  SetOriginOnGround(z, d);
  props.Box({-1, 0, 0}, {30, .15f, 56}, {0x8A8780, Surface::Concrete});  // forecourt
  AddCanopy(props);
  AddShop(props);
  const Vector3 carSize(4.6f, 1.2f, 1.9f);
  props.Box({4, .3f, 6}, carSize, {0xC9C4B6});
  props.Box({4, .3f, 11}, carSize, {0x3A6C9C});
  AddTallSign(props, {10, 0, -30});
}

// ---- wind turbines

void FreewayProps::AddWindFarm() {
  for (int i = 0; i < 4; ++i) {
    const float z = course.length * (.15f + .24f * float(i));
    AddWindTurbine(z, /*d=*/i % 2 ? 66 : 104);
  }
}

// Adds both sides of a blade. angle: radians clockwise from above the hub, as drivers see it
static void AddBlade(MeshBuilder& props, const Vector3& hub, float angle, const Brush& paint) {
  constexpr float rootDistance = 2, length = 23;  // from the hub; the blade is widest at its root
  const Vector3 direction(std::sin(angle), std::cos(angle), 0), sideways(direction.y, -direction.x, 0);
  const Vector3 root = hub + direction * rootDistance, tip = hub + direction * length;
  for (const float flip : {1.f, -1.f}) {
    const Vector3 atHub = hub - sideways * .5f * flip;
    const Vector3 narrowEdge = root + sideways * -.9f * flip, wideEdge = root + sideways * 1.2f * flip;
    props.Quad(atHub, narrowEdge, tip, wideEdge, paint);
  }
}

void FreewayProps::AddWindTurbine(float z, float d) {
  const Brush white{0xE8ECEC};
  const float height = dice.Between(38, 52), rotation = dice.Between(0, 2);
  SetOriginOnGround(z, d);
  props.Column({0, -1, 0}, 1.5f, .8f, height, 8, white, Ends::Open);
  props.Box({0, height - 1.6f, 1}, {2, 2, 5}, white);  // generator
  const Vector3 hub(0, height - .6f, -1.8f);
  for (int blade = 0; blade < 3; ++blade) AddBlade(props, hub, rotation + thirdOfTurn * float(blade), white);
}

// ---- the power line

// Adds two wires from pole to pole. Neighbouring pieces meet in the middle between two poles, where the wires are lowest.
void FreewayProps::AddPowerLine(float d, float height) {
  const float spans = std::round(course.length / 40);  // of about 40 m each, so that the poles divide the piece evenly
  const float poleSpacing = course.length / spans;
  PlaceEvery(poleSpacing / 2, poleSpacing, [&](float z) {
    const Brush wood{0x6A5040};
    SetOriginOnGround(z, d);
    props.Column({0, -.5f, 0}, .22f, .16f, height + 1.5f, 5, wood, Ends::Open);
    props.Box({0, height, 0}, {3.4f, .25f, .25f}, wood);
  });

  // Returns a point of a wire, which consists of straight segments. joint: number of segments from the piece's beginning; x: beside
  // the pole
  constexpr int segmentsPerSpan = 4;
  const auto jointAt = [&](int joint, float x) {
    constexpr float sag = 1.6f;  // by which a wire hangs down in its middle
    const float z = float(joint) * poleSpacing / segmentsPerSpan, poleD = course.Widened(z, d);
    const int segmentsFromPole = (joint + segmentsPerSpan / 2) % segmentsPerSpan;  // the piece begins half a span behind a pole
    const float t = float(segmentsFromPole) / segmentsPerSpan;                     // 0 at a pole, .5 where the wire is lowest
    const float ground = course.GroundHeight(course.style, z, poleD);
    return course.At(z, poleD + x, ground + height + .3f - sag * 4 * t * (1 - t));
  };
  props.SetOrigin(Vector3(0));
  for (int i = 0; i < int(spans) * segmentsPerSpan; ++i)
    for (const float x : {-1.5f, 1.5f}) props.Beam(jointAt(i, x), jointAt(i + 1, x), .08f, {0x2C2E34});
}

// ---- the desert

void FreewayProps::AddCactus(float z, float d, float height) {
  const Brush green{0x4F7048, Surface::Leaves};
  SetOriginOnGround(z, d);
  props.Column({0, -.3f, 0}, .42f, .34f, height, 6, green);
  for (const float armX : {-1.3f, 1.3f}) {
    const float armY = height * dice.Between(.3f, .5f);
    props.Pipe({0, armY, 0}, {armX, armY + .3f, 0}, .24f, 5, green);
    props.Column({armX, armY + .2f, 0}, .26f, .2f, height * .35f, 5, green);
  }
}

enum class Plant { Palm, Cactus, Rock, DryBush, GreenBush };

// Returns the kind of a plant by its number, so that all kinds are mixed.
static Plant PlantAt(int number) {
  if (number % 9 == 0) return Plant::Palm;
  if (number % 5 == 0) return Plant::Cactus;
  if (number % 4 == 0) return Plant::Rock;
  return number % 3 == 0 ? Plant::DryBush : Plant::GreenBush;
}

// Adds plants and rocks, alternately on both sides.
void FreewayProps::AddPlants() {
  constexpr float behindVerge = 12.5f, behindOtherCarriageway = 29;  // from the road's middle
  for (int i = 0; i < 44; ++i) {
    const float z = dice.Between(4, course.length - 4);
    const float d = i % 2 ? dice.Between(behindVerge, 44) : -dice.Between(behindOtherCarriageway, 90);
    const auto addLump = [&](const Brush& brush) {
      SetOriginOnGround(z, d);
      const float size = dice.Between(.8f, 2.4f);
      props.Rock({0, -.2f, 0}, {size * 1.5f, size, size * 1.4f}, dice.Next(), brush);
    };
    // Each plant draws its size after its place. Existing roads depend on this order of the random numbers.
    switch (PlantAt(i)) {
      case Plant::Palm: AddPalm(z, d, dice.Between(8, 13)); break;
      case Plant::Cactus: AddCactus(z, d, dice.Between(3, 6)); break;
      case Plant::Rock: addLump({0xA5704E, Surface::Strata}); break;
      case Plant::DryBush: addLump({0x8A8C50, Surface::Leaves}); break;
      case Plant::GreenBush: addLump({0x64764A, Surface::Leaves}); break;
    }
  }
}

// Adds needles of rock, each with rubble round its foot and a wider block on top.
void FreewayProps::AddNeedles(float z, float d) {
  for (int i = 0; i < 4; ++i) {
    const float height = dice.Between(16, 34), radius = dice.Between(4, 6.5f);
    SetOriginOnGround(z + 13 * float(i) - 20, d + dice.Between(-5, 5));
    props.Rock({0, -1, 0}, {radius * 2.6f, 5, radius * 2.4f}, dice.Next(), {0xA87850, Surface::Ground});
    props.Column({0, 1, 0}, radius, radius * .6f, height, 8, {0xB0643C, Surface::Strata}, Ends::Open);
    props.Column({0, 1 + height, 0}, radius * 1.1f, radius * .8f, radius, 8, {0xA05434, Surface::Strata});
  }
}

// Adds mountains with flat tops in the distance, on both sides.
void FreewayProps::AddTableMountains() {
  for (int i = 0; i < 3; ++i) {
    const float height = dice.Between(38, 70), distance = dice.Between(170, 270), z = dice.Between(20, course.length - 20);
    const float side = i % 2 ? 1.f : -1.f;
    props.SetOrigin(course.At(z, side * distance, 4));
    props.Rock(Vector3(0), {height * 1.7f, height * .5f, height * 1.5f}, dice.Next(), {0xA87850, Surface::Ground});
    props.Column({0, height * .3f, 0}, height * .52f, height * .44f, height * .5f, 9, {0xA8623F, Surface::Strata});
  }
}

// ---- over and beside the road

// Adds a bridge over some pieces, where nothing stands in its way.
void FreewayProps::AddCrossing() {
  enum class Kind { Overpass, Railway, None };
  const bool hasObstacle = course.HasRamp() || course.HasCover() || course.shape == Shape::Fork || course.shape == Shape::Narrow;
  if (course.sweep || hasObstacle) return;
  const float z = LandmarkZ(course, .85f);
  switch (Kind(PickKind(course, 3))) {
    case Kind::Overpass: AddOverpass(z, {.height = 8.2f, .ground = -3}); break;
    case Kind::Railway: AddRailway(z, {.height = 8.6f, .ground = -3}); break;
    case Kind::None: break;
  }
}

void FreewayProps::AddPostsAndLamps() {
  PlaceEvery(10, 40, [&](float z) { AddLampPost(z, /*side=*/-1, /*distance=*/9.75f, {.height = 11, .color = 0xF2EBDC}); });
  PlaceEvery(10, 20, [&](float z) {
    SetOriginOnGround(z, 11.4f);
    props.Box(Vector3(0), {.16f, 1.2f, .16f}, {0xF2EEE4}, {0xD8402C});  // white post with a red top
  });
}

void FreewayProps::Add() {
  if (course.sweep) {
    AddBendLights({.d = 9.6f, .h = 1, .height = .16f, .color = 0xFF8A3C});
    const SweepCenter center = *FindSweepCenter(course);
    AddNeedles(center.z, /*d=*/center.side > 0 ? 32 : -46);  // the bend leads round these rocks
  }
  AddReflectors(9.72f, .95f);
  AddCrossing();
  AddGantry(LandmarkZ(course, .7f), {.steel = 0x8A8F94, .signs = 3});  // not in front of a start's arch
  AddPostsAndLamps();
  AddPlants();
  AddTableMountains();
  SetOriginOnGround(course.length * .22f, 21);
  AddBillboard(Vector3(0), /*mastHeight=*/7, {12, 5}, course.seed);
  AddPowerLine(/*d=*/27.5f, /*height=*/10);
  const bool hasStop = PickKind(course, 2) == 1;
  if (hasStop) AddRoadsideStop(course.length * .45f, /*d=*/-44);
  else AddWindFarm();
}

void AddFreewayProps(const Site& site) { FreewayProps(site).Add(); }

}  // namespace content
