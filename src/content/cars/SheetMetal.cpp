// Building the sheet from simple solids, and smoothing it. SheetTools.cpp cuts it, RaisedAreas.cpp raises parts of it,
// SheetSimplifier.cpp reduces its triangles.
#include "content/cars/SheetMetal.h"

namespace content {

Vector3 Triangle::Normal() const {
  return Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
}

Vector3 Triangle::Centre() const { return (corners[0].position + corners[1].position + corners[2].position) / 3.0f; }

uint64_t PositionKey(Vector3 position, uint8_t smoothingGroup) {
  constexpr float stepsPerMeter = 5000;
  constexpr int bits = 18;  // number of bits for each coordinate; half of their range is for negative values
  const auto quantized = [](float meters) {
    const int64_t steps = std::lround(meters * stepsPerMeter);
    return uint64_t(steps + (1 << (bits - 1))) & ((1 << bits) - 1);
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

enum class LineEnds { Open, Joined };

// Adds the faces between two lines of points.
static void AddFacesBetween(
    SheetMetal& sheet, const std::vector<Vector3>& line, const std::vector<Vector3>& next, LineEnds ends, const FaceKind& kind) {
  const size_t count = line.size();
  const size_t faces = ends == LineEnds::Joined ? count : count - 1;
  for (size_t i = 0; i < faces; i++) {
    const size_t k = (i + 1) % count;
    sheet.AddQuad(line[i], line[k], next[k], next[i], kind);
  }
}

void SheetMetal::AddLoft(const Lines& lines, Finish finish, CarPart part, Crease crease) {
  const size_t first = triangles.size();
  for (size_t i = 0; i + 1 < lines.size(); i++) AddFacesBetween(*this, lines[i], lines[i + 1], LineEnds::Open, {finish, part});
  Smooth(crease, first);
}

void SheetMetal::AddTube(const Lines& rings, Finish finish, CarPart part, Crease crease) {
  const size_t first = triangles.size();
  for (size_t i = 0; i + 1 < rings.size(); i++) AddFacesBetween(*this, rings[i], rings[i + 1], LineEnds::Joined, {finish, part});
  Smooth(crease, first);
}

// ---- solids

void SheetMetal::AddBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part) {
  const Vector3 halfSize = size * .5f;
  // Returns the eight corners of a bevelled rectangle, anticlockwise seen from above.
  const auto ring = [&](float y, float inset) {
    const float x = halfSize.x - inset, z = halfSize.z - inset, b = bevel;
    return std::vector<Vector3>{
        center + Vector3(-x, y, z - b),  // left side
        center + Vector3(-x, y, -z + b),
        center + Vector3(-x + b, y, -z),  // rear
        center + Vector3(x - b, y, -z),
        center + Vector3(x, y, -z + b),  // right side
        center + Vector3(x, y, z - b),
        center + Vector3(x - b, y, z),  // front
        center + Vector3(-x + b, y, z),
    };
  };
  const auto low = ring(-halfSize.y, 0);
  const auto middle = ring(halfSize.y - bevel, 0);
  const auto high = ring(halfSize.y, bevel);
  AddTube({high, middle, low}, finish, part);     // from top to bottom, so that the faces look outwards
  for (size_t i = 1; i + 1 < high.size(); i++) {  // the upper and the lower face
    AddTriangle(high[0], high[i + 1], high[i], {finish, part});
    AddTriangle(low[0], low[i], low[i + 1], {finish, part});
  }
}

// Presses the left half of a block flat onto the centre line, and leaves out the faces that this flattens.
void SheetMetal::AddHalfBlock(Vector3 center, Vector3 size, float bevel, Finish finish, CarPart part) {
  const size_t first = triangles.size();
  AddBlock(center, size, bevel, finish, part);
  std::vector<Triangle> kept;
  for (size_t i = first; i < triangles.size(); i++) {
    Triangle t = triangles[i];
    for (auto& v : t.corners) v.position.x = std::max(v.position.x, .0f);
    const bool isFlattened = t.corners[0].position.x + t.corners[1].position.x + t.corners[2].position.x <= 0;
    if (!isFlattened) kept.push_back(t);
  }
  triangles.resize(first);
  triangles.insert(triangles.end(), kept.begin(), kept.end());
}

void SheetMetal::AddPipe(Vector3 center, float radius, float length, CarPart part) {
  constexpr int sides = 12;
  constexpr float sootDepth = .03f;  // m
  const float rimRadius = radius * .82f, innerRadius = radius * .8f;
  const auto ring = [&](float r, float z) {
    std::vector<Vector3> points;
    for (int i = 0; i < sides; i++) {
      float angle = -i * 2 * Pi / sides;
      points.push_back(center + Vector3(std::cos(angle) * r, std::sin(angle) * r, z));
    }
    return points;
  };
  AddTube({ring(radius, length), ring(radius, 0)}, Finish::Chrome, part);
  // The rim and the inner wall of the pipe, dark with soot
  AddTube({ring(radius, 0), ring(rimRadius, 0), ring(innerRadius, sootDepth)}, Finish::Disc, part);
  const auto back = ring(innerRadius, sootDepth);
  for (int i = 1; i + 1 < sides; i++) AddTriangle(back[0], back[i], back[i + 1], {Finish::Gap, part});
}

// ---- the whole sheet

void SheetMetal::Smooth(Crease crease, size_t firstTriangle) {
  const float minCosine = std::cos(crease.degrees * Deg2Rad);
  // The normals that meet in each point, weighted by the area of their face and its angle there.
  std::unordered_map<uint64_t, std::vector<Vector3>> normalsAtPoint;
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    const auto& corners = triangles[i].corners;
    for (int c = 0; c < 3; c++) {
      const Vertex& v = corners[c];
      const Vector3 toNext = corners[(c + 1) % 3].position - v.position;
      const Vector3 toPrevious = corners[(c + 2) % 3].position - v.position;
      const Vector3 normal = Cross(toNext, toPrevious) * Angle(toNext, toPrevious);
      std::vector<Vector3>& normals = normalsAtPoint[PositionKey(v.position, triangles[i].smoothingGroup)];
      normals.push_back(normal);
      // On the centre line, the mirrored half of the car contributes its normals, too.
      const bool isOnCenterLine = std::abs(v.position.x) < 1e-4f;
      if (isOnCenterLine) normals.push_back(normal * Vector3(-1, 1, 1));
    }
  }

  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    const Vector3 faceNormal = Normalized(triangles[i].Normal());
    for (auto& v : triangles[i].corners) {
      Vector3 sum(0);
      for (Vector3 n : normalsAtPoint[PositionKey(v.position, triangles[i].smoothingGroup)])
        if (Dot(faceNormal, n) >= minCosine * Magnitude(n)) sum += n;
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
    std::swap(t.corners[1], t.corners[2]);
    for (auto& v : t.corners) {
      v.position *= flip;
      v.normal *= flip;
    }
    if (t.part == CarPart::DoorR) t.part = CarPart::DoorL;
    triangles.push_back(t);
  }
}

}  // namespace content
