// The functions of Solver for hinges.
#include "engine/physics/SolverHinges.h"
#include "engine/core/Log.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

void Solver::MarkChanged(HingeJoint& joint) { Enqueue(changedJoints, joint); }

void Solver::Remove(HingeJoint& joint) {
  RemoveHinge(joint);
  Dequeue(changedJoints, joint);
  std::erase(waitingJoints, &joint);
}

bool Solver::HasBodies(const HingeJoint& joint) const {
  const RigidBody* connected = joint.connectedBody.Get();
  const bool isConnectedDestroyed = !joint.connectedBody.Id().IsAlive();
  return bodiesByObject.contains(joint.object) && !isConnectedDestroyed && (!connected || connected->solid->isEnabled);
}

// Queues the joints whose bodies are both enabled again.
void Solver::QueueWaitingJoints() {
  std::erase_if(waitingJoints, [this](HingeJoint* joint) {
    if (!HasBodies(*joint)) return false;
    MarkChanged(*joint);
    return true;
  });
}

void Solver::RemoveHinge(HingeJoint& joint) {
  if (joint.hinge) world->removeConstraint(joint.hinge.get());
  joint.hinge = nullptr;
}

void Solver::Apply(HingeJoint& joint) {
  const bool isWaiting = std::ranges::find(waitingJoints, &joint) != waitingJoints.end();
  if (isWaiting) return;
  RemoveHinge(joint);
  const auto own = bodiesByObject.find(joint.object);
  MovingSolid* other = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;
  if (own == bodiesByObject.end() || (other && !other->isInWorld) || other == own->second)
    return LogError("a hinge needs an active body on its object, and any connected body must be another active one", &joint);

  MovingSolid& body = *own->second;
  const Vector3 axis = joint.axis == Vector3Zero ? Vector3Right : joint.axis;
  const Pose& pose = body.currentPose;
  const Vector3 anchor = pose.position + pose.rotation * (joint.anchor * joint.object->Transform()->LossyScale());
  const Quaternion rotation = pose.rotation * FromToRotation(Vector3Forward, axis);  // the library's hinges turn about z
  const btTransform frame(ToBt(rotation), ToBt(anchor));
  btRigidBody& connected = other ? other->rigidBody : btTypedConstraint::getFixedBody();
  joint.hinge = std::make_unique<btHingeConstraint>(body.rigidBody, connected,
      body.rigidBody.getWorldTransform().inverseTimes(frame), connected.getWorldTransform().inverseTimes(frame));
  joint.hinge->setUserConstraintPtr(&joint);
  joint.ApplyLimits();
  World().addConstraint(joint.hinge.get(), /*disableCollisionsBetweenLinkedBodies=*/true);
  body.rigidBody.activate(/*forceActivation=*/true);
}

void MoveHinge(btHingeConstraint& hinge, const btRigidBody& body, const btVector3& offset) {
  btTransform a = hinge.getAFrame(), b = hinge.getBFrame();
  btTransform& frameOnBody = &hinge.getRigidBodyA() == &body ? a : b;
  frameOnBody.getOrigin() += offset;
  hinge.setFrames(a, b);
}

}  // namespace engine::physics
