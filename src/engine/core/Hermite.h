#pragma once

namespace engine {

// Cubic Hermite interpolation between two numbers or points. The tangents are derivatives with respect to t, which runs from 0 to
// 1.
template <class T> T Hermite(const T& from, const T& fromTangent, const T& to, const T& toTangent, float t) {
  const float t2 = t * t;
  const float t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * from + (t3 - 2 * t2 + t) * fromTangent + (3 * t2 - 2 * t3) * to + (t3 - t2) * toTangent;
}

}  // namespace engine
