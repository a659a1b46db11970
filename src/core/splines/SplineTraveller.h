#pragma once
#include <algorithm>
#include <optional>
#include "core/splines/BezierSpline.h"
#include "engine/core/Curve.h"

namespace Norv::Splines {

ENUM(SplineTravelMode, Once, Loop, PingPong)

// Moves its object along a spline in a given time, and rotates it along the path or around an axis.
class SplineTraveller : public engine::Component {
 public:
  ENUM_IN_CLASS(AutoUpdateMode, EveryFrame, AfterFrame)
  ENUM_IN_CLASS(AxisSpace, Local, World, Custom)  // Custom has the same effect as World
  struct RotationModule {
    bool Enabled = false;
    engine::Vector3 Axis{0};  // axis of the rotation, in the coordinates that the next field selects
    SplineTraveller::AxisSpace AxisSpace = SplineTraveller::AxisSpace::Local;
    float Revolutions = 0;             // full turns over the whole path
    engine::Vector3 StartRotation{0};  // degrees
    void Declare(engine::Declaration& d);
  };

  void SetSpline(engine::Ref<BezierSpline> to) { m_Spline = to; }
  float Time() const { return m_Time; }          // s, 0 to Duration
  void SetTime(float seconds);                   // jumps to this time, and travels forward from there
  float Progress() const { return mProgress; }   // 0 to 1
  void SetProgress(float progress);              // jumps to this progress, and travels forward from there
  float Duration() const { return m_Duration; }  // s
  // A change during the journey keeps the time, so the object jumps.
  void SetDuration(float seconds) { m_Duration = std::max(seconds, 0.f); }
  bool AutoUpdate() const { return m_AutoUpdate; }  // if off, only SetTime and SetProgress move the object
  void SetAutoUpdate(bool on) { m_AutoUpdate = on; }
  AutoUpdateMode UpdateMode() const { return m_UpdateMode; }
  void SetUpdateMode(AutoUpdateMode to) { m_UpdateMode = to; }
  void SetTravelMode(SplineTravelMode to) { m_TravelMode = to; }
  void SetResetOnEnable(bool on) { m_ResetOnEnable = on; }  // true: starts again each time it is enabled
  bool UseUnscaledTime() const { return m_UseUnscaledTime; }
  void SetUseUnscaledTime(bool on) { m_UseUnscaledTime = on; }
  const RotationModule& Rotation() const { return m_Rotation; }
  void SetRotation(const RotationModule& to) { m_Rotation = to; }
  float DeltaTime() const;  // duration of the last frame, in s

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override {
    if (m_UpdateMode == AutoUpdateMode::EveryFrame) Travel();
  }
  void AfterFrame() override {
    if (m_UpdateMode == AutoUpdateMode::AfterFrame) Travel();
  }

  // ---- not called by the game yet
  engine::Ref<BezierSpline> Spline() const { return m_Spline; }
  SplineTravelMode TravelMode() const { return m_TravelMode; }
  bool ResetOnEnable() const { return m_ResetOnEnable; }
  bool OrientForward() const { return m_OrientForward; }
  void SetOrientForward(bool on) { m_OrientForward = on; }
  std::optional<engine::Quaternion> DefaultOrientation() const { return mDefaultOrientation; }
  void SetDefaultOrientation(engine::Quaternion to) { mDefaultOrientation = to; }

 private:
  void Travel();
  void UpdateTransform();
  engine::Quaternion Orientation(float t) const;  // orientation on the path, without the turns of m_Rotation

  float mProgress = 0;
  bool mTravellingForward = true;
  std::optional<engine::Quaternion> mDefaultOrientation;  // used if neither m_OrientForward nor m_Rotation determines one
  engine::Ref<BezierSpline> m_Spline;
  engine::Curve m_Curve = engine::Curve::Linear(0, 0, 1, 1);  // maps the progress to the spline's t
  float m_Duration = 1;                                       // s
  float m_Time = 0;                                           // s
  bool m_ResetOnEnable = true;
  bool m_OrientForward = true;
  bool m_AutoUpdate = true;
  bool m_UseUnscaledTime = false;
  // Where the object looks, as seen along the path: (0, 0, 1) is ahead, (1, 0, 0) to the right.
  engine::Vector3 m_OrientAxis{0, 0, 1};
  AutoUpdateMode m_UpdateMode = AutoUpdateMode::EveryFrame;
  SplineTravelMode m_TravelMode = SplineTravelMode::Once;
  RotationModule m_Rotation;
};

}  // namespace Norv::Splines
