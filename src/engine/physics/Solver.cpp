#include "engine/physics/Solver.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/physics/CheckFinite.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

// Writes the poses that this frame shows. They lie between the last two steps: `fraction` is the share of the next step's time that
// has already passed.
static void ShowBodies() {
  static Static<float> fraction{1};  // stays the same while the game is paused
  if (Clock::scale > 0) fraction.value = std::min(1.f, Clock::accumulator / Clock::step);
  Solver::Get().WriteTransforms(Solver::Viewer::Frame, fraction);
}

static const AtStartup registerStages([] {
  // Bodies may be shown interpolated: before the steps, their transforms get the exact poses, which EachStep expects.
  stages[int(Stage::BeforeSteps)] = [] { Solver::Get().WriteTransforms(Solver::Viewer::Step); };
  stages[int(Stage::Solve)] = [] { Solver::Get().Step(); };
  stages[int(Stage::Contacts)] = [] { Solver::Get().contacts.NotifyObjects(); };
  stages[int(Stage::AfterSteps)] = &ShowBodies;
});

Solver& Solver::Get() {
  static Solver& solver = *new Solver;  // never destroyed, since static objects may release objects at exit
  return solver;
}

Solver::Solver() { collisionMasks.fill(~0u); }
Solver::~Solver() = default;

SolverWorld& Solver::World() {
  if (!world) world = std::make_unique<SolverWorld>();
  return *world;
}

// ---- which colliders collide

bool Solver::CanCollide(const Collider& a, const Collider& b) {
  const uint32_t mask = Get().CollisionMask(a.object->layer);
  return HasLayer(mask, b.object->layer) && std::ranges::find(a.ignoredColliders, b.Id()) == a.ignoredColliders.end();
}

bool Solver::IsDynamic(const Collider& collider) {
  const Solid* solid = collider.solid;
  return solid && solid->moving && solid->moving->IsDynamic();
}

// ---- bodies

MovingSolid* Solver::SolidOf(const SceneObject* object) const {
  for (; object; object = object->Parent().Get())
    if (const auto found = solidsByObject.find(object); found != solidsByObject.end()) return found->second;
  return nullptr;
}

void Solver::Add(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  solid.isEnabled = true;
  movingSolids.push_back(&solid);
  solidsByObject[body.object] = &solid;
  body.object->Transform()->AddListener(&body);
  MarkChanged(solid);
  QueueWaitingJoints();
  // Colliders below this object may have been static until now, or may have belonged to a body above it. Those without a solid are
  // disabled, or queued already.
  for (const Ref<Collider>& collider : body.object->All<Collider>(Scope::Descendants))
    if (collider->solid) MarkChanged(*collider);
}

void Solver::Remove(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  ReleaseHinges(solid);
  ReleaseColliders(solid);
  if (solid.isInWorld) world->RemoveSolid(solid);
  solid.isEnabled = solid.isInWorld = false;
  std::erase(movingSolids, &solid);
  solidsByObject.erase(body.object);
  body.object->Transform()->RemoveListener(&body);
  Dequeue(changedSolids, solid);
}

// The joints wait until the body is enabled again.
void Solver::ReleaseHinges(MovingSolid& solid) {
  while (solid.rigidBody.getNumConstraintRefs()) {
    auto* joint = static_cast<HingeJoint*>(solid.rigidBody.getConstraintRef(0)->getUserConstraintPtr());
    RemoveHinge(*joint);
    waitingJoints.push_back(joint);
  }
}

// Each collider moves to the next body above, or becomes static.
void Solver::ReleaseColliders(MovingSolid& solid) {
  while (!solid.colliders.empty()) {
    Collider& collider = *solid.colliders.back();
    Detach(collider);
    MarkChanged(collider);
  }
}

void Solver::Remove(Collider& collider) {
  Detach(collider);
  Dequeue(changedColliders, collider);
}

void Solver::MarkChanged(Collider& collider) {
  // WriteTransforms moves a body together with its colliders. Their poses relative to it stay the same, so they haven't changed.
  const bool follows = isWriting && collider.solid && collider.solid->moving;
  if (!follows) Enqueue(changedColliders, collider);
}

void Solver::MarkChanged(MovingSolid& solid) {
  solid.isSettled = false;
  if (isWriting && !solid.body.kinematic) return;  // WriteTransforms writes it anyway
  Enqueue(changedSolids, solid);
}

// ---- applying changes

void Solver::ApplyQueuedChanges() {
  if (world && world->IsSpent()) world = nullptr;  // the next race gets a new world, so that it is reproducible

  // 1. bodies, since colliders are attached to them
  for (MovingSolid* solid : changedSolids) {
    solid->ReadTransform();
    if (solid->isInWorld) continue;
    solid->isInWorld = true;
    World().AddMoving(*solid);
  }

  // 2. colliders, which may add to the changed bodies
  for (Collider* collider : changedColliders) {
    collider->isQueued = false;
    Apply(*collider);
  }

  // 3. masses, which depend on the colliders
  for (MovingSolid* solid : changedSolids) {
    solid->isQueued = false;
    if (solid->isMassStale) solid->UpdateMass();
  }

  // 4. hinges, which are set relative to the centres of mass
  for (HingeJoint* joint : changedJoints) {
    joint->isQueued = false;
    Apply(*joint);
  }

  if (!changedSolids.empty()) World().targets.BodiesChanged();  // for ray and shape casts
  changedColliders.clear();
  changedSolids.clear();
  changedJoints.clear();
}

// ---- colliders

// Returns the pose of a collider relative to its body's object, computed from the local transforms between them, so that it doesn't
// depend on where the body is.
static btTransform PoseInBody(const Collider& collider, const SceneObject& body) {
  Vector3 position = collider.Center();
  Quaternion rotation(1, 0, 0, 0);
  for (const SceneObject* object = collider.object; object != &body; object = object->Parent().Get()) {
    const Transform& transform = *object->Transform();
    position = transform.LocalPosition() + transform.LocalRotation() * (transform.LocalScale() * position);
    rotation = transform.LocalRotation() * rotation;
  }
  return btTransform(ToBt(rotation), ToBt(position * body.Transform()->LossyScale()));
}

static btTransform PoseInWorld(const Collider& collider) {
  const Transform& transform = *collider.object->Transform();
  return btTransform(ToBt(transform.Rotation()), ToBt(transform.TransformPoint(collider.Center())));
}

// Attaches the collider again if it has a new shape or another body; otherwise only moves it.
void Solver::Apply(Collider& collider) {
  MovingSolid* owner = SolidOf(collider.object);  // null if the collider is static
  const btTransform pose = owner ? PoseInBody(collider, *owner->body.object) : PoseInWorld(collider);
  const Transform& transform = *collider.object->Transform();
  transform.Listen();  // requests a notification of the next move, since PoseInBody doesn't do so
  const Vector3 scale = transform.LossyScale();
  if (!CheckFinite(
          "a collider's position, rotation or scale", &collider, scale, FromBt(pose.getOrigin()), FromBt(pose.getRotation())))
    return;

  const ShapeNeeds needs{.scale = scale, .mustBeConvex = collider.IsTrigger() || (owner && !owner->body.IsKinematic())};
  if (collider.shapeNeeds != needs) ReplaceShape(collider, needs);
  if (!collider.shape) return;

  const bool hasNewOwner = collider.solid && collider.solid->moving != owner;
  if (hasNewOwner) Detach(collider);
  if (collider.solid) MoveCollider(collider, pose);
  else Attach(collider, owner, pose);
}

void Solver::ReplaceShape(Collider& collider, const ShapeNeeds& needs) {
  Detach(collider);
  collider.shape = collider.MakeShape(needs);
  collider.shapeNeeds = needs;
}

// transform: relative to the collider's body; in world coordinates if it is static
void Solver::MoveCollider(Collider& collider, const btTransform& transform) {
  MovingSolid* owner = collider.solid->moving;
  if (!owner) {
    collider.staticSolid->object.setWorldTransform(transform);
    world->StaticMoved(*collider.staticSolid);
    return;
  }
  const int child = owner->IndexOf(collider);
  if (owner->childTransforms[child] == transform) return;
  owner->SetChildTransform(child, transform);
  world->ShapeChanged(*owner);
}

// owner: null if the collider is static; transform: as in MoveCollider
void Solver::Attach(Collider& collider, MovingSolid* owner, const btTransform& transform) {
  if (!owner) {
    collider.staticSolid = std::make_shared<StaticSolid>(collider, transform);
    collider.solid = collider.staticSolid.get();
    World().AddStatic(*collider.staticSolid);
    return;
  }
  collider.solid = owner;
  owner->AddChild(collider, *collider.shape, transform);
  MarkChanged(*owner);
  world->ShapeChanged(*owner);
}

void Solver::Detach(Collider& collider) {
  Solid* solid = std::exchange(collider.solid, nullptr);
  if (!solid) return;
  if (collider.staticSolid) {
    world->RemoveSolid(*solid);
    collider.staticSolid = nullptr;
    return;
  }
  MovingSolid& owner = *solid->moving;
  owner.RemoveChild(owner.IndexOf(collider));
  MarkChanged(owner);
  if (owner.isInWorld) world->ShapeChanged(owner);
}

// ---- the step

void Solver::Step() {
  ApplyChanges();
  if (!world) return;
  for (MovingSolid* solid : movingSolids) {
    solid->previousPose = solid->currentPose;
    if (!solid->rigidBody.isActive()) continue;
    const uint32_t previousLayers = solid->layers;
    solid->UpdateLayers();
    if (solid->layers != previousLayers) world->targets.BodiesChanged();
    if (solid->IsDynamic()) solid->AddForces(Clock::delta);
  }
  world->stepSimulation(Clock::delta, /*maxSubSteps=*/0);  // 0: Bullet makes one step of exactly this length
  world->OptimizeTree();
  for (MovingSolid* solid : movingSolids)
    if (solid->IsDynamic() && solid->rigidBody.isActive()) solid->ReadPose();
  WriteTransforms(Viewer::Step);
}

// fraction: see WriteTransforms
static Pose PoseToShow(const MovingSolid& solid, float fraction) {
  const Pose& before = solid.previousPose;
  const Pose& after = solid.currentPose;
  if (fraction >= 1 || before == after || !solid.IsInterpolated()) return after;
  return {
      .position = Lerp(before.position, after.position, fraction),
      .rotation = Slerp(before.rotation, after.rotation, fraction),
  };
}

// Writes the transform of a body, unless it has the right pose already. Returns whether it was written.
static bool WriteIfMoved(MovingSolid& solid, float fraction) {
  const Pose pose = PoseToShow(solid, fraction);
  if (pose == solid.writtenPose && solid.IsTransformUnchanged()) {
    // A body at rest needs no further writes until it wakes.
    solid.isSettled = !solid.rigidBody.isActive() && solid.previousPose == solid.currentPose;
    return false;
  }
  solid.WriteTransform(pose);
  return true;
}

void Solver::WriteTransforms(Viewer viewer, float fraction) {
  ApplyChanges();
  isWriting = true;
  // Writing a transform also moves the bodies below it, so they are written again in the next pass, until none has moved.
  bool anyWritten;
  do {
    anyWritten = false;
    for (MovingSolid* solid : movingSolids) {
      const bool isSkipped = solid->isSettled || solid->body.kinematic || (viewer == Viewer::Step && solid->body.debris);
      if (!isSkipped && WriteIfMoved(*solid, fraction)) anyWritten = true;
    }
  } while (anyWritten);
  isWriting = false;
}

}  // namespace engine::physics
