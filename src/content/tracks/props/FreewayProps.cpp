#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what stands in the desert beside a freeway.
class FreewayProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddRoadsideStop(float z, float d);
  void AddCanopy();  // parts of the roadside stop, whose middle is the origin
  void AddShop();
  void AddTallSign(const Vector3& base);
  void AddWindTurbine(float z, float d);
  void AddWires(float d, float height);
  void AddCactus(float z, float d, float height);
  void AddNeedles(float z, float d);
  void AddCrossing();
  void AddPlants();
  void AddTableMountains();

  const Brush white{0xEDE6D6}, red{0xD8402C}, teal{0x2A8C88}, steel{0x5A5550};  // colours of the roadside stop
};

}  // namespace

// Adds a petrol station with food, below a sign that is visible from far away.
void FreewayProps::AddRoadsideStop(float z, float d) {
  SetOriginOnGround(z, d);
  props.Box({-1, 0, 0}, {30, .15f, 56}, {0x8A8780, Surface::Concrete});  // forecourt
  AddCanopy();
  AddShop();
  for (const auto& [carZ, color] : {std::pair(6.f, 0xC9C4B6u), {11.f, 0x3A6C9Cu}})  // parked cars
    props.Box({4, .3f, carZ}, {4.6f, 1.2f, 1.9f}, {color});
  AddTallSign(Vector3(10, 0, -30));
}

// A roof on four posts, lit from below, with the pumps under it.
void FreewayProps::AddCanopy() {
  for (const float postZ : {-20.f, -6.f})
    for (const float postX : {1.f, 9.f}) props.Box({postX, 0, postZ}, {.6f, 5, .6f}, white);
  props.Box({5, 5, -13}, {14, 1.2f, 22}, red, white);
  props.Box({5, 4.9f, -13}, {12, .1f, 20}, {0xFFF0D0, Surface::Glow});
  for (const float pumpZ : {-18.f, -13.f, -8.f}) props.Box({5, .1f, pumpZ}, {1, 1.9f, 1.6f}, teal);
}

void FreewayProps::AddShop() {
  props.Box({-6, 0, 14}, {11, 4.6f, 20}, Brush::Shop(0xE8DCC4, {.seed = 7, .trade = Brush::Trade::Bars}), white);
  props.Box({-6, 4.6f, 14}, {12.4f, .8f, 21.4f}, teal, white);  // roof
}

// A disc and a poster on two masts.
void FreewayProps::AddTallSign(const Vector3& base) {
  for (const float x : {-1.6f, 1.6f}) props.Beam(base + Vector3(x, 0, 0), base + Vector3(x, 20, 0), .5f, steel);
  props.Column(base + Vector3(0, 19, 0), 3.4f, 3.4f, 3.2f, 12, red);
  props.Box(base + Vector3(0, 13.6f, 0), {8, 4, .6f}, SignBrush(0x2C5AA8, Board::Advert, 3), steel);
}

void FreewayProps::AddWindTurbine(float z, float d) {
  const Brush paint{0xE8ECEC};
  const float height = dice.Between(38, 52), rotation = dice.Between(0, 2);
  SetOriginOnGround(z, d);
  props.Column({0, -1, 0}, 1.5f, .8f, height, 8, paint, Ends::Open);
  props.Box({0, height - 1.6f, 1}, {2, 2, 5}, paint);  // generator
  for (int blade = 0; blade < 3; ++blade) {
    const float angle = rotation + thirdOfTurn * float(blade);
    const Vector3 hub(0, height - .6f, -1.8f);
    const Vector3 direction(std::sin(angle), std::cos(angle), 0), sideways(direction.y, -direction.x, 0);
    const Vector3 root = hub + direction * 2.f, tip = hub + direction * 23.f;
    for (const float flip : {1.f, -1.f}) {  // both sides of the blade
      const Vector3 atHub = hub - sideways * .5f * flip;
      const Vector3 narrowEdge = root + sideways * -.9f * flip, wideEdge = root + sideways * 1.2f * flip;
      props.Quad(atHub, narrowEdge, tip, wideEdge, paint);
    }
  }
}

// Adds power lines from pole to pole. Neighbouring pieces meet in the middle between two poles.
void FreewayProps::AddWires(float d, float height) {
  constexpr float sag = 1.6f;                                                // m by which a wire hangs down in its middle
  constexpr int segments = 4;                                                // number of straight parts of a wire between two poles
  const float poleSpacing = course.length / std::round(course.length / 40);  // about 40 m; the poles divide the piece evenly
  const Brush wood{0x6A5040}, wire{0x2C2E34};
  PlaceEvery(poleSpacing / 2, poleSpacing, [&](float z) {
    SetOriginOnGround(z, d);
    props.Column({0, -.5f, 0}, .22f, .16f, height + 1.5f, 5, wood, Ends::Open);
    props.Box({0, height, 0}, {3.4f, .25f, .25f}, wood);
  });
  // Returns a point of a wire. segment: its number, from the beginning of the piece; x: m beside the pole
  const auto wirePoint = [&](int segment, float x) {
    const float z = float(segment) * poleSpacing / segments, poleD = course.Widened(z, d);
    const int segmentsFromPole = (segment + segments / 2) % segments;  // the first pole is half a span from the beginning
    const float t = float(segmentsFromPole) / segments;                // 0 at a pole, .5 where the wire is lowest
    const float ground = course.GroundHeight(course.style, z, poleD);
    return course.At(z, poleD + x, ground + height + .3f - sag * 4 * t * (1 - t));
  };
  props.SetOrigin(Vector3(0));
  const auto isOnPiece = [&](int segment) { return float(segment) * poleSpacing < course.length * segments; };
  for (int i = 0; isOnPiece(i); ++i)
    for (const float x : {-1.5f, 1.5f}) props.Beam(wirePoint(i, x), wirePoint(i + 1, x), .08f, wire);
}

void FreewayProps::AddCactus(float z, float d, float height) {
  const Brush green{0x4F7048, Surface::Leaves};
  SetOriginOnGround(z, d);
  props.Column({0, -.3f, 0}, .42f, .34f, height, 6, green);
  for (const float side : {-1.f, 1.f}) {  // the arms
    const float base = height * dice.Between(.3f, .5f), armX = side * 1.3f;
    props.Pipe({0, base, 0}, {armX, base + .3f, 0}, .24f, 5, green);
    props.Column({armX, base + .2f, 0}, .26f, .2f, height * .35f, 5, green);
  }
}

// Adds needles of rock that the road leads round.
void FreewayProps::AddNeedles(float z, float d) {
  for (int i = 0; i < 4; ++i) {
    const float height = dice.Between(16, 34), radius = dice.Between(4, 6.5f);
    SetOriginOnGround(z + 13 * float(i) - 20, d + dice.Between(-5, 5));
    // Rubble round the foot, the needle, and a wider block on top.
    props.Rock({0, -1, 0}, {radius * 2.6f, 5, radius * 2.4f}, dice.Next(), {0xA87850, Surface::Ground});
    props.Column({0, 1, 0}, radius, radius * .6f, height, 8, {0xB0643C, Surface::Strata}, Ends::Open);
    props.Column({0, 1 + height, 0}, radius * 1.1f, radius * .8f, radius, 8, {0xA05434, Surface::Strata});
  }
}

// Some pieces have a bridge over the road, where nothing stands in its way.
void FreewayProps::AddCrossing() {
  enum class Kind { Overpass, Railway, None };
  const bool hasObstacle = course.HasRamp() || course.HasCover() || course.shape == Shape::Fork || course.shape == Shape::Narrow;
  if (course.sweep || hasObstacle) return;
  const float z = course.LandmarkZ(.85f);
  switch (Kind(course.PickKind(3))) {
    case Kind::Overpass: AddOverpass(z, {.height = 8.2f, .ground = -3}); break;
    case Kind::Railway: AddRailway(z, {.height = 8.6f, .ground = -3}); break;
    case Kind::None: break;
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

// Plants and rocks, alternately on both sides; those on the left stand behind the opposite carriageway.
void FreewayProps::AddPlants() {
  for (int i = 0; i < 44; ++i) {
    const bool isRight = i % 2 != 0;
    const float z = dice.Between(4, course.length - 4);
    constexpr float behindOtherCarriageway = 29;  // m to the left of the road's middle
    const float d = isRight ? dice.Between(12.5f, 44) : -dice.Between(behindOtherCarriageway, 90);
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

void FreewayProps::AddTableMountains() {
  for (int i = 0; i < 3; ++i) {
    float height = dice.Between(38, 70);
    const float d = (i % 2 ? 1.f : -1.f) * dice.Between(170, 270), z = dice.Between(20, course.length - 20);
    props.SetOrigin(course.At(z, d, 4));
    props.Rock(Vector3(0), {height * 1.7f, height * .5f, height * 1.5f}, dice.Next(), {0xA87850, Surface::Ground});
    props.Column({0, height * .3f, 0}, height * .52f, height * .44f, height * .5f, 9, {0xA8623F, Surface::Strata});
  }
}

void FreewayProps::Add() {
  if (course.sweep) {
    const Course::SweepCenter center = *course.FindSweepCenter();
    constexpr float onRight = 32,
                    onLeft = -46;  // m to the right of the road's middle; on the left, behind the opposite carriageway
    AddBendLights({.d = 9.6f, .h = 1, .height = .16f, .color = 0xFF8A3C});
    AddNeedles(center.z, center.side > 0 ? onRight : onLeft);
  }
  AddReflectors(9.72f, .95f);
  AddCrossing();
  AddGantry(course.LandmarkZ(.7f), {.steel = 0x8A8F94, .signs = 3});  // not in front of a start's arch
  PlaceEvery(10, 40, [&](float z) { AddLampPost(z, -1, 9.75f, {.height = 11, .color = 0xF2EBDC}); });
  PlaceEvery(10, 20, [&](float z) {  // marker posts with red tops
    SetOriginOnGround(z, 11.4f);
    props.Box(Vector3(0), {.16f, 1.2f, .16f}, {0xF2EEE4}, {0xD8402C});
  });
  AddPlants();
  AddTableMountains();
  SetOriginOnGround(course.length * .22f, 21);
  AddBillboard(Vector3(0), /*mastHeight=*/7, {12, 5}, course.seed);
  AddWires(27.5f, 10);
  const bool hasStop = course.PickKind(2) == 1;
  if (hasStop) AddRoadsideStop(course.length * .45f, -44);
  else
    for (int i = 0; i < 4; ++i) AddWindTurbine(course.length * (.15f + .24f * float(i)), i % 2 ? 66 : 104);
}

void AddFreewayProps(const Site& site) { FreewayProps(site).Add(); }

}  // namespace content
