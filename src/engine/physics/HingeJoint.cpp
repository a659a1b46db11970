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
  Change();
}
void HingeJoint::SetAnchor(Vector3 to) {
  if (IsNumber(to, "a hinge's anchor", this)) {
    anchor = to;
    Change();
  }
}
void HingeJoint::SetAxis(Vector3 to) {
  if (IsNumber(to, "a hinge's axis", this)) {
    axis = to;
    Change();
  }
}
void HingeJoint::SetUseLimits(bool on) {
  useLimits = on;
  Limit();
}
void HingeJoint::SetLimits(float from, float to) {
  if (IsNumber({from, to, 0}, "a hinge's limit", this)) {
    min = from;
    max = to;
    Limit();
  }
}

void HingeJoint::Change() {
  if (isOn) Solver::Get().MarkChanged(*this);
}
void HingeJoint::Limit() {
  if (!hinge) return;
  // The last 0 prevents a bounce at the limits.
  if (useLimits) hinge->setLimit(std::min(min, max) * Deg2Rad, std::max(min, max) * Deg2Rad, .9f, .3f, 0);
  else hinge->setLimit(1, -1);  // free
}
float HingeJoint::Angle() const { return hinge ? hinge->getHingeAngle() * Rad2Deg : 0; }

}  // namespace engine

// ---- in the solver

namespace engine::physics {

void Solver::MarkChanged(HingeJoint& joint) {
  joint.isOn = true;
  if (!std::exchange(joint.isQueued, true)) changedJoints.push_back(&joint);
}

void Solver::Remove(HingeJoint& joint) {
  joint.isOn = false;
  Unhinge(joint);
  if (std::exchange(joint.isQueued, false)) std::erase(changedJoints, &joint);
}

void Solver::Unhinge(HingeJoint& joint) {
  if (joint.hinge) world->removeConstraint(joint.hinge.get());
  joint.hinge = nullptr;
}

void Solver::ApplyChanges(HingeJoint& joint) {
  joint.isQueued = false;
  Unhinge(joint);
  const auto own = byObject.find(joint.object);
  MovingSolid* other = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;
  if (own == byObject.end() || (other && !other->inWorld) || other == own->second)
    return LogError("a hinge needs a body on its object and another one, both switched on", &joint);

  MovingSolid& body = *own->second;
  const Vector3 axis = joint.axis == Vector3Zero ? Vector3Right : joint.axis;
  const btTransform at(ToBt(body.now.rotation * FromToRotation(Vector3Forward, axis)),
      ToBt(body.now.position + body.now.rotation * (joint.anchor * joint.object->Transform()->LossyScale())));
  btRigidBody& held = other ? other->rigid : btTypedConstraint::getFixedBody();
  joint.hinge = std::make_unique<btHingeConstraint>(
      body.rigid, held, body.rigid.getWorldTransform().inverseTimes(at), held.getWorldTransform().inverseTimes(at));
  joint.hinge->setUserConstraintPtr(&joint);
  joint.Limit();
  World().addConstraint(joint.hinge.get(), true);
  body.rigid.activate(true);
}

void MoveHinge(btTypedConstraint& joint, const btRigidBody& body, const btVector3& by) {
  auto& hinge = static_cast<btHingeConstraint&>(joint);
  btTransform a = hinge.getAFrame(), b = hinge.getBFrame();
  (&hinge.getRigidBodyA() == &body ? a : b).getOrigin() += by;
  hinge.setFrames(a, b);
}

}  // namespace engine::physics
