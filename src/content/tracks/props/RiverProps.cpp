#include <algorithm>
#include <cmath>
#include <optional>
#include "content/tracks/props/RiverBank.h"

namespace content {
namespace {

// The river bed is wider on the right, so the middle of each bridge is 2 to 3 m to the right of the road's.
constexpr float bridgeMiddle = 2, bridgeEnds[] = {-36, 42};  // m to the right of the road's middle; the ends are on the banks
constexpr float bankHeight = 7.5f;                           // m, where bridges end
constexpr float buried = .5f;  // how deep houses reach into the ground, in m, since the ground is uneven

// Adds what stands at a river: bridges, murals on the banks, and the houses and palms above them.
class RiverProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  struct HouseColors {
    Brush wall, plain, roof;  // plain: walls without windows
  };
  void AddArchBridge(float z);
  void AddCableBridge(float z);
  void AddTruss(float z);
  void AddFootbridgeDeck(float height, float thickness);
  void AddBridgeEnds(const Vector3& size);
  void AddBank(float side, std::optional<float> railwayZ);
  void AddRiverHouse(float z, float d);
  void AddGabledHouse(const HouseColors& colors);  // this function and those below add a house at the origin
  void AddFactory(const HouseColors& colors);
  void AddFlats(const HouseColors& colors);
};

}  // namespace

// Adds a bridge on round arches, with lamps along the top.
void RiverProps::AddArchBridge(float z) {
  const Brush concrete{0xD6C4A6, Surface::Concrete}, rail{0x4F6A70};
  const float extraWidth = course.ExtraWidth(z);
  piece.bridges.push_back({.z = z, .top = 18});
  SetOriginAtRoadLevel(z, 0);

  // The deck, its ends on the banks, and the parapets with their lamps.
  constexpr float deckLength = 104, deckBottom = 11.6f, deckTop = 13.1f;  // m
  props.Box({bridgeMiddle, deckBottom, 0}, {deckLength, 1.5f, 11}, concrete);
  AddBridgeEnds({9, 4.2f, 10});
  for (float offsetZ : {-5.2f, 5.2f}) {
    props.Box({bridgeMiddle, deckTop, offsetZ}, {deckLength, 1, .4f}, concrete);
    for (float x = -30; x <= 34; x += 8) {
      props.Beam({x, 14, offsetZ}, {x, 17.5f, offsetZ}, .14f, rail);
      props.Box({x, 17.4f, offsetZ}, {.5f, .6f, .5f}, {0xFFE0A8, Surface::Glow});
    }
  }

  // The piers stand behind the walls, out of reach of cars.
  for (float pier : {-16 - extraWidth, 21 + extraWidth}) props.Box({pier, -.5f, 0}, {2, 12.2f, 9}, concrete);

  // The arch between the piers: its underside, and the wall above it.
  constexpr int segments = 8;
  constexpr float wallTop = 11.7f;  // m; slightly inside the deck
  const auto archPoint = [=](int i, float offsetZ) {
    constexpr float archMiddle = 2.6f, halfWidth = 17.6f, foot = 6.6f, rise = 4.6f;  // m
    const float angle = halfTurn * float(i) / segments;
    return Vector3(archMiddle - std::cos(angle) * (halfWidth + extraWidth), foot + std::sin(angle) * rise, offsetZ);
  };
  for (int i = 0; i < segments; ++i) {
    const Vector3 left = archPoint(i, -4.5f), right = archPoint(i + 1, -4.5f);
    props.Quad(left, right, archPoint(i + 1, 4.5f), archPoint(i, 4.5f), concrete);
    props.Quad(left, {left.x, wallTop, -4.5f}, {right.x, wallTop, -4.5f}, right, concrete);
  }
}

// Adds the ends of a bridge, which lie on the banks.
void RiverProps::AddBridgeEnds(const Vector3& size) {
  for (float end : bridgeEnds) props.Box({end, bankHeight, 0}, size, {0xD6C4A6, Surface::Concrete});
}

// Adds the deck of a footbridge, with a glowing underside. height: of the deck's underside
void RiverProps::AddFootbridgeDeck(float height, float thickness) {
  props.Box({bridgeMiddle, height, 0}, {92, thickness, 4.4f}, {0xB8AC94});
  props.Box({bridgeMiddle, height - .1f, 0}, {70, .1f, 4.2f}, ceiling);
}

// Adds a footbridge that hangs from a single mast.
void RiverProps::AddCableBridge(float z) {
  constexpr float height = 10.8f, top = 40;  // m
  const Brush white{0xECE8DE};
  const float side = dice.Side(), mastX = side < 0 ? -33 : 38;
  piece.bridges.push_back({.z = z, .top = 20});
  SetOriginAtRoadLevel(z, 0);
  // The deck with its railings.
  AddFootbridgeDeck(height, /*thickness=*/.6f);
  for (float offsetZ : {-2.1f, 2.1f}) props.Box({bridgeMiddle, height + 1.6f, offsetZ}, {92, .14f, .14f}, white);
  // The mast, and the cables from it to the deck.
  for (float offsetZ : {-2.6f, 2.6f}) {
    props.Beam({mastX, 7.5f, offsetZ}, {mastX + side * 7, top, offsetZ * .2f}, 1.3f, white);
    for (int i = 1; i < 9; ++i) {
      const Vector3 onDeck(mastX - side * 7.4f * float(i), height + .5f, offsetZ * .8f);
      const Vector3 onMast(mastX + side * (3 + .5f * float(i)), 22 + 2.2f * float(i), offsetZ * .4f);
      props.Beam(onDeck, onMast, .16f, white);
    }
  }
  AddBridgeEnds({7, 3.4f, 5});
}

// Adds a steel footbridge from bank to bank.
void RiverProps::AddTruss(float z) {
  const Brush steel{0x2F7F86};
  piece.bridges.push_back({.z = z, .top = 15.5f});
  SetOriginAtRoadLevel(z, 0);
  AddFootbridgeDeck(/*height=*/10.6f, /*thickness=*/.4f);
  // On each side two beams, joined by a zigzag of struts.
  for (float offsetZ : {-2.2f, 2.2f}) {
    props.Beam({-44, 10.8f, offsetZ}, {48, 10.8f, offsetZ}, .7f, steel);
    props.Beam({-32, 15, offsetZ}, {36, 15, offsetZ}, .6f, steel);
    for (float x = -32; x < 36; x += 8.5f) {
      props.Beam({x, 15, offsetZ}, {x + 4.25f, 10.8f, offsetZ}, .35f, steel);
      props.Beam({x + 4.25f, 10.8f, offsetZ}, {x + 8.5f, 15, offsetZ}, .35f, steel);
    }
  }
  // Struts above the deck.
  for (float x : {-32.f, -15.f, 2.f, 19.f, 36.f}) props.Beam({x, 15, -2.2f}, {x, 15, 2.2f}, .4f, steel);
  AddBridgeEnds({7, 3.2f, 5});
}

// Adds a house behind the bank: little more than its upper floor and its roof is visible from the river.
void RiverProps::AddRiverHouse(float z, float d) {
  static constexpr uint32_t walls[] = {0xCFA67A, 0xAC7660, 0x8FB0A6, 0xE0D2B6, 0x94786C, 0x98A8B8};
  static constexpr uint32_t roofs[] = {0x96523E, 0x6B4A44, 0x4E6470};
  const uint32_t color = dice.OneOf(walls);
  const Brush roof{dice.OneOf(roofs)};
  const Brush wall = Brush::Facade(color, {.style = dice.Between(.55f, 1), .litWindows = .3f});
  const HouseColors colors{.wall = wall, .plain = {Shade(color, .8f)}, .roof = roof};
  SetOriginOnGround(z, d);
  enum class House { Gabled, Factory, Flats };
  switch (House(dice.Pick(3))) {
    case House::Gabled: AddGabledHouse(colors); break;
    case House::Factory: AddFactory(colors); break;
    case House::Flats: AddFlats(colors); break;
  }
}

void RiverProps::AddGabledHouse(const HouseColors& colors) {
  const float depth = dice.Between(13, 19), height = dice.Between(7.5f, 10.5f), width = dice.Between(11, 15);
  props.Box({0, -buried, 0}, {width, height, depth}, colors.wall, colors.roof);
  AddGable({0, height - buried, 0}, {width, dice.Between(3, 4.5f), depth}, colors.roof, colors.plain);
}

// Adds a factory with a saw-tooth roof.
void RiverProps::AddFactory(const HouseColors& colors) {
  constexpr float toothLength = 7, toothHeight = 3.6f, width = 16;  // m
  const int teeth = 3 + dice.Pick(2);
  const Vector3 size(width, dice.Between(7, 9), toothLength * float(teeth));
  props.Box({0, -buried, 0}, size, colors.wall, colors.plain);
  const float bottom = size.y - buried, top = bottom + toothHeight, x = size.x / 2;
  for (int i = 0; i < teeth; ++i) {  // each tooth of the roof has a window, a slope, and two ends
    const float from = -size.z / 2 + toothLength * float(i), to = from + toothLength;
    props.Quad({-x, bottom, from}, {-x, top, from}, {x, top, from}, {x, bottom, from}, {0x5C7480});
    props.Quad({-x, top, from}, {-x, bottom, to}, {x, bottom, to}, {x, top, from}, colors.roof);
    props.Triangle({-x, bottom, to}, {-x, top, from}, {-x, bottom, from}, colors.plain);
    props.Triangle({x, bottom, from}, {x, top, from}, {x, bottom, to}, colors.plain);
  }
}

// Adds a block of flats with a cornice, and a water tank on the roof.
void RiverProps::AddFlats(const HouseColors& colors) {
  const float depth = dice.Between(14, 22), height = dice.Between(11, 19), width = dice.Between(13, 18);
  props.Box({0, -buried, 0}, {width, height, depth}, colors.wall, colors.plain);
  props.Box({0, height - buried, 0}, {width + 1, .7f, depth + 1}, {0xEFE3C8}, colors.plain);
  const Vector3 tank(0, height, depth * dice.Between(-.25f, .25f));
  props.Column(tank, 1.9f, 1.9f, 4, 6, {0x8A5F48}, Ends::Open);
  props.Column(tank + Vector3(0, 4, 0), 2.2f, .1f, 1.3f, 6, {0x5A4A44}, Ends::Open);
}

// Adds what is on one of the river's banks and behind it. railwayZ: position of a railway bridge, if there is one
void RiverProps::AddBank(float side, std::optional<float> railwayZ) {
  // Murals and drains
  RiverBank bank(*this);
  constexpr float longestMural = 52, room = 62;  // m; room: between the murals of bends
  for (float z = dice.Between(4, 30); z < course.length - longestMural; z += dice.Between(62, 86))
    if (!IsOuterSideOfSweep(course, side, z, z + room)) bank.AddMural(side, z);
  for (float z = dice.Between(30, 60); z < course.length - 10; z += dice.Between(70, 120)) bank.AddOutlet(side, z);

  // Houses and billboards
  constexpr float roomForTrains = 16;  // m that stay free on each side of the railway
  for (float z = dice.Between(4, 14); z < course.length - 12; z += dice.Between(38, 54))
    if (!railwayZ || std::abs(z - *railwayZ) > roomForTrains) AddRiverHouse(z, side * dice.Between(50, 58));
  for (float z = dice.Between(40, 90); z < course.length - 10; z += dice.Between(100, 150)) {
    SetOriginOnGround(z, side * 35.5f);
    AddBillboard(Vector3(0), /*mastHeight=*/5.5f, {12, 5}, dice.Next());
  }
}

void RiverProps::Add() {
  if (course.sweep) RiverBank(*this).AddBendMurals();
  const float bridge = LandmarkZ(course, .62f);
  enum class Bridge { Cable, Arch, Railway, Truss };
  const Bridge kind = Bridge(PickKind(course, course.sweep ? 2 : 4));  // only the first two fit over a sweep
  switch (kind) {
    case Bridge::Cable: AddCableBridge(bridge); break;
    case Bridge::Arch: AddArchBridge(bridge); break;
    case Bridge::Railway: AddRailway(bridge, {.height = 10.4f, .ground = 0}); break;
    case Bridge::Truss: AddTruss(bridge); break;
  }
  PlaceEvery(10, 20, [&](float z) { AddLampPost(z, -1, 27.6f, {.height = 7, .color = 0xFFE0A8}); });
  AddMarkers(9.8f);
  const std::optional<float> railwayZ = kind == Bridge::Railway ? std::optional(bridge) : std::nullopt;
  for (float side : {-1.f, 1.f}) AddBank(side, railwayZ);
  for (int i = 0; i < 7; ++i) {
    const float side = dice.Side();
    const float height = dice.Between(9, 15), d = side * dice.Between(35, 40), z = dice.Between(8, course.length - 8);
    AddPalm(z, d, height);
  }
}

void AddRiverProps(const Site& site) { RiverProps(site).Add(); }

}  // namespace content
