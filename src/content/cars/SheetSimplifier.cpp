// Removes the slivers that every cut leaves behind: a point of the sheet is merged into a neighbour if the surface hardly changes.
#include <ranges>
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

// A triangle of which one corner moves.
struct MovingTriangle {
  Vector3 from, to;        // the corner's position before and after the move
  Vector3 next, previous;  // the other two corners

  // Directions that the triangle faces; their length is twice the triangle's area.
  Vector3 OldNormal() const { return Cross(next - from, previous - from); }
  Vector3 NewNormal() const { return Cross(next - to, previous - to); }

  bool IsSpoiled() const;  // whether the triangle becomes a sliver, or turns too far
  // Returns the distance in m between the old corner and the new surface.
  float SurfaceShift() const { return std::abs(Dot(NewNormal() / Magnitude(NewNormal()), from - to)); }
};

bool MovingTriangle::IsSpoiled() const {
  constexpr float minHeight = .0012f;  // m
  constexpr float minCosine = .94f;    // of the angle between the normals: 20 degrees
  const Vector3 oldNormal = OldNormal();
  const Vector3 newNormal = NewNormal();
  const float doubledArea = Magnitude(newNormal);
  const float longestSide = std::max({Distance(next, to), Distance(previous, to), Distance(next, previous)});
  const bool isSliver = doubledArea < longestSide * minHeight;
  const bool isTurned = Dot(oldNormal, newNormal) < minCosine * Magnitude(oldNormal) * doubledArea;
  return isSliver || isTurned;
}

// Merges points into their neighbours, one after the other, as long as the change is invisible.
class Simplifier {
 public:
  Simplifier(std::vector<Triangle>& triangles, float maxError);
  void Run();
  std::vector<Triangle> Remaining() const;

 private:
  using PointIds = std::vector<int>;  // indices into `points`
  using FaceIds = std::vector<int>;   // indices into `triangles`
  struct Point {
    Vector3 position;
    FaceIds faces;           // faces that share the point
    float displacement = 0;  // how far the surface has already moved here, in m
  };
  struct MergeTarget {
    int point;
    float cost;  // see MergeCost
  };

  // ---- how points and faces are connected
  bool Touches(int face, int point) const { return std::ranges::find(pointsOfFaces[face], point) != pointsOfFaces[face].end(); }
  int CornerOf(int face, int point) const;  // index of the face's corner at the point
  Vector3 NormalAt(int face, int point) const { return triangles[face].corners[CornerOf(face, point)].normal; }
  PointIds Neighbors(int point) const;

  // ---- where a point may go
  bool IsSmoothBetween(int faceA, int faceB, int point) const;
  bool IsOnLine(int point, int endA, int endB) const;
  PointIds AllowedTargets(int point, const PointIds& neighbors) const;

  // ---- how much a merge changes the surface
  MovingTriangle TriangleAfterMerge(int face, int point, int to) const;
  Vector3 NormalAfterMerge(int face, int point, int to) const;
  float NormalError(int face, int point, int to) const;
  float MergeCost(int point, int to) const;
  std::optional<MergeTarget> CheapestTarget(int point, const PointIds& neighbors) const;

  void Merge(int point, const MergeTarget& target);

  std::vector<Triangle>& triangles;
  const float maxError;  // m
  std::vector<Point> points;
  std::vector<std::array<int, 3>> pointsOfFaces;  // the point at each corner of a face
  std::vector<bool> isRemoved;                    // for each face
};

Simplifier::Simplifier(std::vector<Triangle>& triangles, float maxError)
    : triangles(triangles), maxError(maxError), pointsOfFaces(triangles.size()), isRemoved(triangles.size()) {
  std::unordered_map<uint64_t, int> pointsByPosition;
  for (size_t i = 0; i < triangles.size(); i++) {
    for (int c = 0; c < 3; c++) {
      const Vector3 position = triangles[i].corners[c].position;
      const auto [entry, isNew] = pointsByPosition.try_emplace(PositionKey(position), int(points.size()));
      if (isNew) points.push_back({position, {}});
      pointsOfFaces[i][c] = entry->second;
    }
    const auto [a, b, c] = pointsOfFaces[i];
    isRemoved[i] = a == b || b == c || c == a;
    if (isRemoved[i]) continue;
    for (int point : pointsOfFaces[i]) points[point].faces.push_back(int(i));
  }
}

void Simplifier::Run() {
  constexpr int maxPasses = 10;
  std::vector<bool> isChecked(points.size());  // whether the point was checked since its surroundings last changed
  for (int pass = 0; pass < maxPasses; pass++) {
    for (int point = 0; point < int(points.size()); point++) {
      if (isChecked[point] || points[point].faces.empty()) continue;
      isChecked[point] = true;
      const PointIds neighbors = Neighbors(point);
      const std::optional<MergeTarget> target = CheapestTarget(point, neighbors);
      if (!target) continue;
      Merge(point, *target);
      for (int neighbor : neighbors) isChecked[neighbor] = false;
    }
  }
}

std::vector<Triangle> Simplifier::Remaining() const {
  std::vector<Triangle> remaining;
  for (size_t i = 0; i < triangles.size(); i++)
    if (!isRemoved[i]) remaining.push_back(triangles[i]);
  return remaining;
}

// ---- how points and faces are connected

int Simplifier::CornerOf(int face, int point) const {
  return int(std::ranges::find(pointsOfFaces[face], point) - pointsOfFaces[face].begin());
}

Simplifier::PointIds Simplifier::Neighbors(int point) const {
  PointIds found;
  for (int face : points[point].faces)
    for (int other : pointsOfFaces[face])
      if (other != point && std::ranges::find(found, other) == found.end()) found.push_back(other);
  return found;
}

// ---- where a point may go

// Returns whether the surface continues from one face to the other without a visible edge.
bool Simplifier::IsSmoothBetween(int faceA, int faceB, int point) const {
  constexpr float minCosine = .995f;  // of the angle between the normals: 6 degrees
  const Triangle& a = triangles[faceA];
  const Triangle& b = triangles[faceB];
  return a.finish == b.finish && a.part == b.part && a.smoothingGroup == b.smoothingGroup &&
      Dot(NormalAt(faceA, point), NormalAt(faceB, point)) > minCosine;
}

bool Simplifier::IsOnLine(int point, int endA, int endB) const {
  const Vector3 position = points[point].position;
  const Vector3 a = points[endA].position;
  const Vector3 b = points[endB].position;
  const bool isNearLine = Magnitude(Cross(b - a, position - a)) <= maxError * .5f * Magnitude(b - a);
  const bool isBetweenEnds = Dot(position - a, position - b) <= 0;
  return isNearLine && isBetweenEnds;
}

// Returns the neighbours into which a point may be merged. A point on a visible edge may only slide along it.
Simplifier::PointIds Simplifier::AllowedTargets(int point, const PointIds& neighbors) const {
  PointIds onVisibleEdges;
  for (int neighbor : neighbors) {
    auto facesAtEdge = points[point].faces | std::views::filter([&](int face) { return Touches(face, neighbor); });
    const auto count = std::ranges::distance(facesAtEdge);
    if (count > 2) return {};  // several surfaces meet here
    const bool isSmooth = count == 2 && IsSmoothBetween(facesAtEdge.front(), *std::next(facesAtEdge.begin()), point);
    if (!isSmooth) onVisibleEdges.push_back(neighbor);
  }
  if (onVisibleEdges.empty()) return neighbors;
  const bool isOnStraightEdge = onVisibleEdges.size() == 2 && IsOnLine(point, onVisibleEdges[0], onVisibleEdges[1]);
  return isOnStraightEdge ? onVisibleEdges : PointIds{};
}

// ---- how much a merge changes the surface

MovingTriangle Simplifier::TriangleAfterMerge(int face, int point, int to) const {
  const int corner = CornerOf(face, point);
  const std::array<int, 3>& corners = pointsOfFaces[face];
  return {.from = points[point].position,
      .to = points[to].position,
      .next = points[corners[(corner + 1) % 3]].position,
      .previous = points[corners[(corner + 2) % 3]].position};
}

// Returns the normal that the face's corner gets when it moves from `point` to `to`: that of a similar face there. Without such a
// face, the surface is flat, and the corner keeps its normal.
Vector3 Simplifier::NormalAfterMerge(int face, int point, int to) const {
  for (int other : points[point].faces)
    if (Touches(other, to) && IsSmoothBetween(face, other, point)) return NormalAt(other, to);
  return NormalAt(face, point);
}

// Returns how much the surface's normal would change at the point's old position, in radians.
float Simplifier::NormalError(int face, int point, int to) const {
  const MovingTriangle moving = TriangleAfterMerge(face, point, to);
  const Vector3 newNormal = moving.NewNormal();
  const Vector3 toNext = moving.next - moving.from;
  const Vector3 toPrevious = moving.previous - moving.from;
  const Vector3 toNew = moving.to - moving.from;

  // The new normal at the old position is a mixture of those at the new face's corners. These are their weights (the barycentric
  // coordinates), multiplied by the square of the doubled area.
  const float newWeight = Dot(Cross(toNext, toPrevious), newNormal);
  const float nextWeight = Dot(Cross(toPrevious, toNew), newNormal);
  const float previousWeight = Dot(Cross(toNew, toNext), newNormal);
  const float tolerance = .01f * Dot(newNormal, newNormal);
  const bool isOutside = std::min({newWeight, nextWeight, previousWeight}) < -tolerance;
  if (isOutside) return 0;  // the old position will lie in another face, which is checked as well

  const int corner = CornerOf(face, point);
  const auto& corners = triangles[face].corners;
  const Vector3 mixture = Normalized(NormalAfterMerge(face, point, to) * newWeight + corners[(corner + 1) % 3].normal * nextWeight +
      corners[(corner + 2) % 3].normal * previousWeight);
  return Magnitude(mixture - corners[corner].normal);
}

// Returns true for finishes that reflect the horizon: there, a normal that is wrong by one degree already shows as zigzags.
static bool IsMirror(Finish finish) {
  return IsLacquer(finish) || finish == Finish::Glass || finish == Finish::Chrome || finish == Finish::Carbon;
}

// Returns how far the surface would move if `point` were merged into `to`, in m; infinite if the merge would spoil a face.
float Simplifier::MergeCost(int point, int to) const {
  constexpr float metersPerRadian = .05f;  // an error of 1 radian in a mirror's normal costs as much as a shift by this distance
  constexpr float distanceCost = 1e-4f;    // a small surcharge for each metre, so that the nearest of equal neighbours wins
  float cost = 0;
  for (int face : points[point].faces) {
    if (Touches(face, to)) continue;  // the face vanishes
    const MovingTriangle moving = TriangleAfterMerge(face, point, to);
    if (moving.IsSpoiled()) return Infinity;
    cost = std::max(cost, moving.SurfaceShift());
    if (cost < maxError && IsMirror(triangles[face].finish)) cost = std::max(cost, metersPerRadian * NormalError(face, point, to));
  }
  return cost + Distance(points[to].position, points[point].position) * distanceCost;
}

// Returns the neighbour into which the point can be merged with the smallest change, if there is one.
std::optional<Simplifier::MergeTarget> Simplifier::CheapestTarget(int point, const PointIds& neighbors) const {
  std::optional<MergeTarget> cheapest;
  float maxCost = maxError - points[point].displacement;
  for (int target : AllowedTargets(point, neighbors)) {
    const float cost = MergeCost(point, target);
    if (cost >= maxCost) continue;
    cheapest = {target, cost};
    maxCost = cost;
  }
  return cheapest;
}

void Simplifier::Merge(int point, const MergeTarget& target) {
  const int to = target.point;
  // Shifts in a row partly cancel each other out, so they don't add up in full.
  constexpr float accumulation = .5f;
  points[to].displacement = std::max(points[to].displacement, points[point].displacement + target.cost * accumulation);

  const FaceIds faces = points[point].faces;
  std::vector<Vector3> normals;  // calculated first, since they depend on faces that the merge removes
  for (int face : faces) normals.push_back(NormalAfterMerge(face, point, to));
  for (size_t i = 0; i < faces.size(); i++) {
    const int face = faces[i];
    if (Touches(face, to)) {
      isRemoved[face] = true;
      for (int corner : pointsOfFaces[face]) std::erase(points[corner].faces, face);
      continue;
    }
    const int corner = CornerOf(face, point);
    triangles[face].corners[corner] = {points[to].position, normals[i]};  // MakePieces sets colour and material later
    pointsOfFaces[face][corner] = to;
    points[to].faces.push_back(face);
  }
  points[point].faces.clear();
}

}  // namespace

void SheetMetal::Simplify(float maxError) {
  Simplifier simplifier(triangles, maxError);
  simplifier.Run();
  triangles = simplifier.Remaining();
}

}  // namespace content
