#include "engine/physics/MovingSolid.h"
#include "engine/physics/CheckFinite.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/MassDistribution.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

MovingSolid::MovingSolid(RigidBody& body)
    : Solid{rigidBody, this}, body(body), rigidBody(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape, {1, 1, 1})) {
  rigidBody.setUserPointer(static_cast<Solid*>(this));
  rigidBody.setFlags(0);  // no gyroscopic forces, which would make free rotation drift off its axis
}

void MovingSolid::Configure() {
  const int flags = rigidBody.getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT;
  rigidBody.setCollisionFlags(body.kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
  const btVector3 movableAxes = body.frozen ? btVector3(0, 0, 0) : btVector3(1, 1, 1);
  rigidBody.setLinearFactor(movableAxes);
  rigidBody.setAngularFactor(movableAxes);

  // Slower bodies fall asleep.
  const float minSpeed = body.debris ? .5f : .15f;        // m/s
  const float minAngularSpeed = body.debris ? .5f : .2f;  // rad/s
  rigidBody.setSleepingThresholds(minSpeed, minAngularSpeed);

  if (!IsDynamic()) {
    rigidBody.setLinearVelocity({0, 0, 0});
    rigidBody.setAngularVelocity({0, 0, 0});
    ClearForces();
  }
  rigidBody.activate(/*forceActivation=*/true);

  isMassStale = true;
  if (isEnabled) Solver::Get().MarkChanged(*this);
  else UpdateMass();
}

// ---- poses

void MovingSolid::ReadPose() {
  const btTransform& transform = rigidBody.getWorldTransform();
  currentPose.rotation = FromBt(transform.getRotation());
  currentPose.position = FromBt(transform.getOrigin()) - currentPose.rotation * centerOfMass;
  isSettled = false;
}

void MovingSolid::SetPose(const Pose& pose) {
  currentPose = pose;
  isSettled = false;
  const btTransform transform(ToBt(pose.rotation), ToBt(pose.position + pose.rotation * centerOfMass));
  rigidBody.setCenterOfMassTransform(transform);
  rigidBody.setInterpolationWorldTransform(transform);  // otherwise Bullet would derive a velocity from the jump
  if (isInWorld) Solver::Get().World().updateSingleAabb(&rigidBody);
}

// Frames show an interpolated car slightly behind its actual pose. If the game has placed a loose door next to the visible car,
// this returns the same place next to the actual car. For the different poses, see the example in MovingSolid.h.
Pose MovingSolid::ActualPose(const Pose& transformPose) const {
  const MovingSolid* parent = Solver::Get().ParentSolid(*body.object);
  const bool isParentBehind = parent && parent->IsTransformUnchanged() && parent->writtenPose != parent->currentPose;
  if (!isParentBehind) return transformPose;

  const Pose& actual = parent->currentPose;
  const Pose& shown = parent->shownPose;
  const Quaternion rotation = actual.rotation * Inverse(shown.rotation);
  return {
      .position = actual.position + rotation * (transformPose.position - shown.position),
      .rotation = Normalized(rotation * transformPose.rotation),
  };
}

void MovingSolid::ReadTransform() {
  if (isInWorld && IsTransformUnchanged()) return;
  const Transform& transform = *body.object->Transform();
  const Pose transformPose{transform.Position(), transform.Rotation()};
  if (!CheckFinite("a body's position or rotation", &body, transformPose.position, transformPose.rotation)) return;

  // If only the position or only the rotation was changed, the unchanged value is taken from the body, since the Transform may lag
  // behind the simulation.
  const Pose actualPose = ActualPose(transformPose);
  Pose newPose = currentPose;
  if (!isInWorld || transformPose.position != shownPose.position) newPose.position = actualPose.position;
  if (!isInWorld || transformPose.rotation != shownPose.rotation) newPose.rotation = actualPose.rotation;
  SetPose(newPose);
  previousPose = newPose;

  writtenPose = transformPose;
  shownPose = transformPose;
  shownVersion = transform.Version();
  ListenForMoves();
  rigidBody.activate(/*forceActivation=*/true);
}

void MovingSolid::WriteTransform(const Pose& pose) {
  Transform& transform = *body.object->Transform();
  transform.SetPositionAndRotation(pose.position, pose.rotation);
  writtenPose = pose;
  shownPose = {transform.Position(), transform.Rotation()};
  shownVersion = transform.Version();
  ListenForMoves();
}

bool MovingSolid::IsTransformUnchanged() const { return body.object->Transform()->Version() == shownVersion; }

void MovingSolid::ListenForMoves() {
  for (Collider* collider : colliders) collider->object->Transform()->Listen();
}

bool MovingSolid::IsInterpolated() const {
  if (body.interpolated) return true;
  const MovingSolid* parent = Solver::Get().ParentSolid(*body.object);
  return parent && parent->IsInterpolated();
}

// ---- colliders and mass

// Bullet takes the centre of mass for the body's origin.
static btTransform RelativeTo(const Vector3& centerOfMass, const btTransform& transform) {
  return btTransform(transform.getBasis(), transform.getOrigin() - ToBt(centerOfMass));
}

void MovingSolid::AddChild(Collider& collider, btCollisionShape& colliderShape, const btTransform& transform) {
  colliders.push_back(&collider);
  childTransforms.push_back(transform);
  shape.addChildShape(RelativeTo(centerOfMass, transform), &colliderShape);
  isMassStale = true;
}

void MovingSolid::RemoveChild(int child) {
  if (core && core->collider == colliders[child]) core.reset();
  shape.removeChildShapeByIndex(child);  // the last child takes its index
  colliders[child] = colliders.back();
  colliders.pop_back();
  childTransforms[child] = childTransforms.back();
  childTransforms.pop_back();
  isMassStale = true;
}

void MovingSolid::SetChildTransform(int child, const btTransform& transform) {
  childTransforms[child] = transform;
  shape.updateChildTransform(child, RelativeTo(centerOfMass, transform));
}

// Moves a hinge's frame on one of its two bodies, by an offset in the body's own coordinates.
static void MoveHinge(btHingeConstraint& hinge, const btRigidBody& body, const btVector3& offset) {
  btTransform frameA = hinge.getAFrame();
  btTransform frameB = hinge.getBFrame();
  btTransform& frameOnBody = &hinge.getRigidBodyA() == &body ? frameA : frameB;
  frameOnBody.getOrigin() += offset;
  hinge.setFrames(frameA, frameB);
}

// Moves the colliders and hinges in the opposite direction, so that they stay in place.
void MovingSolid::MoveCenterOfMass(Vector3 to) {
  if (to == centerOfMass) return;
  const btVector3 offset = rigidBody.getWorldTransform().getBasis() * ToBt(to - centerOfMass);
  const btVector3 velocity = rigidBody.getVelocityInLocalPoint(offset);  // of the new centre of mass
  for (int i = 0; i < rigidBody.getNumConstraintRefs(); ++i)
    MoveHinge(static_cast<btHingeConstraint&>(*rigidBody.getConstraintRef(i)), rigidBody, ToBt(centerOfMass - to));
  centerOfMass = to;
  for (size_t i = 0; i < colliders.size(); ++i) SetChildTransform(int(i), childTransforms[i]);
  rigidBody.setLinearVelocity(velocity);
  SetPose(currentPose);
}

void MovingSolid::UpdateMass() {
  isMassStale = false;
  MassDistribution distribution;
  float largestVolume = 0;
  std::optional<int> largestChild;
  for (int i = 0; i < int(colliders.size()); ++i) {
    const btCollisionShape& childShape = ShapeOf(i);
    if (colliders[i]->IsTrigger() || !childShape.isConvex()) continue;
    const float volume = distribution.Add(static_cast<const btConvexShape&>(childShape), childTransforms[i]);
    if (volume <= largestVolume) continue;
    largestVolume = volume;
    largestChild = i;
  }
  if (!isCenterOfMassSet) MoveCenterOfMass(FromBt(distribution.Center()));

  const float mass = body.kinematic ? 0 : body.mass;
  const float turningMass = body.turningMass > 0 ? std::min(body.turningMass, mass) : mass;
  rigidBody.setMassProps(mass, distribution.Inertia() * turningMass);
  // Bullet marks bodies without a mass as static.
  rigidBody.setCollisionFlags(rigidBody.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT);
  rigidBody.updateInertiaTensor();

  core.reset();
  if (largestChild) SetCore(*largestChild);
}

void MovingSolid::SetCore(int child) {
  constexpr float inset = .1f;  // m
  std::unique_ptr<btConvexShape> coreShape = Shrink(static_cast<const btConvexShape&>(ShapeOf(child)), inset);
  btVector3 low, high;
  coreShape->getAabb(btTransform::getIdentity(), low, high);
  core = Core{
      .shape = std::move(coreShape),
      .collider = colliders[child],
      .transform = shape.getChildTransform(child),
      .center = (low + high) / 2,
  };

  btVector3 center;  // relative to the centre of mass
  shape.getBoundingSphere(center, radius);
  radius += center.length();
}

// ---- velocities

void MovingSolid::ClearForces() {
  acceleration = velocityChange = Vector3Zero;
  angularAcceleration = angularVelocityChange = Vector3Zero;
}

void MovingSolid::AddForces(float dt) {
  const Vector3 gravity = body.useGravity ? Physics::Gravity : Vector3Zero;
  const auto damping = [dt](float drag) { return std::max(0.f, 1 - drag * dt); };
  const Vector3 velocity =
      (FromBt(rigidBody.getLinearVelocity()) + (gravity + acceleration) * dt + velocityChange) * damping(body.drag);
  const Vector3 angularVelocity =
      (FromBt(rigidBody.getAngularVelocity()) + angularAcceleration * dt + angularVelocityChange) * damping(body.angularDrag);
  ClearForces();
  if (!CheckFinite("the sum of all forces", &body, velocity)) return;
  if (!CheckFinite("the sum of all torques", &body, angularVelocity)) return;
  rigidBody.setLinearVelocity(ToBt(ClampMagnitude(velocity, MaxSpeed)));
  rigidBody.setAngularVelocity(ToBt(ClampMagnitude(angularVelocity, body.maxAngularVelocity)));
}

void MovingSolid::LimitVelocities() {
  const Vector3 velocity = FromBt(rigidBody.getLinearVelocity());
  const Vector3 angularVelocity = FromBt(rigidBody.getAngularVelocity());
  if (CheckFinite("the velocity after a contact", &body, velocity, angularVelocity)) {
    rigidBody.setAngularVelocity(ToBt(ClampMagnitude(angularVelocity, body.maxAngularVelocity)));
    return;
  }
  rigidBody.setLinearVelocity(velocityBefore);
  rigidBody.setAngularVelocity(angularVelocityBefore);
}

}  // namespace engine::physics
