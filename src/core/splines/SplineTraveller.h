#pragma once
#include <algorithm>
#include <optional>
#include "core/splines/BezierSpline.h"
#include "engine/core/Curve.h"

namespace Norv::Splines {

// At the end of the spline, the object stays there, jumps back to the start, or travels back.
ENUM(SplineTravelMode, Once, Loop, PingPong)

// Moves its object along a spline in a given time, and rotates it along the path or around an axis.
class SplineTraveller : public engine::Component {
 public:
  ENUM_IN_CLASS(AutoUpdateMode, EveryFrame, AfterFrame)  // the callback in which the object moves
  ENUM_IN_CLASS(AxisSpace, Local, World, Custom)         // Custom has the same effect as World
  // Rotates the object evenly while it travels.
  struct RotationModule {
    bool Enabled = false;
    engine::Vector3 Axis{0};  // in the coordinates that the next field selects
    SplineTraveller::AxisSpace AxisSpace = SplineTraveller::AxisSpace::Local;
    float Revolutions = 0;             // full turns over the whole path
    engine::Vector3 StartRotation{0};  // degrees; has no effect if the object is turned along the path
    void Declare(engine::Declaration& d);
  };

  // ---- set-up
  void SetSpline(engine::Ref<BezierSpline> to) { m_Spline = to; }
  void SetDuration(float seconds) { m_Duration = std::max(seconds, 0.f); }  // a change on the way makes the object jump
  void SetRotation(const RotationModule& to) { m_Rotation = to; }
  void SetTravelMode(SplineTravelMode to) { m_TravelMode = to; }
  void SetResetOnEnable(bool on) { m_ResetOnEnable = on; }  // true: starts again each time it is enabled

  // ---- the journey
  void SetTime(float seconds);                        // jumps to this time, and travels forward from there
  void SetAutoUpdate(bool on) { m_AutoUpdate = on; }  // false: only SetTime and SetProgress move the object
  float Time() const { return m_Time; }               // s, 0 to Duration
  float Duration() const { return m_Duration; }       // s
  float Progress() const { return mProgress; }        // 0 to 1
  engine::Ref<BezierSpline> Spline() const { return m_Spline; }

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
  void SetProgress(float progress);  // jumps to this progress, and travels forward from there
  float DeltaTime() const;           // duration of the last frame, in s
  const RotationModule& Rotation() const { return m_Rotation; }
  SplineTravelMode TravelMode() const { return m_TravelMode; }
  bool ResetOnEnable() const { return m_ResetOnEnable; }
  bool AutoUpdate() const { return m_AutoUpdate; }
  AutoUpdateMode UpdateMode() const { return m_UpdateMode; }
  void SetUpdateMode(AutoUpdateMode to) { m_UpdateMode = to; }
  bool UseUnscaledTime() const { return m_UseUnscaledTime; }
  void SetUseUnscaledTime(bool on) { m_UseUnscaledTime = on; }
  bool OrientForward() const { return m_OrientForward; }
  void SetOrientForward(bool on) { m_OrientForward = on; }
  std::optional<engine::Quaternion> DefaultOrientation() const { return mDefaultOrientation; }
  void SetDefaultOrientation(engine::Quaternion to) { mDefaultOrientation = to; }

 private:
  void Travel();
  void UpdateTransform();
  engine::Quaternion Orientation(float t) const;  // without the turns of m_Rotation

  // Set-up
  engine::Ref<BezierSpline> m_Spline;
  engine::Curve m_Curve = engine::Curve::Linear(0, 0, 1, 1);  // maps the progress to the spline's t
  float m_Duration = 1;                                       // s
  SplineTravelMode m_TravelMode = SplineTravelMode::Once;
  AutoUpdateMode m_UpdateMode = AutoUpdateMode::EveryFrame;
  bool m_AutoUpdate = true;
  bool m_ResetOnEnable = true;
  bool m_UseUnscaledTime = false;

  // The object's orientation: along the path, or that of m_Rotation, or else the default one
  bool m_OrientForward = true;            // along the path
  engine::Vector3 m_OrientAxis{0, 0, 1};  // with m_OrientForward, where the object looks: (0, 0, 1) ahead, (1, 0, 0) to the right
  RotationModule m_Rotation;
  std::optional<engine::Quaternion> mDefaultOrientation;  // by default, the rotation with which the object was created

  // The journey
  float m_Time = 0;     // s
  float mProgress = 0;  // 0 to 1
  bool mTravellingForward = true;
};

}  // namespace Norv::Splines
