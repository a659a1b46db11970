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

float AreaOf(const Polygon& p) {
  Vector3 sum(0);
  for (size_t i = 2; i < p.size(); i++) sum += Cross(p[i - 1].position - p[0].position, p[i].position - p[0].position);
  return Magnitude(sum) * .5f;
}

// Returns whether a piece of a triangle is large enough to be kept.
bool IsVisible(const Polygon& piece) {
  constexpr float minArea = 1e-9f;  // m2
  return piece.size() > 2 && AreaOf(piece) > minArea;
}

// A side of a tool's outline. The inside of the outline is on its left.
struct OutlineSide {
  Vector2 start;
  Vector2 along;  // from its start to its end

  // Returns the distance of a point from the side, multiplied by the side's length; positive on the left.
  float ScaledDistance(Vector2 p) const { return CrossProduct(along, p - start); }
};

// Splits a polygon along a side of a tool's outline. Writes the two parts to existing polygons, to reuse their memory.
void Split(const Polygon& polygon, const OutlineSide& side, Vector3 axis, Polygon& inside, Polygon& outside) {
  constexpr float tolerance = 1e-5f;  // corners within this distance in m from the side count as lying on it
  inside.clear();
  outside.clear();
  const float length = Magnitude(side.along);
  std::vector<float> distances(polygon.size());  // of the corners from the side; positive: inside
  for (size_t i = 0; i < polygon.size(); i++) {
    distances[i] = side.ScaledDistance(Project(polygon[i].position, axis)) / length;
    if (std::abs(distances[i]) < tolerance) distances[i] = 0;
  }

  for (size_t i = 0; i < polygon.size(); i++) {
    const size_t next = (i + 1) % polygon.size();
    if (distances[i] >= 0) inside.push_back(polygon[i]);
    if (distances[i] <= 0) outside.push_back(polygon[i]);
    const bool isCut = distances[i] * distances[next] < 0;
    if (!isCut) continue;
    const Vertex cut = CutEdge(polygon[i], polygon[next], distances[i], distances[next]);
    inside.push_back(cut);
    outside.push_back(cut);
  }
}

// Cuts a tool's outline out of triangles.
class Cutter {
 public:
  explicit Cutter(const Tool& tool);
  bool Affects(const Triangle& t) const;
  // Returns the part inside the outline; `remainders` gets the rest.
  Polygon Cut(const Triangle& t, std::vector<Polygon>& remainders) const;
  // Adds walls along the outline, between the sheet and the inside that is moved by the tool's depth.
  void AddWalls(const Polygon& inside, const Triangle& source, std::vector<Triangle>& walls) const;

 private:
  const OutlineSide* SideAlong(Vector3 p, Vector3 q) const;  // the side of the outline on which both points lie; null: none
  void AddWall(Vector3 p, Vector3 q, const OutlineSide& side, const Triangle& source, std::vector<Triangle>& walls) const;
  void RoundNormals(Triangle& wall) const;

  const Tool& tool;
  std::vector<OutlineSide> sides;  // counter-clockwise
  Vector2 boundsMin{Infinity};
  Vector2 boundsMax{-Infinity};
  Vector2 middle{0};
};

Cutter::Cutter(const Tool& tool) : tool(tool) {
  std::vector<Vector2> outline = tool.outline;
  float area = 0;
  for (size_t i = 0; i < outline.size(); i++) area += CrossProduct(outline[i], outline[(i + 1) % outline.size()]);
  const bool isClockwise = area < 0;
  if (isClockwise) std::ranges::reverse(outline);

  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 corner = outline[i];
    sides.push_back({corner, outline[(i + 1) % outline.size()] - corner});
    boundsMin = glm::min(boundsMin, corner);
    boundsMax = glm::max(boundsMax, corner);
    middle += corner / float(outline.size());
  }
}

bool Cutter::Affects(const Triangle& t) const {
  const Vector2 a = Project(t.corners[0].position, tool.axis);
  const Vector2 b = Project(t.corners[1].position, tool.axis);
  const Vector2 c = Project(t.corners[2].position, tool.axis);
  const Vector2 triangleMin = glm::min(a, glm::min(b, c));
  const Vector2 triangleMax = glm::max(a, glm::max(b, c));
  const bool isBeside = triangleMin.x >= boundsMax.x || triangleMax.x <= boundsMin.x;
  const bool isAboveOrBelow = triangleMin.y >= boundsMax.y || triangleMax.y <= boundsMin.y;
  if (isBeside || isAboveOrBelow) return false;
  if (!(t.layer & tool.layers)) return false;
  if (tool.onlyFinish && t.finish != *tool.onlyFinish) return false;
  return Dot(t.Centre(), tool.axis) >= tool.minPosition && Dot(Normalized(t.Normal()), tool.axis) >= tool.minCosine;
}

Polygon Cutter::Cut(const Triangle& t, std::vector<Polygon>& remainders) const {
  Polygon remaining{t.corners[0], t.corners[1], t.corners[2]};
  Polygon inside;
  Polygon outside;
  for (const OutlineSide& side : sides) {
    Split(remaining, side, tool.axis, inside, outside);
    if (IsVisible(outside)) remainders.push_back(outside);
    if (inside.size() < 3) return {};
    remaining = inside;
  }
  return remaining;
}

// ---- the walls of a pressed or raised shape

void Cutter::AddWalls(const Polygon& inside, const Triangle& source, std::vector<Triangle>& walls) const {
  constexpr float minLength = 1e-5f;  // m; shorter walls are left out
  for (size_t i = 0; i < inside.size(); i++) {
    const Vector3 p = inside[i].position;
    const Vector3 q = inside[(i + 1) % inside.size()].position;
    const OutlineSide* side = SideAlong(p, q);
    if (side && Distance(p, q) >= minLength) AddWall(p, q, *side, source, walls);
  }
}

const OutlineSide* Cutter::SideAlong(Vector3 p, Vector3 q) const {
  constexpr float tolerance = 3e-5f;  // m; larger than the tolerance of Split, which has already moved the points a little
  const Vector2 from = Project(p, tool.axis);
  const Vector2 to = Project(q, tool.axis);
  for (const OutlineSide& side : sides) {
    const float maxDistance = tolerance * Magnitude(side.along);
    if (std::abs(side.ScaledDistance(from)) < maxDistance && std::abs(side.ScaledDistance(to)) < maxDistance) return &side;
  }
  return nullptr;
}

void Cutter::AddWall(Vector3 p, Vector3 q, const OutlineSide& side, const Triangle& source, std::vector<Triangle>& walls) const {
  const Vector3 inward = tool.axis * -tool.depth;
  const Vector2 outward(side.along.y, -side.along.x);  // away from the middle of the tool
  const bool isPressedIn = tool.depth > 0;
  SheetMetal wall;
  wall.AddQuad(p, q, q + inward, p + inward,
      {.finish = tool.wallFinish, .part = tool.part.value_or(source.part), .smoothingGroup = source.smoothingGroup});
  for (Triangle& t : wall.triangles) {
    // Walls of a pressed-in shape face the middle of the tool. Walls of a raised shape face away from the middle.
    const bool facesOutward = Dot(Project(t.Normal(), tool.axis), outward) > 0;
    if (facesOutward == isPressedIn) {
      std::swap(t.corners[1], t.corners[2]);
      for (Vertex& v : t.corners) v.normal = -v.normal;
    }
    if (tool.IsRound()) RoundNormals(t);
    walls.push_back(t);
  }
}

// Gives the wall of a round hole the normals of a cylinder, so that the tool's corners don't show.
void Cutter::RoundNormals(Triangle& wall) const {
  const float direction = tool.depth > 0 ? -1.0f : 1.0f;  // normals point to the middle of a pressed-in shape
  for (Vertex& v : wall.corners) {
    const Vector2 radial = Normalized(Project(v.position, tool.axis) - middle) * direction;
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
  for (const Triangle& triangle : triangles) {
    std::vector<Polygon> remainders;
    Polygon inside;
    if (cutter.Affects(triangle)) inside = cutter.Cut(triangle, remainders);
    if (!IsVisible(inside)) {
      result.push_back(triangle);
      continue;
    }

    for (const Polygon& remainder : remainders) AddFan(remainder, triangle, result);
    if (tool.depth != 0) cutter.AddWalls(inside, triangle, walls);
    if (tool.removesInside) continue;

    Triangle prototype = triangle;
    prototype.finish = tool.finish.value_or(triangle.finish);
    prototype.part = tool.part.value_or(triangle.part);
    for (Vertex& v : inside) v.position -= tool.axis * tool.depth;
    AddFan(inside, prototype, result);
  }
  result.insert(result.end(), walls.begin(), walls.end());
  std::swap(triangles, result);
}

void SheetMetal::Groove(
    Vector3 axis, const std::vector<Vector2>& points, float width, uint8_t layers, Finish finish, std::optional<float> minCosine) {
  constexpr float overlap = .3f;      // how far pieces of the groove overlap, relative to its width, so that bends have no gaps
  constexpr float onlyOnDeck = .28f;  // minCosine for seams from above; ends the bonnet's seam where the nose begins
  Tool tool;
  tool.axis = axis;
  tool.finish = finish;
  tool.layers = layers;
  if (axis.y != 0) tool.minCosine = onlyOnDeck;
  if (minCosine) tool.minCosine = *minCosine;
  if (finish == Finish::Seam) tool.onlyFinish = Finish::Paint;  // seams don't cross lamps
  for (size_t i = 0; i + 1 < points.size(); i++) {
    const Vector2 along = Normalized(points[i + 1] - points[i]);
    const Vector2 sideways = Vector2(-along.y, along.x) * width * .5f;
    const Vector2 from = points[i] - along * width * overlap;
    const Vector2 to = points[i + 1] + along * width * overlap;
    tool.outline = {from - sideways, to - sideways, to + sideways, from + sideways};
    Apply(tool);
  }
}

}  // namespace content
