#include "core/MathLib.h"
#include "engine/core/Hermite.h"

using engine::Vector3;

// A Catmull-Rom spline: at p1 and p2, the curve is parallel to the line between the neighbouring points.
Vector3 QuadraticSplines::Hermite(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
  return engine::Hermite(p1, .5f * (p2 - p0), p2, .5f * (p3 - p1), t);
}
