// Not called by the game yet: the part of BezierSpline that changes its points. For key points and handles, see BezierSpline.h.
#include "core/splines/BezierSpline.h"

using engine::Vector3;

namespace Norv::Splines {

void BezierSpline::SetLoop(bool loop) {
  if (m_Loop == loop) return;
  m_Loop = loop;
  if (IsClosed()) CloseLoop();
}

// Moves the last key point onto the first, and gives it the same mode.
void BezierSpline::CloseLoop() {
  m_Points.back() = m_Points.front();
  m_Modes.back() = m_Modes.front();
  EnforceControlPointMode(0);
}

void BezierSpline::SetControlPoint(int index, Vector3 position) {
  const Vector3 offset = position - m_Points.at(index);
  const int last = ControlPointCount() - 1;
  const bool isKeyPoint = index % 3 == 0;
  const bool isEnd = index == 0 || index == last;
  m_Points[index] = position;
  if (isEnd && IsClosed()) {  // both ends are the same point
    m_Points[0] = m_Points[last] = position;
    m_Points[1] += offset;
    m_Points[last - 1] += offset;
  } else if (isKeyPoint) {
    if (index > 0) m_Points[index - 1] += offset;
    if (index < last) m_Points[index + 1] += offset;
  }
  EnforceControlPointMode(index);
}

void BezierSpline::SetControlPointMode(int index, BezierControlPointMode mode) {
  const int key = KeyOf(index);
  m_Modes.at(key) = mode;
  const bool isEnd = key == 0 || key == int(m_Modes.size()) - 1;
  if (isEnd && m_Loop) {
    m_Modes.front() = mode;
    m_Modes.back() = mode;
  }
  EnforceControlPointMode(index);
}

// Adjusts one handle of a key point to match the other handle. The handle that was changed stays; if the key point itself was
// changed, the handle before it stays.
void BezierSpline::EnforceControlPointMode(int changedPoint) {
  const int keyPoint = KeyOf(changedPoint) * 3;
  const int last = ControlPointCount() - 1;
  const BezierControlPointMode mode = m_Modes.at(KeyOf(changedPoint));
  const bool isEnd = keyPoint == 0 || keyPoint == last;
  const bool hasTwoHandles = !isEnd || IsClosed();
  if (mode == BezierControlPointMode::Free || !hasTwoHandles) return;

  const int handleBefore = keyPoint == 0 ? last - 1 : keyPoint - 1;
  const int handleAfter = keyPoint == last ? 1 : keyPoint + 1;
  const bool keepsHandleBefore = changedPoint <= keyPoint;
  const Vector3 keptHandle = m_Points[keepsHandleBefore ? handleBefore : handleAfter];
  Vector3& adjustedHandle = m_Points[keepsHandleBefore ? handleAfter : handleBefore];

  const Vector3 center = m_Points[keyPoint];
  Vector3 offset = center - keptHandle;
  if (mode == BezierControlPointMode::Aligned) offset = engine::Normalized(offset) * engine::Distance(center, adjustedHandle);
  adjustedHandle = center + offset;
}

void BezierSpline::AddCurve() {
  const Vector3 end = m_Points.back();
  for (float x : {1.f, 2.f, 3.f}) m_Points.push_back(end + Vector3(x, 0, 0));
  // The new end's mode has no effect until another curve follows, since an open end has a single handle. It is copied from the key
  // point before the old end, because the old end's own mode may never have been chosen.
  const BezierControlPointMode mode = m_Modes.at(m_Modes.size() < 2 ? 0 : m_Modes.size() - 2);
  m_Modes.push_back(mode);
  if (m_Loop) CloseLoop();
}

// The first curve is removed with its start point, any other with its end point, so that the curves on both sides meet.
void BezierSpline::RemoveCurve(int curveIndex) {
  if (curveIndex < 0 || curveIndex >= CurveCount()) return;
  const bool isFirst = curveIndex == 0;
  const int firstRemovedPoint = isFirst ? 0 : curveIndex * 3 + 1;
  const int removedKey = isFirst ? 0 : curveIndex + 1;
  m_Points.erase(m_Points.begin() + firstRemovedPoint, m_Points.begin() + firstRemovedPoint + 3);
  m_Modes.erase(m_Modes.begin() + removedKey);
  if (IsClosed()) CloseLoop();
}

}  // namespace Norv::Splines
