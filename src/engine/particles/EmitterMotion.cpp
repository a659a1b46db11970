#include "engine/particles/EmitterMotion.h"
#include <utility>
#include "engine/core/Clock.h"
#include "engine/core/ShownDelta.h"

namespace engine {

void EmitterMotion::Track(const Matrix4& newPose, float seconds) {
  lastPose = isTracked ? pose : newPose;
  pose = newPose;
  isTracked = true;

  // Moving bodies are shown with a delay, which changes during slow motion. ShownDelta() - Clock::delta corrects the time since the
  // last call to that for which the emitter has moved on the screen.
  const float shownSeconds = seconds + ShownDelta() - Clock::delta;
  if (seconds <= 0 || shownSeconds <= 0) return;
  const Vector3 measured = Vector3(pose[3] - lastPose[3]) / shownSeconds;
  const Vector3 lastMeasured = std::exchange(measuredVelocity, measured);
  if (IsPlausible(measured, lastMeasured, seconds)) velocity = measured;
  else lastPose = pose;  // the emitter was teleported, so no particles appear on the way
}

// A teleported emitter seems to have a very high velocity for a single step. A velocity that is measured in two successive steps is
// real, however much it differs from the previous one.
bool EmitterMotion::IsPlausible(Vector3 measured, Vector3 lastMeasured, float seconds) const {
  constexpr float maxDeviation = .6f;     // m from the expected path
  constexpr float maxAcceleration = 150;  // m/s²
  const float maxDifference = maxDeviation / seconds + maxAcceleration * seconds;
  return Distance(measured, velocity) < maxDifference || Distance(measured, lastMeasured) < maxDifference;
}

}  // namespace engine
