#include "engine/physics/RigidBody.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/Solver.h"

namespace engine {

REGISTER(RigidBody);

RigidBody::RigidBody() : solid(new MovingSolid(*this)) {}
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
  if (!solid->isEnabled) solid->ReadTransform();
  return *solid;
}

// ---- velocities and forces

Vector3 RigidBody::Velocity() const { return FromBt(solid->rigidBody.getLinearVelocity()); }
Vector3 RigidBody::AngularVelocity() const { return FromBt(solid->rigidBody.getAngularVelocity()); }
Vector3 RigidBody::PointVelocity(Vector3 point) const { return Velocity() + Cross(AngularVelocity(), point - WorldCenterOfMass()); }

void RigidBody::SetVelocity(Vector3 to) {
  if (!CheckFinite(to, "velocity", this) || !solid->IsDynamic()) return;
  solid->rigidBody.setLinearVelocity(ToBt(ClampMagnitude(to, MovingSolid::MaxSpeed)));
  WakeUp();
}
void RigidBody::SetAngularVelocity(Vector3 to) {
  if (!CheckFinite(to, "angular velocity", this) || !solid->IsDynamic()) return;
  solid->rigidBody.setAngularVelocity(ToBt(ClampMagnitude(to, maxAngularVelocity)));
  WakeUp();
}

static bool DependsOnMass(ForceMode mode) { return mode == ForceMode::Force || mode == ForceMode::Impulse; }
// Returns true if a force with this mode acts during the next step. With other modes, the velocity changes at once.
static bool ActsDuringNextStep(ForceMode mode) { return mode == ForceMode::Force || mode == ForceMode::Acceleration; }

void RigidBody::AddForce(Vector3 force, ForceMode mode) {
  if (!CheckFinite(force, "force", this) || !solid->IsDynamic()) return;
  if (DependsOnMass(mode)) force /= mass;
  if (ActsDuringNextStep(mode)) solid->acceleration += force;
  else solid->velocityChange += force;
  WakeUp();
}
void RigidBody::AddTorque(Vector3 torque, ForceMode mode) {
  if (!CheckFinite(torque, "torque", this) || !solid->IsDynamic()) return;
  if (DependsOnMass(mode)) torque = FromBt(SyncedSolid().rigidBody.getInvInertiaTensorWorld() * ToBt(torque));
  if (ActsDuringNextStep(mode)) solid->angularAcceleration += torque;
  else solid->angularVelocityChange += torque;
  WakeUp();
}
void RigidBody::AddForceAtPosition(Vector3 force, Vector3 point, ForceMode mode) {
  if (!CheckFinite(point, "the point where a force acts", this) || !CheckFinite(force, "force", this)) return;
  AddForce(force, mode);
  AddTorque(Cross(point - WorldCenterOfMass(), force), mode);
}

void RigidBody::AddExplosionForce(float force, Vector3 center, float radius, float lift, ForceMode mode) {
  const bool isFinite = IsFinite(center) && std::isfinite(force) && std::isfinite(radius) && std::isfinite(lift);
  if (!CheckFinite(isFinite, "an explosion", this)) return;
  btVector3 low, high;
  SyncedSolid().rigidBody.getAabb(low, high);
  Vector3 point = glm::clamp(center, FromBt(low), FromBt(high));  // the nearest point of the body's box
  const float distance = Distance(center, point);
  if (radius > 0 && distance >= radius) return;
  if (distance == 0) point = WorldCenterOfMass();  // the explosion is inside the box
  const Vector3 away = Normalized(point - (center - Vector3Up * lift));
  AddForceAtPosition(away * force * (radius > 0 ? 1 - distance / radius : 1), point, mode);
}

// ---- settings

static bool CheckRange(float value, const char* what, const Object* context, float min = 0) {
  if (!CheckFinite(Vector3(value), what, context)) return false;
  if (value < min) {
    LogError(std::string(what) + " can't be " + std::to_string(value), context);
    return false;
  }
  return true;
}

void RigidBody::SetMass(float to) {
  if (!CheckRange(to, "mass", this, 1e-6f)) return;
  mass = to;
  solid->Configure();
}
void RigidBody::SetTurningMass(float to) {
  if (!CheckRange(to, "turning mass", this)) return;
  turningMass = to;
  solid->Configure();
}
void RigidBody::SetDrag(float to) {
  if (CheckRange(to, "drag", this)) drag = to;
}
void RigidBody::SetAngularDrag(float to) {
  if (CheckRange(to, "angular drag", this)) angularDrag = to;
}
void RigidBody::SetMaxAngularVelocity(float to) {
  if (CheckRange(to, "maximum angular velocity", this)) maxAngularVelocity = to;
}
void RigidBody::SetMaxDepenetrationVelocity(float to) {
  if (CheckRange(to, "maximum depenetration velocity", this)) maxDepenetrationVelocity = to;
}
void RigidBody::SetUseGravity(bool on) {
  if (useGravity == on) return;
  useGravity = on;
  WakeUp();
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
void RigidBody::SetDetectCollisions(bool on) {
  if (detectCollisions == on) return;
  detectCollisions = on;
  WakeUp();
}
void RigidBody::SetInterpolated(bool on) { interpolated = on; }
void RigidBody::SetContinuous(bool on) { continuous = on; }
void RigidBody::SetDebris(bool on) {
  if (debris == on) return;
  debris = on;
  solid->Configure();
}

// ---- mass

Vector3 RigidBody::CenterOfMass() const { return SyncedSolid().centerOfMass; }
Vector3 RigidBody::WorldCenterOfMass() const { return FromBt(SyncedSolid().rigidBody.getCenterOfMassPosition()); }
void RigidBody::SetCenterOfMass(Vector3 to) {
  if (!CheckFinite(to, "centre of mass", this)) return;
  SyncedSolid().isCenterOfMassSet = true;
  solid->MoveCenterOfMass(to);
}
void RigidBody::ResetCenterOfMass() {
  SyncedSolid().isCenterOfMassSet = false;
  solid->UpdateMass();
}

// ---- sleep

bool RigidBody::IsSleeping() const { return !solid->rigidBody.isActive(); }
void RigidBody::Sleep() {
  if (kinematic) return;
  MovingSolid& current = SyncedSolid();  // applies pending changes of the Transform first, since they would wake the body again
  current.rigidBody.setLinearVelocity({0, 0, 0});
  current.rigidBody.setAngularVelocity({0, 0, 0});
  current.ClearForces();
  current.rigidBody.forceActivationState(ISLAND_SLEEPING);
}
void RigidBody::WakeUp() { solid->rigidBody.activate(/*forceActivation=*/true); }

}  // namespace engine
