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
    float length = 0;    // m, along the path to the next point
    float distance = 0;  // m, along the path from the first point
  };
  PointPathArray() = default;
  PointPathArray(std::vector<engine::Vector3> points) : points(std::move(points)) {}

  // ---- control points
  int Count() const { return int(points.size()); }
  engine::Vector3 operator[](int index) const { return points.at(size_t(index)); }
  void SetControlPoint(int index, engine::Vector3 to) {
    points.at(size_t(index)) = to;
    isDirty = true;
  }
  void Set(std::vector<engine::Vector3> to) {
    points = std::move(to);
    isDirty = true;
  }
  void Add(engine::Vector3 point) {
    points.push_back(point);
    isDirty = true;
  }
  void Insert(int index, engine::Vector3 point);
  void RemoveAt(int index);
  void Clear() { Set({}); }
  void SetSmoothing(float to) {  // 0: straight segments; 1: the smoothest curve
    smoothing = engine::Clamp01(to);
    isDirty = true;
  }

  // ---- the path
  const std::vector<Point>& GetPath() const;  // a smooth path has several points between two control points
  engine::Vector3 GetPoint(float normalizedTime) const;
  engine::Vector3 GetPoint(int) const = delete;  // control points are read with []
  // Returns how far along the path its point nearest to `position` is, from 0 to 1.
  float GetNormalizedTime(engine::Vector3 position) const;

  // ---- not called by the game yet
  float Smoothing() const { return smoothing; }
  float TotalLength() const {
    GetPath();
    return totalLength;
  }

 private:
  void Rebuild() const;
  void Append(engine::Vector3 position) const;
  void AppendCurveTo(size_t controlPoint) const;
  std::vector<engine::Vector3> points;
  float smoothing = 0;

  // The path is only computed when it is needed.
  mutable std::vector<Point> path;
  mutable float totalLength = 0;  // m
  mutable bool isDirty = true;    // the control points or the smoothing have changed since `path` was computed
};

// Returns the squared distance from a point to a line segment. Sets `along` to the distance from `a` to the segment's nearest
// point.
float DistanceToLineSqr(engine::Vector3 from, engine::Vector3 a, engine::Vector3 b, float& along);

}  // namespace KovraEngine
