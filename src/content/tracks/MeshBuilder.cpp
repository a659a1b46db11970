#include "content/tracks/MeshBuilder.h"
#include "content/tracks/Signs.h"
#include "engine/core/Curve.h"
#include "engine/core/Noise.h"

namespace content {

static constexpr float fullTurn = 2 * Pi;

// Solids are a little darker at the bottom: a soft gradient that also sets them on the ground.
static constexpr float baseShade = 0.72f;

uint32_t Shade(uint32_t color, float factor) {
  auto channel = [&](int shift) { return uint32_t(std::clamp(float((color >> shift) & 255) * factor, 0.f, 255.f)) << shift; };
  return channel(16) | channel(8) | channel(0);
}

uint32_t VertexColor(uint32_t color, float factor) {
  const uint32_t rgb = Shade(color, factor);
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

Vector4 VertexDetail(const Brush& brush, const Vector4& facePosition) {
  constexpr float coat = .5f, metal = .2f;
  return brush.surface == Surface::Car ? Vector4(coat, metal, brush.c, brush.d) : facePosition;
}

// Returns the detail values of a face without bevelled edges.
static Vector4 Unbevelled(const Brush& brush, float height) {
  constexpr float edge = 9;  // m; puts the edges outside the face
  return VertexDetail(
      brush, brush.surface == Surface::Plain ? Vector4(1, height, edge, edge) : Vector4(1, height, brush.c, brush.d));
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
        Add(corners[i], normal, VertexColor(brush.color, isTop ? 1 : bottomShade), VertexDetail(brush, detail), brush.surface);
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
    mesh->triangles.push_back(Add(corner, normal, VertexColor(brush.color, 1), Unbevelled(brush, 1), brush.surface));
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

  constexpr float eyeLevel = 2.5f;  // m; the undersides of higher things are visible
  const bool hasUnderside = kind == Kind::Moving || ToMeshSpace(base).y > eyeLevel || base.y > eyeLevel;
  if (!hasUnderside) return;
  const bool keepsSurface = kind == Kind::Moving || side.surface == Surface::Glow;
  Brush below{Shade(side.color, 0.7f), Surface::Concrete};
  if (keepsSurface) below = {below.color, side.surface, side.c};
  Face(corner(1, 0, -1), corner(1, 0, 1), corner(-1, 0, 1), corner(-1, 0, -1), below, 1);
}

namespace {
struct Axes {
  Vector3 side, up;
};
}  // namespace

// Returns two axes perpendicular to a direction and to each other.
static Axes AxesAcross(const Vector3& direction) {
  const bool isSteep = std::abs(direction.y) > 0.9f;
  const Vector3 side = isSteep ? Vector3(1, 0, 0) : Normalized(Cross(Vector3(0, 1, 0), direction));
  return {side, Cross(direction, side)};
}

void MeshBuilder::Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush) {
  const auto [side, up] = AxesAcross(Normalized(to - from));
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
    float angle = fullTurn * float(i) / float(sides);
    Vector3 outward(std::sin(angle), 0, std::cos(angle));
    Vector3 normal = Normalized(ToMeshSpace(Vector3(outward.x, slope, outward.z)) - ToMeshSpace(Vector3(0)));
    float u = angle * std::max(bottomRadius, topRadius);
    float shade = brush.surface == Surface::Glow ? 1 : baseShade;
    Add(ToMeshSpace(base + outward * bottomRadius), normal, VertexColor(brush.color, shade),
        VertexDetail(brush, {u, 0, brush.c, brush.d}), brush.surface);
    Add(ToMeshSpace(base + outward * topRadius + Vector3(0, height, 0)), normal, VertexColor(brush.color, 1),
        VertexDetail(brush, {u, height, brush.c, brush.d}), brush.surface);
  }
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    uint32_t a = first + i * 2;
    for (uint32_t corner : {a, a + 2, a + 3, a, a + 3, a + 1}) mesh->triangles.push_back(corner);
  }
  if (ends == Ends::Open) return;
  const Vector3 top = base + Vector3(0, height, 0);
  for (int i = 0; i < sides; ++i) {
    const float a = fullTurn * float(i) / float(sides), b = fullTurn * float(i + 1) / float(sides);
    const Vector3 from(std::sin(a), 0, std::cos(a)), to(std::sin(b), 0, std::cos(b));
    if (topRadius >= 0.05f) Triangle(top, top + from * topRadius, top + to * topRadius, brush);
    if (kind == Kind::Moving) Triangle(base, base + to * bottomRadius, base + from * bottomRadius, brush);
  }
}

void MeshBuilder::Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends) {
  const auto [side, up] = AxesAcross(Normalized(to - from));
  uint32_t first = uint32_t(mesh->vertices.size());
  float length = Magnitude(to - from);
  for (int i = 0; i <= sides; ++i) {
    float angle = fullTurn * float(i) / float(sides);
    Vector3 outward = side * std::sin(angle) + up * std::cos(angle);
    Vector3 normal = ToMeshSpace(outward) - ToMeshSpace(Vector3(0));
    Add(ToMeshSpace(from + outward * radius), normal, VertexColor(brush.color, 1), Unbevelled(brush, 0), brush.surface);
    Add(ToMeshSpace(to + outward * radius), normal, VertexColor(brush.color, 1), Unbevelled(brush, length), brush.surface);
  }
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    uint32_t a = first + i * 2;
    for (uint32_t corner : {a, a + 1, a + 3, a, a + 3, a + 2}) mesh->triangles.push_back(corner);
  }
  if (ends == Ends::Open) return;
  for (int i = 0; i < sides; ++i) {
    float a = fullTurn * float(i) / float(sides), b = fullTurn * float(i + 1) / float(sides);
    Vector3 p = (side * std::sin(a) + up * std::cos(a)) * radius, q = (side * std::sin(b) + up * std::cos(b)) * radius;
    Triangle(from, from + p, from + q, brush);
    Triangle(to, to + q, to + p, brush);
  }
}

}  // namespace content
