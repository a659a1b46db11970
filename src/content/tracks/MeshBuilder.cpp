#include "content/tracks/MeshBuilder.h"
#include <array>
#include "content/tracks/Signs.h"

namespace content {

// ---- position in the mesh

void MeshBuilder::SetOrigin(const Vector3& position, float yaw) {
  origin = position;
  sineOfYaw = std::sin(yaw);
  cosineOfYaw = std::cos(yaw);
}

float MeshBuilder::Yaw() const { return std::atan2(sineOfYaw, cosineOfYaw); }

Vector3 MeshBuilder::ToMeshSpace(const Vector3& local) const {
  const float x = local.x * cosineOfYaw + local.z * sineOfYaw;
  const float z = local.z * cosineOfYaw - local.x * sineOfYaw;
  return origin + Vector3(x, local.y, z);
}

// ---- faces

uint32_t MeshBuilder::AddVertex(
    const Vector3& position, const Vector3& normal, uint32_t color, const Vector4& detail, Surface surface) {
  mesh->vertices.push_back({.position = position,
      .normal = normal,
      .uv = Vector2(detail.x, detail.y),
      .color = color,
      .detail = detail,
      .surface = float(surface)});
  return uint32_t(mesh->vertices.size() - 1);
}

// Returns Vertex::detail for a corner of a rectangle. place: m from the lower left corner; size: m
static Vector4 DetailOfCorner(const Brush& brush, Vector2 place, Vector2 size) {
  switch (brush.surface) {
    case Surface::Plain:
    case Surface::Sign: return {place, size};
    case Surface::Chevron: {
      const bool pointsLeft = brush.detailW < 0;
      return {place, size.x, pointsLeft ? -size.y : size.y};
    }
    default: return VertexDetail(brush, {place, brush.detailZ, brush.detailW});
  }
}

// Returns Vertex::detail for a face without bright edges. The shader brightens the edges of plain faces. To prevent this, the
// result describes a point far from the edges of a large face.
static Vector4 DetailWithoutEdges(const Brush& brush, float height) {
  constexpr float across = 1, faceSize = 9;  // m
  const bool shaderDrawsEdges = brush.surface == Surface::Plain;
  return VertexDetail(brush,
      shaderDrawsEdges ? Vector4(across, height, faceSize, faceSize) : Vector4(across, height, brush.detailZ, brush.detailW));
}

void MeshBuilder::Face(
    const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush, float bottomShade) {
  const Vector3 corners[4] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c), ToMeshSpace(d)};
  Vector3 normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
  const bool isFirstHalfEmpty = Dot(normal, normal) < 1e-12f;  // two of the first three corners coincide
  if (isFirstHalfEmpty) normal = Cross(corners[2] - corners[0], corners[3] - corners[0]);
  normal = Normalized(normal);

  const Vector2 size(Magnitude(d - a), Magnitude(b - a));
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int i = 0; i < 4; ++i) {
    const bool isTop = i == 1 || i == 2, isRight = i > 1;  // the corners run clockwise from the lower left one
    const Vector2 place(isRight ? size.x : 0, isTop ? size.y : 0);
    const uint32_t color = VertexColor(brush.color, isTop ? 1 : bottomShade);
    const uint32_t corner = AddVertex(corners[i], normal, color, DetailOfCorner(brush, place, size), brush.surface);
    if (brush.surface == Surface::Sign) mesh->vertices[corner].uv = SignUv(brush.detailZ, {isRight, isTop});
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) mesh->triangles.push_back(first + i);
}

void MeshBuilder::Quad(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
  Face(a, b, c, d, brush, /*bottomShade=*/1);
}

void MeshBuilder::Sheet(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, const Brush& brush) {
  Quad(a, b, c, d, brush);
  Quad(d, c, b, a, brush);
}

void MeshBuilder::Triangle(const Vector3& a, const Vector3& b, const Vector3& c, const Brush& brush) {
  const Vector3 corners[3] = {ToMeshSpace(a), ToMeshSpace(b), ToMeshSpace(c)};
  const Vector3 normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
  const uint32_t color = VertexColor(brush.color, 1);
  const Vector4 detail = DetailWithoutEdges(brush, /*height=*/1);
  for (const Vector3& corner : corners) mesh->triangles.push_back(AddVertex(corner, normal, color, detail, brush.surface));
}

// ---- upright solids

// Returns the direction from the middle of a round solid to one of its corners, in radians.
static float AngleOf(int corner, int sides) { return fullTurn * float(corner) / float(sides); }

// Returns the brightness at the bottom of a solid. It gets darker towards its foot, so that it seems to stand firmly on the ground.
static float FootShade(const Brush& brush) { return brush.surface == Surface::Glow ? 1 : .72f; }

void MeshBuilder::Box(const Vector3& base, const Vector3& size, const Brush& side, const Brush& top) {
  const float x = size.x / 2, z = size.z / 2, height = size.y;
  const Vector3 rearLeft = base + Vector3(-x, 0, -z), rearRight = base + Vector3(x, 0, -z);
  const Vector3 frontLeft = base + Vector3(-x, 0, z), frontRight = base + Vector3(x, 0, z);
  const auto above = [&](const Vector3& corner) { return Vector3(corner.x, base.y + height, corner.z); };
  const auto addSide = [&](const Vector3& left, const Vector3& right) {  // as seen from outside
    Face(left, above(left), above(right), right, side, FootShade(side));
  };
  addSide(rearLeft, rearRight);
  addSide(rearRight, frontRight);
  addSide(frontRight, frontLeft);
  addSide(frontLeft, rearLeft);
  Quad(above(rearLeft), above(frontLeft), above(frontRight), above(rearRight), top);

  // Boxes above eye level get an underside, whether they are high above the origin, or the origin itself is high. Moving meshes may
  // turn over, so their boxes always have one.
  constexpr float eyeLevel = 2.5f;  // m
  const bool hasUnderside = kind == Kind::Moving || ToMeshSpace(base).y > eyeLevel || base.y > eyeLevel;
  if (!hasUnderside) return;
  const bool keepsSurface = kind == Kind::Moving || side.surface == Surface::Glow;
  const uint32_t color = Shade(side.color, .7f);
  // Lacquer reflects the ground right below an underside, so detailW, the height for which it is shaded, stays 0.
  const Brush underside = keepsSurface ? Brush{color, side.surface, side.detailZ} : Brush{color, Surface::Concrete};
  Quad(rearRight, frontRight, frontLeft, rearLeft, underside);
}

void MeshBuilder::Column(
    const Vector3& base, float bottomRadius, float topRadius, float height, int sides, const Brush& brush, Ends ends) {
  const Vector3 top = base + Vector3(0, height, 0);
  const auto outwardAt = [&](int corner) {
    const float angle = AngleOf(corner, sides);
    return Vector3(std::sin(angle), 0, std::cos(angle));
  };

  // The side: a lower and an upper vertex at each corner. Plain columns don't tell the shader the size of their face, so it
  // brightens all of it like an edge. This has to stay, since the colours of columns were chosen for it.
  const uint32_t first = uint32_t(mesh->vertices.size());
  const float slope = (bottomRadius - topRadius) / height;
  for (int i = 0; i <= sides; ++i) {
    const Vector3 outward = outwardAt(i);
    const Vector3 normal = Normalized(DirectionToMeshSpace({outward.x, slope, outward.z}));
    const float around = AngleOf(i, sides) * std::max(bottomRadius, topRadius);  // m
    const auto addCorner = [&](const Vector3& position, float cornerHeight, float shade) {
      AddVertex(ToMeshSpace(position), normal, VertexColor(brush.color, shade),
          VertexDetail(brush, {around, cornerHeight, brush.detailZ, brush.detailW}), brush.surface);
    };
    addCorner(base + outward * bottomRadius, 0, FootShade(brush));
    addCorner(top + outward * topRadius, height, 1);
  }
  JoinEnds(first, sides, Winding::Counterclockwise);

  if (ends == Ends::Open) return;
  const bool isPointed = topRadius < .05f;
  for (int i = 0; i < sides; ++i) {
    const Vector3 from = outwardAt(i), to = outwardAt(i + 1);
    if (!isPointed) Triangle(top, top + from * topRadius, top + to * topRadius, brush);
    if (kind == Kind::Moving) Triangle(base, base + to * bottomRadius, base + from * bottomRadius, brush);
  }
}

void MeshBuilder::JoinEnds(uint32_t first, int sides, Winding winding) {
  for (uint32_t i = 0; i < uint32_t(sides); ++i) {
    const uint32_t a = first + i * 2, b = a + 1;  // a: at the first end, b: at the second one
    const uint32_t nextA = a + 2, nextB = b + 2;
    std::array corners{a, b, nextB, a, nextB, nextA};
    if (winding == Winding::Counterclockwise) corners = {a, nextA, nextB, a, nextB, b};
    mesh->triangles.insert(mesh->triangles.end(), corners.begin(), corners.end());
  }
}

// ---- solids in any direction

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
  const Vector3 edges[4] = {(-side - up) * half, (-side + up) * half, (side + up) * half, (side - up) * half};
  for (int i = 0; i < 4; ++i) {
    const Vector3 &edge = edges[i], &next = edges[(i + 1) % 4];
    Quad(from + edge, to + edge, to + next, from + next, brush);
  }
}

void MeshBuilder::Pipe(const Vector3& from, const Vector3& to, float radius, int sides, const Brush& brush, Ends ends) {
  const Axes axes = AxesAcross(Normalized(to - from));
  const auto outwardAt = [&](int corner) {
    const float angle = AngleOf(corner, sides);
    return axes.side * std::sin(angle) + axes.up * std::cos(angle);
  };

  // The side: a vertex at either end of each edge.
  const uint32_t first = uint32_t(mesh->vertices.size());
  const uint32_t color = VertexColor(brush.color, 1);
  const float length = Magnitude(to - from);
  for (int i = 0; i <= sides; ++i) {
    const Vector3 outward = outwardAt(i), normal = DirectionToMeshSpace(outward);
    AddVertex(ToMeshSpace(from + outward * radius), normal, color, DetailWithoutEdges(brush, /*height=*/0), brush.surface);
    AddVertex(ToMeshSpace(to + outward * radius), normal, color, DetailWithoutEdges(brush, /*height=*/length), brush.surface);
  }
  JoinEnds(first, sides, Winding::Clockwise);

  if (ends == Ends::Open) return;
  for (int i = 0; i < sides; ++i) {
    const Vector3 corner = outwardAt(i) * radius, next = outwardAt(i + 1) * radius;
    Triangle(from, from + corner, from + next, brush);
    Triangle(to, to + next, to + corner, brush);
  }
}

}  // namespace content
