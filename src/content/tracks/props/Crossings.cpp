// Bridges, arches and conveyors that cross roads in several areas. Lengths are in m. The origin is the road's middle: x to the
// right, y up, z along the road.
#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Thinning.h"

namespace content {

// ---- gantries

// Returns the distance from the road's edge to the legs of a gantry, which stand behind the walls.
static float GantryLegDistance(const AreaStyle& style) {
  constexpr float minDistance = 3, behindWall = .4f;
  const float wall = std::max(style.WallDistance(-1), style.WallDistance(1));
  return std::max(minDistance, wall + behindWall - Course::halfRoadWidth);
}

void CommonProps::AddGantry(float z, const Gantry& gantry) {
  constexpr float lowerBeam = 9.4f, upperBeam = 10.5f, signBottom = 8.5f;  // heights; jumping cars and the camera pass below
  const Brush metal{gantry.steel};
  const float legDistance = GantryLegDistance(course.style);
  for (float side : {-1.f, 1.f}) {
    SetOriginAtRoadLevel(z, side * (Course::halfRoadWidth + legDistance));
    const size_t firstVertex = props.Target().vertices.size();
    props.Box({0, -1, 0}, {.5f, upperBeam + 1.1f, .5f}, metal);
    ThinNearCamera(props, firstVertex);
  }

  // Two beams across the road, joined by a zigzag of struts
  SetOriginAtRoadLevel(z, 0);
  const float halfSpan = course.HalfWidth(z) + legDistance;
  for (float y : {lowerBeam, upperBeam}) props.Beam({-halfSpan, y, 0}, {halfSpan, y, 0}, .22f, metal);
  const float zigzagWidth = halfSpan / 5;
  for (float x = -halfSpan; x < halfSpan - 1; x += zigzagWidth) {
    const float middle = x + zigzagWidth / 2;
    props.Beam({x, lowerBeam, 0}, {middle, upperBeam, 0}, .1f, metal);
    props.Beam({middle, upperBeam, 0}, {x + zigzagWidth, lowerBeam, 0}, .1f, metal);
  }

  constexpr float signSpacing = 6.2f;
  for (int i = 0; i < gantry.signs; ++i) {
    const float x = (float(i) - float(gantry.signs - 1) / 2) * signSpacing;
    const Brush board = SignBrush(i % 2 ? 0x1E4F96 : 0x176B45, Board::Exit, course.seed * 3 + uint32_t(i));
    props.Box({x, signBottom, -.4f}, {5.4f, 2.9f, .12f}, board, metal);
  }
}

// ---- bridges. They are longer than the player can see.

static constexpr float bridgeLength = 260;
static constexpr float pierSpacing = 44, lastPier = 110;  // lastPier: from the road's middle
static constexpr float ceilingWidth = 41;                 // of the glowing underside, between the two inner piers

void CommonProps::AddRailway(float z, const Crossing& crossing) {
  const auto& [height, ground] = crossing;
  constexpr float trainTop = 7;  // above the bridge's underside
  const Train train = dice.Chance(.5f) ? Train::Cargo : Train::Passengers;
  const Brush girder{train == Train::Cargo ? 0x8A4A36u : 0x3F6A62u}, stone{0xB4A898, Surface::Concrete}, track{0x2E3238};
  piece.bridges.push_back({.z = z, .top = height + trainTop});
  SetOriginAtRoadLevel(z, 0);

  // Girders with ribs. Further out, the ribs would hardly be visible.
  constexpr float girderHeight = 1.9f, lastRib = 44;
  for (float offsetZ : {-2.6f, 2.6f}) {
    props.Box({0, height, offsetZ}, {bridgeLength, girderHeight, .35f}, girder);
    for (float x = -lastRib; x <= lastRib; x += 8) props.Box({x, height, offsetZ}, {.35f, girderHeight, .8f}, girder);
  }
  props.Box({0, height + .5f, 0}, {bridgeLength, .5f, 5}, track);
  props.Box({0, height + .4f, 0}, {ceilingWidth, .1f, 4.8f}, ceiling);

  // Piers, which keep their distance from a wider road
  for (float usualX = -lastPier; usualX <= lastPier; usualX += pierSpacing) {
    const float x = usualX + std::copysign(course.ExtraWidth(z), usualX);
    props.Box({x, ground, 0}, {2, height - 1 - ground, 4.4f}, stone);
    props.Box({x, height - 1, 0}, {3, 1, 7}, stone);
  }
  AddTrain(height + girderHeight, train);
}

static constexpr float wagonLength = 17;

void CommonProps::AddTrain(float floor, Train kind) {
  constexpr float spacing = wagonLength + 1;
  const float first = dice.Between(-100, -30);
  const int wagons = 5 + dice.Pick(3);
  const float last = first + spacing * float(wagons);
  for (float x = first; x < last; x += spacing) {
    props.Box({x, floor - .7f, 0}, {wagonLength, .7f, 2.6f}, {0x2E3238});  // chassis
    if (kind == Train::Cargo) AddCargoWagon({x, floor, 0});
    else AddPassengerWagon({x, floor, 0});
  }
}

void CommonProps::AddPassengerWagon(const Vector3& base) {
  const Brush windows = Brush::Facade(0xD8DCDC, {.style = .8f, .litWindows = .9f}), roof{0x9AA0A4}, red{0xD8452C};
  props.Box(base, {wagonLength, 3.2f, 2.9f}, windows, roof);
  props.Box(base + Vector3(0, .3f, 0), {wagonLength - .2f, .5f, 3}, red);  // stripe
}

// Adds a container or a tank.
void CommonProps::AddCargoWagon(const Vector3& base) {
  static constexpr uint32_t colors[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x5A6E48};
  const Brush container{dice.OneOf(colors), Surface::Ribbed};
  const bool isTank = dice.Chance(.3f);
  if (isTank) props.Pipe(base + Vector3(-8, 1.3f, 0), base + Vector3(8, 1.3f, 0), 1.4f, 8, {0xD3CBB4}, Ends::Closed);
  else props.Box(base, {wagonLength - 1, 2.7f, 2.5f}, container);
}

void CommonProps::AddOverpass(float z, const Crossing& crossing) {
  const auto& [height, ground] = crossing;
  constexpr float roadThickness = 1.4f, lampTop = 8;  // lampTop: above the bridge's underside
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  piece.bridges.push_back({.z = z, .top = height + lampTop});
  SetOriginAtRoadLevel(z, 0);

  // The road with its parapets
  props.Box({0, height, 0}, {bridgeLength, roadThickness, 11}, concrete);
  for (float offsetZ : {-5.3f, 5.3f}) props.Box({0, height + roadThickness, offsetZ}, {bridgeLength, .8f, .4f}, concrete);

  // Lamps below the bridge, and the ceiling that they light. Without them, the player would drive below a black slab.
  props.Box({0, height - .1f, 0}, {ceilingWidth, .1f, 10.8f}, ceiling);
  for (float x : {-6.f, 0.f, 6.f}) props.Box({x, height - .2f, 0}, {.5f, .1f, 6}, {0xFFE6BE, Surface::Glow});

  // Piers
  constexpr float capHeight = 2.5f;
  for (float x = -lastPier; x <= lastPier; x += pierSpacing) {
    props.Box({x, ground, 0}, {2.6f, height - capHeight - ground, 3}, concrete);
    props.Box({x, height - capHeight, 0}, {3, capHeight, 9}, concrete);
  }

  // Lamp posts on the bridge
  for (float x = -100; x < 110; x += 25) {
    props.Beam({x, height + roadThickness, 5.2f}, {x, height + 7.5f, 5.2f}, .18f, {0x4C525C});
    props.Box({x, height + 7.4f, 4.4f}, {.5f, .16f, 1.5f}, {0xFFD9A0, Surface::Glow});
  }
}

// ---- arches and conveyors

// Adds an arch of stone or ice over the road.
void CommonProps::AddNaturalArch(float z, float halfWidth, const Brush& rock) {
  constexpr int segments = 10;
  constexpr float thickness = 3.6f;
  constexpr float innerHeight = 11;  // from the feet to the top of the arch's underside
  constexpr float buriedDepth = 1.5f;
  const Brush underside{Mix(rock.color, 0xFFFFFF, .5f), rock.surface};  // lit by the ground
  halfWidth += course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);

  // Returns a point of the arch. i: number of the segment's end, from the left foot; outward: distance from the inner face
  const auto archPoint = [&](int i, float outward, float offsetZ) {
    const float angle = halfTurn * float(i) / segments;
    const float roughness = 1 + .07f * Noise(float(i) * 1.3f, offsetZ, course.seed);
    const float widening = 1 + .35f * std::abs(std::cos(angle));  // towards its feet
    const float x = -std::cos(angle) * (halfWidth + outward) * roughness;
    const float y = std::sin(angle) * (innerHeight + outward * .8f) * roughness - buriedDepth;
    return Vector3(x, y, offsetZ * widening);
  };

  constexpr float innerZ = 5, outerZ = 4;  // half of its extent along the road, at the inner and at the outer face
  for (int i = 0; i < segments; ++i) {
    const Vector3 frontInner = archPoint(i, 0, -innerZ), nextFrontInner = archPoint(i + 1, 0, -innerZ);
    const Vector3 frontOuter = archPoint(i, thickness, -outerZ), nextFrontOuter = archPoint(i + 1, thickness, -outerZ);
    const Vector3 backInner = archPoint(i, 0, innerZ), nextBackInner = archPoint(i + 1, 0, innerZ);
    const Vector3 backOuter = archPoint(i, thickness, outerZ), nextBackOuter = archPoint(i + 1, thickness, outerZ);
    props.Quad(frontOuter, nextFrontOuter, nextFrontInner, frontInner, rock);
    props.Quad(frontInner, nextFrontInner, nextBackInner, backInner, underside);
    props.Quad(backOuter, nextBackOuter, nextFrontOuter, frontOuter, rock);  // top
    props.Quad(backInner, nextBackInner, nextBackOuter, backOuter, rock);
  }
}

// Adds a closed conveyor, from its loading point on the left up to the store on the right.
void CommonProps::AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint) {
  const Brush coat{paint, Surface::Ribbed}, steel{0x56605C}, lit{0xFFD08A, Surface::Glow};
  // Returns a point at a fraction of the conveyor's length. height: above its middle
  const auto point = [&](float fraction, float height, float offsetZ) {
    const Vector2 position = Lerp(from, to, fraction);
    return Vector3(position.x, position.y + height, offsetZ);
  };
  constexpr float overRoad = .6f;  // fraction of the conveyor's length, roughly above the road's right edge
  constexpr float roofHeight = 4;  // above the conveyor's middle, at least
  piece.bridges.push_back({.z = z, .top = Lerp(from, to, overRoad).y + roofHeight});
  SetOriginAtRoadLevel(z, 0);
  props.Beam(point(0, 0, 0), point(1, 0, 0), 3.4f, coat);

  constexpr int sections = 12;  // with a lit window between each two
  for (int i = 1; i < sections; ++i)
    props.Beam(point((float(i) - .25f) / sections, .5f, -1.74f), point((float(i) + .25f) / sections, .5f, -1.74f), .5f, lit);
  for (float fraction : {.12f, .88f}) {  // supports
    const Vector3 top = point(fraction, -1.5f, 0);
    for (float x : {-2.f, 2.f}) props.Beam({top.x + x, -.5f, 0}, top, .5f, steel);
  }
}

}  // namespace content
