#include "engine/physics/Solid.h"
#include "engine/core/Log.h"
#include "engine/physics/MassDistribution.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

bool CheckFinite(bool isFinite, const char* what, const Object* context) {
  if (!isFinite) LogError(std::string("refused: ") + what + " isn't finite", context);
  return isFinite;
}

// ---- any solid

btTransform Solid::TransformOf(int child) const {
  return moving ? object.getWorldTransform() * moving->shape.getChildTransform(child) : object.getWorldTransform();
}

const btCollisionShape& Solid::ShapeOf(int child) const {
  return moving ? *moving->shape.getChildShape(child) : *object.getCollisionShape();
}

btVector3 Solid::VelocityAt(const btVector3& point) const {
  return moving ? moving->rigidBody.getVelocityInLocalPoint(point - moving->rigidBody.getCenterOfMassPosition())
                : btVector3(0, 0, 0);
}

void Solid::UpdateLayers() {
  layers = collisionMask = 0;
  hasTrigger = false;
  for (const Collider* collider : colliders) {
    const int layer = collider->object->layer & 31;
    layers |= 1u << layer;
    collisionMask |= Solver::Get().collisionMask[layer];
    hasTrigger |= collider->IsTrigger();
  }
}

// Returns true for two pieces of debris that meet at high speed. They pass through each other, which nobody can see.
static bool PassThroughEachOther(const MovingSolid* a, const MovingSolid* b) {
  constexpr float minSpeed = 10;  // m/s
  return a && b && a->body.IsDebris() && b->body.IsDebris() &&
      a->rigidBody.getLinearVelocity().distance2(b->rigidBody.getLinearVelocity()) > minSpeed * minSpeed;
}

bool Solid::MayCollide(const Solid& other) const {
  if (!(collisionMask & other.layers) || PassThroughEachOther(moving, other.moving)) return false;
  bool canReact = hasTrigger || other.hasTrigger;  // two solids can react if one has a trigger or is a dynamic body
  for (const MovingSolid* solid : {moving, other.moving}) {
    if (solid && !solid->body.DetectsCollisions()) return false;
    canReact |= solid && solid->IsDynamic();
  }
  return canReact;
}

StaticSolid::StaticSolid(Collider& collider, const btTransform& transform) : Solid{staticObject, nullptr, {&collider}} {
  staticObject.setUserPointer(static_cast<Solid*>(this));
  staticObject.setWorldTransform(transform);
  staticObject.setActivationState(ISLAND_SLEEPING);  // the library skips pairs of sleeping objects
}

// ---- a body

MovingSolid::MovingSolid(RigidBody& body)
    : Solid{rigidBody, this}, body(body), rigidBody(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape, {1, 1, 1})) {
  rigidBody.setUserPointer(static_cast<Solid*>(this));
  rigidBody.setFlags(0);  // no gyroscopic forces, which would make free rotation drift off its axis
}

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
  rigidBody.setInterpolationWorldTransform(transform);  // otherwise the library would derive a velocity from the jump
  if (isInWorld) Solver::Get().World().updateSingleAabb(&rigidBody);
}

// Frames show an interpolated car slightly behind its actual pose. If the game has placed a loose door next to the visible car,
// this returns the same place next to the actual car. For the different poses, see the example in Solid.h.
Pose MovingSolid::ActualPose(const Pose& transformPose) const {
  const MovingSolid* parent = Solver::Get().ParentBody(*body.object);
  const bool isParentBehind = parent && parent->IsTransformUnchanged() && parent->writtenPose != parent->currentPose;
  if (!isParentBehind) return transformPose;
  const Pose &actual = parent->currentPose, &shown = parent->shownPose;
  const Quaternion offset = actual.rotation * Inverse(shown.rotation);
  return {
      .position = actual.position + offset * (transformPose.position - shown.position),
      .rotation = Normalized(offset * transformPose.rotation),
  };
}

void MovingSolid::ReadTransform() {
  if (isInWorld && IsTransformUnchanged()) return;
  const Transform& transform = *body.object->Transform();
  const Pose transformPose{transform.Position(), transform.Rotation()};
  if (!CheckFinite(IsFinite(transformPose.position) && IsFinite(transformPose.rotation), "a body's position or rotation", &body))
    return;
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

bool MovingSolid::IsInterpolated() const {
  if (body.interpolated) return true;
  const MovingSolid* parent = Solver::Get().ParentBody(*body.object);
  return parent && parent->IsInterpolated();
}

void MovingSolid::ListenForMoves() {
  for (Collider* collider : colliders) collider->object->Transform()->Listen();
}

void MovingSolid::Configure() {
  const int flags = rigidBody.getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT;
  rigidBody.setCollisionFlags(body.kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
  const btVector3 factor = body.frozen ? btVector3(0, 0, 0) : btVector3(1, 1, 1);
  rigidBody.setLinearFactor(factor);
  rigidBody.setAngularFactor(factor);
  const float minSpeed = body.debris ? .5f : .15f;        // m/s; below these speeds, the body falls asleep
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

void MovingSolid::SetChildTransform(int child, const btTransform& transform) {
  childTransforms[child] = transform;
  shape.updateChildTransform(child, btTransform(transform.getBasis(), transform.getOrigin() - ToBt(centerOfMass)));
}

// Moves the hinge's frame on a body by an offset in the body's own coordinates.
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
  const btVector3 velocity = rigidBody.getVelocityInLocalPoint(offset);  // velocity of the new centre of mass
  for (int i = 0; i < rigidBody.getNumConstraintRefs(); ++i)
    MoveHinge(static_cast<btHingeConstraint&>(*rigidBody.getConstraintRef(i)), rigidBody, ToBt(centerOfMass - to));
  centerOfMass = to;
  for (size_t i = 0; i < colliders.size(); ++i) SetChildTransform(int(i), childTransforms[i]);
  rigidBody.setLinearVelocity(velocity);
  SetPose(currentPose);
}

// Computes the mass distribution. Also chooses the largest collider, with which sweeps test the body's path.
void MovingSolid::UpdateMass() {
  isMassStale = false;
  MassDistribution distribution;
  float largestVolume = 0;
  coreCollider = nullptr;  // stays null if all colliders are triggers
  for (size_t i = 0; i < colliders.size(); ++i) {
    if (colliders[i]->IsTrigger() || !shape.getChildShape(int(i))->isConvex()) continue;
    const auto& part = static_cast<const btConvexShape&>(*shape.getChildShape(int(i)));
    const float previousVolume = distribution.volume;
    distribution.Add(part, childTransforms[i]);
    if (distribution.volume - previousVolume > largestVolume) {
      largestVolume = distribution.volume - previousVolume;
      coreCollider = colliders[i];
    }
  }

  if (!isCenterOfMassSet) MoveCenterOfMass(FromBt(distribution.Center()));

  const float mass = body.kinematic ? 0 : body.mass;
  const float turningMass = body.turningMass > 0 ? std::min(body.turningMass, mass) : mass;
  rigidBody.setMassProps(mass, distribution.Inertia() * turningMass);
  // The library marks bodies without a mass as static.
  rigidBody.setCollisionFlags(rigidBody.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT);
  rigidBody.updateInertiaTensor();
  UpdateCore();
}

void MovingSolid::UpdateCore() {
  core = nullptr;
  if (!coreCollider) return;
  const int child = IndexOf(*coreCollider);
  constexpr float inset = .1f;  // m
  core = Shrink(static_cast<const btConvexShape&>(*shape.getChildShape(child)), inset);
  coreTransform = shape.getChildTransform(child);
  btVector3 low, high;
  core->getAabb(btTransform::getIdentity(), low, high);
  coreCenter = (low + high) / 2;
  btVector3 center;
  shape.getBoundingSphere(center, radius);
  radius += center.length();  // since it is measured from the centre of mass
}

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
  if (!CheckFinite(velocity, "the sum of all forces", &body) || !CheckFinite(angularVelocity, "the sum of all torques", &body))
    return;
  rigidBody.setLinearVelocity(ToBt(ClampMagnitude(velocity, MaxSpeed)));
  rigidBody.setAngularVelocity(ToBt(ClampMagnitude(angularVelocity, body.maxAngularVelocity)));
}

// Limits the angular velocity. If the solver has computed invalid velocities, the body keeps its former velocities.
void MovingSolid::LimitVelocities() {
  const Vector3 velocity = FromBt(rigidBody.getLinearVelocity());
  const Vector3 angularVelocity = FromBt(rigidBody.getAngularVelocity());
  const bool isFinite = CheckFinite(velocity, "the velocity after a contact", &body) &&
      CheckFinite(angularVelocity, "the angular velocity after a contact", &body);
  if (isFinite) rigidBody.setAngularVelocity(ToBt(ClampMagnitude(angularVelocity, body.maxAngularVelocity)));
  else {
    rigidBody.setLinearVelocity(velocityBefore);
    rigidBody.setAngularVelocity(angularVelocityBefore);
  }
}

}  // namespace engine::physics
