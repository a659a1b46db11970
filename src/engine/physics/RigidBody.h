#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace engine {

namespace physics {
class Solver;
struct MovingSolid;
}  // namespace physics

// What a force or torque does to a body in its next step of dt seconds:
//   Force            f * dt / mass        torque t * dt against the inertia
//   Impulse          f / mass             t against the inertia
//   VelocityChange   f                    t
//   Acceleration     f * dt               t * dt
ENUM(ForceMode, Force, Impulse, VelocityChange, Acceleration)

// Moves its object by the laws of physics, with all colliders on it and below it, down to the next body.
// Positions and directions are the world's. What is written to the Transform puts the body there and leaves its speed.
// Values that are not numbers are refused and logged.
class RigidBody : public Component, MoveListener {
 public:
  float Mass() const { return mass; }  // tonnes, above 0
  void SetMass(float to);
  void SetTurningMass(float to);  // t, as if of which it turns and is turned; 0: its mass. A light one whirls about when it is hit
  Vector3 Velocity() const;  // m/s, of the centre of mass
  void SetVelocity(Vector3 to);
  Vector3 AngularVelocity() const;  // rad/s; +y turns to the right
  void SetAngularVelocity(Vector3 to);
  Vector3 PointVelocity(Vector3 point) const;  // m/s, of the body at that point

  // They add up until the next step. A kinematic body ignores them, a sleeping one wakes.
  void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
  void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
  void AddForceAtPosition(Vector3 force, Vector3 point, ForceMode mode = ForceMode::Force);
  // Away from the centre, weaker with the distance down to nothing at the radius; as if from `lift` m further below.
  void AddExplosionForce(float force, Vector3 center, float radius, float lift = 0, ForceMode mode = ForceMode::Force);

  float Drag() const { return drag; }  // share of the speed lost in a second, 0 for none; 50 stops at once
  void SetDrag(float to);
  float AngularDrag() const { return angularDrag; }  // the same for the spin
  void SetAngularDrag(float to);
  bool UseGravity() const { return useGravity; }
  void SetUseGravity(bool on);
  float MaxAngularVelocity() const { return maxAngularVelocity; }  // rad/s
  void SetMaxAngularVelocity(float to);
  float MaxDepenetrationVelocity() const { return maxDepenetrationVelocity; }  // m/s at which it is pushed out of others
  void SetMaxDepenetrationVelocity(float to);

  bool IsKinematic() const { return kinematic; }  // only its Transform moves it; it pushes others and feels nothing
  void SetKinematic(bool on);
  bool IsFrozen() const { return frozen; }  // neither moves nor turns, yet others can lean on it
  void SetFrozen(bool on);
  bool DetectCollisions() const { return detectCollisions; }  // false: touches nobody; queries still see it
  void SetDetectCollisions(bool on);
  bool IsInterpolated() const { return interpolated; }  // between steps, frames see it on its way, up to a step late
  void SetInterpolated(bool on);
  bool IsContinuous() const { return continuous; }  // never passes through a wall; above 10 m/s none does anyway
  void SetContinuous(bool on);

  // Small things that only fly about to be seen are moved by simpler rules, and cost a fraction. A step finds their Transform
  // where the last frame saw it; fast ones may dip into a wall, and pass through each other; nothing presses them down.
  bool IsDebris() const { return debris; }
  void SetDebris(bool on);

  Vector3 CenterOfMass() const;      // m, in the object's own space, without its scale
  void SetCenterOfMass(Vector3 to);  // stays when colliders come and go
  void ResetCenterOfMass();          // that of the colliders, as if all were of one material
  Vector3 WorldCenterOfMass() const;

  bool IsSleeping() const;
  void Sleep();  // stops it, until somebody touches it or writes to it
  void WakeUp();

  void Declare(Declaration& d) override;
  void AtLoaded() override;
  void AtEnable() override;
  void AtDisable() override;
  RigidBody();
  ~RigidBody() override;

 private:
  friend class physics::Solver;
  friend struct physics::MovingSolid;
  void AtMoved() override;
  physics::MovingSolid& Current() const;  // with everything taken in that was written so far

  float mass = 1, turningMass = 0, drag = 0, angularDrag = .05f, maxAngularVelocity = 7, maxDepenetrationVelocity = 10;
  bool useGravity = true, kinematic = false, frozen = false, detectCollisions = true, interpolated = false, continuous = false,
       debris = false;
  std::unique_ptr<physics::MovingSolid> solid;
};

}  // namespace engine
