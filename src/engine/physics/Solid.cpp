#include "engine/core/Log.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/Solver.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

bool IsSound(bool sound, const char* what, const Object* about) {
  if (!sound) LogError(std::string("refused: ") + what + " is not a number", about);
  return sound;
}

// ---- any solid

btTransform Solid::PlaceOf(int child) const {
  return moving ? object.getWorldTransform() * moving->shape.getChildTransform(child) : object.getWorldTransform();
}

const btCollisionShape& Solid::ShapeOf(int child) const {
  return moving ? *moving->shape.getChildShape(child) : *object.getCollisionShape();
}

btVector3 Solid::VelocityAt(const btVector3& point) const {
  return moving ? moving->rigid.getVelocityInLocalPoint(point - moving->rigid.getCenterOfMassPosition()) : btVector3(0, 0, 0);
}

void Solid::ReadLayers() {
  layers = collisionMask = 0;
  hasTrigger = false;
  for (const Collider* collider : colliders) {
    const int layer = collider->object->layer & 31;
    layers |= 1u << layer;
    collisionMask |= Solver::Get().collisionMask[layer];
    hasTrigger |= collider->IsTrigger();
  }
}

// Debris passes through other debris at high speed, since nobody can see that.
static bool PassThroughEachOther(const MovingSolid* a, const MovingSolid* b) {
  constexpr float fast = 10;  // m/s
  return a && b && a->body.IsDebris() && b->body.IsDebris() &&
      a->rigid.getLinearVelocity().distance2(b->rigid.getLinearVelocity()) > fast * fast;
}

bool Solid::MayCollide(const Solid& other) const {
  if (!(collisionMask & other.layers) || PassThroughEachOther(moving, other.moving)) return false;
  bool isDynamic = hasTrigger || other.hasTrigger;
  for (const MovingSolid* one : {moving, other.moving}) {
    if (one && !one->body.DetectCollisions()) return false;
    isDynamic |= one && one->IsDynamic();
  }
  return isDynamic;
}

StaticSolid::StaticSolid(Collider& collider, const btTransform& at) : Solid{still, nullptr, {&collider}} {
  still.setUserPointer(static_cast<Solid*>(this));
  still.setWorldTransform(at);
  still.setActivationState(ISLAND_SLEEPING);  // the library skips pairs of sleeping objects
}

// ---- a body

MovingSolid::MovingSolid(RigidBody& body)
    : Solid{rigid, this}, body(body), rigid(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, &shape, {1, 1, 1})) {
  rigid.setUserPointer(static_cast<Solid*>(this));
  rigid.setFlags(0);  // no gyroscopic forces, which would make free rotation drift off its axis
}

void MovingSolid::Read() {
  const btTransform& at = rigid.getWorldTransform();
  now.rotation = FromBt(at.getRotation());
  now.position = FromBt(at.getOrigin()) - now.rotation * center;
  rests = false;
}

void MovingSolid::Put(const Pose& to) {
  now = to;
  rests = false;
  const btTransform at(ToBt(to.rotation), ToBt(to.position + to.rotation * center));
  rigid.setCenterOfMassTransform(at);
  rigid.setInterpolationWorldTransform(at);  // otherwise the library would derive a velocity from the jump
  if (inWorld) Solver::Get().World().updateSingleAabb(&rigid);
}

void MovingSolid::Take() {
  const Transform& transform = *body.object->Transform();
  const Pose written{transform.Position(), transform.Rotation()};
  if (inWorld && IsShown()) return;
  if (!IsSound(IsFinite(written.position) && IsFinite(written.rotation), "where a body was put", &body)) return;
  // Interpolated bodies are shown slightly behind their actual pose. If position or rotation are still as they were shown, the body
  // keeps its own; and a pose that was set relative to such a body above it is converted to the actual one.
  const MovingSolid* above = Solver::Get().BodyAbove(*body.object);
  const Pose meant = above && above->IsShown() && above->aim != above->now ? above->FromShown(written) : written;
  Pose to = now;
  if (!inWorld || written.position != shown.position) to.position = meant.position;
  if (!inWorld || written.rotation != shown.rotation) to.rotation = meant.rotation;
  Put(to);
  before = to;
  aim = shown = written;
  shownVersion = transform.Version();
  Listen();
  rigid.activate(true);
}

Pose MovingSolid::FromShown(const Pose& p) const {
  const Quaternion turn = now.rotation * Inverse(shown.rotation);
  return {now.position + turn * (p.position - shown.position), Normalized(turn * p.rotation)};
}

void MovingSolid::Show(const Pose& pose) {
  Transform& transform = *body.object->Transform();
  transform.SetPositionAndRotation(pose.position, pose.rotation);
  aim = pose;
  shown = {transform.Position(), transform.Rotation()};
  shownVersion = transform.Version();
  Listen();
}

bool MovingSolid::IsShown() const { return body.object->Transform()->Version() == shownVersion; }

bool MovingSolid::IsInterpolated() const {
  if (body.interpolated) return true;
  const MovingSolid* above = Solver::Get().BodyAbove(*body.object);
  return above && above->IsInterpolated();
}

void MovingSolid::Listen() {
  for (Collider* collider : colliders) collider->object->Transform()->Listen();
}

void MovingSolid::Configure() {
  const int flags = rigid.getCollisionFlags() & ~btCollisionObject::CF_KINEMATIC_OBJECT;
  rigid.setCollisionFlags(body.kinematic ? flags | btCollisionObject::CF_KINEMATIC_OBJECT : flags);
  const btVector3 free = body.frozen ? btVector3(0, 0, 0) : btVector3(1, 1, 1);
  rigid.setLinearFactor(free);
  rigid.setAngularFactor(free);
  rigid.setSleepingThresholds(body.debris ? .5f : .15f, body.debris ? .5f : .2f);  // m/s, rad/s
  if (!IsDynamic()) {
    rigid.setLinearVelocity({0, 0, 0});
    rigid.setAngularVelocity({0, 0, 0});
    acceleration = change = spinAcceleration = spinChange = Vector3Zero;
  }
  rigid.activate(true);
  massStale = true;
  if (on) Solver::Get().MarkChanged(*this);
  else UpdateMass();
}

void MovingSolid::SetPlace(int child, const btTransform& to) {
  places[child] = to;
  shape.updateChildTransform(child, btTransform(to.getBasis(), to.getOrigin() - ToBt(center)));
}

// Moves the colliders in the opposite direction, so that they stay in place.
void MovingSolid::MoveCenter(Vector3 to) {
  if (to == center) return;
  const btVector3 velocity = rigid.getVelocityInLocalPoint(rigid.getWorldTransform().getBasis() * ToBt(to - center));
  for (int i = 0; i < rigid.getNumConstraintRefs(); ++i) MoveHinge(*rigid.getConstraintRef(i), rigid, ToBt(center - to));
  center = to;
  for (size_t i = 0; i < colliders.size(); ++i) SetPlace(int(i), places[i]);
  rigid.setLinearVelocity(velocity);
  Put(now);
}

void MovingSolid::UpdateMass() {
  massStale = false;
  MassDistribution matter;
  float largestVolume = 0;
  core = nullptr;
  coreOf = nullptr;
  for (size_t i = 0; i < colliders.size(); ++i) {
    if (colliders[i]->IsTrigger() || !shape.getChildShape(int(i))->isConvex()) continue;
    const auto& part = static_cast<const btConvexShape&>(*shape.getChildShape(int(i)));
    const float earlier = matter.volume;
    matter.Add(part, places[i]);
    if (matter.volume - earlier > largestVolume) {
      largestVolume = matter.volume - earlier;
      coreOf = colliders[i];
    }
  }
  if (!centerGiven) MoveCenter(FromBt(matter.Center()));
  const float mass = body.kinematic ? 0 : body.mass, turning = body.turningMass > 0 ? std::min(body.turningMass, mass) : mass;
  rigid.setMassProps(mass, matter.Inertia() * turning);
  rigid.setCollisionFlags(rigid.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT);  // which the library sets for mass 0
  rigid.updateInertiaTensor();
  if (!coreOf) return;
  const int child = ChildOf(*coreOf);
  core = Core(static_cast<const btConvexShape&>(*shape.getChildShape(child)), .1f);
  coreAt = shape.getChildTransform(child);
  btVector3 low, high;
  core->getAabb(btTransform::getIdentity(), low, high);
  coreMiddle = (low + high) / 2;
  btVector3 middle;
  shape.getBoundingSphere(middle, radius);
  radius += middle.length();
}

void MovingSolid::AddForces(float dt) {
  const Vector3 gravity = body.useGravity ? Physics::Gravity : Vector3Zero;
  const auto remainingShare = [dt](float drag) { return std::max(0.f, 1 - drag * dt); };
  const Vector3 velocity = (FromBt(rigid.getLinearVelocity()) + (gravity + acceleration) * dt + change) * remainingShare(body.drag);
  const Vector3 spin = (FromBt(rigid.getAngularVelocity()) + spinAcceleration * dt + spinChange) * remainingShare(body.angularDrag);
  acceleration = change = spinAcceleration = spinChange = Vector3Zero;
  if (!IsNumber(velocity, "the sum of all forces", &body) || !IsNumber(spin, "the sum of all torques", &body)) return;
  rigid.setLinearVelocity(ToBt(ClampMagnitude(velocity, MaxSpeed)));
  rigid.setAngularVelocity(ToBt(ClampMagnitude(spin, body.maxAngularVelocity)));
}

void MovingSolid::Check() {
  const Vector3 velocity = FromBt(rigid.getLinearVelocity()), spin = FromBt(rigid.getAngularVelocity());
  const bool sound =
      IsNumber(velocity, "what a contact made of the velocity", &body) && IsNumber(spin, "what a contact made of the spin", &body);
  if (!sound) rigid.setLinearVelocity(velocityBefore);
  rigid.setAngularVelocity(sound ? ToBt(ClampMagnitude(spin, body.maxAngularVelocity)) : spinBefore);
}

}  // namespace engine::physics
