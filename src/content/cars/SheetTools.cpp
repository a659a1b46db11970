// Tools that cut, press and raise the sheet metal of a car: Apply cuts a tool's outline out of all triangles that it touches, and
// moves the part inside by the tool's depth.
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

// Returns a position in the coordinates of Tool::outline, which depend on the tool's axis.
Vector2 Project(Vector3 p, Vector3 axis) {
  if (axis.x != 0) return {p.z, p.y};
  if (axis.z != 0) return {p.x, p.y};
  return {p.x, p.z};
}

// Reverses Project: returns the point whose coordinate along the axis is 0.
Vector3 Unproject(Vector2 p, Vector3 axis) {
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

// Returns the point where an edge is cut. distanceA, distanceB: of its ends from the cut, one of them negative. Both triangles at
// the edge must get exactly the same point, so its ends are always taken in the same order.
Vertex CutEdge(const Vertex& a, const Vertex& b, float distanceA, float distanceB) {
  if (IsOrderedBefore(b.position, a.position)) return CutEdge(b, a, distanceB, distanceA);
  const float t = distanceA / (distanceA - distanceB);
  return {LerpUnclamped(a.position, b.position, t), Normalized(LerpUnclamped(a.normal, b.normal, t))};
}

using Polygon = std::vector<Vertex>;
constexpr float minArea = 1e-9f;           // m2; smaller pieces are dropped
constexpr float minWallLength = 1e-5f;     // m; shorter walls are left out
constexpr float cutTolerance = 1e-5f;      // corners within this distance in m from a cut count as lying on it
constexpr float outlineTolerance = 3e-5f;  // like cutTolerance, but for corners that a cut has already moved a little

// Splits a polygon at one side of a tool's outline, which runs from `origin` along `edge`. Writes the two parts to existing
// polygons, to reuse their memory.
void Split(const Polygon& polygon, Vector2 origin, Vector2 edge, Vector3 axis, Polygon& inside, Polygon& outside) {
  inside.clear();
  outside.clear();
  const float length = Magnitude(edge);
  std::vector<float> distances(polygon.size());  // of the corners from the cut; positive: inside
  for (size_t i = 0; i < polygon.size(); i++) {
    distances[i] = CrossProduct(edge, Project(polygon[i].position, axis) - origin) / length;
    if (std::abs(distances[i]) < cutTolerance) distances[i] = 0;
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

float AreaOf(const Polygon& p) {
  Vector3 sum(0);
  for (size_t i = 2; i < p.size(); i++) sum += Cross(p[i - 1].position - p[0].position, p[i].position - p[0].position);
  return Magnitude(sum) * .5f;
}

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
  void RoundNormals(Triangle& wall) const;

  const Tool& tool;
  std::vector<Vector2> outline;  // counter-clockwise
  Vector2 boundsMin, boundsMax, outlineCenter{0};
};

Cutter::Cutter(const Tool& tool) : tool(tool), outline(tool.outline), boundsMin(outline[0]), boundsMax(outline[0]) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); i++) area += CrossProduct(outline[i], outline[(i + 1) % outline.size()]);
  if (area < 0) std::reverse(outline.begin(), outline.end());
  for (Vector2 p : outline) {
    boundsMin = glm::min(boundsMin, p);
    boundsMax = glm::max(boundsMax, p);
    outlineCenter += p / float(outline.size());
  }
}

bool Cutter::Affects(const Triangle& t) const {
  const Vector2 a = Project(t.corners[0].position, tool.axis);
  const Vector2 b = Project(t.corners[1].position, tool.axis);
  const Vector2 c = Project(t.corners[2].position, tool.axis);
  const Vector2 triangleMin = glm::min(a, glm::min(b, c)), triangleMax = glm::max(a, glm::max(b, c));
  const bool isBeside = triangleMin.x >= boundsMax.x || triangleMax.x <= boundsMin.x;
  const bool isAboveOrBelow = triangleMin.y >= boundsMax.y || triangleMax.y <= boundsMin.y;
  if (isBeside || isAboveOrBelow) return false;
  if (!(t.layer & tool.layers)) return false;
  if (tool.onlyFinish && t.finish != *tool.onlyFinish) return false;
  return Dot(t.Centre(), tool.axis) >= tool.minPosition && Dot(Normalized(t.Normal()), tool.axis) >= tool.minCosine;
}

Polygon Cutter::Cut(const Triangle& t, std::vector<Polygon>& remainders) const {
  Polygon remaining{t.corners[0], t.corners[1], t.corners[2]}, inside, outside;
  for (size_t i = 0; i < outline.size() && remaining.size() > 2; i++) {
    Split(remaining, outline[i], outline[(i + 1) % outline.size()] - outline[i], tool.axis, inside, outside);
    if (outside.size() > 2 && AreaOf(outside) > minArea) remainders.push_back(outside);
    remaining = inside;
  }
  return remaining;
}

std::optional<Vector2> Cutter::SideAlong(Vector3 p, Vector3 q) const {
  const Vector2 from = Project(p, tool.axis), to = Project(q, tool.axis);
  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 side = outline[(i + 1) % outline.size()] - outline[i];
    const float tolerance = outlineTolerance * Magnitude(side);
    if (std::abs(CrossProduct(side, from - outline[i])) < tolerance && std::abs(CrossProduct(side, to - outline[i])) < tolerance)
      return side;
  }
  return {};
}

void Cutter::AddWalls(const Polygon& inside, const Triangle& source, std::vector<Triangle>& walls) const {
  for (size_t i = 0; i < inside.size(); i++) {
    const Vector3 p = inside[i].position, q = inside[(i + 1) % inside.size()].position;
    const std::optional<Vector2> side = SideAlong(p, q);
    if (side && Distance(p, q) >= minWallLength) AddWall(p, q, *side, source, walls);
  }
}

void Cutter::AddWall(Vector3 p, Vector3 q, Vector2 side, const Triangle& source, std::vector<Triangle>& walls) const {
  const Vector3 inward = tool.axis * -tool.depth;
  const Vector2 outward(side.y, -side.x);  // away from the middle of the tool
  const bool isPressedIn = tool.depth > 0;
  SheetMetal wall;
  wall.AddQuad(p, q, q + inward, p + inward,
      {.finish = tool.wallFinish, .part = tool.part.value_or(source.part), .smoothingGroup = source.smoothingGroup});
  for (Triangle& t : wall.triangles) {
    // Walls of a pressed-in shape face the middle of the tool. Walls of a raised shape face away from the middle.
    const bool facesOutward = Dot(Project(t.Normal(), tool.axis), outward) > 0;
    if (facesOutward == isPressedIn) {
      std::swap(t.corners[1], t.corners[2]);
      for (auto& v : t.corners) v.normal = -v.normal;
    }
    if (tool.IsRound()) RoundNormals(t);
    walls.push_back(t);
  }
}

// Gives the wall of a round hole the normals of a cylinder, so that the tool's corners don't show.
void Cutter::RoundNormals(Triangle& wall) const {
  const float direction = tool.depth > 0 ? -1.0f : 1.0f;  // normals point to the middle of a pressed-in shape
  for (auto& v : wall.corners) {
    const Vector2 radial = Normalized(Project(v.position, tool.axis) - outlineCenter) * direction;
    v.normal = Unproject(radial, tool.axis);
  }
}

// Divides a convex polygon into triangles that are like the prototype.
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
  // Static, to reuse the memory for the next cut; one for each thread, since several threads make cars.
  static thread_local std::vector<Triangle> result;
  result.clear();
  std::vector<Triangle> walls;
  size_t processed = 0;  // number of triangles that were copied to the result or cut so far
  for (size_t i = 0; i < triangles.size(); i++) {
    const Triangle& t = triangles[i];
    if (!cutter.Affects(t)) continue;
    std::vector<Polygon> remainders;
    Polygon inside = cutter.Cut(t, remainders);
    if (inside.size() < 3 || AreaOf(inside) < minArea) continue;

    // Copies the unchanged triangles since the last cut, then the parts outside the outline.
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
  if (processed == 0) return;  // nothing was cut

  result.insert(result.end(), triangles.begin() + long(processed), triangles.end());
  result.insert(result.end(), walls.begin(), walls.end());
  std::swap(triangles, result);
}

void SheetMetal::Groove(
    Vector3 axis, const std::vector<Vector2>& points, float width, uint8_t layers, Finish finish, std::optional<float> minCosine) {
  constexpr float overlap = .3f;  // how far pieces of the groove overlap, relative to its width, so that bends have no gaps
  for (size_t i = 0; i + 1 < points.size(); i++) {
    const Vector2 along = Normalized(points[i + 1] - points[i]);
    const Vector2 sideways = Vector2(-along.y, along.x) * width * .5f;
    const Vector2 from = points[i] - along * width * overlap;
    const Vector2 to = points[i + 1] + along * width * overlap;
    Tool tool;
    tool.axis = axis;
    tool.outline = {from - sideways, to - sideways, to + sideways, from + sideways};
    tool.finish = finish;
    tool.layers = layers;
    if (axis.y != 0) tool.minCosine = .28f;  // a seam in the bonnet must not run on down the face
    if (minCosine) tool.minCosine = *minCosine;
    if (finish == Finish::Seam) tool.onlyFinish = Finish::Paint;  // seams don't cross lamps
    Apply(tool);
  }
}

}  // namespace content
