// Irregular forms: rocks, lumps of steam or leaves, mountains and hulls.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/tracks/MeshBuilder.h"

namespace content {

// Adds a rock of rings with seven uneven corners: enough facets to catch the light like broken stone. A rock that moves is widest
// in its middle, so that it can roll.
void MeshBuilder::Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush) {
  constexpr int sides = 7;
  struct Ring {  // ring of corners round the rock; measures are relative to the rock's size
    float width, height;
  };
  const std::vector<Ring> rollingRock{{.55f, .05f}, {.95f, .3f}, {1, .62f}, {.55f, .93f}};
  const std::vector<Ring> fixedRock{{1, -.1f}, {.86f, .5f}, {.45f, .95f}};  // stuck in the ground
  const std::vector<Ring>& rings = kind == Kind::Moving ? rollingRock : fixedRock;

  Dice dice(seed);
  std::vector<std::array<Vector3, sides>> corners(rings.size());
  for (size_t ring = 0; ring < rings.size(); ++ring)
    for (int i = 0; i < sides; ++i) {
      const float angle = 2 * Pi * (float(i) + dice.Between(-.25f, .25f)) / sides;
      const float width = rings[ring].width * dice.Between(.8f, 1.15f) / 2;
      corners[ring][i] =
          base + size * Vector3(std::sin(angle) * width, rings[ring].height * dice.Between(.85f, 1.1f), std::cos(angle) * width);
    }

  const Vector3 top = base + size * Vector3(0, 1.02f, 0);
  for (int i = 0; i < sides; ++i) {
    const int next = (i + 1) % sides;
    if (kind == Kind::Moving) Triangle(base, corners.front()[next], corners.front()[i], brush);
    for (size_t ring = 0; ring + 1 < rings.size(); ++ring) {
      Triangle(corners[ring][i], corners[ring][next], corners[ring + 1][next], brush);
      Triangle(corners[ring][i], corners[ring + 1][next], corners[ring + 1][i], brush);
    }
    Triangle(corners.back()[i], corners.back()[next], top, brush);
  }
}

// Adds an ellipsoid with a few bulges. brush: see Brush::Translucent
void MeshBuilder::Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush, PuffDetail detail) {
  const auto [sides, rings] = detail;
  Dice dice(seed);
  const float phase = dice.Between(0, 2 * Pi);
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int ring = 0; ring <= rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const float latitude = Pi * (float(ring) / float(rings) - .5f);
      const float longitude = 2 * Pi * float(i) / float(sides) + phase;
      const Vector3 direction(
          std::sin(longitude) * std::cos(latitude), std::sin(latitude), std::cos(longitude) * std::cos(latitude));
      const float bulge = 1 + .16f * Noise(direction.x * 2 + phase, direction.y * 2 + direction.z * 1.6f, seed);
      const Vector3 position = ToMeshSpace(center + size * direction * (bulge / 2));
      // Direction of the surface, as on an ellipsoid without bulges.
      const Vector3 normal = Normalized(DirectionToMeshSpace(direction / size));
      const float shade = .9f + .1f * direction.y;  // lighter at the top
      const float translucency = brush.c;
      Add(position, normal, VertexColor(brush.color, shade), Vector4(0, 0, translucency, 0), brush.surface);
    }

  for (int ring = 0; ring < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const int next = (i + 1) % sides, lower = ring * sides, upper = lower + sides;
      for (int corner : {lower + i, lower + next, upper + next, lower + i, upper + next, upper + i})
        mesh->triangles.push_back(first + uint32_t(corner));
    }
}

// Adds a hull: joins each section to the next one.
void MeshBuilder::Hull(std::initializer_list<HullSection> list) {
  constexpr int sides = 20;
  const std::vector<HullSection> sections(list);
  const auto pointAt = [&](size_t index, int i) {  // returns a point on the section's outline, a superellipse
    const HullSection& section = sections[index];
    const float angle = float(i) / sides * 2 * Pi;
    const auto boxier = [&](float x) { return std::copysign(std::pow(std::abs(x), section.roundness), x); };
    return Vector3(
        boxier(std::cos(angle)) * section.width / 2, section.y + boxier(std::sin(angle)) * section.height / 2, section.z);
  };

  // Returns the average direction of the faces that meet in a point: four, but two at nose and tail.
  const auto normalAt = [&](size_t section, int i) {
    Vector3 sum(0);
    const size_t firstFace = section > 0 ? section - 1 : 0, lastFace = std::min(section, sections.size() - 2);
    for (size_t face = firstFace; face <= lastFace; ++face)
      for (int edge : {i - 1, i}) {
        const Vector3 corner = pointAt(face, edge);
        sum += Cross(pointAt(face, edge + 1) - corner, pointAt(face + 1, edge + 1) - corner);
      }
    return DirectionToMeshSpace(Normalized(sum));
  };

  for (size_t s = 0; s + 1 < sections.size(); ++s) {
    const Brush paint = Brush::Lacquer(sections[s + 1].color, {.roughness = .45f, .height = 2.2f});
    const uint32_t first = uint32_t(mesh->vertices.size());
    for (int i = 0; i <= sides; ++i)
      for (size_t end : {s, s + 1})
        Add(ToMeshSpace(pointAt(end, i)), normalAt(end, i), VertexColor(paint.color, 1), VertexDetail(paint, Vector4(0)),
            paint.surface);
    // Each point of the outline has two vertices: one on this section, and one on the next.
    for (uint32_t a = first; a < first + 2 * sides; a += 2)
      for (uint32_t corner : {a, a + 2, a + 3, a, a + 3, a + 1}) mesh->triangles.push_back(corner);
  }
}

// Adds a ridged mountain, with snow down to a ragged line.
void MeshBuilder::Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow) {
  constexpr int sides = 9, rings = 5;        // rings: the last one is the summit
  constexpr float ridge = .6f, gully = .4f;  // relative radii of the corners in turn; as their number is odd, two gullies adjoin
  // Fractions of the height. The two triangles of a face have different snow lines, which makes the mountain's snow line ragged.
  constexpr float snowLines[] = {.38f, .3f};
  const float radii[rings] = {1, .64f, .36f, .16f, 0}, heights[rings] = {0, .34f, .62f, .84f, 1};

  Dice dice(seed);
  Vector3 corners[rings][sides];
  for (int ring = 0; ring < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const float angle = 2 * Pi * float(i) / sides;
      const float radius = radii[ring] * (i % 2 ? ridge : gully) * dice.Between(.8f, 1.2f);
      const bool isBetween = ring > 0 && ring < rings - 1;
      const float height = heights[ring] + (isBetween ? dice.Between(-.06f, .06f) : 0);
      corners[ring][i] = base + size * Vector3(std::sin(angle) * radius, height, std::cos(angle) * radius);
    }

  for (int ring = 0; ring + 1 < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const int next = (i + 1) % sides;
      const auto drawBrush = [&](float line) { return heights[ring] + dice.Between(-.16f, .16f) > line ? snow : rock; };
      Triangle(corners[ring][i], corners[ring][next], corners[ring + 1][next], drawBrush(snowLines[0]));
      const bool isBelowSummit = ring + 2 == rings;
      if (isBelowSummit) continue;
      Triangle(corners[ring][i], corners[ring + 1][next], corners[ring + 1][i], drawBrush(snowLines[1]));
    }
}

}  // namespace content
