#pragma once
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace Norv::Splines {

// Whether the two handles of a key point are independent, in line with it, or in line and at the same distance.
ENUM(BezierControlPointMode, Free, Aligned, Mirrored)

// A single cubic Bézier curve from p0 to p3, with the handles p1 and p2. t runs from 0 to 1, and is clamped.
struct BezierCurve {
  static engine::Vector3 GetPoint(engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2, engine::Vector3 p3, float t);
  static engine::Vector3 GetFirstDerivative(
      engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2, engine::Vector3 p3, float t);
};

// A chain of cubic Bézier curves, relative to its object. Points 0, 3, 6 … are key points, through which it passes; the points
// before and after a key point are its handles, so 2, 3 and 4 belong together. In a loop, the last key point is the same as the
// first.
class BezierSpline : public engine::Component {
 public:
  std::vector<engine::Vector3> m_Points{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
  std::vector<BezierControlPointMode> m_Modes{BezierControlPointMode::Free, BezierControlPointMode::Free};  // of each key point

  int ControlPointCount() const { return int(m_Points.size()); }
  int CurveCount() const { return (ControlPointCount() - 1) / 3; }

  // t runs from 0 to 1 along the whole spline, with an equal part for each curve.
  engine::Vector3 GetLocalPoint(float t) const;
  engine::Vector3 GetLocalTangent(float t) const;  // points along the curve; longer where its points are further apart
  engine::Vector3 GetLocalDirection(float t) const { return engine::Normalized(GetLocalTangent(t)); }
  engine::Vector3 GetPoint(float t) const { return object->Transform()->TransformPoint(GetLocalPoint(t)); }
  engine::Vector3 GetTangent(float t) const { return object->Transform()->TransformVector(GetLocalTangent(t)); }
  engine::Vector3 GetDirection(float t) const { return engine::Normalized(GetTangent(t)); }

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet: editing, see BezierSplineEditing.cpp
  engine::Color m_Color;        // for an editor that draws the spline
  bool m_ShowTangents = false;  // for an editor that draws the tangents
  bool Loop() const { return m_Loop; }
  void SetLoop(bool loop);  // true: closes the spline by moving the last key point onto the first
  engine::Vector3 GetControlPoint(int index) const { return m_Points.at(index); }
  void SetControlPoint(int index, engine::Vector3 position);  // moving a key point also moves its handles
  BezierControlPointMode GetControlPointMode(int index) const { return m_Modes.at(KeyOf(index)); }
  void SetControlPointMode(int index, BezierControlPointMode mode);  // index: of the key point or one of its handles
  void AddCurve();                                                   // appends a curve that continues along x
  void RemoveCurve(int curveIndex);
  static int GetCurveIndex(int controlPointIndex) { return (controlPointIndex - 1) / 3; }

 private:
  struct CurvePosition {
    int firstPoint;  // index of the curve's first point
    float t;
  };
  CurvePosition FindCurve(float t) const;

  static int KeyOf(int index) { return (index + 1) / 3; }  // number of the key point that a point belongs to
  bool IsClosed() const { return m_Loop && CurveCount() > 0; }
  void CloseLoop();
  void EnforceControlPointMode(int changedPoint);
  bool m_Loop = false;
};

}  // namespace Norv::Splines
