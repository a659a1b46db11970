#include "content/tracks/MeshBuilder.h"
#include <array>
#include "content/tracks/Signs.h"

namespace content {

// Brightness at the bottom of solids. They get darker towards it, so that they seem to stand firmly on the ground.
static constexpr float baseShade = .72f;

void BreakFacets(Mesh& mesh) {
  for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const Surface surface = Surface(int(mesh.vertices[mesh.triangles[i]].surface));
    if (surface != Surface::Strata && surface != Surface::Snow) continue;
    Vertex corners[3];
    for (int k = 0; k < 3; ++k) corners[k] = mesh.vertices[mesh.triangles[i + size_t(k)]];
    Vector3 normal = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
    float longest = 0;
    for (int k = 0; k < 3; ++k) longest = std::max(longest, Distance(corners[k].position, corners[(k + 1) % 3].position));
    // Twice the area, divided by the square of the longest side. Narrower triangles would show as streaks.
    constexpr float minFlatness = .14f;
    if (Magnitude(normal) < minFlatness * longest * longest) continue;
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

// Returns the detail values of a vertex on a face whose edges don't catch the light. The shader brightens edges, so the vertex
// pretends to be far from the edges of a large face.
static Vector4 WithoutEdges(const Brush& brush, float height) {
  constexpr float across = 1, faceSize = 9;  // m
  const bool shaderDrawsEdges = brush.surface == Surface::Plain;
  return VertexDetail(
      brush, shaderDrawsEdges ? Vector4(across, height, faceSize, faceSize) : Vector4(across, height, brush.c, brush.d));
}

uint32_t MeshBuilder::Add(const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface) {
  mesh->vertices.push_back({.position = position,
      .normal = normal,
      .uv = Vector2(detail.x, detail.y),
      .color = color,
      .detail = detail,
      .surface = float(surface)});
  return uint32_t(mesh->vertices.size() - 1);
}

// Returns the detail values of a corner. x, y: its place on the face, in m; size: of the face
static Vector4 DetailOfCorner(const Brush& brush, float x, float y, Vector2 size) {
  switch (brush.surface) {
    case Surface::Plain:
    case Surface::Sign: return {x, y, size.x, size.y};
    case Surface::Chevron: {
      const bool pointsLeft = brush.d < 0;
      return {x, y, size.x, pointsLeft ? -size.y : size.y};
    }
    default: return VertexDetail(brush, {x, y, brush.c, brush.d});
  }
}

void MeshBuilder::Face(
    const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade) {
  const Vector3 corners[4] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c), ToMeshSpace(d)};
  Vector3 normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
  const bool isTriangle = Dot(normal, normal) < 1e-12f;  // two of the first three corners coincide
  if (isTriangle) normal = Cross(corners[2] - corners[0], corners[3] - corners[0]);
  normal = Normalized(normal);
  const Vector2 size(Magnitude(d - a), Magnitude(b - a));
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int i = 0; i < 4; ++i) {
    const bool isTop = i == 1 || i == 2, isRight = i > 1;  // the corners run clockwise from the lower left one
    const Vector4 detail = DetailOfCorner(brush, isRight ? size.x : 0, isTop ? size.y : 0, size);
    const uint32_t corner = Add(corners[i], normal, VertexColor(brush.color, isTop ? 1 : bottomShade), detail, brush.surface);
    if (brush.surface == Surface::Sign) mesh->vertices[corner].uv = SignUv(brush.c, {isRight, isTop});
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) mesh->triangles.push_back(first + i);
}

void MeshBuilder::Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
  Face(a, b, c, d, brush, 1);
}

void MeshBuilder::Sheet(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
  Quad(a, b, c, d, brush);
  Quad(d, c, b, a, brush);
}

void MeshBuilder::Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush) {
  const Vector3 corners[3] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c)};
  Vector3 normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
  for (const Vector3& corner : corners)
    mesh->triangles.push_back(Add(corner, normal, VertexColor(brush.color, 1), WithoutEdges(brush, /*height=*/1), brush.surface));
}

void MeshBuilder::Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top) {
  const float x = size.x / 2, z = size.z / 2, height = size.y;
  const Vector3 rearLeft = base + Vector3(-x, 0, -z), rearRight = base + Vector3(x, 0, -z);
  const Vector3 frontLeft = base + Vector3(-x, 0, z), frontRight = base + Vector3(x, 0, z);
  const auto above = [&](const Vector3& corner) { return Vector3(corner.x, base.y + height, corner.z); };
  const float shade = side.surface == Surface::Glow ? 1 : baseShade;
  const auto addSide = [&](const Vector3& left, const Vector3& right) {  // as seen from outside
    Face(left, above(left), above(right), right, side, shade);
  };
  addSide(rearLeft, rearRight);
  addSide(rearRight, frontRight);
  addSide(frontRight, frontLeft);
  addSide(frontLeft, rearLeft);
  Face(above(rearLeft), above(frontLeft), above(frontRight), above(rearRight), top, 1);

  // Boxes above eye level get an underside, whether they are high above the origin, or the origin itself is high.
  constexpr float eyeLevel = 2.5f;  // m
  const bool hasUnderside = kind == Kind::Moving || ToMeshSpace(base).y > eyeLevel || base.y > eyeLevel;
  if (!hasUnderside) return;
  const bool keepsSurface = kind == Kind::Moving || side.surface == Surface::Glow;
  const uint32_t color = Shade(side.color, .7f);
  // Lacquer reflects the ground right below an underside, so `d`, the height for which it is shaded, stays 0.
  const Brush underside = keepsSurface ? Brush{color, side.surface, side.c} : Brush{color, Surface::Concrete};
  Face(rearRight, frontRight, frontLeft, rearLeft, underside, 1);
}

namespace {
struct Axes {
  Vector3 side, up;
};
}  // namespace

// Returns two axes across a direction. They are perpendicular to it, unless it is steep: then `side` is always the x axis, which
// makes posts that lean to the side a little thinner.
static Axes AxesAcross(const Vector3& direction) {
  const bool isSteep = std::abs(direction.y) > .9f;
  const Vector3 side = isSteep ? Vector3(1, 0, 0) : Normalized(Cross(Vector3(0, 1, 0), direction));
  return {side, Cross(direction, side)};
}

void MeshBuilder::Beam(const Vector3& from, const Vector3& to, float thickness, const Brush& brush) {
  const auto [side, up] = AxesAcross(Normalized(to - from));
  const float half = thickness / 2;
  const Vector3 ring[4] = {(-side - up) * half, (-side + up) * half, (side + up) * half, (side - up) * half};
  for (int i = 0; i < 4; ++i) {
    const Vector3 &a = ring[i], &b = ring[(i + 1) % 4];
    Quad(from + a, to + a, to + b, from + b, brush);
  }
}

// Direction in which the vertices at the first end of a round solid follow each other, seen from outside.
enum class Winding { Clockwise, Counterclockwise };

// Adds the faces between the two ends of a round solid. first: index of its first vertex; from there on, vertices at the first and
// at the second end alternate
static void JoinEnds(Mesh& mesh, uint32_t first, int sides, Winding winding) {
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    const uint32_t a = first + i * 2, b = a + 1;  // a: at the first end, b: at the second one
    const uint32_t nextA = a + 2, nextB = b + 2;
    const auto corners =
        winding == Winding::Clockwise ? std::array{a, b, nextB, a, nextB, nextA} : std::array{a, nextA, nextB, a, nextB, b};
    mesh.triangles.insert(mesh.triangles.end(), corners.begin(), corners.end());
  }
}

void MeshBuilder::Column(
    const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush, Ends ends) {
  const Vector3 top = base + Vector3(0, height, 0);
  const auto angleOf = [&](int corner) { return fullTurn * float(corner) / float(sides); };
  const auto outwardAt = [&](int corner) { return Vector3(std::sin(angleOf(corner)), 0, std::cos(angleOf(corner))); };

  // The side: a lower and an upper vertex at each corner. Plain columns don't tell the shader the size of their face, so it
  // brightens all of it like an edge. This has to stay, since the colours of columns were chosen for it.
  const uint32_t first = uint32_t(mesh->vertices.size());
  const float slope = (bottomRadius - topRadius) / height;
  const float shade = brush.surface == Surface::Glow ? 1 : baseShade;
  for (int i = 0; i <= sides; ++i) {
    const Vector3 outward = outwardAt(i);
    const Vector3 normal = Normalized(DirectionToMeshSpace({outward.x, slope, outward.z}));
    const float around = angleOf(i) * std::max(bottomRadius, topRadius);  // m
    Add(ToMeshSpace(base + outward * bottomRadius), normal, VertexColor(brush.color, shade),
        VertexDetail(brush, {around, 0, brush.c, brush.d}), brush.surface);
    Add(ToMeshSpace(base + outward * topRadius + Vector3(0, height, 0)), normal, VertexColor(brush.color, 1),
        VertexDetail(brush, {around, height, brush.c, brush.d}), brush.surface);
  }
  JoinEnds(*mesh, first, sides, Winding::Counterclockwise);

  if (ends == Ends::Open) return;
  const bool isPointed = topRadius < .05f;
  for (int i = 0; i < sides; ++i) {
    const Vector3 from = outwardAt(i), to = outwardAt(i + 1);
    if (!isPointed) Triangle(top, top + from * topRadius, top + to * topRadius, brush);
    if (kind == Kind::Moving) Triangle(base, base + to * bottomRadius, base + from * bottomRadius, brush);
  }
}

void MeshBuilder::Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends) {
  const Axes axes = AxesAcross(Normalized(to - from));
  const auto outwardAt = [&](int i) {
    const float angle = fullTurn * float(i) / float(sides);
    return axes.side * std::sin(angle) + axes.up * std::cos(angle);
  };

  // The side: a vertex at either end of each edge.
  const uint32_t first = uint32_t(mesh->vertices.size());
  const uint32_t color = VertexColor(brush.color, 1);
  const float length = Magnitude(to - from);
  for (int i = 0; i <= sides; ++i) {
    const Vector3 outward = outwardAt(i), normal = DirectionToMeshSpace(outward);
    Add(ToMeshSpace(from + outward * radius), normal, color, WithoutEdges(brush, /*height=*/0), brush.surface);
    Add(ToMeshSpace(to + outward * radius), normal, color, WithoutEdges(brush, /*height=*/length), brush.surface);
  }
  JoinEnds(*mesh, first, sides, Winding::Clockwise);

  if (ends == Ends::Open) return;
  for (int i = 0; i < sides; ++i) {
    const Vector3 p = outwardAt(i) * radius, q = outwardAt(i + 1) * radius;
    Triangle(from, from + p, from + q, brush);
    Triangle(to, to + q, to + p, brush);
  }
}

}  // namespace content
