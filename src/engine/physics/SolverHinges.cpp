// The functions of Solver for hinges.
#include "engine/core/Log.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

void Solver::MarkChanged(HingeJoint& joint) { Enqueue(changedJoints, joint); }

void Solver::Remove(HingeJoint& joint) {
  RemoveHinge(joint);
  Dequeue(changedJoints, joint);
  std::erase(waitingJoints, &joint);
}

void Solver::RemoveHinge(HingeJoint& joint) {
  if (joint.hinge) world->removeConstraint(joint.hinge.get());
  joint.hinge = nullptr;
}

// ---- joints that wait for a disabled body

// Returns true if the joint was connected to a body that is destroyed. A joint without such a body is fixed in the world.
static bool HasLostBody(const HingeJoint& joint) { return !joint.ConnectedBody().Id().IsAlive(); }

bool Solver::HasBodies(const HingeJoint& joint) const {
  if (!solidsByObject.contains(joint.object) || HasLostBody(joint)) return false;
  const RigidBody* connected = joint.connectedBody.Get();
  return !connected || connected->solid->isEnabled;
}

void Solver::QueueWaitingJoints() {
  std::erase_if(waitingJoints, [this](HingeJoint* joint) {
    if (!HasBodies(*joint)) return false;
    MarkChanged(*joint);
    return true;
  });
}

// ---- creating hinges

// Returns the pose of a hinge in the world. The origin is the anchor, and the library turns the bodies about the z axis.
static btTransform HingePose(const HingeJoint& joint, const Pose& body) {
  const Vector3 scaledAnchor = joint.Anchor() * joint.object->Transform()->LossyScale();
  const Vector3 position = body.position + body.rotation * scaledAnchor;
  const Vector3 axis = joint.Axis() == Vector3Zero ? Vector3Right : joint.Axis();  // (0, 0, 0) is no direction
  const Quaternion rotation = body.rotation * FromToRotation(Vector3Forward, axis);
  return btTransform(ToBt(rotation), ToBt(position));
}

// Creates the hinge of a new joint, or creates it again after a change.
void Solver::Apply(HingeJoint& joint) {
  const bool isWaiting = std::ranges::find(waitingJoints, &joint) != waitingJoints.end();
  if (isWaiting) return;  // QueueWaitingJoints will queue it again
  RemoveHinge(joint);
  if (HasLostBody(joint)) return;

  const auto found = solidsByObject.find(joint.object);
  if (found == solidsByObject.end()) return LogError("a hinge needs an enabled RigidBody on its object", &joint);
  MovingSolid& own = *found->second;
  MovingSolid* connected = joint.connectedBody ? joint.connectedBody->solid.get() : nullptr;
  if (connected == &own) return LogError("a hinge can't connect a body to itself", &joint);
  if (connected && !connected->isInWorld) return LogError("a hinge's connected body is disabled", &joint);

  btRigidBody& ownBody = own.rigidBody;
  btRigidBody& connectedBody = connected ? connected->rigidBody : btTypedConstraint::getFixedBody();
  const btTransform pose = HingePose(joint, own.currentPose);
  joint.hinge = std::make_unique<btHingeConstraint>(
      ownBody, connectedBody, ownBody.getWorldTransform().inverseTimes(pose), connectedBody.getWorldTransform().inverseTimes(pose));
  joint.hinge->setUserConstraintPtr(&joint);
  joint.ApplyLimits();
  world->addConstraint(joint.hinge.get(), /*disableCollisionsBetweenLinkedBodies=*/true);
  ownBody.activate(/*forceActivation=*/true);
}

}  // namespace engine::physics
