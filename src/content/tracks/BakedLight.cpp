#include <algorithm>
#include <cmath>
#include "content/tracks/PieceParts.h"

namespace content {

// ---- lamps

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

// ---- the sky

// Returns true in a gallery, and in the tunnel of a transition.
static bool IsBelowRoof(const Course& course, const Vector3& position) {
  // The space ends just beyond the inner faces of walls and roofs, so that the outer faces don't get dark. Gallery.cpp and
  // TunnelStyle (Areas.cpp) define the faces.
  constexpr float halfWidth = 10.5f, galleryHeight = 6.9f, tunnelHeight = 8.2f;  // m
  if (!course.HasCover()) return false;
  const float roof = course.LandHeight(position.z) + (course.IsTransition() ? tunnelHeight : galleryHeight);
  return position.y < roof && std::abs(position.x - course.CenterX(position.z)) < halfWidth;
}

// Returns the share of the daylight that gets in through the entrance and the exit.
static float DaylightBelowRoof(const Course& course, float z) {
  constexpr float reach = 12;      // m
  constexpr float maxShade = .8f;  // share of the daylight that is missing further inside
  // There is no daylight at an end that leads to a closed area.
  const float fromEntrance = course.style.closed ? Infinity : z - course.coverFrom;
  const float fromExit = course.nextStyle.closed ? Infinity : course.coverTo - z;
  const float shade = std::clamp(std::min(fromEntrance, fromExit) / reach, 0.f, 1.f);
  return 1 - maxShade * shade;
}

float SkyVisibility(const Course& course, const Vector3& position) {
  // A transition changes from one area to the next in its middle. Other pieces have the same style in both halves.
  const AreaStyle& style = position.z < course.length / 2 ? course.style : course.nextStyle;
  if (style.closed) return 0;
  return IsBelowRoof(course, position) ? DaylightBelowRoof(course, position.z) : 1;
}

// ---- both, in the vertices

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
