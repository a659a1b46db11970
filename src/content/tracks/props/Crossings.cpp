// Bridges and other things that cross roads in several areas.
#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"

namespace content {

const Brush CommonProps::ceiling{0x524E50, Surface::Glow};

void CommonProps::AddGantry(float z, const Gantry& gantry) {
  constexpr float minDistance = 3, behindWall = .4f;         // m; keeps the legs out of reach of cars
  constexpr float lower = 9.4f, upper = 10.5f, sign = 8.5f;  // m; jumping cars and the camera pass below
  const float wall = std::max(course.style.WallDistance(-1), course.style.WallDistance(1));
  const float distance = std::max(minDistance, wall + behindWall - Course::halfRoadWidth);  // m from the road
  const float halfSpan = course.HalfWidth(z) + distance;
  const Brush metal{gantry.steel};
  for (int side : {-1, 1}) {
    SetOriginAtRoadLevel(z, float(side) * (Course::halfRoadWidth + distance));
    const size_t firstVertex = props.Target().vertices.size();
    props.Box(Vector3(0, -1, 0), Vector3(0.5f, upper + 1.1f, 0.5f), metal);
    FadeNearCamera(props, firstVertex);
  }
  SetOriginAtRoadLevel(z, 0);
  // Two beams across the road, joined by a zigzag of struts.
  for (float h : {lower, upper}) props.Beam(Vector3(-halfSpan, h, 0), Vector3(halfSpan, h, 0), 0.22f, metal);
  for (float x = -halfSpan; x < halfSpan - 1; x += halfSpan / 5) {
    props.Beam(Vector3(x, lower, 0), Vector3(x + halfSpan / 10, upper, 0), 0.1f, metal);
    props.Beam(Vector3(x + halfSpan / 10, upper, 0), Vector3(x + halfSpan / 5, lower, 0), 0.1f, metal);
  }
  for (int i = 0; i < gantry.signs; ++i) {
    float x = (float(i) - float(gantry.signs - 1) / 2) * 6.2f;
    const float text = SignNumber(Board::Exit, course.seed * 3 + uint32_t(i));
    props.Box(Vector3(x, sign, -0.4f), Vector3(5.4f, 2.9f, 0.12f), {i % 2 ? 0x1E4F96u : 0x176B45u, Surface::Sign, text}, metal);
  }
}

// A girder bridge with a train on it.
void CommonProps::AddRailway(float z, const Crossing& crossing) {
  const auto [height, ground] = crossing;
  constexpr float halfLength = 130, wagonLength = 17;  // m
  const bool isCargo = dice.Chance(0.5f);
  const Brush girder{isCargo ? 0x8A4A36u : 0x3F6A62u}, pier{0xB4A898, Surface::Concrete}, dark{0x2E3238};
  piece.bridges.push_back({z, height + 7});
  SetOriginAtRoadLevel(z, 0);

  // The bridge: girders with ribs, the track and its underside, and the piers.
  for (float offsetZ : {-2.6f, 2.6f}) {
    props.Box(Vector3(0, height, offsetZ), Vector3(2 * halfLength, 1.9f, 0.35f), girder);
    for (float x = -44; x <= 44; x += 8) props.Box(Vector3(x, height, offsetZ), Vector3(0.35f, 1.9f, 0.8f), girder);
  }
  props.Box(Vector3(0, height + 0.5f, 0), Vector3(2 * halfLength, 0.5f, 5), dark);
  props.Box(Vector3(0, height + 0.4f, 0), Vector3(41, 0.1f, 4.8f), ceiling);
  for (float baseX = -110; baseX <= 110; baseX += 44) {
    const float x = baseX + std::copysign(course.ExtraWidth(z), baseX);
    props.Box(Vector3(x, ground, 0), Vector3(2, height - 1 - ground, 4.4f), pier);
    props.Box(Vector3(x, height - 1, 0), Vector3(3, 1, 7), pier);
  }

  // The train.
  static constexpr uint32_t loads[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x5A6E48};
  const float first = dice.Between(-100, -30), last = first + (wagonLength + 1) * float(5 + dice.Pick(3));  // five to seven wagons
  for (float x = first; x < last; x += wagonLength + 1) {
    const float floor = height + 1.9f;
    props.Box(Vector3(x, floor - 0.7f, 0), Vector3(wagonLength, 0.7f, 2.6f), dark);
    if (isCargo) {
      const Brush load{dice.OneOf(loads), Surface::Ribbed};
      const bool isTankWagon = dice.Chance(0.3f);
      if (isTankWagon)
        props.Pipe(Vector3(x - 8, floor + 1.3f, 0), Vector3(x + 8, floor + 1.3f, 0), 1.4f, 8, {0xD3CBB4}, Ends::Closed);
      else props.Box(Vector3(x, floor, 0), Vector3(wagonLength - 1, 2.7f, 2.5f), load);
    } else {
      props.Box(Vector3(x, floor, 0), Vector3(wagonLength, 3.2f, 2.9f), {0xD8DCDC, Surface::Facade, 0.8f, 0.9f}, {0x9AA0A4});
      props.Box(Vector3(x, floor + 0.3f, 0), Vector3(wagonLength - 0.2f, 0.5f, 3), {0xD8452C});  // a red stripe
    }
  }
}

// Another road that crosses this one, as far as the eye can see.
void CommonProps::AddOverpass(float z, const Crossing& crossing) {
  const auto [height, ground] = crossing;
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  piece.bridges.push_back({z, height + 8});
  SetOriginAtRoadLevel(z, 0);
  // The road with its parapets.
  props.Box(Vector3(0, height, 0), Vector3(260, 1.4f, 11), concrete);
  for (float offsetZ : {-5.3f, 5.3f}) props.Box(Vector3(0, height + 1.4f, offsetZ), Vector3(260, 0.8f, 0.4f), concrete);
  // Lamps below the bridge, and the ceiling that they light. Without them, the player would drive below a black slab.
  props.Box(Vector3(0, height - 0.1f, 0), Vector3(41, 0.1f, 10.8f), ceiling);
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, height - 0.2f, 0), Vector3(0.5f, 0.1f, 6), {0xFFE6BE, Surface::Glow});
  for (float x = -110; x <= 110; x += 44) {  // piers
    props.Box(Vector3(x, ground, 0), Vector3(2.6f, height - 2.5f - ground, 3), concrete);
    props.Box(Vector3(x, height - 2.5f, 0), Vector3(3, 2.5f, 9), concrete);
  }
  for (float x = -100; x < 110; x += 25) {  // lamp posts
    props.Beam(Vector3(x, height + 1.4f, 5.2f), Vector3(x, height + 7.5f, 5.2f), 0.18f, {0x4C525C});
    props.Box(Vector3(x, height + 7.4f, 4.4f), Vector3(0.5f, 0.16f, 1.5f), {0xFFD9A0, Surface::Glow});
  }
}

// An arch of stone or ice over the road.
void CommonProps::AddNaturalArch(float z, float halfWidth, const Brush& rock) {
  const Brush below{Mix(rock.color, 0xFFFFFF, 0.5f), rock.surface};  // lit by the ground
  SetOriginAtRoadLevel(z, 0);
  halfWidth += course.ExtraWidth(z);
  constexpr int segments = 10;
  constexpr float thickness = 3.6f;  // m
  // Returns a point of the arch. outward: m from its inner face
  const auto archPoint = [&](int i, float outward, float offsetZ) {
    const float angle = 3.14159f * float(i) / segments, roughness = 1 + 0.07f * Noise(float(i) * 1.3f, offsetZ, course.seed);
    const float widening = 1 + 0.35f * std::abs(std::cos(angle));  // towards its feet
    return Vector3(-std::cos(angle) * (halfWidth + outward) * roughness, std::sin(angle) * (11 + outward * 0.8f) * roughness - 1.5f,
        offsetZ * widening);
  };
  for (int i = 0; i < segments; ++i) {  // front, underside, top and back
    props.Quad(archPoint(i, thickness, -4), archPoint(i + 1, thickness, -4), archPoint(i + 1, 0, -5), archPoint(i, 0, -5), rock);
    props.Quad(archPoint(i, 0, -5), archPoint(i + 1, 0, -5), archPoint(i + 1, 0, 5), archPoint(i, 0, 5), below);
    props.Quad(archPoint(i, thickness, 4), archPoint(i + 1, thickness, 4), archPoint(i + 1, thickness, -4),
        archPoint(i, thickness, -4), rock);
    props.Quad(archPoint(i, 0, 5), archPoint(i + 1, 0, 5), archPoint(i + 1, thickness, 4), archPoint(i, thickness, 4), rock);
  }
}

// A closed conveyor, from its loading point on the left up to the store on the right.
void CommonProps::AddConveyorGallery(float z, const Vector2& from, const Vector2& to, uint32_t paint) {
  const Brush coat{paint, Surface::Ribbed}, steel{0x56605C}, lit{0xFFD08A, Surface::Glow};
  const auto point = [&](float fraction, float height, float offsetZ) {
    const Vector2 position = Lerp(from, to, fraction);
    return Vector3(position.x, position.y + height, offsetZ);
  };
  piece.bridges.push_back({z, Lerp(from, to, 0.6f).y + 4});
  SetOriginAtRoadLevel(z, 0);
  props.Beam(point(0, 0, 0), point(1, 0, 0), 3.4f, coat);
  for (int i = 1; i < 12; ++i)  // lit windows
    props.Beam(point((float(i) - 0.25f) / 12, 0.5f, -1.74f), point((float(i) + 0.25f) / 12, 0.5f, -1.74f), 0.5f, lit);
  for (float fraction : {0.12f, 0.88f}) {  // supports
    const Vector3 top = point(fraction, -1.5f, 0);
    for (float x : {-2.f, 2.f}) props.Beam(Vector3(top.x + x, -0.5f, 0), top, 0.5f, steel);
  }
}

}  // namespace content
