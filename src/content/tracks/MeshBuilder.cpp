#include "content/tracks/MeshBuilder.h"
#include "content/tracks/Signs.h"
#include "engine/core/Curve.h"

namespace content {

static constexpr float twoPi = 6.2831853f;

// Solids are a little darker at the bottom: a soft gradient that also sets them on the ground.
static constexpr float baseShade = 0.72f;

uint32_t Shade(uint32_t color, float factor) {
  auto channel = [&](int shift) { return uint32_t(std::clamp(float((color >> shift) & 255) * factor, 0.f, 255.f)) << shift; };
  return channel(16) | channel(8) | channel(0);
}

// Packs a colour for the shader, with red in the lowest byte.
static uint32_t Pack(uint32_t color, float factor) {
  uint32_t rgb = Shade(color, factor);
  return rgb >> 16 | (rgb & 0xFF00) | (rgb & 255) << 16 | 0xFF000000u;
}

uint32_t Mix(uint32_t from, uint32_t to, float weight) {
  uint32_t result = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    float a = float((from >> shift) & 255), b = float((to >> shift) & 255);
    result |= uint32_t(a + (b - a) * weight) << shift;
  }
  return result;
}

Vector3 LinearLight(uint32_t color) {
  return glm::pow(Vector3(color >> 16 & 255, color >> 8 & 255, color & 255) / 255.f, Vector3(2.2f));
}

float Noise(float x, float y, uint32_t seed) {
  const float offset = float(seed % 8191) * 1.37f;
  return std::clamp((PerlinNoise(x + offset, y + offset * 0.61f) - 0.5f) * 2.6f, -1.f, 1.f);
}

void BreakFacets(Mesh& mesh) {
  for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const Surface surface = Surface(int(mesh.vertices[mesh.triangles[i]].surface));
    if (surface != Surface::Strata && surface != Surface::Snow) continue;
    Vertex corners[3];
    for (int k = 0; k < 3; ++k) corners[k] = mesh.vertices[mesh.triangles[i + size_t(k)]];
    Vector3 normal = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
    float longest = 0;
    for (int k = 0; k < 3; ++k) longest = std::max(longest, Distance(corners[k].position, corners[(k + 1) % 3].position));
    // Slivers would show as streaks.
    if (Magnitude(normal) < 0.14f * longest * longest) continue;
    normal = Normalized(normal);
    for (int k = 0; k < 3; ++k) {
      corners[k].normal = surface == Surface::Snow ? Normalized(normal + corners[k].normal) : normal;
      mesh.triangles[i + size_t(k)] = uint32_t(mesh.vertices.size());
      mesh.vertices.push_back(corners[k]);
    }
  }
}

void MeshBuilder::SetOrigin(const Vector3& position, float yaw) {
  origin = position;
  sine = std::sin(yaw);
  cosine = std::cos(yaw);
}

Vector3 MeshBuilder::ToMeshSpace(const Vector3& p) const {
  return origin + Vector3(p.x * cosine + p.z * sine, p.y, p.z * cosine - p.x * sine);
}

float MeshBuilder::Yaw() const { return std::atan2(sine, cosine); }

// Detail values of a vertex. Lacquer is the same all over a face; other surfaces need the vertex's position on the face.
static Vector4 Detail(const Brush& brush, const Vector4& facePosition) {
  constexpr float coat = .5f, metal = .2f;
  return brush.surface == Surface::Car ? Vector4(coat, metal, brush.c, brush.d) : facePosition;
}

// Detail values of a face without bevelled edges.
static Vector4 Unbevelled(const Brush& brush, float height) {
  constexpr float edge = 9;  // m; puts the edges outside the face
  return Detail(brush, brush.surface == Surface::Plain ? Vector4(1, height, edge, edge) : Vector4(1, height, brush.c, brush.d));
}

uint32_t MeshBuilder::Add(const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface) {
  mesh->vertices.push_back({position, normal, Vector2(detail.x, detail.y), color, 0xFF000000u, detail, float(surface)});
  return uint32_t(mesh->vertices.size() - 1);
}

void MeshBuilder::Face(
    const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade) {
  const Vector3 corners[4] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c), ToMeshSpace(d)};
  Vector3 normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
  if (Dot(normal, normal) < 1e-12f) normal = Cross(corners[2] - corners[0], corners[3] - corners[0]);
  normal = Normalized(normal);
  float height = Magnitude(b - a), width = Magnitude(d - a);
  bool needsSize = brush.surface == Surface::Plain || brush.surface == Surface::Sign || brush.surface == Surface::Chevron;
  uint32_t first = uint32_t(mesh->vertices.size());
  for (int i = 0; i < 4; ++i) {
    bool isTop = i == 1 || i == 2;
    Vector4 detail(i > 1 ? width : 0, isTop ? height : 0, brush.c, brush.d);
    if (needsSize) {
      const bool pointsLeft = brush.surface == Surface::Chevron && brush.d < 0;
      detail.z = width;
      detail.w = pointsLeft ? -height : height;
    }
    const uint32_t corner =
        Add(corners[i], normal, Pack(brush.color, isTop ? 1 : bottomShade), Detail(brush, detail), brush.surface);
    if (brush.surface == Surface::Sign) mesh->vertices[corner].uv = SignUv(brush.c, {i > 1, isTop});
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) mesh->triangles.push_back(first + i);
}

void MeshBuilder::Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
  Face(a, b, c, d, brush, 1);
}

void MeshBuilder::Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush) {
  const Vector3 corners[3] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c)};
  Vector3 normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
  for (const Vector3& corner : corners)
    mesh->triangles.push_back(Add(corner, normal, Pack(brush.color, 1), Unbevelled(brush, 1), brush.surface));
}

void MeshBuilder::Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top) {
  float x = size.x / 2, z = size.z / 2, h = size.y;
  auto corner = [&](float u, float v, float w) { return base + Vector3(u * x, v * h, w * z); };
  float shade = side.surface == Surface::Glow ? 1 : baseShade;
  Face(corner(-1, 0, -1), corner(-1, 1, -1), corner(1, 1, -1), corner(1, 0, -1), side, shade);
  Face(corner(1, 0, -1), corner(1, 1, -1), corner(1, 1, 1), corner(1, 0, 1), side, shade);
  Face(corner(1, 0, 1), corner(1, 1, 1), corner(-1, 1, 1), corner(-1, 0, 1), side, shade);
  Face(corner(-1, 0, 1), corner(-1, 1, 1), corner(-1, 1, -1), corner(-1, 0, -1), side, shade);
  Face(corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1), top, 1);
  const bool keepsSurface = kind == Kind::Moving || side.surface == Surface::Glow;
  if (kind == Kind::Moving || ToMeshSpace(base).y > 2.5f || base.y > 2.5f)
    Face(corner(1, 0, -1), corner(1, 0, 1), corner(-1, 0, 1), corner(-1, 0, -1),
        {Shade(side.color, 0.7f), keepsSurface ? side.surface : Surface::Concrete, keepsSurface ? side.c : 0}, 1);
}

void MeshBuilder::Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush) {
  Vector3 direction = Normalized(to - from);
  Vector3 side = std::abs(direction.y) > 0.9f ? Vector3(1, 0, 0) : Normalized(Cross(Vector3(0, 1, 0), direction));
  Vector3 up = Cross(direction, side);
  float t = thickness / 2;
  Vector3 ring[4] = {(-side - up) * t, (-side + up) * t, (side + up) * t, (side - up) * t};
  for (int i = 0; i < 4; ++i) {
    const Vector3 &a = ring[i], &b = ring[(i + 1) % 4];
    Quad(from + a, to + a, to + b, from + b, brush);
  }
}

void MeshBuilder::Column(
    const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush, Ends ends) {
  uint32_t first = uint32_t(mesh->vertices.size());
  float slope = (bottomRadius - topRadius) / height;
  for (int i = 0; i <= sides; ++i) {
    float angle = twoPi * float(i) / float(sides);
    Vector3 outward(std::sin(angle), 0, std::cos(angle));
    Vector3 normal = Normalized(ToMeshSpace(Vector3(outward.x, slope, outward.z)) - ToMeshSpace(Vector3(0)));
    float u = angle * std::max(bottomRadius, topRadius);
    float shade = brush.surface == Surface::Glow ? 1 : baseShade;
    Add(ToMeshSpace(base + outward * bottomRadius), normal, Pack(brush.color, shade), Detail(brush, {u, 0, brush.c, brush.d}),
        brush.surface);
    Add(ToMeshSpace(base + outward * topRadius + Vector3(0, height, 0)), normal, Pack(brush.color, 1),
        Detail(brush, {u, height, brush.c, brush.d}), brush.surface);
  }
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    uint32_t a = first + i * 2;
    for (uint32_t corner : {a, a + 2, a + 3, a, a + 3, a + 1}) mesh->triangles.push_back(corner);
  }
  if (ends == Ends::Open) return;
  const Vector3 top = base + Vector3(0, height, 0);
  for (int i = 0; i < sides; ++i) {
    const float a = twoPi * float(i) / float(sides), b = twoPi * float(i + 1) / float(sides);
    const Vector3 from(std::sin(a), 0, std::cos(a)), to(std::sin(b), 0, std::cos(b));
    if (topRadius >= 0.05f) Triangle(top, top + from * topRadius, top + to * topRadius, brush);
    if (kind == Kind::Moving) Triangle(base, base + to * bottomRadius, base + from * bottomRadius, brush);
  }
}

void MeshBuilder::Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends) {
  Vector3 direction = Normalized(to - from);
  Vector3 side = std::abs(direction.y) > 0.9f ? Vector3(1, 0, 0) : Normalized(Cross(Vector3(0, 1, 0), direction));
  Vector3 up = Cross(direction, side);
  uint32_t first = uint32_t(mesh->vertices.size());
  float length = Magnitude(to - from);
  for (int i = 0; i <= sides; ++i) {
    float angle = twoPi * float(i) / float(sides);
    Vector3 outward = side * std::sin(angle) + up * std::cos(angle);
    Vector3 normal = ToMeshSpace(outward) - ToMeshSpace(Vector3(0));
    Add(ToMeshSpace(from + outward * radius), normal, Pack(brush.color, 1), Unbevelled(brush, 0), brush.surface);
    Add(ToMeshSpace(to + outward * radius), normal, Pack(brush.color, 1), Unbevelled(brush, length), brush.surface);
  }
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    uint32_t a = first + i * 2;
    for (uint32_t corner : {a, a + 1, a + 3, a, a + 3, a + 2}) mesh->triangles.push_back(corner);
  }
  if (ends == Ends::Open) return;
  for (int i = 0; i < sides; ++i) {
    float a = twoPi * float(i) / float(sides), b = twoPi * float(i + 1) / float(sides);
    Vector3 p = (side * std::sin(a) + up * std::cos(a)) * radius, q = (side * std::sin(b) + up * std::cos(b)) * radius;
    Triangle(from, from + p, from + q, brush);
    Triangle(to, to + q, to + p, brush);
  }
}

// Rings of a bent heptagon: enough facets to catch the light like broken stone. A rock that moves is widest in its middle, so that
// it can roll.
void MeshBuilder::Rock(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& brush) {
  constexpr int sides = 7;
  struct Ring {  // relative to the rock's size
    float width, height;
  };
  const std::vector<Ring> rings = kind == Kind::Moving ? std::vector<Ring>{{.55f, .05f}, {.95f, .3f}, {1, .62f}, {.55f, .93f}}
                                                       : std::vector<Ring>{{1, -.1f}, {.86f, .5f}, {.45f, .95f}};
  Dice dice(seed);
  std::vector<std::array<Vector3, sides>> corners(rings.size());
  for (size_t ring = 0; ring < rings.size(); ++ring)
    for (int i = 0; i < sides; ++i) {
      float angle = twoPi * (float(i) + dice.Between(-0.25f, 0.25f)) / sides;
      float width = rings[ring].width * dice.Between(0.8f, 1.15f) / 2;
      corners[ring][i] =
          base + size * Vector3(std::sin(angle) * width, rings[ring].height * dice.Between(0.85f, 1.1f), std::cos(angle) * width);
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

void MeshBuilder::Puff(const Vector3& centre, const Vector3& size, uint32_t seed, const Brush& brush, Facets facets) {
  const auto [sides, rings] = facets;
  Dice dice(seed);
  const float phase = dice.Between(0, twoPi);
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int ring = 0; ring <= rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const float latitude = Pi * (float(ring) / float(rings) - 0.5f), longitude = twoPi * float(i) / float(sides) + phase;
      const Vector3 direction(
          std::sin(longitude) * std::cos(latitude), std::sin(latitude), std::cos(longitude) * std::cos(latitude));
      const float bulge = 1 + 0.16f * Noise(direction.x * 2 + phase, direction.y * 2 + direction.z * 1.6f, seed);
      Add(ToMeshSpace(centre + size * direction * (bulge / 2)), Normalized(ToMeshSpace(direction / size) - ToMeshSpace(Vector3(0))),
          Pack(brush.color, 0.9f + 0.1f * direction.y), Vector4(0, 0, brush.c, 0), brush.surface);
    }
  for (int ring = 0; ring < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      const int next = (i + 1) % sides, lower = ring * sides, upper = lower + sides;
      for (int corner : {lower + i, lower + next, upper + next, lower + i, upper + next, upper + i})
        mesh->triangles.push_back(first + uint32_t(corner));
    }
}

void MeshBuilder::Hull(std::initializer_list<HullSection> list) {
  constexpr int sides = 20;
  const std::vector<HullSection> sections(list);
  const auto pointAt = [&](size_t section, int i) {
    const HullSection& s = sections[section];
    const float angle = float(i) / sides * 2 * Pi, c = std::cos(angle), n = std::sin(angle);
    return Vector3(std::copysign(std::pow(std::abs(c), s.roundness), c) * s.width / 2,
        s.y + std::copysign(std::pow(std::abs(n), s.roundness), n) * s.height / 2, s.z);
  };
  const auto normalAt = [&](size_t section, int i) {  // normal of the skin at a point
    Vector3 sum(0);
    for (size_t s = section > 0 ? section - 1 : 0; s <= section && s + 1 < sections.size(); ++s)
      for (int side : {i - 1, i}) {
        const Vector3 a = pointAt(s, side);
        sum += Cross(pointAt(s, side + 1) - a, pointAt(s + 1, side + 1) - a);
      }
    return ToMeshSpace(Normalized(sum)) - ToMeshSpace(Vector3(0));
  };
  for (size_t s = 0; s + 1 < sections.size(); ++s) {
    const Brush paint{sections[s + 1].color, Surface::Car, .45f, 2.2f};  // its roughness, and m above the ground
    const uint32_t first = uint32_t(mesh->vertices.size());
    for (int i = 0; i <= sides; ++i)
      for (size_t end : {s, s + 1})
        Add(ToMeshSpace(pointAt(end, i)), normalAt(end, i), Pack(paint.color, 1), Detail(paint, Vector4(0)), paint.surface);
    for (uint32_t a = first; a < first + 2 * sides; a += 2)
      for (uint32_t corner : {a, a + 2, a + 3, a, a + 3, a + 1}) mesh->triangles.push_back(corner);
  }
}

// A ridged mountain, with snow down to a ragged line.
void MeshBuilder::Peak(const Vector3& base, const Vector3& size, uint32_t seed, const Brush& rock, const Brush& snow) {
  constexpr int sides = 9, rings = 5;
  const float radii[rings] = {1, 0.64f, 0.36f, 0.16f, 0}, heights[rings] = {0, 0.34f, 0.62f, 0.84f, 1};
  Dice dice(seed);
  Vector3 corners[rings][sides];
  for (int ring = 0; ring < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      float angle = twoPi * float(i) / sides, radius = radii[ring] * (i % 2 ? 0.6f : 0.4f) * dice.Between(0.8f, 1.2f);
      float height = heights[ring] + (ring > 0 && ring < 4 ? dice.Between(-0.06f, 0.06f) : 0);
      corners[ring][i] = base + size * Vector3(std::sin(angle) * radius, height, std::cos(angle) * radius);
    }
  for (int ring = 0; ring + 1 < rings; ++ring)
    for (int i = 0; i < sides; ++i) {
      int next = (i + 1) % sides;
      auto brushAbove = [&](float snowLine) { return heights[ring] + dice.Between(-0.16f, 0.16f) > snowLine ? snow : rock; };
      Triangle(corners[ring][i], corners[ring][next], corners[ring + 1][next], brushAbove(0.38f));
      if (ring + 2 < rings) Triangle(corners[ring][i], corners[ring + 1][next], corners[ring + 1][i], brushAbove(0.3f));
    }
}

}  // namespace content
