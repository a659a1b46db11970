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

// Returns false for a joint without a connected body, which is fixed in the world.
static bool IsDestroyed(const Ref<RigidBody>& connectedBody) { return !connectedBody.Id().IsAlive(); }

bool Solver::HasBodies(const HingeJoint& joint) const {
  if (!bodiesByObject.contains(joint.object) || IsDestroyed(joint.connectedBody)) return false;
  const RigidBody* connected = joint.connectedBody.Get();
  return !connected || connected->solid->isEnabled;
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

// Creates the hinge of a new joint, or creates it again after a change. A joint that waits for a disabled body is skipped:
// QueueWaitingJoints will queue it again. A joint whose connected body is destroyed holds nothing.
void Solver::Apply(HingeJoint& joint) {
  const bool isWaiting = std::ranges::find(waitingJoints, &joint) != waitingJoints.end();
  if (isWaiting) return;
  RemoveHinge(joint);
  if (IsDestroyed(joint.connectedBody)) return;

  const auto found = bodiesByObject.find(joint.object);
  MovingSolid* own = found == bodiesByObject.end() ? nullptr : found->second;
  MovingSolid* other = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;  // null: the joint is fixed in the world
  const bool isOtherInactive = other && !other->isInWorld;
  if (!own || isOtherInactive || other == own)
    return LogError("a hinge needs an active body on its object, and any connected body must be another active one", &joint);

  // The frame of the hinge: its origin is the anchor, and the library turns it about its z axis.
  const Vector3 axis = joint.axis == Vector3Zero ? Vector3Right : joint.axis;  // x by default
  const Pose& pose = own->currentPose;
  const Vector3 anchor = pose.position + pose.rotation * (joint.anchor * joint.object->Transform()->LossyScale());
  const Quaternion rotation = pose.rotation * FromToRotation(Vector3Forward, axis);
  const btTransform frame(ToBt(rotation), ToBt(anchor));

  btRigidBody& ownBody = own->rigidBody;
  btRigidBody& otherBody = other ? other->rigidBody : btTypedConstraint::getFixedBody();
  joint.hinge = std::make_unique<btHingeConstraint>(
      ownBody, otherBody, ownBody.getWorldTransform().inverseTimes(frame), otherBody.getWorldTransform().inverseTimes(frame));
  joint.hinge->setUserConstraintPtr(&joint);
  joint.ApplyLimits();
  World().addConstraint(joint.hinge.get(), /*disableCollisionsBetweenLinkedBodies=*/true);
  ownBody.activate(/*forceActivation=*/true);
}

void MoveHinge(btHingeConstraint& hinge, const btRigidBody& body, const btVector3& offset) {
  btTransform a = hinge.getAFrame(), b = hinge.getBFrame();
  btTransform& frameOnBody = &hinge.getRigidBodyA() == &body ? a : b;
  frameOnBody.getOrigin() += offset;
  hinge.setFrames(a, b);
}

}  // namespace engine::physics
