#pragma once
#include <utility>
#include <vector>
#include "engine/core/Maths.h"

namespace KovraEngine {

// A path through control points, straight or smooth. A position on it is given as a "normalized time": the share of the path's
// length, from 0 to 1. If it grows evenly, the speed is constant.
class PointPathArray {
 public:
  struct Point {
    engine::Vector3 position{0};
    float length = 0;    // m to the next point
    float distance = 0;  // m from the first point, along the path
  };

  PointPathArray() = default;
  PointPathArray(std::vector<engine::Vector3> points) : points(std::move(points)) {}

  // ---- control points
  void Set(std::vector<engine::Vector3> to) {
    points = std::move(to);
    isDirty = true;
  }
  void Clear() { Set({}); }
  void Add(engine::Vector3 point) {
    points.push_back(point);
    isDirty = true;
  }
  void SetSmoothing(float to) {  // 0: straight segments; 1: the smoothest curve
    smoothing = engine::Clamp01(to);
    isDirty = true;
  }

  // ---- the path
  const std::vector<Point>& GetPath() const;  // a smooth path has several points between two control points
  engine::Vector3 GetPoint(float normalizedTime) const;
  engine::Vector3 GetPoint(int) const = delete;             // control points are read with []
  float GetNormalizedTime(engine::Vector3 position) const;  // of the path's point that is nearest to the position

  // ---- not called by the game yet
  int Count() const { return int(points.size()); }  // number of control points
  engine::Vector3 operator[](int index) const { return points.at(size_t(index)); }
  void SetControlPoint(int index, engine::Vector3 to) {
    points.at(size_t(index)) = to;
    isDirty = true;
  }
  void Insert(int index, engine::Vector3 point);
  void RemoveAt(int index);
  float Smoothing() const { return smoothing; }
  float TotalLength() const { return GetPath().empty() ? 0 : path.back().distance; }  // m

 private:
  std::vector<Point> ComputePath() const;
  void AppendCurve(std::vector<Point>& result, size_t start) const;

  std::vector<engine::Vector3> points;  // the control points
  float smoothing = 0;

  // The path is only computed when it is needed.
  mutable std::vector<Point> path;
  mutable bool isDirty = true;  // the control points or the smoothing have changed since `path` was computed
};

// Returns the squared distance from a point to the line segment from `a` to `b`. Sets `along` to the distance from `a` to the
// nearest point of the segment.
float DistanceToLineSqr(engine::Vector3 from, engine::Vector3 a, engine::Vector3 b, float& along);

}  // namespace KovraEngine
