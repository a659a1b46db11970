// Removes the slivers that every cut leaves behind: a corner is merged into a neighbour if the surface hardly changes. On an edge
// between two finishes or smoothing groups, it may only slide along that edge.
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

// Merges corners into their neighbours, one after the other, as long as the change is invisible.
class Simplifier {
 public:
  Simplifier(std::vector<Triangle>& triangles, float maxError);
  void Run();
  std::vector<Triangle> Remaining() const;

 private:
  using PointIds = std::vector<int>;  // indexes of `points`
  struct Point {
    Vector3 position;
    std::vector<int> faces;  // faces that share the point
    float displacement = 0;  // how far the surface has already moved here, in m
  };
  bool Touches(int face, int point) const { return std::ranges::find(pointsOfFaces[face], point) != pointsOfFaces[face].end(); }
  int CornerOf(int face, int point) const;  // index of the face's corner at the point
  Vector3 NormalAt(int face, int point) const { return triangles[face].corners[CornerOf(face, point)].normal; }
  bool AreAlike(int a, int b, int point) const;  // true if both faces have the same finish and normal at the point
  PointIds Neighbors(int point) const;
  // Where a point may move. On an edge between two finishes or smoothing groups, it may only move along that edge.
  struct Freedom {
    enum Kind { Anywhere, AlongEdge, Nowhere } kind;
    PointIds edge = {};  // AlongEdge: the two neighbours on the edge
  };
  Freedom FreedomOf(int point, const PointIds& neighbors) const;
  bool IsOnLine(int point, const PointIds& ends) const;         // whether the point lies on the line between two others
  Vector3 NormalAfterMerge(int face, int point, int to) const;  // the face's normal after the point has moved
  float NormalError(int face, int point, int to) const;         // error of the normal at the point's old position, radians
  // Returns how far the surface would move if `point` were merged into `to`, in m; infinite if the merge isn't allowed
  float MergeCost(int point, int to) const;
  void Merge(int point, int to, float cost);  // cost: what MergeCost returned

  std::vector<Triangle>& triangles;
  const float maxError;  // m
  std::vector<Point> points;
  std::vector<std::array<int, 3>> pointsOfFaces;
  std::vector<char> isRemoved;  // whether a face was removed, for each face
};

Simplifier::Simplifier(std::vector<Triangle>& triangles, float maxError)
    : triangles(triangles), maxError(maxError), pointsOfFaces(triangles.size()), isRemoved(triangles.size(), 0) {
  std::unordered_map<uint64_t, int> pointsByPosition;
  for (size_t i = 0; i < triangles.size(); i++) {
    for (int c = 0; c < 3; c++) {
      const Vector3 position = triangles[i].corners[c].position;
      const auto [entry, isNew] = pointsByPosition.try_emplace(PositionKey(position, 0), int(points.size()));
      if (isNew) points.push_back({position, {}});
      pointsOfFaces[i][c] = entry->second;
    }
    const bool isDegenerate = pointsOfFaces[i][0] == pointsOfFaces[i][1] || pointsOfFaces[i][1] == pointsOfFaces[i][2] ||
        pointsOfFaces[i][2] == pointsOfFaces[i][0];
    isRemoved[i] = isDegenerate;
    if (isDegenerate) continue;
    for (int point : pointsOfFaces[i]) points[point].faces.push_back(int(i));
  }
}

int Simplifier::CornerOf(int face, int point) const {
  return int(std::ranges::find(pointsOfFaces[face], point) - pointsOfFaces[face].begin());
}

bool Simplifier::AreAlike(int a, int b, int point) const {
  const Triangle &first = triangles[a], &second = triangles[b];
  return first.finish == second.finish && first.part == second.part && first.smoothingGroup == second.smoothingGroup &&
      Dot(NormalAt(a, point), NormalAt(b, point)) > .995f;  // less than 6 degrees apart
}

Simplifier::PointIds Simplifier::Neighbors(int point) const {
  PointIds found;
  for (int face : points[point].faces)
    for (int other : pointsOfFaces[face])
      if (other != point && std::ranges::find(found, other) == found.end()) found.push_back(other);
  return found;
}

Simplifier::Freedom Simplifier::FreedomOf(int point, const PointIds& neighbors) const {
  PointIds keptEdges;          // the neighbours along edges that must stay
  bool isNonManifold = false;  // more than two faces share an edge
  for (int other : neighbors) {
    int shared[3], count = 0;  // the faces at this edge; a third one is enough to know that there are too many
    for (int face : points[point].faces)
      if (Touches(face, other) && count < 3) {
        shared[count] = face;
        ++count;
      }
    isNonManifold |= count == 3;
    if (count != 2 || !AreAlike(shared[0], shared[1], point)) keptEdges.push_back(other);
  }
  if (isNonManifold) return {Freedom::Nowhere};
  if (keptEdges.empty()) return {Freedom::Anywhere};
  if (keptEdges.size() == 2) return {Freedom::AlongEdge, keptEdges};
  return {Freedom::Nowhere};  // a corner
}

bool Simplifier::IsOnLine(int point, const PointIds& ends) const {
  const Vector3 position = points[point].position;
  const Vector3 a = points[ends[0]].position, b = points[ends[1]].position, along = b - a;
  const bool isNearLine = Magnitude(Cross(along, position - a)) <= maxError * .5f * Magnitude(along);
  const bool isBetweenEnds = Dot(position - a, position - b) <= 0;
  return isNearLine && isBetweenEnds;
}

// Returns the normal that the face's corner gets when it moves from `point` to `to`: that of a similar face there. Without such a
// face, the surface is flat, and the corner keeps its normal.
Vector3 Simplifier::NormalAfterMerge(int face, int point, int to) const {
  for (int other : points[point].faces)
    if (Touches(other, to) && AreAlike(face, other, point)) return NormalAt(other, to);
  return NormalAt(face, point);
}

// Returns how much the surface's normal would change at the point's old position if the point moved.
float Simplifier::NormalError(int face, int point, int to) const {
  const int corner = CornerOf(face, point), next = (corner + 1) % 3, previous = (corner + 2) % 3;
  const Vector3 oldPosition = points[point].position, newPosition = points[to].position;
  const Vector3 nextPosition = points[pointsOfFaces[face][next]].position,
                previousPosition = points[pointsOfFaces[face][previous]].position;  // the face's other corners
  const Vector3 plane = Cross(nextPosition - newPosition, previousPosition - newPosition);
  const float squaredArea = Dot(plane, plane);
  // The old position in barycentric coordinates: the weights of the new face's corners there, times squaredArea.
  const Vector3 weights(Dot(Cross(nextPosition - oldPosition, previousPosition - oldPosition), plane),
      Dot(Cross(previousPosition - oldPosition, newPosition - oldPosition), plane),
      Dot(Cross(newPosition - oldPosition, nextPosition - oldPosition), plane));
  if (std::min({weights.x, weights.y, weights.z}) < -.01f * squaredArea) return 0;  // the old position will lie in another face
  const auto& corners = triangles[face].corners;
  const Vector3 normal = Normalized(
      NormalAfterMerge(face, point, to) * weights.x + corners[next].normal * weights.y + corners[previous].normal * weights.z);
  return Magnitude(normal - corners[corner].normal);
}

// Returns true for finishes that reflect the horizon: there, a normal that is wrong by one degree already shows as zigzags.
static bool IsMirror(Finish finish) {
  return IsLacquer(finish) || finish == Finish::Glass || finish == Finish::Chrome || finish == Finish::Carbon;
}

float Simplifier::MergeCost(int point, int to) const {
  // An error of 1 radian in a shiny surface's normal counts like a shift by this many m; maxError is only a few mm.
  constexpr float bendCost = .05f;
  constexpr float minHeight = .0012f;  // m, of a triangle
  const Vector3 oldPosition = points[point].position, newPosition = points[to].position;
  float cost = 0;
  for (int face : points[point].faces) {
    if (Touches(face, to)) continue;  // the face vanishes
    const int corner = CornerOf(face, point);
    const Vector3 next = points[pointsOfFaces[face][(corner + 1) % 3]].position;
    const Vector3 previous = points[pointsOfFaces[face][(corner + 2) % 3]].position;
    const Vector3 oldNormal = Cross(next - oldPosition, previous - oldPosition);
    const Vector3 newNormal = Cross(next - newPosition, previous - newPosition);
    const float length = Magnitude(newNormal);
    const float longestSide = std::max({Distance(next, newPosition), Distance(previous, newPosition), Distance(next, previous)});
    const bool isSliver = length < longestSide * minHeight;
    // whether the triangle turns by more than 20 degrees
    const bool isTurned = Dot(oldNormal, newNormal) < .94f * Magnitude(oldNormal) * length;
    if (isSliver || isTurned) return Infinity;
    cost = std::max(cost, std::abs(Dot(newNormal / length, oldPosition - newPosition)));
    if (cost < maxError && IsMirror(triangles[face].finish)) cost = std::max(cost, bendCost * NormalError(face, point, to));
  }
  return cost + Distance(newPosition, oldPosition) * 1e-4f;  // a small surcharge, so that the nearest of equal neighbours wins
}

void Simplifier::Merge(int from, int to, float cost) {
  // Shifts in a row partly cancel each other out, so they don't add up in full.
  constexpr float accumulation = .5f;
  points[to].displacement = std::max(points[to].displacement, points[from].displacement + cost * accumulation);
  const std::vector<int> faces = points[from].faces;
  std::vector<Vector3> normals;
  for (int face : faces) normals.push_back(NormalAfterMerge(face, from, to));
  for (size_t i = 0; i < faces.size(); i++) {
    const int face = faces[i];
    if (Touches(face, to)) {
      isRemoved[face] = 1;
      for (int corner : pointsOfFaces[face]) std::erase(points[corner].faces, face);
      continue;
    }
    const int c = CornerOf(face, from);
    triangles[face].corners[c] = {points[to].position, normals[i]};  // MakePieces sets colour and material later
    pointsOfFaces[face][c] = to;
    points[to].faces.push_back(face);
  }
  points[from].faces.clear();
}

void Simplifier::Run() {
  std::vector<char> isChecked(points.size(), 0);  // unchanged round the point since the last check
  constexpr int maxPasses = 10;
  for (int pass = 0; pass < maxPasses; pass++)
    for (int i = 0; i < int(points.size()); i++) {
      if (points[i].faces.empty() || isChecked[i]) continue;
      isChecked[i] = 1;
      const PointIds neighbors = Neighbors(i);
      const Freedom freedom = FreedomOf(i, neighbors);
      if (freedom.kind == Freedom::Nowhere) continue;
      const bool isBoundToEdge = freedom.kind == Freedom::AlongEdge;
      if (isBoundToEdge && !IsOnLine(i, freedom.edge)) continue;
      std::optional<int> best;
      float lowestCost = maxError - points[i].displacement;
      for (int to : isBoundToEdge ? freedom.edge : neighbors)
        if (const float cost = MergeCost(i, to); cost < lowestCost) {
          lowestCost = cost;
          best = to;
        }
      if (!best) continue;
      for (int neighbor : neighbors) isChecked[neighbor] = 0;
      Merge(i, *best, lowestCost);
    }
}

std::vector<Triangle> Simplifier::Remaining() const {
  std::vector<Triangle> remaining;
  for (size_t i = 0; i < triangles.size(); i++)
    if (!isRemoved[i]) remaining.push_back(triangles[i]);
  return remaining;
}

}  // namespace

void SheetMetal::Simplify(float maxError) {
  Simplifier simplifier(triangles, maxError);
  simplifier.Run();
  triangles = simplifier.Remaining();
}

}  // namespace content
