#pragma once
#include <cmath>
#include "engine/core/Maths.h"

namespace engine {

// An axis-aligned rectangle; y up unless noted otherwise.
struct Box {
  Vector2 min{0};
  Vector2 max{0};
  Vector2 Size() const { return max - min; }
  Vector2 Center() const { return (min + max) / 2.f; }
  Vector2 At(Vector2 fraction) const { return min + (max - min) * fraction; }  // {0, 0} gives `min`, {1, 1} gives `max`
  bool Contains(Vector2 p) const { return p.x >= min.x && p.y >= min.y && p.x < max.x && p.y < max.y; }
  Box Union(const Box& o) const { return {glm::min(min, o.min), glm::max(max, o.max)}; }
  // If the two have no common part, `min` of the result is above `max`.
  Box Intersection(const Box& o) const { return {glm::max(min, o.min), glm::min(max, o.max)}; }
  bool operator==(const Box&) const = default;
};

// A 2D affine transformation.
struct Affine {
  Vector2 x{1, 0};       // the transformed unit vector of the x axis
  Vector2 y{0, 1};       // the same for the y axis
  Vector2 origin{0, 0};  // the point to which (0, 0) is mapped
  Affine() = default;
  Affine(Vector2 x, Vector2 y, Vector2 origin) : x(x), y(y), origin(origin) {}
  explicit Affine(const Matrix4& m) : x(m[0]), y(m[1]), origin(m[3]) {}  // ignores the z axis
  Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
  Affine operator*(const Affine& inner) const {  // applies `inner` first
    return {x * inner.x.x + y * inner.x.y, x * inner.y.x + y * inner.y.y, (*this)(inner.origin)};
  }
  // True if horizontal and vertical lines stay so: it may move, scale and mirror, but not rotate or skew.
  bool IsAxisAligned() const { return std::abs(x.y) < 1e-5f && std::abs(y.x) < 1e-5f; }
  // Returns the point that is mapped to p; 0 if all points are mapped to a line.
  Vector2 InverseOf(Vector2 p) const {
    const float determinant = x.x * y.y - x.y * y.x;
    if (determinant == 0) return Vector2(0);
    p -= origin;
    return {(p.x * y.y - p.y * y.x) / determinant, (p.y * x.x - p.x * x.y) / determinant};
  }
  Affine Inverse() const {
    const Vector2 start = InverseOf({0, 0});
    return {InverseOf({1, 0}) - start, InverseOf({0, 1}) - start, start};
  }
  // Returns the axis-aligned box around a transformed box, which may be rotated.
  Box BoundsOf(const Box& box) const {
    const Vector2 a = (*this)(box.min);
    const Vector2 b = (*this)({box.max.x, box.min.y});
    const Vector2 c = (*this)(box.max);
    const Vector2 d = (*this)({box.min.x, box.max.y});
    return {glm::min(glm::min(a, b), glm::min(c, d)), glm::max(glm::max(a, b), glm::max(c, d))};
  }
  bool operator==(const Affine&) const = default;
};

}  // namespace engine
