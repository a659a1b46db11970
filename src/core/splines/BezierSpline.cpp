/*
 * Finds points and tangents on a chain of cubic curves. GetLocalPoint and GetLocalTangent both let
 * FindCurve turn the spline's t into a curve and a t within it, then evaluate that curve's four
 * points with BezierCurve. Results are relative to the object.
 */
#include "core/splines/BezierSpline.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::Vector3;

namespace Norv::Splines {

REGISTER(BezierSpline);

Vector3 BezierCurve::GetPoint(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
  return DzMath::CalculateBezierPoint(engine::Clamp01(t), p0, p1, p2, p3);
}

Vector3 BezierCurve::GetFirstDerivative(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
  t = engine::Clamp01(t);
  const float u = 1 - t;
  return 3 * u * u * (p1 - p0) + 6 * u * t * (p2 - p1) + 3 * t * t * (p3 - p2);
}

void BezierSpline::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Points);
  FIELD(m_Modes);
  FIELD(m_Loop);
}

BezierSpline::CurvePosition BezierSpline::FindCurve(float t) const {
  if (CurveCount() == 0) throw std::out_of_range("the spline has no curves");
  // Without this case, t = 1 would select a curve past the last one and read beyond m_Points.
  if (t >= 1) return {.firstPoint = ControlPointCount() - 4, .t = 1};  // the end of the last curve
  const float position = engine::Clamp01(t) * float(CurveCount());
  // With 7 points, t = 0.75 gives 1.5: the curve that starts at point 3, at its own t of 0.5.
  const int curve = int(position);
  return {.firstPoint = curve * 3, .t = position - float(curve)};
}

Vector3 BezierSpline::GetLocalPoint(float t) const {
  const auto [i, curveT] = FindCurve(t);
  return BezierCurve::GetPoint(m_Points[i], m_Points[i + 1], m_Points[i + 2], m_Points[i + 3], curveT);
}

Vector3 BezierSpline::GetLocalTangent(float t) const {
  const auto [i, curveT] = FindCurve(t);
  return BezierCurve::GetFirstDerivative(m_Points[i], m_Points[i + 1], m_Points[i + 2], m_Points[i + 3], curveT);
}

}  // namespace Norv::Splines
