#include "engine/physics/HingeJoint.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/SolverWorld.h"

namespace engine {

REGISTER(HingeJoint);

HingeJoint::HingeJoint() = default;
HingeJoint::~HingeJoint() = default;

void HingeJoint::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(connectedBody);
  FIELD(anchor);
  FIELD(axis);
  FIELD(useLimits);
  FIELD(min);
  FIELD(max);
}

void HingeJoint::AtEnable() { Solver::Get().MarkChanged(*this); }
void HingeJoint::AtDisable() { Solver::Get().Remove(*this); }

void HingeJoint::SetConnectedBody(Ref<RigidBody> to) {
  connectedBody = to;
  MarkChanged();
}
void HingeJoint::SetAnchor(Vector3 to) {
  if (CheckFinite(to, "a hinge's anchor", this)) {
    anchor = to;
    MarkChanged();
  }
}
void HingeJoint::SetAxis(Vector3 to) {
  if (CheckFinite(to, "a hinge's axis", this)) {
    axis = to;
    MarkChanged();
  }
}
void HingeJoint::SetUseLimits(bool on) {
  useLimits = on;
  ApplyLimits();
}
void HingeJoint::SetLimits(float from, float to) {
  if (CheckFinite({from, to, 0}, "a hinge's limit", this)) {
    min = from;
    max = to;
    ApplyLimits();
  }
}

void HingeJoint::MarkChanged() {
  if (isOn) Solver::Get().MarkChanged(*this);
}
void HingeJoint::ApplyLimits() {
  if (!hinge) return;
  // The library's usual softness and bias. The last value, its relaxation, is 0 to prevent a bounce at the limits.
  if (useLimits) hinge->setLimit(std::min(min, max) * Deg2Rad, std::max(min, max) * Deg2Rad, .9f, .3f, 0);
  else hinge->setLimit(1, -1);  // free
}
float HingeJoint::Angle() const { return hinge ? hinge->getHingeAngle() * Rad2Deg : 0; }

}  // namespace engine

// ---- in the solver

namespace engine::physics {

void Solver::MarkChanged(HingeJoint& joint) {
  joint.isOn = true;
  Enqueue(changedJoints, joint);
}

void Solver::Remove(HingeJoint& joint) {
  joint.isOn = false;
  RemoveHinge(joint);
  Dequeue(changedJoints, joint);
}

void Solver::RemoveHinge(HingeJoint& joint) {
  if (joint.hinge) world->removeConstraint(joint.hinge.get());
  joint.hinge = nullptr;
}

void Solver::ApplyChanges(HingeJoint& joint) {
  joint.isQueued = false;
  RemoveHinge(joint);
  const auto own = bodiesByObject.find(joint.object);
  MovingSolid* other = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;
  if (own == bodiesByObject.end() || (other && !other->isInWorld) || other == own->second)
    return LogError("a hinge needs an active body on its object, and any connected body must be another active one", &joint);

  MovingSolid& body = *own->second;
  const Vector3 axis = joint.axis == Vector3Zero ? Vector3Right : joint.axis;
  const btTransform frame(ToBt(body.currentPose.rotation * FromToRotation(Vector3Forward, axis)),
      ToBt(body.currentPose.position + body.currentPose.rotation * (joint.anchor * joint.object->Transform()->LossyScale())));
  btRigidBody& connected = other ? other->rigidBody : btTypedConstraint::getFixedBody();
  joint.hinge = std::make_unique<btHingeConstraint>(body.rigidBody, connected,
      body.rigidBody.getWorldTransform().inverseTimes(frame), connected.getWorldTransform().inverseTimes(frame));
  joint.hinge->setUserConstraintPtr(&joint);
  joint.ApplyLimits();
  World().addConstraint(joint.hinge.get(), /*disableCollisionsBetweenLinkedBodies=*/true);
  body.rigidBody.activate(/*forceActivation=*/true);
}

void MoveHinge(btTypedConstraint& joint, const btRigidBody& body, const btVector3& offset) {
  auto& hinge = static_cast<btHingeConstraint&>(joint);
  btTransform a = hinge.getAFrame(), b = hinge.getBFrame();
  btTransform& frameOnBody = &hinge.getRigidBodyA() == &body ? a : b;
  frameOnBody.getOrigin() += offset;
  hinge.setFrames(a, b);
}

}  // namespace engine::physics
