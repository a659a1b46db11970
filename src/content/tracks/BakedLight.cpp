#include <algorithm>
#include <cmath>
#include "content/tracks/PieceParts.h"

namespace content {

Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& position, const Vector3& normal) {
  Vector3 sum(0);
  for (const Lamp& lamp : lamps) {
    const Vector3 toLamp = lamp.position - position;
    const float distance = Magnitude(toLamp);
    if (distance > lamp.range) continue;
    const float cosine = std::max(0.f, Dot(normal, toLamp) / std::max(distance, .01f));
    const float facing = cosine * .85f + .15f;  // some light is reflected onto faces that are turned away
    const float falloff = 1 - distance / lamp.range;
    sum += lamp.color * (facing * falloff * falloff);
  }
  return sum;
}

float SkyVisibility(const Course& course, const Vector3& position) {
  // Size of the space below a roof, in m. Its limits lie just behind the inner faces of walls and roofs, so that only these get
  // dark, not the outer ones. Gallery.cpp and TunnelStyle (Areas.cpp) define the faces.
  constexpr float halfWidth = 10.5f, galleryHeight = 6.9f, tunnelHeight = 8.2f;
  constexpr float daylightReach = 12;  // m from the entrance or the exit
  constexpr float maxShade = .8f;      // share of the daylight that is missing further inside
  // A transition changes from one area to the next in its middle. Other pieces have the same style in both halves.
  const bool isInFirstHalf = position.z < course.length / 2;
  const float skyOfArea = (isInFirstHalf ? course.style : course.nextStyle).closed ? 0 : 1;
  if (!course.HasCover()) return skyOfArea;
  const float roof = course.LandHeight(position.z) + (course.IsTransition() ? tunnelHeight : galleryHeight);
  const bool isBelowRoof = position.y < roof && std::abs(position.x - course.CenterX(position.z)) < halfWidth;
  if (!isBelowRoof) return skyOfArea;

  // No daylight comes from a closed area.
  const float fromEntrance = course.style.closed ? Infinity : position.z - course.coverFrom;
  const float fromExit = course.nextStyle.closed ? Infinity : course.coverTo - position.z;
  const float shade = std::clamp(std::min(fromEntrance, fromExit) / daylightReach, 0.f, 1.f);
  return std::min(skyOfArea, 1 - maxShade * shade);
}

void BakeLight(Mesh& mesh, const Course& course, const std::vector<Lamp>& lamps) {
  for (Vertex& vertex : mesh.vertices) {
    // The light is stored at half strength, since it can be up to 2, but a byte only holds 0 to 1.
    const Vector3 light = glm::clamp(LampLight(lamps, vertex.position, vertex.normal) * .5f, 0.f, 1.f);
    const float sky = SkyVisibility(course, vertex.position);
    // One byte for each colour, and one for the sky; see Vertex::light.
    vertex.light =
        uint32_t(light.x * 255) | uint32_t(light.y * 255) << 8 | uint32_t(light.z * 255) << 16 | uint32_t(sky * 255) << 24;
  }
}

}  // namespace content
