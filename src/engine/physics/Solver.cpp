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

MovingSolid* Solver::BodyOf(const SceneObject* object) const {
  for (; object; object = object->Parent().Get())
    if (const auto found = bodiesByObject.find(object); found != bodiesByObject.end()) return found->second;
  return nullptr;
}

void Solver::Add(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  solid.isEnabled = true;
  bodies.push_back(&solid);
  bodiesByObject[body.object] = &solid;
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
  while (solid.rigidBody.getNumConstraintRefs()) {
    auto* joint = static_cast<HingeJoint*>(solid.rigidBody.getConstraintRef(0)->getUserConstraintPtr());
    RemoveHinge(*joint);
    waitingJoints.push_back(joint);
  }
  while (!solid.colliders.empty()) {  // each collider moves to the next body above, or becomes static
    Collider& collider = *solid.colliders.back();
    Detach(collider);
    MarkChanged(collider);
  }
  if (solid.isInWorld) world->RemoveSolid(solid);
  solid.isEnabled = solid.isInWorld = false;
  std::erase(bodies, &solid);
  bodiesByObject.erase(body.object);
  body.object->Transform()->RemoveListener(&body);
  Dequeue(changedBodies, solid);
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
  Enqueue(changedBodies, solid);
}

// ---- applying changes

void Solver::ApplyQueuedChanges() {
  if (world && world->IsSpent()) world = nullptr;

  // 1. bodies, since colliders are attached to them
  for (MovingSolid* solid : changedBodies) {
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
  for (MovingSolid* solid : changedBodies) {
    solid->isQueued = false;
    if (solid->isMassStale) solid->UpdateMass();
  }

  // 4. hinges, which are set relative to the centres of mass
  for (HingeJoint* joint : changedJoints) {
    joint->isQueued = false;
    Apply(*joint);
  }

  if (!changedBodies.empty()) World().targets.BodiesChanged();
  changedColliders.clear();
  changedBodies.clear();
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
  MovingSolid* body = BodyOf(collider.object);
  const btTransform pose = body ? PoseInBody(collider, *body->body.object) : PoseInWorld(collider);
  const Transform& transform = *collider.object->Transform();
  transform.Listen();  // for the next move; PoseInBody doesn't read the world values, which would do the same
  const Vector3 scale = transform.LossyScale();
  if (!CheckFinite(
          "a collider's position, rotation or scale", &collider, scale, FromBt(pose.getOrigin()), FromBt(pose.getRotation())))
    return;

  const ShapeNeeds needs{.scale = scale, .mustBeConvex = collider.IsTrigger() || (body && !body->body.IsKinematic())};
  if (collider.shapeNeeds != needs) {
    Detach(collider);
    collider.shape = collider.MakeShape(needs);
    collider.shapeNeeds = needs;
  }
  if (!collider.shape) return;

  const bool isInOtherBody = collider.solid && collider.solid->moving != body;
  if (isInOtherBody) Detach(collider);
  if (collider.solid) MoveCollider(collider, pose);
  else Attach(collider, body, pose);
}

// transform: relative to the collider's body; in world coordinates if it is static
void Solver::MoveCollider(Collider& collider, const btTransform& transform) {
  MovingSolid* body = collider.solid->moving;
  if (!body) {
    collider.staticSolid->object.setWorldTransform(transform);
    world->StaticMoved(*collider.staticSolid);
    return;
  }
  const int child = body->IndexOf(collider);
  if (body->childTransforms[child] == transform) return;
  body->SetChildTransform(child, transform);
  world->ShapeChanged(*body);
}

// body: null if the collider is static; transform: as in MoveCollider
void Solver::Attach(Collider& collider, MovingSolid* body, const btTransform& transform) {
  if (!body) {
    collider.staticSolid = std::make_shared<StaticSolid>(collider, transform);
    collider.solid = collider.staticSolid.get();
    World().AddStatic(*collider.staticSolid);
    return;
  }
  collider.solid = body;
  body->AddChild(collider, *collider.shape, transform);
  MarkChanged(*body);
  world->ShapeChanged(*body);
}

void Solver::Detach(Collider& collider) {
  Solid* solid = std::exchange(collider.solid, nullptr);
  if (!solid) return;
  if (collider.staticSolid) {
    world->RemoveSolid(*solid);
    collider.staticSolid = nullptr;
    return;
  }
  MovingSolid& body = *solid->moving;
  body.RemoveChild(body.IndexOf(collider));
  MarkChanged(body);
  if (body.isInWorld) world->ShapeChanged(body);
}

// ---- the step

void Solver::Step() {
  ApplyChanges();
  if (!world) return;
  for (MovingSolid* solid : bodies) {
    solid->previousPose = solid->currentPose;
    if (!solid->rigidBody.isActive()) continue;
    const uint32_t previousLayers = solid->layers;
    solid->UpdateLayers();
    if (solid->layers != previousLayers) world->targets.BodiesChanged();
    if (solid->IsDynamic()) solid->AddForces(Clock::delta);
  }
  world->stepSimulation(Clock::delta, /*maxSubSteps=*/0);  // 0: Bullet makes one step of exactly this length
  world->OptimizeTree();
  for (MovingSolid* solid : bodies)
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
    for (MovingSolid* solid : bodies) {
      const bool isSkipped = solid->isSettled || solid->body.kinematic || (viewer == Viewer::Step && solid->body.debris);
      if (!isSkipped && WriteIfMoved(*solid, fraction)) anyWritten = true;
    }
  } while (anyWritten);
  isWriting = false;
}

}  // namespace engine::physics
