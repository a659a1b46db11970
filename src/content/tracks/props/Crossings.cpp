// Bridges, arches and conveyors that cross roads in several areas.
#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"

namespace content {

// Bridges are longer than the player can see. Their piers stand at regular distances from the road's middle.
static constexpr float pierSpacing = 44, lastPier = 110;  // m
static constexpr float ceilingWidth = 41;                 // m; width of the glowing underside, between the two inner piers

// Adds a steel frame over the road that carries direction signs.
void CommonProps::AddGantry(float z, const Gantry& gantry) {
  constexpr float minDistance = 3;                                         // m from the road's edge to the legs
  constexpr float behindWall = .4f;                                        // m from the wall to the legs behind it
  constexpr float lowerBeam = 9.4f, upperBeam = 10.5f, signBottom = 8.5f;  // m; jumping cars and the camera pass below
  const float wall = std::max(course.style.WallDistance(-1), course.style.WallDistance(1));
  const float distance = std::max(minDistance, wall + behindWall - Course::halfRoadWidth);  // m from the road
  const float halfSpan = course.HalfWidth(z) + distance;

  const Brush metal{gantry.steel};
  for (float side : {-1.f, 1.f}) {
    SetOriginAtRoadLevel(z, side * (Course::halfRoadWidth + distance));
    const size_t firstVertex = props.Target().vertices.size();
    props.Box({0, -1, 0}, {.5f, upperBeam + 1.1f, .5f}, metal);
    ThinNearCamera(props, firstVertex);
  }

  SetOriginAtRoadLevel(z, 0);
  // Two beams across the road, joined by a zigzag of struts.
  for (float h : {lowerBeam, upperBeam}) props.Beam({-halfSpan, h, 0}, {halfSpan, h, 0}, .22f, metal);
  for (float x = -halfSpan; x < halfSpan - 1; x += halfSpan / 5) {
    props.Beam({x, lowerBeam, 0}, {x + halfSpan / 10, upperBeam, 0}, .1f, metal);
    props.Beam({x + halfSpan / 10, upperBeam, 0}, {x + halfSpan / 5, lowerBeam, 0}, .1f, metal);
  }

  for (int i = 0; i < gantry.signs; ++i) {
    const float x = (float(i) - float(gantry.signs - 1) / 2) * 6.2f;
    const Brush board = SignBrush(i % 2 ? 0x1E4F96 : 0x176B45, Board::Exit, course.seed * 3 + uint32_t(i));
    props.Box({x, signBottom, -.4f}, {5.4f, 2.9f, .12f}, board, metal);
  }
}

// Adds a girder bridge with a train on it.
void CommonProps::AddRailway(float z, const Crossing& crossing) {
  const auto [height, ground] = crossing;
  constexpr float length = 260;  // m
  const bool isCargo = dice.Chance(.5f);
  const Brush girder{isCargo ? 0x8A4A36u : 0x3F6A62u}, pier{0xB4A898, Surface::Concrete}, track{0x2E3238};
  constexpr float trainTop = 7;  // m above the bridge's underside
  piece.bridges.push_back({.z = z, .top = height + trainTop});
  SetOriginAtRoadLevel(z, 0);
  constexpr float visibleHalfLength = 44;  // m; further out, the girders have no ribs
  for (float offsetZ : {-2.6f, 2.6f}) {    // girders
    props.Box({0, height, offsetZ}, {length, 1.9f, .35f}, girder);
    for (float x = -visibleHalfLength; x <= visibleHalfLength; x += 8) props.Box({x, height, offsetZ}, {.35f, 1.9f, .8f}, girder);
  }
  props.Box({0, height + .5f, 0}, {length, .5f, 5}, track);
  props.Box({0, height + .4f, 0}, {ceilingWidth, .1f, 4.8f}, ceiling);
  for (float baseX = -lastPier; baseX <= lastPier; baseX += pierSpacing) {
    const float x = baseX + std::copysign(course.ExtraWidth(z), baseX);
    props.Box({x, ground, 0}, {2, height - 1 - ground, 4.4f}, pier);
    props.Box({x, height - 1, 0}, {3, 1, 7}, pier);
  }
  AddTrain(height + 1.9f, isCargo);
}

// Adds a train across the road. floor: m above the origin
void CommonProps::AddTrain(float floor, bool isCargo) {
  constexpr float wagonLength = 17, step = wagonLength + 1;  // m
  static constexpr uint32_t loads[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x5A6E48};
  const float first = dice.Between(-100, -30);
  const int wagons = 5 + dice.Pick(3);
  const float last = first + step * float(wagons);
  for (float x = first; x < last; x += step) {
    props.Box({x, floor - .7f, 0}, {wagonLength, .7f, 2.6f}, {0x2E3238});  // chassis
    if (!isCargo) {
      props.Box({x, floor, 0}, {wagonLength, 3.2f, 2.9f}, Brush::Facade(0xD8DCDC, {.style = .8f, .litWindows = .9f}), {0x9AA0A4});
      props.Box({x, floor + .3f, 0}, {wagonLength - .2f, .5f, 3}, {0xD8452C});  // a red stripe
      continue;
    }
    const Brush load{dice.OneOf(loads), Surface::Ribbed};
    const bool isTankWagon = dice.Chance(.3f);
    if (isTankWagon) props.Pipe({x - 8, floor + 1.3f, 0}, {x + 8, floor + 1.3f, 0}, 1.4f, 8, {0xD3CBB4}, Ends::Closed);
    else props.Box({x, floor, 0}, {wagonLength - 1, 2.7f, 2.5f}, load);
  }
}

// Adds a bridge on which another road crosses this one.
void CommonProps::AddOverpass(float z, const Crossing& crossing) {
  const auto [height, ground] = crossing;
  constexpr float length = 260;  // m
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  constexpr float lampTop = 8;  // m above the bridge's underside
  piece.bridges.push_back({.z = z, .top = height + lampTop});
  SetOriginAtRoadLevel(z, 0);
  // The road with its parapets.
  props.Box({0, height, 0}, {length, 1.4f, 11}, concrete);
  for (float offsetZ : {-5.3f, 5.3f}) props.Box({0, height + 1.4f, offsetZ}, {length, .8f, .4f}, concrete);
  // Lamps below the bridge, and the ceiling that they light. Without them, the player would drive below a black slab.
  props.Box({0, height - .1f, 0}, {ceilingWidth, .1f, 10.8f}, ceiling);
  for (float x : {-6.f, 0.f, 6.f}) props.Box({x, height - .2f, 0}, {.5f, .1f, 6}, {0xFFE6BE, Surface::Glow});
  for (float x = -lastPier; x <= lastPier; x += pierSpacing) {
    props.Box({x, ground, 0}, {2.6f, height - 2.5f - ground, 3}, concrete);
    props.Box({x, height - 2.5f, 0}, {3, 2.5f, 9}, concrete);
  }
  for (float x = -100; x < 110; x += 25) {  // lamp posts
    props.Beam({x, height + 1.4f, 5.2f}, {x, height + 7.5f, 5.2f}, .18f, {0x4C525C});
    props.Box({x, height + 7.4f, 4.4f}, {.5f, .16f, 1.5f}, {0xFFD9A0, Surface::Glow});
  }
}

// Adds an arch of stone or ice over the road.
void CommonProps::AddNaturalArch(float z, float halfWidth, const Brush& rock) {
  const Brush below{Mix(rock.color, 0xFFFFFF, .5f), rock.surface};  // lit by the ground
  SetOriginAtRoadLevel(z, 0);
  halfWidth += course.ExtraWidth(z);
  constexpr int segments = 10;
  constexpr float thickness = 3.6f;  // m
  constexpr float innerHeight = 11;  // m from the feet to the top of the arch's underside
  constexpr float buried = 1.5f;     // m; how deep the feet are in the ground

  // Returns a point of the arch. i: number of the segment's end, from the left foot; outward: m from the inner face
  const auto archPoint = [&](int i, float outward, float offsetZ) {
    const float angle = halfTurn * float(i) / segments;
    const float roughness = 1 + .07f * Noise(float(i) * 1.3f, offsetZ, course.seed);
    const float widening = 1 + .35f * std::abs(std::cos(angle));  // towards its feet
    const float x = -std::cos(angle) * (halfWidth + outward) * roughness;
    const float y = std::sin(angle) * (innerHeight + outward * .8f) * roughness - buried;
    return Vector3(x, y, offsetZ * widening);
  };

  for (int i = 0; i < segments; ++i) {
    // Front
    props.Quad(archPoint(i, thickness, -4), archPoint(i + 1, thickness, -4), archPoint(i + 1, 0, -5), archPoint(i, 0, -5), rock);
    // Underside
    props.Quad(archPoint(i, 0, -5), archPoint(i + 1, 0, -5), archPoint(i + 1, 0, 5), archPoint(i, 0, 5), below);
    // Top
    props.Quad(archPoint(i, thickness, 4), archPoint(i + 1, thickness, 4), archPoint(i + 1, thickness, -4),
        archPoint(i, thickness, -4), rock);
    // Back
    props.Quad(archPoint(i, 0, 5), archPoint(i + 1, 0, 5), archPoint(i + 1, thickness, 4), archPoint(i, thickness, 4), rock);
  }
}

// Adds a closed conveyor, from its loading point on the left up to the store on the right.
void CommonProps::AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint) {
  const Brush coat{paint, Surface::Ribbed}, steel{0x56605C}, lit{0xFFD08A, Surface::Glow};
  // Returns a point at a fraction of the conveyor's length. height: m above its middle
  const auto point = [&](float fraction, float height, float offsetZ) {
    const Vector2 position = Lerp(from, to, fraction);
    return Vector3(position.x, position.y + height, offsetZ);
  };
  constexpr float overRoad = .6f;  // fraction of the conveyor's length, roughly above the road's right edge
  constexpr float roofHeight = 4;  // m above the conveyor's middle, at least
  piece.bridges.push_back({.z = z, .top = Lerp(from, to, overRoad).y + roofHeight});
  SetOriginAtRoadLevel(z, 0);
  props.Beam(point(0, 0, 0), point(1, 0, 0), 3.4f, coat);
  for (int i = 1; i < 12; ++i)  // lit windows
    props.Beam(point((float(i) - .25f) / 12, .5f, -1.74f), point((float(i) + .25f) / 12, .5f, -1.74f), .5f, lit);
  for (float fraction : {.12f, .88f}) {  // supports
    const Vector3 top = point(fraction, -1.5f, 0);
    for (float x : {-2.f, 2.f}) props.Beam({top.x + x, -.5f, 0}, top, .5f, steel);
  }
}

}  // namespace content
