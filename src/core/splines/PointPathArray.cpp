#include "core/splines/PointPathArray.h"
#include <stdexcept>
#include "engine/core/Hermite.h"

using engine::Clamp01, engine::Vector3;

namespace KovraEngine {

float DistanceToLineSqr(Vector3 from, Vector3 a, Vector3 b, float& along) {
  const float length = engine::Distance(a, b);
  const Vector3 direction = length > 1e-6f ? (b - a) / length : b - a;  // a segment without a length has no direction
  along = engine::Clamp(engine::Dot(direction, from - a), 0, length);
  return engine::SqrMagnitude(a + direction * along - from);
}

void PointPathArray::Insert(int index, Vector3 point) {
  if (index < 0 || index > Count()) throw std::out_of_range("the path has no point " + std::to_string(index));
  points.insert(points.begin() + index, point);
  isDirty = true;
}
void PointPathArray::RemoveAt(int index) {
  if (index < 0 || index >= Count()) throw std::out_of_range("the path has no point " + std::to_string(index));
  points.erase(points.begin() + index);
  isDirty = true;
}

// ---- the path

const std::vector<PointPathArray::Point>& PointPathArray::GetPath() const {
  if (isDirty) Rebuild();
  isDirty = false;
  return path;
}

void PointPathArray::Append(Vector3 position) const {
  if (!path.empty()) {
    path.back().length = engine::Distance(path.back().position, position);
    totalLength += path.back().length;
  }
  path.push_back({position, 0, totalLength});
}

void PointPathArray::Rebuild() const {
  path.clear();
  totalLength = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    if (i > 0 && smoothing > 0) AppendCurveTo(i);
    Append(points[i]);
  }
}

// Appends points of the curve between the previous control point and this one. At each of the two, the curve is parallel to the
// line between the control points on both sides.
void PointPathArray::AppendCurveTo(size_t controlPoint) const {
  const size_t beforePrevious = controlPoint > 1 ? controlPoint - 2 : 0;
  const size_t next = std::min(controlPoint + 1, points.size() - 1);
  const Vector3 from = points[controlPoint - 1], to = points[controlPoint];
  const float tangentLength = engine::Distance(from, to) * smoothing;
  const Vector3 startTangent = engine::Normalized(to - points[beforePrevious]) * tangentLength;
  const Vector3 endTangent = engine::Normalized(points[next] - from) * tangentLength;
  const int pointCount = int(2 + 8 * smoothing);  // 2 to 10 points, more for smoother curves
  for (int i = 1; i <= pointCount; ++i)
    Append(engine::Hermite(from, startTangent, to, endTangent, float(i) / float(pointCount + 1)));
}

Vector3 PointPathArray::GetPoint(float normalizedTime) const {
  const std::vector<Point>& line = GetPath();
  if (line.empty()) return engine::Vector3Zero;
  const float distance = Clamp01(normalizedTime) * totalLength;
  const auto nextPoint = std::ranges::upper_bound(line, distance, {}, &Point::distance);
  if (nextPoint == line.begin()) return line.front().position;
  const Point& point = *std::prev(nextPoint);
  if (nextPoint == line.end() || point.length == 0) return point.position;
  return engine::Lerp(point.position, nextPoint->position, (distance - point.distance) / point.length);
}

float PointPathArray::GetNormalizedTime(Vector3 position) const {
  const std::vector<Point>& line = GetPath();
  float nearest = engine::Infinity, distance = 0;
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    float along = 0;
    const float distanceSqr = DistanceToLineSqr(position, line[i].position, line[i + 1].position, along);
    if (distanceSqr < nearest) {
      nearest = distanceSqr;
      distance = line[i].distance + along;
    }
  }
  return totalLength > 0 ? Clamp01(distance / totalLength) : 0;
}

}  // namespace KovraEngine
