/*
 * Turns control points into a line of short segments, and converts between positions and shares of
 * its length. Changes to the control points only set isDirty; the next GetPath recomputes the
 * line, so the queries begin with that call. ComputePath builds it through AppendPoint, whose
 * running distances GetPoint and GetNormalizedTime rely on. The reference from GetPath shows new
 * contents after a later recomputation.
 */
#include "core/splines/PointPathArray.h"
#include <stdexcept>
#include "engine/core/Hermite.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

void PointPathArray::Insert(int index, Vector3 point) {
  // An index equal to Count() is allowed, and appends the point.
  if (index < 0 || index > Count()) throw std::out_of_range("the path has no point " + std::to_string(index));
  points.insert(points.begin() + index, point);
  isDirty = true;
}

void PointPathArray::RemoveAt(int index) {
  if (index < 0 || index >= Count()) throw std::out_of_range("the path has no point " + std::to_string(index));
  points.erase(points.begin() + index);
  isDirty = true;
}

// ---- computing the path

const std::vector<PointPathArray::Point>& PointPathArray::GetPath() const {
  if (isDirty) path = ComputePath();
  isDirty = false;
  return path;
}

// A point's length is only known once its successor arrives, so it is filled in here; the last
// point keeps 0.
static void AppendPoint(std::vector<PointPathArray::Point>& path, Vector3 position) {
  float distance = 0;
  if (!path.empty()) {
    PointPathArray::Point& previous = path.back();
    previous.length = engine::Distance(previous.position, position);
    distance = previous.distance + previous.length;
  }
  path.push_back({.position = position, .distance = distance});
}

std::vector<PointPathArray::Point> PointPathArray::ComputePath() const {
  std::vector<Point> result;
  for (size_t i = 0; i < points.size(); ++i) {
    AppendPoint(result, points[i]);
    const bool isLast = i + 1 == points.size();
    if (smoothing > 0 && !isLast) AppendCurve(result, i);
  }
  return result;
}

// Appends points of a curve from the control point `start` to the next one, without its ends. At each end, the curve is parallel to
// the line between the control points before and after that end.
void PointPathArray::AppendCurve(std::vector<Point>& result, size_t start) const {
  const Vector3 from = points[start];
  const Vector3 to = points[start + 1];
  // At either end of the path the missing neighbour is replaced by the end point itself, so the
  // tangent there follows the straight line between the two control points.
  const Vector3 beforeFrom = points[start > 0 ? start - 1 : 0];
  const Vector3 afterTo = points[std::min(start + 2, points.size() - 1)];
  const float tangentLength = engine::Distance(from, to) * smoothing;
  const Vector3 startTangent = engine::Normalized(to - beforeFrom) * tangentLength;
  const Vector3 endTangent = engine::Normalized(afterTo - from) * tangentLength;

  const int pointCount = int(2 + 8 * smoothing);  // 2 to 10 points, more for smoother curves
  // A smoothing of 0.5 gives 6 points, at 1/7 to 6/7. ComputePath adds the ends at 0 and 1 itself.
  for (int i = 1; i <= pointCount; ++i)
    AppendPoint(result, engine::Hermite(from, startTangent, to, endTangent, float(i) / float(pointCount + 1)));
}

// ---- positions on the path

Vector3 PointPathArray::GetPoint(float normalizedTime) const {
  const std::vector<Point>& line = GetPath();
  if (line.empty()) return engine::Vector3Zero;
  const float distance = Clamp01(normalizedTime) * line.back().distance;
  // Finds the first point strictly beyond the distance. The first point lies at 0, so there is
  // always a previous one, and its length can't be 0 even if control points coincide. With points
  // at 0, 4 and 10 m, a time of 0.7 means 7 m: halfway between the last two.
  const auto next = std::ranges::upper_bound(line, distance, {}, &Point::distance);
  const Point& previous = *std::prev(next);
  if (next == line.end()) return previous.position;
  return engine::Lerp(previous.position, next->position, (distance - previous.distance) / previous.length);
}

float PointPathArray::GetNormalizedTime(Vector3 position) const {
  const std::vector<Point>& line = GetPath();
  float minDistanceSqr = engine::Infinity;
  float distance = 0;  // m from the path's start to the nearest point
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    float along = 0;
    const float distanceSqr = DistanceToLineSqr(position, line[i].position, line[i + 1].position, along);
    if (distanceSqr < minDistanceSqr) {
      minDistanceSqr = distanceSqr;
      distance = line[i].distance + along;
    }
  }
  // A distance above 0 also rules out an empty path and one without length, for which the division
  // would fail.
  return distance > 0 ? Clamp01(distance / line.back().distance) : 0;
}

float DistanceToLineSqr(Vector3 from, Vector3 a, Vector3 b, float& along) {
  const float length = engine::Distance(a, b);
  const Vector3 direction = length > 1e-6f ? (b - a) / length : b - a;  // a segment without a length has no direction
  // The clamp keeps the nearest point within the segment: from (6, 3, 0) to a segment from 0 to 4
  // on the x axis, `along` is 4 and the result 4 + 9 = 13.
  along = engine::Clamp(engine::Dot(direction, from - a), 0, length);
  return engine::SqrMagnitude(a + direction * along - from);
}

}  // namespace KovraEngine
