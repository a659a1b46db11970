/*
 * Keeps the settings of a rigid body and passes commands on to its MovingSolid, which holds the
 * Bullet body. Forces don't change the velocity at once: they are gathered in the solid, already
 * divided by the mass or inertia if their mode requires it. Methods that need the current pose or
 * centre of mass go through SyncedSolid, which applies pending changes first. Numbers that fail
 * their check are refused, and the old ones stay.
 */
#include "engine/physics/RigidBody.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/CheckFinite.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/Solver.h"

namespace engine {

REGISTER(RigidBody);

RigidBody::RigidBody() : solid(new MovingSolid(*this)) {}
// Defined here because the header only declares MovingSolid, and unique_ptr needs the complete
// type to delete it.
RigidBody::~RigidBody() = default;

void RigidBody::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(mass);
  FIELD(turningMass);
  FIELD(drag);
  FIELD(angularDrag);
  FIELD(maxAngularVelocity);
  FIELD(maxDepenetrationVelocity);
  FIELD(useGravity);
  FIELD(kinematic);
  FIELD(frozen);
  FIELD(detectCollisions);
  FIELD(interpolated);
  FIELD(continuous);
  FIELD(debris);
}

void RigidBody::AtLoaded() { solid->Configure(); }
void RigidBody::AtEnable() { Solver::Get().Add(*this); }
void RigidBody::AtDisable() { Solver::Get().Remove(*this); }
void RigidBody::AtMoved() { Solver::Get().MarkChanged(*solid); }

MovingSolid& RigidBody::SyncedSolid() const {
  Solver::Get().ApplyChanges();
  // Brings the pose up to date for a body that isn't enabled, too.
  if (!solid->isEnabled) solid->ReadTransform();
  return *solid;
}

// ---- velocities and forces

Vector3 RigidBody::Velocity() const { return FromBt(solid->rigidBody.getLinearVelocity()); }
Vector3 RigidBody::AngularVelocity() const { return FromBt(solid->rigidBody.getAngularVelocity()); }
// Rotation adds the cross product with the lever: at 2 rad/s around +y, a point 3 m from the
// centre along +x gains 6 m/s along -z.
Vector3 RigidBody::PointVelocity(Vector3 point) const { return Velocity() + Cross(AngularVelocity(), point - WorldCenterOfMass()); }

void RigidBody::SetVelocity(Vector3 to) {
  if (!CheckFinite("velocity", this, to) || !solid->IsDynamic()) return;
  solid->rigidBody.setLinearVelocity(ToBt(ClampMagnitude(to, MovingSolid::MaxSpeed)));
  WakeUp();
}

void RigidBody::SetAngularVelocity(Vector3 to) {
  if (!CheckFinite("angular velocity", this, to) || !solid->IsDynamic()) return;
  solid->rigidBody.setAngularVelocity(ToBt(ClampMagnitude(to, maxAngularVelocity)));
  WakeUp();
}

// Returns true for modes whose effect is divided by the mass or the inertia.
static bool DependsOnMass(ForceMode mode) { return mode == ForceMode::Force || mode == ForceMode::Impulse; }
// Returns true for modes whose effect is multiplied by the duration of the next step.
static bool DependsOnDuration(ForceMode mode) { return mode == ForceMode::Force || mode == ForceMode::Acceleration; }

void RigidBody::AddForce(Vector3 force, ForceMode mode) {
  if (!CheckFinite("force", this, force) || !solid->IsDynamic()) return;
  // With a mass of 2 tonnes, a Force of 10 kN adds an acceleration of 5 m/s², which is .1 m/s in a
  // step of .02 s. An Impulse of 10 adds a velocity change of 5 m/s instead.
  if (DependsOnMass(mode)) force /= mass;
  if (DependsOnDuration(mode)) solid->acceleration += force;
  else solid->velocityChange += force;
  WakeUp();
}

void RigidBody::AddTorque(Vector3 torque, ForceMode mode) {
  if (!CheckFinite("torque", this, torque) || !solid->IsDynamic()) return;
  // The inertia along the world's axes depends on the body's rotation, so pending changes must be
  // applied before the tensor is read.
  if (DependsOnMass(mode)) torque = FromBt(SyncedSolid().rigidBody.getInvInertiaTensorWorld() * ToBt(torque));
  if (DependsOnDuration(mode)) solid->angularAcceleration += torque;
  else solid->angularVelocityChange += torque;
  WakeUp();
}

void RigidBody::AddForceAtPosition(Vector3 force, Vector3 point, ForceMode mode) {
  // Both are checked before anything is added. Otherwise, an invalid point would leave the push
  // without its torque.
  if (!CheckFinite("the point where a force acts", this, point) || !CheckFinite("force", this, force)) return;
  AddForce(force, mode);
  AddTorque(Cross(point - WorldCenterOfMass(), force), mode);
}

void RigidBody::AddExplosionForce(float force, Vector3 center, float radius, float lift, ForceMode mode) {
  if (!CheckFinite("an explosion", this, center, Vector3(force, radius, lift))) return;
  btVector3 low, high;
  SyncedSolid().rigidBody.getAabb(low, high);
  const Vector3 nearest = glm::clamp(center, FromBt(low), FromBt(high));  // point of the body's bounding box
  const float distance = Distance(center, nearest);
  // Falls linearly: 4 m from the box with a radius of 10 m, .6 of the force is left. Beyond the
  // radius the value is negative, and the body gets no push.
  const float strength = radius > 0 ? 1 - distance / radius : 1;
  if (strength <= 0) return;

  const bool isInside = distance == 0;  // the explosion is within the bounding box
  // Within the box, the nearest point is the explosion's centre itself, which gives no direction
  // to push in. So the centre of mass takes its place.
  const Vector3 point = isInside ? WorldCenterOfMass() : nearest;
  // The lift changes only the direction, not the strength: with lift 2, a point 3 m to the side at
  // the same height is pushed 3 parts sideways and 2 parts up.
  const Vector3 away = Normalized(point - (center - Vector3Up * lift));
  AddForceAtPosition(away * force * strength, point, mode);
}

// ---- settings

// Returns false and logs an error if a setting has an invalid value.
static bool CheckSetting(const char* name, const RigidBody* body, float value, float min = 0) {
  // Catches NaN, for which the comparison below would log nothing.
  if (!CheckFinite(name, body, Vector3(value))) return false;
  if (value < min) LogError(std::string(name) + " can't be " + std::to_string(value), body);
  return value >= min;
}

void RigidBody::SetKinematic(bool on) {
  if (kinematic == on) return;
  kinematic = on;
  solid->Configure();
  // The colliders' shapes change, since only kinematic bodies can have meshes that aren't convex.
  for (Collider* collider : solid->colliders) Solver::Get().MarkChanged(*collider);
}

void RigidBody::SetFrozen(bool on) {
  if (frozen == on) return;
  frozen = on;
  solid->Configure();
}

void RigidBody::SetDebris(bool on) {
  if (debris == on) return;
  debris = on;
  solid->Configure();
}

void RigidBody::SetUseGravity(bool on) {
  if (useGravity == on) return;
  useGravity = on;
  // A sleeping body isn't calculated, so it would stay in the air after gravity is switched on.
  WakeUp();
}

void RigidBody::SetDetectCollisions(bool on) {
  if (detectCollisions == on) return;
  detectCollisions = on;
  WakeUp();
}

void RigidBody::SetInterpolated(bool on) { interpolated = on; }
void RigidBody::SetContinuous(bool on) { continuous = on; }
void RigidBody::SetDrag(float to) {
  if (CheckSetting("drag", this, to)) drag = to;
}
void RigidBody::SetAngularDrag(float to) {
  if (CheckSetting("angular drag", this, to)) angularDrag = to;
}
void RigidBody::SetMaxAngularVelocity(float to) {
  if (CheckSetting("maximum angular velocity", this, to)) maxAngularVelocity = to;
}
void RigidBody::SetMaxDepenetrationVelocity(float to) {
  if (CheckSetting("maximum depenetration velocity", this, to)) maxDepenetrationVelocity = to;
}

// ---- mass

void RigidBody::SetMass(float to) {
  constexpr float minMass = 1e-6f;  // tonnes; above 0, since forces are divided by the mass
  if (!CheckSetting("mass", this, to, minMass)) return;
  mass = to;
  solid->Configure();
}

void RigidBody::SetTurningMass(float to) {
  if (!CheckSetting("turning mass", this, to)) return;
  turningMass = to;
  solid->Configure();
}

Vector3 RigidBody::CenterOfMass() const { return SyncedSolid().centerOfMass; }
Vector3 RigidBody::WorldCenterOfMass() const { return FromBt(SyncedSolid().rigidBody.getCenterOfMassPosition()); }

void RigidBody::SetCenterOfMass(Vector3 to) {
  if (!CheckFinite("centre of mass", this, to)) return;
  MovingSolid& synced = SyncedSolid();
  // Must be set before UpdateMass, which would otherwise compute the centre from the colliders
  // again.
  synced.isCenterOfMassSet = true;
  synced.MoveCenterOfMass(to);
  synced.UpdateMass();  // sweeps need the colliders' poses relative to the new centre
}

void RigidBody::ResetCenterOfMass() {
  MovingSolid& synced = SyncedSolid();
  synced.isCenterOfMassSet = false;
  synced.UpdateMass();
}

// ---- sleep

bool RigidBody::IsSleeping() const { return !solid->rigidBody.isActive(); }

void RigidBody::Sleep() {
  if (kinematic) return;
  MovingSolid& synced = SyncedSolid();  // otherwise, a pending change of the Transform would wake the body again
  synced.rigidBody.setLinearVelocity({0, 0, 0});
  synced.rigidBody.setAngularVelocity({0, 0, 0});
  // Forces that were added since the last step would otherwise move the body once it wakes.
  synced.ClearForces();
  // Unlike setActivationState, this also replaces states such as DISABLE_DEACTIVATION.
  synced.rigidBody.forceActivationState(ISLAND_SLEEPING);
}

// Without forcing, Bullet ignores the call for static and kinematic bodies. The call also restarts
// the time for which a body must rest before it falls asleep.
void RigidBody::WakeUp() { solid->rigidBody.activate(/*forceActivation=*/true); }

}  // namespace engine
