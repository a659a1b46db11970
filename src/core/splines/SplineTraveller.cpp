/*
 * Moves an object along a spline as time passes. One of the two frame callbacks, chosen by
 * m_UpdateMode, calls Travel, which advances m_Time and derives mProgress from it. SetTime and
 * SetProgress set the same pair directly. All three end in UpdateTransform, which maps the
 * progress through m_Curve to the spline's t and places the object there.
 */
#include "core/splines/SplineTraveller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using engine::Quaternion;

namespace Norv::Splines {

REGISTER(SplineTraveller);

void SplineTraveller::RotationModule::Declare(engine::Declaration& d) {
  FIELD(Enabled);
  FIELD(Axis);
  FIELD(AxisSpace);
  FIELD(Revolutions);
  FIELD(StartRotation);
}

void SplineTraveller::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Spline);
  FIELD(m_Curve);
  FIELD(m_Duration);
  FIELD(m_Time);
  FIELD(m_ResetOnEnable);
  FIELD(m_OrientForward);
  FIELD(m_OrientAxis);
  FIELD(m_AutoUpdate);
  FIELD(m_UpdateMode);
  FIELD(m_TravelMode);
  FIELD(m_UseUnscaledTime);
  FIELD(m_Rotation);
}

float SplineTraveller::DeltaTime() const { return m_UseUnscaledTime ? engine::Clock::realDelta : engine::Clock::delta; }

void SplineTraveller::AtCreation() {
  // SetDefaultOrientation may have been called before.
  if (!mDefaultOrientation) mDefaultOrientation = object->Transform()->Rotation();
}

// Without a reset, the object resumes with the progress and direction it had.
void SplineTraveller::AtEnable() {
  if (m_ResetOnEnable) SetTime(0);
  else UpdateTransform();
}

void SplineTraveller::SetTime(float seconds) {
  m_Time = engine::Clamp(seconds, 0, m_Duration);
  mProgress = m_Duration > 0 ? m_Time / m_Duration : 0;
  mTravellingForward = true;
  UpdateTransform();
}

void SplineTraveller::SetProgress(float progress) {
  mProgress = engine::Clamp01(progress);
  m_Time = mProgress * m_Duration;
  mTravellingForward = true;
  UpdateTransform();
}

// The time by which a frame overshoots an end is dropped: a loop restarts at 0, and a reversal begins exactly at the end.
void SplineTraveller::Travel() {
  if (!m_AutoUpdate || m_Duration <= 0) return;
  // With a duration of 2 s, a frame of 0.2 s at 1.9 s stops at 2, so the progress is exactly 1 and
  // the end is recognised below.
  m_Time = engine::Clamp(m_Time + DeltaTime() * (mTravellingForward ? 1 : -1), 0, m_Duration);
  mProgress = m_Time / m_Duration;

  const bool isAtEnd = mTravellingForward && mProgress >= 1;
  const bool isBackAtStart = !mTravellingForward && mProgress <= 0;
  if (isAtEnd && m_TravelMode == SplineTravelMode::Loop) mProgress = m_Time = 0;
  if (isAtEnd && m_TravelMode == SplineTravelMode::PingPong) mTravellingForward = false;
  // This holds in every travel mode, so an object whose mode changes on its way back still turns
  // round at the start.
  if (isBackAtStart) mTravellingForward = true;
  UpdateTransform();
}

Quaternion SplineTraveller::Orientation(float t) const {
  // The right-hand rotation applies first: it turns m_OrientAxis into an offset from the path's
  // direction.
  if (m_OrientForward) return engine::LookRotation(m_Spline->GetDirection(t)) * engine::LookRotation(m_OrientAxis);
  if (m_Rotation.Enabled) return engine::Euler(m_Rotation.StartRotation);
  return mDefaultOrientation.value_or(object->Transform()->Rotation());
}

void SplineTraveller::UpdateTransform() {
  if (!m_Spline) return;
  const float t = m_Curve.Evaluate(mProgress);  // position on the spline
  Quaternion rotation = Orientation(t);
  if (m_Rotation.Enabled) {
    // The angle follows the position on the spline, not the time: 2 revolutions at t = 0.25 give
    // 180 degrees.
    const float angle = m_Rotation.Revolutions * 360 * engine::Clamp01(t);
    const Quaternion spin = engine::AngleAxis(angle, m_Rotation.Axis);
    // The order decides the axis: spin on the right turns about the object's own axis, on the left
    // about the fixed one.
    rotation = m_Rotation.AxisSpace == AxisSpace::Local ? rotation * spin : spin * rotation;
  }
  object->Transform()->SetPositionAndRotation(m_Spline->GetPoint(t), rotation);
}

}  // namespace Norv::Splines
