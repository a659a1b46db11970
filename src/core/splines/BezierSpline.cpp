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
  if (ControlPointCount() < 4) throw std::out_of_range("the spline has no curves");
  if (t >= 1) return {ControlPointCount() - 4, 1};
  const float position = engine::Clamp01(t) * float(CurveCount());
  const int curve = int(position);
  return {curve * 3, position - float(curve)};
}
Vector3 BezierSpline::GetLocalPoint(float t) const {
  const auto [i, curveT] = FindCurve(t);
  return BezierCurve::GetPoint(m_Points[i], m_Points[i + 1], m_Points[i + 2], m_Points[i + 3], curveT);
}
Vector3 BezierSpline::GetLocalTangent(float t) const {
  const auto [i, curveT] = FindCurve(t);
  return BezierCurve::GetFirstDerivative(m_Points[i], m_Points[i + 1], m_Points[i + 2], m_Points[i + 3], curveT);
}

void BezierSpline::SetLoop(bool loop) {
  const bool hasClosed = loop && !m_Loop;
  m_Loop = loop;
  if (!hasClosed || m_Points.empty()) return;
  m_Modes.back() = m_Modes.front();
  SetControlPoint(0, m_Points[0]);
}

void BezierSpline::SetControlPoint(int index, Vector3 position) {
  const int last = ControlPointCount() - 1;
  const Vector3 delta = position - m_Points.at(index);
  if (index % 3 == 0) {
    const bool isFirst = index == 0, isLast = index == last;
    if (!isFirst) m_Points[index - 1] += delta;
    if (!isLast) m_Points[index + 1] += delta;
    if (m_Loop && isFirst) {
      m_Points[last - 1] += delta;
      m_Points[last] = position;
    } else if (m_Loop && isLast) {
      m_Points[0] = position;
      m_Points[1] += delta;
    }
  }
  m_Points[index] = position;
  EnforceControlPointMode(index);
}

void BezierSpline::SetControlPointMode(int index, BezierControlPointMode mode) {
  const size_t key = (index + 1) / 3;
  m_Modes.at(key) = mode;
  if (m_Loop && (key == 0 || key == m_Modes.size() - 1)) {
    m_Modes.front() = mode;
    m_Modes.back() = mode;
  }
  EnforceControlPointMode(index);
}

// Keeps one of the key point's handles and adjusts the other one.
void BezierSpline::EnforceControlPointMode(int index) {
  const int key = (index + 1) / 3, count = ControlPointCount(), keyPoint = key * 3;
  const BezierControlPointMode mode = m_Modes.at(key);
  if (mode == BezierControlPointMode::Free || (!m_Loop && (key == 0 || key == int(m_Modes.size()) - 1))) return;
  const int previousHandle = keyPoint - 1 < 0 ? count - 2 : keyPoint - 1, nextHandle = keyPoint + 1 >= count ? 1 : keyPoint + 1;
  const bool keepsPrevious = index <= keyPoint;
  Vector3& adjusted = m_Points[keepsPrevious ? nextHandle : previousHandle];
  Vector3 tangent = m_Points[keyPoint] - m_Points[keepsPrevious ? previousHandle : nextHandle];
  if (mode == BezierControlPointMode::Aligned)
    tangent = engine::Normalized(tangent) * engine::Distance(m_Points[keyPoint], adjusted);
  adjusted = m_Points[keyPoint] + tangent;
}

void BezierSpline::AddCurve() {
  const Vector3 end = m_Points.at(m_Points.size() - 1);
  for (int i = 1; i <= 3; ++i) m_Points.push_back(end + Vector3(float(i), 0, 0));
  m_Modes.push_back(m_Modes.at(m_Modes.size() - 2));
  if (!m_Loop) return;
  m_Points.back() = m_Points.front();
  m_Modes.back() = m_Modes.front();
  EnforceControlPointMode(0);
}

// Removes the curve's two handles and its end point; of the first curve, its start point instead.
void BezierSpline::RemoveCurve(int curveIndex) {
  if (curveIndex < 0 || curveIndex >= CurveCount()) return;
  const auto points = m_Points.begin() + (curveIndex ? curveIndex * 3 + 1 : 0);
  m_Points.erase(points, points + 3);
  m_Modes.erase(m_Modes.begin() + (curveIndex ? curveIndex + 1 : 0));
  if (!m_Loop) return;
  m_Modes.back() = m_Modes.front();
  if (CurveCount()) SetControlPoint(0, m_Points[0]);
}

}  // namespace Norv::Splines
