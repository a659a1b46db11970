// The functions of Solver for hinges.
#include "engine/physics/SolverHinges.h"
#include "engine/core/Log.h"
#include "engine/physics/SolverWorld.h"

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
  RemoveHinge(joint);
  const auto own = bodiesByObject.find(joint.object);
  MovingSolid* other = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;
  if (own == bodiesByObject.end() || (other && !other->isInWorld) || other == own->second)
    return LogError("a hinge needs an active body on its object, and any connected body must be another active one", &joint);

  MovingSolid& body = *own->second;
  const Vector3 axis = joint.axis == Vector3Zero ? Vector3Right : joint.axis;
  // The library's hinges turn about the z axis of their frame.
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
