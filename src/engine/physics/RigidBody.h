#pragma once
#include <memory>
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace engine {

namespace physics {
class Solver;
struct MovingSolid;
}  // namespace physics

// How a force f in kN or a torque t in kN·m changes a body in its next step of dt seconds:
//   mode             velocity         angular velocity
//   Force            f * dt / mass    t * dt / inertia
//   Impulse          f / mass         t / inertia
//   VelocityChange   f                t
//   Acceleration     f * dt           t * dt
ENUM(ForceMode, Force, Impulse, VelocityChange, Acceleration)

// Moves its object by physics, together with the colliders on it and its descendants, except those of other bodies. Positions and
// directions are in world coordinates. Writing the Transform moves the body there, and keeps its velocity. NaN and infinite
// values are rejected and logged.
class RigidBody : public Component, MoveListener {
 public:
  // ---- velocity
  Vector3 Velocity() const;  // m/s, of the centre of mass
  void SetVelocity(Vector3 to);
  Vector3 AngularVelocity() const;  // rad/s; +y turns to the right
  void SetAngularVelocity(Vector3 to);
  Vector3 PointVelocity(Vector3 point) const;  // m/s, of the body at that point

  // ---- forces
  // They add up until the next step. They wake a sleeping body, and don't affect a kinematic or frozen one.
  void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
  void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
  // Like AddForce, but also turns the body, unless the point is its centre of mass. With Acceleration and VelocityChange, the
  // torque doesn't depend on the inertia, either.
  void AddForceAtPosition(Vector3 force, Vector3 point, ForceMode mode = ForceMode::Force);
  // Pushes the body away from the centre of an explosion. The force falls to 0 at the radius; radius 0: the force is the same at
  // any distance. lift: m by which the force acts as if the centre were lower, so that it throws the body up
  void AddExplosionForce(float force, Vector3 center, float radius, float lift = 0, ForceMode mode = ForceMode::Force);

  // ---- how it moves
  bool IsKinematic() const { return kinematic; }  // moved only by its Transform; pushes other bodies, but isn't pushed
  void SetKinematic(bool on);
  bool IsFrozen() const { return frozen; }  // neither moves nor rotates, but others collide with it
  void SetFrozen(bool on);
  void SetUseGravity(bool on);
  // How fast the velocity is lost: each step of dt seconds takes away the share drag * dt. 0: nothing; 50: everything in one step
  // of 0.02 s.
  float Drag() const { return drag; }
  void SetDrag(float to);
  float AngularDrag() const { return angularDrag; }  // like Drag, but for the angular velocity
  void SetAngularDrag(float to);
  void SetMaxAngularVelocity(float to);                 // rad/s
  bool IsInterpolated() const { return interpolated; }  // frames show it interpolated between steps, up to a step late
  void SetInterpolated(bool on);

  // ---- mass
  float Mass() const { return mass; }  // tonnes, above 0
  void SetMass(float to);
  // Sets the mass that counts for rotation, in tonnes. 0: the same as the mass. With a low value, the body spins when it is hit.
  void SetTurningMass(float to);
  Vector3 CenterOfMass() const;      // m, in the object's own space, without its scale
  void SetCenterOfMass(Vector3 to);  // sets it permanently: later changes of the colliders don't affect it
  void ResetCenterOfMass();          // computes the centre from the colliders, assuming that all have the same density
  Vector3 WorldCenterOfMass() const;

  // ---- collisions
  bool DetectsCollisions() const { return detectCollisions; }  // false: no collisions, though queries still find it
  void SetDetectCollisions(bool on);
  // Fast bodies are kept from passing through walls. True: from 0.5 m/s on; false: from 10 m/s on.
  bool IsContinuous() const { return continuous; }
  void SetContinuous(bool on);
  // m/s; the greatest speed at which overlapping bodies are pushed apart
  float MaxDepenetrationVelocity() const { return maxDepenetrationVelocity; }
  void SetMaxDepenetrationVelocity(float to);
  // Debris is small and only there to be seen: simpler rules make it much cheaper. During a step, its Transform still has the pose
  // of the last frame. Fast debris may enter walls and pass through other debris, and no body presses it into the ground.
  bool IsDebris() const { return debris; }
  void SetDebris(bool on);

  // ---- sleep: a body at rest needs no calculations until it is touched or changed
  bool IsSleeping() const;
  void Sleep();  // also stops the body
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
  physics::MovingSolid& SyncedSolid() const;  // applies all pending changes, then returns the solid

  float mass = 1;         // tonnes
  float turningMass = 0;  // tonnes; 0: the same as the mass
  float drag = 0;
  float angularDrag = .05f;
  float maxAngularVelocity = 7;         // rad/s
  float maxDepenetrationVelocity = 10;  // m/s
  bool useGravity = true;
  bool kinematic = false;
  bool frozen = false;
  bool detectCollisions = true;
  bool interpolated = false;
  bool continuous = false;
  bool debris = false;
  std::unique_ptr<physics::MovingSolid> solid;
};

}  // namespace engine
