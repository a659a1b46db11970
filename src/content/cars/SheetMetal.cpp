// Building the sheet from simple solids, and smoothing it. SheetTools.cpp cuts it, RaisedAreas.cpp raises parts of it,
// SheetSimplifier.cpp reduces its triangles.
#include "content/cars/SheetMetal.h"
#include <span>
#include <unordered_map>

namespace content {

Vector3 Triangle::Normal() const {
  return Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
}

Vector3 Triangle::Centre() const { return (corners[0].position + corners[1].position + corners[2].position) / 3.0f; }

// The key contains three coordinates of 18 bits each, and the group in its highest byte.
uint64_t PositionKey(Vector3 position, uint8_t smoothingGroup) {
  constexpr float stepsPerMeter = 5000;
  constexpr int bits = 18;
  const auto quantized = [](float meters) {
    constexpr int64_t zero = 1 << (bits - 1);  // in the middle of the range, since coordinates can be negative
    return uint64_t(std::lround(meters * stepsPerMeter) + zero) & ((1 << bits) - 1);
  };
  return quantized(position.x) | quantized(position.y) << bits | quantized(position.z) << 2 * bits | uint64_t(smoothingGroup) << 56;
}

// ---- faces

void SheetMetal::AddTriangle(Vector3 a, Vector3 b, Vector3 c, const FaceKind& kind) {
  constexpr float minHeight = 4e-4f;  // m; slivers have no reliable normal
  Vector3 normal = Cross(b - a, c - a);
  const float doubledArea = Magnitude(normal);
  const float longestSide = std::max({Distance(a, b), Distance(b, c), Distance(c, a)});
  if (doubledArea < minHeight * longestSide) return;
  normal /= doubledArea;
  triangles.push_back({kind, {{a, normal}, {b, normal}, {c, normal}}});
}

void SheetMetal::AddPlate(std::vector<Vector3> corners, Vector3 outward, Finish finish, CarPart part) {
  if (Dot(Cross(corners[1] - corners[0], corners[2] - corners[0]), outward) < 0) std::reverse(corners.begin() + 1, corners.end());
  for (size_t i = 1; i + 1 < corners.size(); i++) AddTriangle(corners[0], corners[i], corners[i + 1], {finish, part});
}

void SheetMetal::AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, const FaceKind& kind) {
  // The shorter diagonal bends less.
  if (Distance(a, c) <= Distance(b, d)) {
    AddTriangle(a, b, c, kind);
    AddTriangle(a, c, d, kind);
  } else {
    AddTriangle(a, b, d, kind);
    AddTriangle(b, c, d, kind);
  }
}

void SheetMetal::AddLoft(const Lines& lines, Finish finish, CarPart part, Crease crease) {
  const size_t firstTriangle = triangles.size();
  for (size_t i = 0; i + 1 < lines.size(); i++) {
    const std::vector<Vector3>& line = lines[i];
    const std::vector<Vector3>& next = lines[i + 1];
    for (size_t k = 0; k + 1 < line.size(); k++) AddQuad(line[k], line[k + 1], next[k + 1], next[k], {finish, part});
  }
  Smooth(crease, firstTriangle);
}

void SheetMetal::AddTube(Lines rings, Finish finish, CarPart part, Crease crease) {
  for (std::vector<Vector3>& ring : rings) ring.push_back(ring.front());
  AddLoft(rings, finish, part, crease);
}

// ---- solids

void SheetMetal::AddBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part) {
  const Vector3 halfSize = size * .5f;
  // Returns a horizontal cross-section: the eight corners of a bevelled rectangle, anticlockwise seen from above.
  const auto section = [&](float y, float inset) {
    const float x = halfSize.x - inset, z = halfSize.z - inset;
    return std::vector<Vector3>{
        center + Vector3(-x, y, z - bevel),  // left side
        center + Vector3(-x, y, -z + bevel),
        center + Vector3(-x + bevel, y, -z),  // rear
        center + Vector3(x - bevel, y, -z),
        center + Vector3(x, y, -z + bevel),  // right side
        center + Vector3(x, y, z - bevel),
        center + Vector3(x - bevel, y, z),  // front
        center + Vector3(-x + bevel, y, z),
    };
  };
  const auto bottom = section(-halfSize.y, 0);
  const auto belowBevel = section(halfSize.y - bevel, 0);
  const auto top = section(halfSize.y, bevel);
  AddTube({top, belowBevel, bottom}, finish, part);  // downwards, so that the faces look outwards
  for (size_t i = 1; i + 1 < top.size(); i++) {
    AddTriangle(top[0], top[i + 1], top[i], {finish, part});
    AddTriangle(bottom[0], bottom[i], bottom[i + 1], {finish, part});
  }
}

// Makes a whole block, moves the corners of its left half onto the centre line, and drops the faces that this flattens.
void SheetMetal::AddHalfBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part) {
  const size_t first = triangles.size();
  AddBlock(center, size, bevel, finish, part);
  std::vector<Triangle> kept;
  for (size_t i = first; i < triangles.size(); i++) {
    Triangle t = triangles[i];
    for (Vertex& v : t.corners) v.position.x = std::max(v.position.x, .0f);
    const bool isFlattened = t.corners[0].position.x + t.corners[1].position.x + t.corners[2].position.x <= 0;
    if (!isFlattened) kept.push_back(t);
  }
  triangles.resize(first);
  triangles.insert(triangles.end(), kept.begin(), kept.end());
}

void SheetMetal::AddPipe(Vector3 opening, float radius, float length, CarPart part) {
  constexpr int sides = 12;
  constexpr float visibleDepth = .03f;  // m; further inside, the pipe is black
  // Returns points round the pipe's axis. ahead: m from the opening towards the front
  const auto ring = [&](float ringRadius, float ahead) {
    std::vector<Vector3> points;
    for (int i = 0; i < sides; i++) {
      const float angle = -i * 2 * Pi / sides;
      points.push_back(opening + Vector3(std::cos(angle) * ringRadius, std::sin(angle) * ringRadius, ahead));
    }
    return points;
  };
  const auto outerEdge = ring(radius, 0);
  const auto innerEdge = ring(radius * .82f, 0);
  const auto inside = ring(radius * .8f, visibleDepth);
  AddTube({ring(radius, length), outerEdge}, Finish::Chrome, part);
  AddTube({outerEdge, innerEdge, inside}, Finish::Disc, part);  // dark with soot
  for (int i = 1; i + 1 < sides; i++) AddTriangle(inside[0], inside[i], inside[i + 1], {Finish::Gap, part});
}

// ---- the whole sheet

// The normals of the faces that meet in each point, by its PositionKey. Their length is the weight of the face.
using NormalsAtPoints = std::unordered_map<uint64_t, std::vector<Vector3>>;

static NormalsAtPoints CollectNormals(std::span<const Triangle> faces) {
  NormalsAtPoints normalsAtPoints;
  for (const Triangle& face : faces)
    for (int c = 0; c < 3; c++) {
      const Vector3 position = face.corners[c].position;
      const Vector3 toNext = face.corners[(c + 1) % 3].position - position;
      const Vector3 toPrevious = face.corners[(c + 2) % 3].position - position;
      // Large faces count more than small ones, and so do faces that fill a large angle round the point.
      const Vector3 normal = Cross(toNext, toPrevious) * Angle(toNext, toPrevious);

      std::vector<Vector3>& normals = normalsAtPoints[PositionKey(position, face.smoothingGroup)];
      normals.push_back(normal);
      // On the centre line, the mirrored half of the car contributes its normals, too.
      const bool isOnCenterLine = std::abs(position.x) < 1e-4f;
      if (isOnCenterLine) normals.push_back(normal * Vector3(-1, 1, 1));
    }
  return normalsAtPoints;
}

void SheetMetal::Smooth(Crease crease, size_t firstTriangle) {
  const float minCosine = std::cos(crease.degrees * Deg2Rad);
  const std::span<Triangle> faces = std::span(triangles).subspan(firstTriangle);
  const NormalsAtPoints normalsAtPoints = CollectNormals(faces);
  for (Triangle& face : faces) {
    const Vector3 faceNormal = Normalized(face.Normal());
    for (Vertex& v : face.corners) {
      Vector3 sum(0);
      for (Vector3 normal : normalsAtPoints.at(PositionKey(v.position, face.smoothingGroup)))
        if (Dot(faceNormal, normal) >= minCosine * Magnitude(normal)) sum += normal;
      v.normal = Normalized(sum + faceNormal * 1e-9f);  // the sum may be 0
    }
  }
}

void SheetMetal::Mirror() {
  const size_t count = triangles.size();
  triangles.reserve(count * 2);
  const Vector3 flip(-1, 1, 1);
  for (size_t i = 0; i < count; i++) {
    Triangle t = triangles[i];
    std::swap(t.corners[1], t.corners[2]);  // keeps the corners clockwise
    for (Vertex& v : t.corners) {
      v.position *= flip;
      v.normal *= flip;
    }
    if (t.part == CarPart::DoorR) t.part = CarPart::DoorL;
    triangles.push_back(t);
  }
}

}  // namespace content
