#pragma once
#include "core/DzMath.h"

// Nothing in this file is called by the game yet.

// DzMath with quadratic Bézier curves. t: 0 at pA, 1 at pC
class MathLib : public DzMath {
 public:
  // The curve is attracted by the control point pB, but doesn't pass through it.
  template <class P> static P splineVal(P pA, P pB, P pC, float t) {
    return pA * ((1 - t) * (1 - t)) + pB * (2 * (1 - t) * t) + pC * (t * t);
  }
  // The curve passes through pB at t = 0.5.
  template <class P> static P CPClampedSplineVal(P pA, P pB, P pC, float t) {
    const P middle = pC + (pA - pC) * .5f;
    return splineVal(pA, pB + (pB - middle), pC, t);
  }
};

// Interpolations from p1 to p2, as t goes from 0 to 1. In spite of the name, none of them is quadratic. All have the same
// parameters, so that they are interchangeable, but only Hermite uses the points before and after: they define its tangents.
class QuadraticSplines {
 public:
  static engine::Vector3 Linear(engine::Vector3 /*p0*/, engine::Vector3 p1, engine::Vector3 p2, engine::Vector3 /*p3*/, float t) {
    return p1 + (p2 - p1) * t;
  }
  static engine::Vector3 Hermite(engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2, engine::Vector3 p3, float t);
  static engine::Quaternion SphericalLinear(
      engine::Quaternion /*q0*/, engine::Quaternion q1, engine::Quaternion q2, engine::Quaternion /*q3*/, float t) {
    return engine::Slerp(q1, q2, t);
  }
};

class VectorHelpers {
 public:
  // Returns true if the vectors differ by at most `precision` on each axis.
  static bool Approx(engine::Vector3 a, engine::Vector3 b, float precision) {
    const engine::Vector3 difference = glm::abs(a - b);
    return difference.x <= precision && difference.y <= precision && difference.z <= precision;
  }
};
