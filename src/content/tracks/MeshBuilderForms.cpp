// Irregular and curved forms. Rocks, mountains and lumps consist of rings of corners, from the bottom to the top. Hulls consist of
// cross-sections, from nose to tail.
#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include "content/tracks/MeshBuilder.h"

namespace content {

// ---- rocks and mountains

namespace {
struct Ring {  // measures are fractions of the form's size
  float width;
  float height;
};
}  // namespace

// Adds a rock with seven uneven sides: enough facets to catch the light like broken stone. A rock that moves is widest in its
// middle, so that it can roll; others are stuck in the ground.
void MeshBuilder::Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush) {
  constexpr int sides = 7;
  static constexpr Ring rollingRock[] = {{.55f, .05f}, {.95f, .3f}, {1, .62f}, {.55f, .93f}};
  static constexpr Ring fixedRock[] = {{1, -.1f}, {.86f, .5f}, {.45f, .95f}};
  const std::span<const Ring> rings = kind == Kind::Moving ? std::span<const Ring>(rollingRock) : fixedRock;

  Dice dice(seed);
  std::vector<std::array<Vector3, sides>> corners(rings.size());
  for (size_t ring = 0; ring < rings.size(); ++ring)
    for (int side = 0; side < sides; ++side) {
      const float angle = fullTurn * (float(side) + dice.Between(-.25f, .25f)) / sides;
      const float radius = rings[ring].width * dice.Between(.8f, 1.15f) / 2;
      const float height = rings[ring].height * dice.Between(.85f, 1.1f);
      corners[ring][side] = base + size * Vector3(std::sin(angle) * radius, height, std::cos(angle) * radius);
    }

  const Vector3 top = base + size * Vector3(0, 1.02f, 0);
  for (int side = 0; side < sides; ++side) {
    const int next = (side + 1) % sides;
    if (kind == Kind::Moving) Triangle(base, corners.front()[next], corners.front()[side], brush);
    for (size_t ring = 0; ring + 1 < rings.size(); ++ring) {
      const auto &lower = corners[ring], &upper = corners[ring + 1];
      Triangle(lower[side], lower[next], upper[next], brush);
      Triangle(lower[side], upper[next], upper[side], brush);
    }
    Triangle(corners.back()[side], corners.back()[next], top, brush);
  }
}

// Adds a mountain with nine sides, ridges and gullies in turn, and snow down to a ragged line.
void MeshBuilder::Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow) {
  constexpr int sides = 9;
  static constexpr Ring rings[] = {{1, 0}, {.64f, .34f}, {.36f, .62f}, {.16f, .84f}, {0, 1}};
  constexpr size_t summit = std::size(rings) - 1;
  constexpr float ridge = .6f, gully = .4f;  // radii, as fractions of the ring's width; as `sides` is odd, two gullies adjoin

  Dice dice(seed);
  Vector3 corners[std::size(rings)][sides];
  for (size_t ring = 0; ring <= summit; ++ring)
    for (int side = 0; side < sides; ++side) {
      const float angle = fullTurn * float(side) / sides;
      const float radius = rings[ring].width * (side % 2 ? ridge : gully) * dice.Between(.8f, 1.2f);
      const bool isBetween = ring > 0 && ring < summit;
      const float height = rings[ring].height + (isBetween ? dice.Between(-.06f, .06f) : 0);
      corners[ring][side] = base + size * Vector3(std::sin(angle) * radius, height, std::cos(angle) * radius);
    }

  for (size_t ring = 0; ring < summit; ++ring) {
    const auto &lower = corners[ring], &upper = corners[ring + 1];
    const auto drawBrush = [&](float snowLine) { return rings[ring].height + dice.Between(-.16f, .16f) > snowLine ? snow : rock; };
    for (int side = 0; side < sides; ++side) {
      const int next = (side + 1) % sides;
      // The two triangles of a face have different snow lines, as fractions of the height, which makes the mountain's line ragged.
      Triangle(lower[side], lower[next], upper[next], drawBrush(.38f));
      const bool endsAtSummit = ring + 1 == summit;  // all corners of the upper ring are the same point
      if (!endsAtSummit) Triangle(lower[side], upper[next], upper[side], drawBrush(.3f));
    }
  }
}

// ---- lumps

// Adds an ellipsoid with a few bulges.
void MeshBuilder::Puff(const Vector3& center, const Vector3& size, uint32_t seed, const Brush& brush, PuffDetail detail) {
  const auto [sides, rings] = detail;
  const float phase = Dice(seed).Between(0, fullTurn);
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int ring = 0; ring <= rings; ++ring)
    for (int side = 0; side < sides; ++side) {
      const float latitude = Pi * (float(ring) / float(rings) - .5f);
      const float longitude = fullTurn * float(side) / float(sides) + phase;
      const Vector3 direction(
          std::sin(longitude) * std::cos(latitude), std::sin(latitude), std::cos(longitude) * std::cos(latitude));

      const float bulge = 1 + .16f * Noise(direction.x * 2 + phase, direction.y * 2 + direction.z * 1.6f, seed);
      const Vector3 position = ToMeshSpace(center + size * direction * (bulge / 2));
      const Vector3 normal = Normalized(DirectionToMeshSpace(direction / size));  // as on an ellipsoid without bulges
      const float shade = .9f + .1f * direction.y;                                // lighter at the top
      const float translucency = brush.detailZ;
      AddVertex(position, normal, VertexColor(brush.color, shade), Vector4(0, 0, translucency, 0), brush.surface);
    }

  for (int ring = 0; ring < rings; ++ring)
    for (int side = 0; side < sides; ++side) {
      const int next = (side + 1) % sides, lower = ring * sides, upper = lower + sides;
      for (int corner : {lower + side, lower + next, upper + next, lower + side, upper + next, upper + side})
        mesh->triangles.push_back(first + uint32_t(corner));
    }
}

// ---- hulls

static constexpr int hullSides = 20;

// Returns a corner of a section's outline, which is a superellipse. side: number of the corner, from 0 to hullSides
static Vector3 HullCorner(const HullSection& section, int side) {
  const float angle = float(side) / hullSides * fullTurn;
  const auto boxier = [&](float x) { return std::copysign(std::pow(std::abs(x), section.roundness), x); };
  const float x = boxier(std::cos(angle)) * section.width / 2;
  const float y = section.y + boxier(std::sin(angle)) * section.height / 2;
  return {x, y, section.z};
}

// Returns the average direction of the faces that meet in a corner: four, but two at nose and tail.
static Vector3 HullNormal(std::span<const HullSection> sections, size_t section, int side) {
  Vector3 sum(0);
  const size_t firstFace = section > 0 ? section - 1 : 0;
  const size_t lastFace = std::min(section, sections.size() - 2);
  for (size_t face = firstFace; face <= lastFace; ++face)
    for (int edge : {side - 1, side}) {
      const Vector3 corner = HullCorner(sections[face], edge);
      const Vector3 nextCorner = HullCorner(sections[face], edge + 1);
      const Vector3 oppositeCorner = HullCorner(sections[face + 1], edge + 1);
      sum += Cross(nextCorner - corner, oppositeCorner - corner);
    }
  return Normalized(sum);
}

void MeshBuilder::Hull(std::initializer_list<HullSection> list) {
  const std::span<const HullSection> sections(list.begin(), list.size());
  for (size_t section = 0; section + 1 < sections.size(); ++section) {
    const Brush paint = Brush::Lacquer(sections[section + 1].color, {.roughness = .45f, .height = 2.2f});
    const uint32_t color = VertexColor(paint.color, 1);
    const Vector4 detail = VertexDetail(paint, Vector4(0));
    const uint32_t first = uint32_t(mesh->vertices.size());
    for (int side = 0; side <= hullSides; ++side)
      for (size_t end : {section, section + 1}) {
        const Vector3 normal = DirectionToMeshSpace(HullNormal(sections, end, side));
        AddVertex(ToMeshSpace(HullCorner(sections[end], side)), normal, color, detail, paint.surface);
      }
    JoinEnds(first, hullSides, Winding::Counterclockwise);
  }
}

}  // namespace content
