#include <cmath>
#include <optional>
#include "content/tracks/props/RiverBank.h"

namespace content {
namespace {

// Adds what stands at a river: bridges, murals on the banks, and the houses and palms above them. Lengths are in m: x to the right,
// y up, z along the road.
class RiverProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  // Bridges from bank to bank. Their origin is the road's middle.
  static constexpr float bridgeMiddle = 2;  // x; the river bed is wider on the right
  std::optional<float> AddBridge();         // returns the z of a railway bridge, if it adds one
  void AddArchBridge(float z);
  void AddArch(float extraWidth);
  void AddCableBridge(float z);
  void AddTrussBridge(float z);
  void AddFootbridgeDeck(float bottom, float thickness);
  void AddBridgeEnds(const Vector3& size);

  // The banks, and what is above them
  void AddMuralsAndDrains(float side);
  void AddHouses(float side, std::optional<float> railwayZ);
  void AddBillboards(float side);
  void AddPalms();

  // Houses. Their position is the origin.
  static constexpr float buriedDepth = .5f;  // houses reach into the ground, which is uneven
  struct HousePaint {
    Brush wall;
    Brush plainWall;  // without windows
    Brush roof;
  };
  void AddRiverHouse();  // adds one of the following
  void AddGabledHouse(const HousePaint& paint);
  void AddFactory(const HousePaint& paint);
  void AddFlats(const HousePaint& paint);
};

}  // namespace

// ---- bridges

std::optional<float> RiverProps::AddBridge() {
  enum class Bridge { Cable, Arch, Railway, Truss };
  const float z = LandmarkZ(course, .62f);
  const Bridge kind = Bridge(PickKind(course, course.sweep ? 2 : 4));  // only the first two fit over a sweep
  switch (kind) {
    case Bridge::Cable: AddCableBridge(z); break;
    case Bridge::Arch: AddArchBridge(z); break;
    case Bridge::Railway: AddRailway(z, {.height = 10.4f, .ground = 0}); break;
    case Bridge::Truss: AddTrussBridge(z); break;
  }
  return kind == Bridge::Railway ? std::optional(z) : std::nullopt;
}

// Adds a bridge on a round arch, with lamps along the parapets.
void RiverProps::AddArchBridge(float z) {
  constexpr float deckLength = 104, deckBottom = 11.6f, deckTop = 13.1f, lampTop = 18;
  const Brush concrete{0xD6C4A6, Surface::Concrete}, lampPost{0x4F6A70};
  piece.bridges.push_back({.z = z, .top = lampTop});
  SetOriginAtRoadLevel(z, 0);
  props.Box({bridgeMiddle, deckBottom, 0}, {deckLength, 1.5f, 11}, concrete);
  AddBridgeEnds({9, 4.2f, 10});
  for (float parapetZ : {-5.2f, 5.2f}) {
    props.Box({bridgeMiddle, deckTop, parapetZ}, {deckLength, 1, .4f}, concrete);
    for (float x = -30; x <= 34; x += 8) {
      props.Beam({x, deckTop + .9f, parapetZ}, {x, lampTop - .5f, parapetZ}, .14f, lampPost);
      props.Box({x, lampTop - .6f, parapetZ}, {.5f, .6f, .5f}, {0xFFE0A8, Surface::Glow});
    }
  }
  AddArch(course.ExtraWidth(z));
}

// Adds the arch below a bridge, and its piers behind the walls, out of reach of cars.
void RiverProps::AddArch(float extraWidth) {
  constexpr float front = -4.5f, back = 4.5f;  // z of its faces
  constexpr float wallTop = 11.7f;             // slightly inside the deck
  const Brush concrete{0xD6C4A6, Surface::Concrete};
  for (float pierX : {-16 - extraWidth, 21 + extraWidth}) props.Box({pierX, -.5f, 0}, {2, 12.2f, 9}, concrete);

  constexpr int segments = 8;
  const auto archPoint = [=](int i, float pointZ) {
    constexpr float middle = 2.6f, halfWidth = 17.6f, foot = 6.6f, rise = 4.6f;
    const float angle = halfTurn * float(i) / segments;
    return Vector3(middle - std::cos(angle) * (halfWidth + extraWidth), foot + std::sin(angle) * rise, pointZ);
  };
  for (int i = 0; i < segments; ++i) {
    const Vector3 left = archPoint(i, front), right = archPoint(i + 1, front);
    props.Quad(left, right, archPoint(i + 1, back), archPoint(i, back), concrete);           // underside
    props.Quad(left, {left.x, wallTop, front}, {right.x, wallTop, front}, right, concrete);  // wall above the arch
  }
}

// Adds a footbridge that hangs from a mast on one of the banks. The mast leans away from the river.
void RiverProps::AddCableBridge(float z) {
  constexpr float deckBottom = 10.8f, mastTop = 40;
  constexpr float cableTop = 20;  // roughly, above the road
  const Brush white{0xECE8DE};
  const float side = dice.Side(), mastX = side < 0 ? -33 : 38;
  piece.bridges.push_back({.z = z, .top = cableTop});
  SetOriginAtRoadLevel(z, 0);
  AddFootbridgeDeck(deckBottom, /*thickness=*/.6f);
  for (float railZ : {-2.1f, 2.1f}) props.Box({bridgeMiddle, deckBottom + 1.6f, railZ}, {92, .14f, .14f}, white);

  // The mast has two legs, which meet at its top. Eight cables lead from each leg to the deck.
  for (float legZ : {-2.6f, 2.6f}) {
    props.Beam({mastX, 7.5f, legZ}, {mastX + side * 7, mastTop, legZ * .2f}, 1.3f, white);
    for (int i = 1; i <= 8; ++i) {
      const Vector3 onDeck(mastX - side * 7.4f * float(i), deckBottom + .5f, legZ * .8f);
      const Vector3 onMast(mastX + side * (3 + .5f * float(i)), 22 + 2.2f * float(i), legZ * .4f);
      props.Beam(onDeck, onMast, .16f, white);
    }
  }
  AddBridgeEnds({7, 3.4f, 5});
}

// Adds a footbridge between two steel trusses.
void RiverProps::AddTrussBridge(float z) {
  constexpr float lowerY = 10.8f, upperY = 15;         // of the beams
  constexpr float left = -32, right = 36, bay = 8.5f;  // x of the upper beams' ends; distance between two joints
  const Brush steel{0x2F7F86};
  piece.bridges.push_back({.z = z, .top = upperY + .5f});
  SetOriginAtRoadLevel(z, 0);
  AddFootbridgeDeck(/*bottom=*/10.6f, /*thickness=*/.4f);

  // Two beams on each side, joined by a zigzag of struts
  for (float sideZ : {-2.2f, 2.2f}) {
    props.Beam({-44, lowerY, sideZ}, {48, lowerY, sideZ}, .7f, steel);
    props.Beam({left, upperY, sideZ}, {right, upperY, sideZ}, .6f, steel);
    for (float x = left; x < right; x += bay) {
      props.Beam({x, upperY, sideZ}, {x + bay / 2, lowerY, sideZ}, .35f, steel);
      props.Beam({x + bay / 2, lowerY, sideZ}, {x + bay, upperY, sideZ}, .35f, steel);
    }
  }
  for (float x = left; x <= right; x += 2 * bay) props.Beam({x, upperY, -2.2f}, {x, upperY, 2.2f}, .4f, steel);  // above the deck
  AddBridgeEnds({7, 3.2f, 5});
}

// Adds the deck of a footbridge, with a glowing underside.
void RiverProps::AddFootbridgeDeck(float bottom, float thickness) {
  props.Box({bridgeMiddle, bottom, 0}, {92, thickness, 4.4f}, {0xB8AC94});
  props.Box({bridgeMiddle, bottom - .1f, 0}, {70, .1f, 4.2f}, ceiling);
}

// Adds the blocks on top of both banks in which a bridge ends.
void RiverProps::AddBridgeEnds(const Vector3& size) {
  constexpr float left = -36, right = 42, bankHeight = 7.5f;
  for (float x : {left, right}) props.Box({x, bankHeight, 0}, size, {0xD6C4A6, Surface::Concrete});
}

// ---- the banks, and what is above them

void RiverProps::AddMuralsAndDrains(float side) {
  RiverBank bank(*this);
  constexpr float longestMural = 52;
  constexpr float room = 62;  // that a mural needs, free from the murals of bends
  for (float z = dice.Between(4, 30); z < course.length - longestMural; z += dice.Between(62, 86))
    if (!IsOuterSideOfSweep(course, side, z, z + room)) bank.AddMural(side, z);
  for (float z = dice.Between(30, 60); z < course.length - 10; z += dice.Between(70, 120)) bank.AddOutlet(side, z);
}

// Adds houses behind the bank, but none below a railway.
void RiverProps::AddHouses(float side, std::optional<float> railwayZ) {
  constexpr float roomForTrains = 16;  // on each side of the railway
  for (float z = dice.Between(4, 14); z < course.length - 12; z += dice.Between(38, 54)) {
    const bool isFree = !railwayZ || std::abs(z - *railwayZ) > roomForTrains;
    if (!isFree) continue;
    SetOriginOnGround(z, side * dice.Between(50, 58));
    AddRiverHouse();
  }
}

void RiverProps::AddBillboards(float side) {
  for (float z = dice.Between(40, 90); z < course.length - 10; z += dice.Between(100, 150)) {
    SetOriginOnGround(z, side * 35.5f);
    AddBillboard(Vector3(0), /*mastHeight=*/5.5f, {12, 5}, dice.Next());
  }
}

void RiverProps::AddPalms() {
  for (int i = 0; i < 7; ++i) {
    const float side = dice.Side();
    const float height = dice.Between(9, 15);
    const float d = side * dice.Between(35, 40), z = dice.Between(8, course.length - 8);
    AddPalm(z, d, height);
  }
}

// ---- houses. Little more than their upper floor and their roof is visible from the river.

void RiverProps::AddRiverHouse() {
  static constexpr uint32_t walls[] = {0xCFA67A, 0xAC7660, 0x8FB0A6, 0xE0D2B6, 0x94786C, 0x98A8B8};
  static constexpr uint32_t roofs[] = {0x96523E, 0x6B4A44, 0x4E6470};
  const uint32_t color = dice.OneOf(walls);
  const Brush roof{dice.OneOf(roofs)};
  const Brush wall = Brush::Facade(color, {.style = dice.Between(.55f, 1), .litWindows = .3f});
  const HousePaint paint{.wall = wall, .plainWall = {Shade(color, .8f)}, .roof = roof};
  enum class House { Gabled, Factory, Flats };
  switch (House(dice.Pick(3))) {
    case House::Gabled: AddGabledHouse(paint); break;
    case House::Factory: AddFactory(paint); break;
    case House::Flats: AddFlats(paint); break;
  }
}

void RiverProps::AddGabledHouse(const HousePaint& paint) {
  const float depth = dice.Between(13, 19), height = dice.Between(7.5f, 10.5f), width = dice.Between(11, 15);
  props.Box({0, -buriedDepth, 0}, {width, height, depth}, paint.wall, paint.roof);
  AddGable({0, height - buriedDepth, 0}, {width, dice.Between(3, 4.5f), depth}, paint.roof, paint.plainWall);
}

// Adds a factory with a saw-tooth roof.
void RiverProps::AddFactory(const HousePaint& paint) {
  constexpr float toothLength = 7, toothHeight = 3.6f, width = 16;
  const int teeth = 3 + dice.Pick(2);
  const float height = dice.Between(7, 9), depth = toothLength * float(teeth);
  props.Box({0, -buriedDepth, 0}, {width, height, depth}, paint.wall, paint.plainWall);

  // Each tooth of the roof is steep at its front, and slopes down to its back.
  const float low = height - buriedDepth, high = low + toothHeight;
  constexpr float left = -width / 2, right = width / 2;
  for (int i = 0; i < teeth; ++i) {
    const float front = -depth / 2 + toothLength * float(i), back = front + toothLength;
    props.Quad({left, low, front}, {left, high, front}, {right, high, front}, {right, low, front}, {0x5C7480});  // window
    props.Quad({left, high, front}, {left, low, back}, {right, low, back}, {right, high, front}, paint.roof);
    props.Triangle({left, low, back}, {left, high, front}, {left, low, front}, paint.plainWall);
    props.Triangle({right, low, front}, {right, high, front}, {right, low, back}, paint.plainWall);
  }
}

// Adds a block of flats with a cornice, and a water tank on the roof.
void RiverProps::AddFlats(const HousePaint& paint) {
  const float depth = dice.Between(14, 22), height = dice.Between(11, 19), width = dice.Between(13, 18);
  props.Box({0, -buriedDepth, 0}, {width, height, depth}, paint.wall, paint.plainWall);
  props.Box({0, height - buriedDepth, 0}, {width + 1, .7f, depth + 1}, {0xEFE3C8}, paint.plainWall);
  const Vector3 tank(0, height, depth * dice.Between(-.25f, .25f));
  props.Column(tank, 1.9f, 1.9f, 4, 6, {0x8A5F48}, Ends::Open);
  props.Column(tank + Vector3(0, 4, 0), 2.2f, .1f, 1.3f, 6, {0x5A4A44}, Ends::Open);  // its roof
}

void RiverProps::Add() {
  if (course.sweep) RiverBank(*this).AddBendMurals();
  const std::optional<float> railwayZ = AddBridge();
  PlaceEvery(10, 20, [&](float z) { AddLampPost(z, /*side=*/-1, /*distance=*/27.6f, {.height = 7, .color = 0xFFE0A8}); });
  AddMarkers(/*distance=*/9.8f);
  for (float side : {-1.f, 1.f}) {
    AddMuralsAndDrains(side);
    AddHouses(side, railwayZ);
    AddBillboards(side);
  }
  AddPalms();
}

void AddRiverProps(const Site& site) { RiverProps(site).Add(); }

}  // namespace content
