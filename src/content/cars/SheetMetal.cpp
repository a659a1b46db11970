#include "content/cars/SheetMetal.h"

namespace content {
namespace {
Vector3 FaceNormal(const Triangle& t) {
  return Cross(t.corners[1].position - t.corners[0].position, t.corners[2].position - t.corners[0].position);
}

// Returns the same key for corners at the same position, to 0.2 mm.
uint64_t PositionKey(Vector3 p, int smoothingGroup) {
  auto q = [](float v) { return uint64_t(int64_t(std::lround(v * 5000.0f)) + (1 << 17)) & 0x3ffff; };
  return q(p.x) | q(p.y) << 18 | q(p.z) << 36 | uint64_t(smoothingGroup) << 56;
}

Vector2 Project(Vector3 p, Vector3 axis) {
  if (axis.x != 0) return {p.z, p.y};
  if (axis.z != 0) return {p.x, p.y};
  return {p.x, p.z};
}

Vector3 Unproject(Vector2 p, Vector3 axis) {  // into the plane through the origin
  if (axis.x != 0) return {0, p.y, p.x};
  if (axis.z != 0) return {p.x, p.y, 0};
  return {p.x, 0, p.y};
}

float CrossProduct(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

bool IsOrderedBefore(Vector3 a, Vector3 b) {
  if (a.x != b.x) return a.x < b.x;
  if (a.y != b.y) return a.y < b.y;
  return a.z < b.z;
}

// Both triangles at an edge must get the same point, so the ends are always taken in the same order. da, db: distances of the ends
// from the cut, one of them negative.
Vertex CutEdge(const Vertex& a, const Vertex& b, float da, float db) {
  if (IsOrderedBefore(b.position, a.position)) return CutEdge(b, a, db, da);
  float t = da / (da - db);
  return {LerpUnclamped(a.position, b.position, t), Normalized(LerpUnclamped(a.normal, b.normal, t))};
}

using Polygon = std::vector<Vertex>;

// Splits a polygon at one side of a tool's outline.
void Split(const Polygon& polygon, Vector2 origin, Vector2 edge, Vector3 axis, Polygon& inside, Polygon& outside) {
  inside.clear();
  outside.clear();
  float length = Magnitude(edge);
  std::vector<float> distances(polygon.size());
  for (size_t i = 0; i < polygon.size(); i++) {
    distances[i] = CrossProduct(edge, Project(polygon[i].position, axis) - origin) / length;
    if (std::abs(distances[i]) < 1e-5f) distances[i] = 0;
  }
  for (size_t i = 0; i < polygon.size(); i++) {
    size_t j = (i + 1) % polygon.size();
    if (distances[i] >= 0) inside.push_back(polygon[i]);
    if (distances[i] <= 0) outside.push_back(polygon[i]);
    if (distances[i] * distances[j] < 0) {
      Vertex v = CutEdge(polygon[i], polygon[j], distances[i], distances[j]);
      inside.push_back(v);
      outside.push_back(v);
    }
  }
}

float Area(const Polygon& p) {
  Vector3 sum(0);
  for (size_t i = 2; i < p.size(); i++) sum += Cross(p[i - 1].position - p[0].position, p[i].position - p[0].position);
  return Magnitude(sum) * 0.5f;
}
}  // namespace

void SheetMetal::Add(Vector3 a, Vector3 b, Vector3 c, Finish finish, uint8_t layer, uint8_t smoothingGroup, CarPart part) {
  Vector3 normal = Cross(b - a, c - a);
  float length = Magnitude(normal);
  // Skips slivers, which have no reliable normal.
  float longest = std::max({Distance(a, b), Distance(b, c), Distance(c, a)});
  if (length < 4e-4f * longest) return;
  normal /= length;
  triangles.push_back({{{a, normal}, {b, normal}, {c, normal}}, finish, part, layer, smoothingGroup});
}

void SheetMetal::AddPlate(std::vector<Vector3> corners, Vector3 outward, Finish finish, CarPart part) {
  if (Dot(Cross(corners[1] - corners[0], corners[2] - corners[0]), outward) < 0) std::reverse(corners.begin() + 1, corners.end());
  for (size_t i = 1; i + 1 < corners.size(); i++) Add(corners[0], corners[i], corners[i + 1], finish, detailLayer, 0, part);
}
void SheetMetal::AddQuad(
    Vector3 a, Vector3 b, Vector3 c, Vector3 d, Finish finish, uint8_t layer, uint8_t smoothingGroup, CarPart part) {
  // The shorter diagonal bends less.
  if (Distance(a, c) <= Distance(b, d)) {
    Add(a, b, c, finish, layer, smoothingGroup, part);
    Add(a, c, d, finish, layer, smoothingGroup, part);
  } else {
    Add(a, b, d, finish, layer, smoothingGroup, part);
    Add(b, c, d, finish, layer, smoothingGroup, part);
  }
}

// Adds the faces between two lines of points; wraps: also from the last points to the first ones.
static void AddFacesBetween(SheetMetal& sheet, const std::vector<Vector3>& line, const std::vector<Vector3>& next, bool wraps,
    Finish finish, CarPart part) {
  const size_t count = line.size();
  for (size_t i = 0; i < (wraps ? count : count - 1); i++) {
    const size_t k = (i + 1) % count;
    sheet.AddQuad(line[i], line[k], next[k], next[i], finish, detailLayer, 0, part);
  }
}

void SheetMetal::AddLoft(const Lines& lines, Finish finish, CarPart part, Crease crease) {
  const size_t first = triangles.size();
  for (size_t i = 0; i + 1 < lines.size(); i++) AddFacesBetween(*this, lines[i], lines[i + 1], /*wraps=*/false, finish, part);
  Smooth(crease, first);
}

void SheetMetal::AddTube(const Lines& rings, Finish finish, CarPart part, Crease crease) {
  const size_t first = triangles.size();
  for (size_t i = 0; i + 1 < rings.size(); i++) AddFacesBetween(*this, rings[i], rings[i + 1], /*wraps=*/true, finish, part);
  Smooth(crease, first);
}

void SheetMetal::AddBlock(Vector3 centre, Vector3 size, float bevel, Finish finish, CarPart part) {
  Vector3 halfSize = size * 0.5f;
  auto ring = [&](float y, float inset) {
    float x = halfSize.x - inset, z = halfSize.z - inset, b = bevel;
    return std::vector<Vector3>{centre + Vector3(-x, y, z - b), centre + Vector3(-x, y, -z + b), centre + Vector3(-x + b, y, -z),
        centre + Vector3(x - b, y, -z), centre + Vector3(x, y, -z + b), centre + Vector3(x, y, z - b),
        centre + Vector3(x - b, y, z), centre + Vector3(-x + b, y, z)};
  };
  auto low = ring(-halfSize.y, 0), middle = ring(halfSize.y - bevel, 0), high = ring(halfSize.y, bevel);
  AddTube({high, middle, low}, finish, part);
  for (size_t i = 1; i + 1 < 8; i++) {
    Add(high[0], high[i + 1], high[i], finish, detailLayer, 0, part);
    Add(low[0], low[i], low[i + 1], finish, detailLayer, 0, part);
  }
}

void SheetMetal::AddHalfBlock(Vector3 centre, Vector3 size, float bevel, Finish finish, CarPart part) {
  size_t first = triangles.size();
  AddBlock(centre, size, bevel, finish, part);
  std::vector<Triangle> kept;
  for (size_t i = first; i < triangles.size(); i++) {
    Triangle t = triangles[i];
    for (auto& v : t.corners) v.position.x = std::max(v.position.x, 0.0f);
    if (t.corners[0].position.x + t.corners[1].position.x + t.corners[2].position.x > 0) kept.push_back(t);
  }
  triangles.resize(first);
  triangles.insert(triangles.end(), kept.begin(), kept.end());
}

void SheetMetal::AddPipe(Vector3 centre, float radius, float length, CarPart part) {
  const int sides = 12;
  auto ring = [&](float r, float z) {
    std::vector<Vector3> points;
    for (int i = 0; i < sides; i++) {
      float angle = -i * 2 * Pi / sides;
      points.push_back(centre + Vector3(std::cos(angle) * r, std::sin(angle) * r, z));
    }
    return points;
  };
  AddTube({ring(radius, length), ring(radius, 0)}, Finish::Chrome, part);
  // The inner wall of the pipe, dark with soot.
  AddTube({ring(radius, 0), ring(radius * 0.82f, 0), ring(radius * 0.8f, 0.03f)}, Finish::Disc, part);
  auto back = ring(radius * 0.8f, 0.03f);
  for (int i = 1; i + 1 < sides; i++) Add(back[0], back[i], back[i + 1], Finish::Gap, detailLayer, 0, part);
}

void SheetMetal::Smooth(Crease crease, size_t firstTriangle) {
  float minCosine = std::cos(crease.degrees * Deg2Rad);
  std::unordered_map<uint64_t, std::vector<Vector3>> normalsAtPoint;  // normals that meet in a point, weighted by area and angle
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    const auto& corners = triangles[i].corners;
    for (int c = 0; c < 3; c++) {
      const Vertex& v = corners[c];
      const Vector3 next = corners[(c + 1) % 3].position - v.position, previous = corners[(c + 2) % 3].position - v.position;
      const Vector3 n = Cross(next, previous) * Angle(next, previous);
      auto& list = normalsAtPoint[PositionKey(v.position, triangles[i].smoothingGroup)];
      list.push_back(n);
      // On the centre line, the mirrored half of the car contributes its normals, too.
      if (std::abs(v.position.x) < 1e-4f) list.push_back(n * Vector3(-1, 1, 1));
    }
  }
  for (size_t i = firstTriangle; i < triangles.size(); i++) {
    Vector3 faceNormal = Normalized(FaceNormal(triangles[i]));
    for (auto& v : triangles[i].corners) {
      Vector3 sum(0);
      for (Vector3 n : normalsAtPoint[PositionKey(v.position, triangles[i].smoothingGroup)])
        if (Dot(faceNormal, n) >= minCosine * Magnitude(n)) sum += n;
      v.normal = Normalized(sum + faceNormal * 1e-9f);
    }
  }
}

namespace {

// Cuts a tool's outline out of triangles.
class Cutter {
 public:
  explicit Cutter(const Tool& tool);
  bool Affects(const Triangle& t) const;
  // Returns the part inside the outline; `remainders` gets the rest.
  Polygon Cut(const Triangle& t, std::vector<Polygon>& remainders) const;
  void AddWalls(const Polygon& inside, const Triangle& source, std::vector<Triangle>& walls) const;

 private:
  std::optional<Vector2> SideAlong(Vector3 p, Vector3 q) const;  // the side of the outline on which both points lie, if any
  void AddWall(Vector3 p, Vector3 q, Vector2 side, const Triangle& source, std::vector<Triangle>& walls) const;

  const Tool& tool;
  std::vector<Vector2> outline;  // counter-clockwise
  Vector2 boundsMin, boundsMax, outlineCentre{0};
};

Cutter::Cutter(const Tool& tool) : tool(tool), outline(tool.outline), boundsMin(outline[0]), boundsMax(outline[0]) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); i++) area += CrossProduct(outline[i], outline[(i + 1) % outline.size()]);
  if (area < 0) std::reverse(outline.begin(), outline.end());
  for (Vector2 p : outline) {
    boundsMin = glm::min(boundsMin, p);
    boundsMax = glm::max(boundsMax, p);
    outlineCentre += p / float(outline.size());
  }
}

bool Cutter::Affects(const Triangle& t) const {
  const Vector2 a = Project(t.corners[0].position, tool.axis);
  const Vector2 b = Project(t.corners[1].position, tool.axis);
  const Vector2 c = Project(t.corners[2].position, tool.axis);
  const Vector2 triangleMin = glm::min(a, glm::min(b, c)), triangleMax = glm::max(a, glm::max(b, c));
  if (triangleMin.x >= boundsMax.x || triangleMin.y >= boundsMax.y || triangleMax.x <= boundsMin.x || triangleMax.y <= boundsMin.y)
    return false;
  const Vector3 centre = (t.corners[0].position + t.corners[1].position + t.corners[2].position) / 3.0f;
  return Dot(centre, tool.axis) >= tool.minPosition && (t.layer & tool.layers) && t.finish == tool.onlyFinish.value_or(t.finish) &&
      Dot(Normalized(FaceNormal(t)), tool.axis) >= tool.minCosine;
}

Polygon Cutter::Cut(const Triangle& t, std::vector<Polygon>& remainders) const {
  Polygon remaining{t.corners[0], t.corners[1], t.corners[2]}, inside, outside;
  for (size_t i = 0; i < outline.size() && remaining.size() > 2; i++) {
    Split(remaining, outline[i], outline[(i + 1) % outline.size()] - outline[i], tool.axis, inside, outside);
    if (outside.size() > 2 && Area(outside) > 1e-9f) remainders.push_back(outside);
    remaining = inside;
  }
  return remaining;
}

std::optional<Vector2> Cutter::SideAlong(Vector3 p, Vector3 q) const {
  const Vector2 from = Project(p, tool.axis), to = Project(q, tool.axis);
  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 side = outline[(i + 1) % outline.size()] - outline[i];
    const float tolerance = 3e-5f * Magnitude(side);
    if (std::abs(CrossProduct(side, from - outline[i])) < tolerance && std::abs(CrossProduct(side, to - outline[i])) < tolerance)
      return side;
  }
  return {};
}

void Cutter::AddWalls(const Polygon& inside, const Triangle& source, std::vector<Triangle>& walls) const {
  for (size_t i = 0; i < inside.size(); i++) {
    const Vector3 p = inside[i].position, q = inside[(i + 1) % inside.size()].position;
    const std::optional<Vector2> side = SideAlong(p, q);
    if (side && Distance(p, q) >= 1e-5f) AddWall(p, q, *side, source, walls);
  }
}

void Cutter::AddWall(Vector3 p, Vector3 q, Vector2 side, const Triangle& source, std::vector<Triangle>& walls) const {
  const Vector3 inward = tool.axis * -tool.depth;
  const CarPart part = tool.part.value_or(source.part);
  const Vector2 outward(side.y, -side.x);
  SheetMetal wall;
  wall.AddQuad(p, q, q + inward, p + inward, tool.wallFinish, detailLayer, source.smoothingGroup, part);
  for (Triangle& t : wall.triangles) {
    // Walls of a pressed-in shape face the middle of the tool, those of a raised one face away from it.
    if ((Dot(Project(FaceNormal(t), tool.axis), outward) > 0) == (tool.depth > 0)) {
      std::swap(t.corners[1], t.corners[2]);
      for (auto& v : t.corners) v.normal = -v.normal;
    }
    // Walls of round holes (outlines with more than 12 corners) get the normals of a cylinder, so that the tool's corners don't
    // show.
    if (outline.size() > 12)
      for (auto& v : t.corners) {
        const Vector2 radial = Normalized(Project(v.position, tool.axis) - outlineCentre) * (tool.depth > 0 ? -1.0f : 1.0f);
        v.normal = Unproject(radial, tool.axis);
      }
    walls.push_back(t);
  }
}

void AddFan(const Polygon& polygon, Triangle prototype, std::vector<Triangle>& triangles) {
  for (size_t i = 2; i < polygon.size(); i++) {
    prototype.corners[0] = polygon[0];
    prototype.corners[1] = polygon[i - 1];
    prototype.corners[2] = polygon[i];
    triangles.push_back(prototype);
  }
}

}  // namespace

void SheetMetal::Apply(const Tool& tool) {
  const Cutter cutter(tool);
  static thread_local std::vector<Triangle> result;  // static, to reuse its memory for the next cut
  std::vector<Triangle> walls;
  result.clear();
  size_t processed = 0;  // number of triangles that were copied to the result or cut so far
  for (size_t i = 0; i < triangles.size(); i++) {
    const Triangle& t = triangles[i];
    if (!cutter.Affects(t)) continue;
    std::vector<Polygon> remainders;
    Polygon inside = cutter.Cut(t, remainders);
    if (inside.size() < 3 || Area(inside) < 1e-9f) continue;
    result.insert(result.end(), triangles.begin() + long(processed), triangles.begin() + long(i));
    processed = i + 1;
    for (auto& p : remainders) AddFan(p, t, result);
    if (tool.depth != 0) cutter.AddWalls(inside, t, walls);
    if (tool.removesInside) continue;
    Triangle prototype = t;
    prototype.finish = tool.finish.value_or(t.finish);
    prototype.part = tool.part.value_or(t.part);
    for (auto& v : inside) v.position -= tool.axis * tool.depth;
    AddFan(inside, prototype, result);
  }
  if (processed == 0) return;
  result.insert(result.end(), triangles.begin() + long(processed), triangles.end());
  result.insert(result.end(), walls.begin(), walls.end());
  std::swap(triangles, result);
}

void SheetMetal::RaiseArea(const std::vector<Vector2>& corners, float height, float edgeWidth) {
  struct Side {
    Vector2 from, inwards;
    float InwardDistance(Vector3 p) const { return glm::dot(Vector2(p.x, p.z) - from, inwards); }
  };
  std::vector<Side> sides;
  for (size_t i = 0; i < corners.size(); i++) {
    const Vector2 along = Normalized(corners[(i + 1) % corners.size()] - corners[i]);
    sides.push_back({corners[i], {along.y, -along.x}});
  }
  const auto insetCorners = [&](float distance) {  // the corners, moved inwards
    std::vector<Vector2> inset;
    for (size_t i = 0; i < corners.size(); i++) {
      const Vector2 a = sides[i].inwards, b = sides[(i + corners.size() - 1) % corners.size()].inwards;
      inset.push_back(corners[i] + (a + b) * (distance / (1 + glm::dot(a, b))));
    }
    return inset;
  };
  Tool cut;
  cut.axis = {0, 1, 0};
  // Two strips along the edge give it corners at which it can be rounded.
  for (auto [from, to] : {std::pair(0.f, .25f), {.25f, 1.f}}) {
    const std::vector<Vector2> outer = insetCorners(edgeWidth * from), inner = insetCorners(edgeWidth * to);
    for (size_t i = 0; i < corners.size(); i++) {
      const size_t next = (i + 1) % corners.size();
      cut.outline = {outer[i], outer[next], inner[next], inner[i]};
      Apply(cut);
    }
  }
  for (Triangle& t : triangles) {
    if (!(t.layer & cut.layers) || Normalized(FaceNormal(t)).y < cut.minCosine) continue;
    const Vector3 centre = (t.corners[0].position + t.corners[1].position + t.corners[2].position) / 3.f;
    const Side& nearest = *std::ranges::min_element(sides, {}, [&](const Side& each) { return each.InwardDistance(centre); });
    if (nearest.InwardDistance(centre) <= 0) continue;
    for (Vertex& v : t.corners) {
      // The edge follows a quarter of a circle.
      const float horizontal = 1 - Clamp01(nearest.InwardDistance(v.position) / edgeWidth),
                  vertical = std::sqrt(1 - horizontal * horizontal);
      v.position.y += height * vertical;
      v.normal = Normalized(v.normal * vertical - Vector3(nearest.inwards.x, 0, nearest.inwards.y) * horizontal);
    }
  }
}

void SheetMetal::Groove(
    Vector3 axis, const std::vector<Vector2>& points, float width, uint8_t layers, Finish finish, float minCosine) {
  for (size_t i = 0; i + 1 < points.size(); i++) {
    Vector2 along = Normalized(points[i + 1] - points[i]), sideways = Vector2(-along.y, along.x) * width * 0.5f;
    Vector2 a = points[i] - along * width * 0.3f, b = points[i + 1] + along * width * 0.3f;
    Tool tool;
    tool.axis = axis;
    tool.outline = {a - sideways, b - sideways, b + sideways, a + sideways};
    tool.finish = finish;
    tool.layers = layers;
    if (axis.y != 0) tool.minCosine = 0.28f;  // a seam in the bonnet must not run on down the face
    if (minCosine > 0) tool.minCosine = minCosine;
    if (finish == Finish::Seam) tool.onlyFinish = Finish::Paint;  // seams don't cross lamps
    Apply(tool);
  }
}

// Every cut leaves slivers behind. A corner is merged into a neighbour when all faces round it stay in place; on an edge between
// two finishes or smoothing groups it may only slide along that edge.
namespace {

// Merges corners into their neighbours, one after the other, as long as the change is invisible.
class Simplifier {
 public:
  Simplifier(std::vector<Triangle>& triangles, float error);
  void Run();
  std::vector<Triangle> Remaining() const;

 private:
  using Points = std::vector<int>;
  struct Point {
    Vector3 position;
    std::vector<int> faces;  // faces that share the point
    float displacement = 0;  // m that the surface has already moved here
  };
  int CornerOf(int face, int point) const;  // index of the corner, -1: none
  Vector3 NormalAt(int face, int point) const { return triangles[face].corners[CornerOf(face, point)].normal; }
  bool AreAlike(int a, int b, int point) const;  // true if both faces have the same finish and normal at the point
  Points Neighbours(int point) const;
  // Returns the neighbours along edges that must stay. Empty: the point may move anywhere; no value: it must stay.
  std::optional<Points> KeptEdges(int point, const Points& neighbours) const;
  bool IsOnLine(int point, const Points& edges) const;
  Vector3 NormalAfterMerge(int face, int point, int to) const;  // the face's normal after the point has moved
  float NormalError(int face, int point, int to) const;         // error of the normal at the point's old position, radians
  float MergeCost(int point, int to) const;                     // m that the surface would move; 1: not allowed
  void Merge(int point, int to, float cost);

  std::vector<Triangle>& triangles;
  const float error;  // m
  std::vector<Point> points;
  std::vector<std::array<int, 3>> ids;  // the points of each triangle
  std::vector<char> isRemoved;          // by triangle
};

Simplifier::Simplifier(std::vector<Triangle>& triangles, float error)
    : triangles(triangles), error(error), ids(triangles.size()), isRemoved(triangles.size(), 0) {
  std::unordered_map<uint64_t, int> pointsByPosition;
  for (size_t i = 0; i < triangles.size(); i++) {
    for (int c = 0; c < 3; c++) {
      const Vector3 position = triangles[i].corners[c].position;
      const auto [entry, isNew] = pointsByPosition.try_emplace(PositionKey(position, 0), int(points.size()));
      if (isNew) points.push_back({position, {}});
      ids[i][c] = entry->second;
    }
    if (ids[i][0] == ids[i][1] || ids[i][1] == ids[i][2] || ids[i][2] == ids[i][0]) isRemoved[i] = 1;
    else
      for (int point : ids[i]) points[point].faces.push_back(int(i));
  }
}

int Simplifier::CornerOf(int face, int point) const {
  const auto& corners = ids[face];
  const auto found = std::ranges::find(corners, point);
  return found == corners.end() ? -1 : int(found - corners.begin());
}

bool Simplifier::AreAlike(int a, int b, int point) const {
  const Triangle &s = triangles[a], &t = triangles[b];
  return s.finish == t.finish && s.part == t.part && s.smoothingGroup == t.smoothingGroup &&
      Dot(NormalAt(a, point), NormalAt(b, point)) > 0.995f;  // less than 6 degrees apart
}

Simplifier::Points Simplifier::Neighbours(int point) const {
  Points found;
  for (int face : points[point].faces)
    for (int other : ids[face])
      if (other != point && std::ranges::find(found, other) == found.end()) found.push_back(other);
  return found;
}

std::optional<Simplifier::Points> Simplifier::KeptEdges(int point, const Points& neighbours) const {
  Points edges;
  bool isNonManifold = false;  // more than two faces share an edge
  for (int other : neighbours) {
    int shared[3], count = 0;
    for (int face : points[point].faces)
      if (CornerOf(face, other) >= 0 && count < 3) {
        shared[count] = face;
        ++count;
      }
    isNonManifold |= count == 3;
    if (count != 2 || !AreAlike(shared[0], shared[1], point)) edges.push_back(other);
  }
  if (isNonManifold || (!edges.empty() && edges.size() != 2)) return {};
  return edges;
}

bool Simplifier::IsOnLine(int point, const Points& edges) const {
  const Vector3 position = points[point].position, a = points[edges[0]].position, b = points[edges[1]].position, along = b - a;
  return Magnitude(Cross(along, position - a)) <= error * 0.5f * Magnitude(along) && Dot(position - a, position - b) <= 0;
}

// Returns the normal of a similar face that ends at `to`. Without one, the face is flat and keeps its own normal.
Vector3 Simplifier::NormalAfterMerge(int face, int point, int to) const {
  for (int other : points[point].faces)
    if (CornerOf(other, to) >= 0 && AreAlike(face, other, point)) return NormalAt(other, to);
  return NormalAt(face, point);
}

float Simplifier::NormalError(int face, int point, int to) const {
  const int c = CornerOf(face, point), next = (c + 1) % 3, previous = (c + 2) % 3;
  const Vector3 oldPosition = points[point].position, newPosition = points[to].position, b = points[ids[face][next]].position,
                d = points[ids[face][previous]].position, plane = Cross(b - newPosition, d - newPosition);
  const float squaredArea = Dot(plane, plane);
  // The weights of the new face's corners at the old position.
  const Vector3 weights(Dot(Cross(b - oldPosition, d - oldPosition), plane),
      Dot(Cross(d - oldPosition, newPosition - oldPosition), plane), Dot(Cross(newPosition - oldPosition, b - oldPosition), plane));
  if (std::min({weights.x, weights.y, weights.z}) < -.01f * squaredArea) return 0;  // the old position will lie in another face
  const auto& corners = triangles[face].corners;
  const Vector3 normal = Normalized(
      NormalAfterMerge(face, point, to) * weights.x + corners[next].normal * weights.y + corners[previous].normal * weights.z);
  return Magnitude(normal - corners[c].normal);
}

// Lacquer reflects the horizon: a normal that is wrong by one degree shows as zigzags long before a wrong shape does.
static bool IsMirror(Finish finish) {
  return IsLacquer(finish) || finish == Finish::Glass || finish == Finish::Chrome || finish == Finish::Carbon;
}

float Simplifier::MergeCost(int point, int to) const {
  constexpr float bendCost = .05f;  // m per radian
  const Vector3 oldPosition = points[point].position, newPosition = points[to].position;
  float cost = 0;
  for (int face : points[point].faces) {
    if (CornerOf(face, to) >= 0) continue;  // the face vanishes
    const int c = CornerOf(face, point);
    const Vector3 b = points[ids[face][(c + 1) % 3]].position, d = points[ids[face][(c + 2) % 3]].position;
    const Vector3 oldNormal = Cross(b - oldPosition, d - oldPosition), newNormal = Cross(b - newPosition, d - newPosition);
    const float length = Magnitude(newNormal),
                longest = std::max({Distance(b, newPosition), Distance(d, newPosition), Distance(b, d)});
    // The new face would be a sliver, or turned by more than 20 degrees.
    if (length < longest * 0.0012f || Dot(oldNormal, newNormal) < 0.94f * Magnitude(oldNormal) * length) {
      cost = 1;
      break;
    }
    cost = std::max(cost, std::abs(Dot(newNormal / length, oldPosition - newPosition)));
    if (cost < error && IsMirror(triangles[face].finish)) cost = std::max(cost, bendCost * NormalError(face, point, to));
  }
  return cost + Distance(newPosition, oldPosition) * 1e-4f;  // the nearest of equally good neighbours
}

void Simplifier::Merge(int from, int to, float cost) {
  points[to].displacement = std::max(points[to].displacement, points[from].displacement + cost * 0.5f);
  const std::vector<int> faces = points[from].faces;
  std::vector<Vector3> normals;
  for (int face : faces) normals.push_back(NormalAfterMerge(face, from, to));
  for (size_t i = 0; i < faces.size(); i++) {
    const int face = faces[i];
    if (CornerOf(face, to) >= 0) {
      isRemoved[face] = 1;
      for (int corner : ids[face]) std::erase(points[corner].faces, face);
      continue;
    }
    const int c = CornerOf(face, from);
    triangles[face].corners[c] = {points[to].position, normals[i]};
    ids[face][c] = to;
    points[to].faces.push_back(face);
  }
  points[from].faces.clear();
}

void Simplifier::Run() {
  std::vector<char> isChecked(points.size(), 0);  // unchanged round the point since the last check
  for (int pass = 0; pass < 10; pass++)
    for (int i = 0; i < int(points.size()); i++) {
      if (points[i].faces.empty() || isChecked[i]) continue;
      isChecked[i] = 1;
      const Points neighbours = Neighbours(i);
      const std::optional<Points> edges = KeptEdges(i, neighbours);
      if (!edges || (!edges->empty() && !IsOnLine(i, *edges))) continue;
      int best = -1;
      float lowestCost = error - points[i].displacement;
      for (int to : edges->empty() ? neighbours : *edges)
        if (const float cost = MergeCost(i, to); cost < lowestCost) {
          lowestCost = cost;
          best = to;
        }
      if (best < 0) continue;
      for (int neighbour : neighbours) isChecked[neighbour] = 0;
      Merge(i, best, lowestCost);
    }
}

std::vector<Triangle> Simplifier::Remaining() const {
  std::vector<Triangle> remaining;
  for (size_t i = 0; i < triangles.size(); i++)
    if (!isRemoved[i]) remaining.push_back(triangles[i]);
  return remaining;
}

}  // namespace

void SheetMetal::Simplify(float error) {
  Simplifier simplifier(triangles, error);
  simplifier.Run();
  triangles = simplifier.Remaining();
}

void SheetMetal::Mirror() {
  size_t count = triangles.size();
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
