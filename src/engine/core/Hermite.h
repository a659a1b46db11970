#pragma once

namespace engine {

// Cubic Hermite interpolation between two numbers or points. t runs from 0 to 1; the tangents are derivatives with respect to it.
template <class T> T Hermite(const T& from, const T& fromTangent, const T& to, const T& toTangent, float t) {
  const float t2 = t * t;
  const float t3 = t2 * t;
  const float fromWeight = 2 * t3 - 3 * t2 + 1;
  const float fromTangentWeight = t3 - 2 * t2 + t;
  const float toWeight = 3 * t2 - 2 * t3;
  const float toTangentWeight = t3 - t2;
  return fromWeight * from + fromTangentWeight * fromTangent + toWeight * to + toTangentWeight * toTangent;
}

}  // namespace engine
