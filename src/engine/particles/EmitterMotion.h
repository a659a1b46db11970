#pragma once
#include "engine/core/Maths.h"

namespace engine {

// Tracks the pose and the velocity of a particle system's emitter, both in the space of the particles. New particles inherit the
// velocity, and appear along the way that the emitter has moved since the last step.
class EmitterMotion {
 public:
  Vector3 velocity{0};  // m/s; stays the same if the emitter is teleported, like a car that respawns

  void Track(const Matrix4& newPose, float seconds);  // seconds: time since the last call
  void ForgetPose() { isTracked = false; }            // the way from here to the next pose won't count as movement
  bool IsTracked() const { return isTracked; }        // false: the pose isn't known yet

  const Matrix4& Pose() const { return pose; }
  // Returns the position at a moment between the last two calls of Track, from 0 to 1.
  Vector3 PositionAt(float moment) const { return LerpUnclamped(Vector3(lastPose[3]), Vector3(pose[3]), moment); }

 private:
  bool IsPlausible(Vector3 measured, Vector3 lastMeasured, float seconds) const;

  bool isTracked = false;
  Matrix4 pose{1};
  Matrix4 lastPose{1};
  Vector3 measuredVelocity{0};  // m/s between the last two poses, even if the emitter was teleported
};

}  // namespace engine
