#include "engine/physics/Solver.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/physics/SolverWorld.h"

// A "solid" is an object of the solver library. A MovingSolid stands for a RigidBody with all its colliders, a StaticSolid for a
// collider without a body. Changes are queued, and applied together before the next step or query.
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
  stages[int(Stage::Contacts)] = [] { Solver::Get().Dispatch(); };
  stages[int(Stage::AfterSteps)] = &ShowBodies;
});

Solver& Solver::Get() {
  static Solver& solver = *new Solver;  // never destroyed, since static objects may release objects at exit
  return solver;
}

Solver::Solver() { std::fill_n(collisionMask, 32, ~0u); }
Solver::~Solver() = default;

SolverWorld& Solver::World() {
  if (!world) world = std::make_unique<SolverWorld>();
  return *world;
}

// ---- adding and removing

void Solver::Add(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  solid.isEnabled = true;
  bodies.push_back(&solid);
  bodiesByObject[body.object] = &solid;
  body.object->Transform()->AddListener(&body);
  MarkChanged(solid);
  QueueWaitingJoints();
  for (auto& collider : body.object->All<Collider>(Scope::Descendants)) {
    const bool isStaticOrOfOtherBody = collider->solid;  // colliders without a solid are disabled, or queued already
    if (isStaticOrOfOtherBody) MarkChanged(*collider);
  }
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

void Solver::ApplyQueue() {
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

MovingSolid* Solver::BodyOf(const SceneObject* object) const {
  for (; object; object = object->Parent().Get())
    if (auto found = bodiesByObject.find(object); found != bodiesByObject.end()) return found->second;
  return nullptr;
}

// Returns the pose of a collider relative to its body's object, computed from the local transforms between them, so that it doesn't
// depend on where the body is.
static btTransform TransformIn(const SceneObject& body, const Collider& collider) {
  Vector3 position = collider.Center();
  Quaternion rotation(1, 0, 0, 0);
  const SceneObject* current = collider.object;
  for (; current != &body; current = current->Parent().Get()) {
    const Transform& transform = *current->Transform();
    position = transform.LocalPosition() + transform.LocalRotation() * (transform.LocalScale() * position);
    rotation = transform.LocalRotation() * rotation;
  }
  return btTransform(ToBt(rotation), ToBt(position * body.Transform()->LossyScale()));
}

// Applies the changes of a collider: attaches it again if it has a new shape or another body, otherwise only moves it.
void Solver::Apply(Collider& c) {
  const Transform& transform = *c.object->Transform();
  MovingSolid* body = BodyOf(c.object);
  const btTransform pose = body ? TransformIn(*body->body.object, c)
                                : btTransform(ToBt(transform.Rotation()), ToBt(transform.TransformPoint(c.Center())));
  transform.Listen();  // listens for the next move, since TransformIn doesn't read the world values
  const bool isFinite =
      IsFinite(transform.LossyScale()) && IsFinite(FromBt(pose.getOrigin())) && IsFinite(FromBt(pose.getRotation()));
  if (!CheckFinite(isFinite, "a collider's position, rotation or scale", &c)) return;

  RenewShape(c, /*mustBeConvex=*/c.trigger || (body && !body->body.kinematic));
  if (c.solid && c.solid->moving != body) Detach(c);
  if (!c.shape) return;
  if (c.solid) MoveCollider(c, pose);
  else Attach(c, body, pose);
}

// Makes another shape if the settings or the scale have changed. This detaches the collider.
void Solver::RenewShape(Collider& c, bool mustBeConvex) {
  const Vector3 scale = c.object->Transform()->LossyScale();
  if (!c.isShapeStale && scale == c.shapeScale && mustBeConvex == c.mustBeConvex) return;
  Detach(c);
  c.isShapeStale = false;
  c.shapeScale = scale;
  c.mustBeConvex = mustBeConvex;
  c.shape = c.MakeShape(scale, mustBeConvex);
}

// transform: relative to the collider's body; in world coordinates if it is static
void Solver::MoveCollider(Collider& c, const btTransform& transform) {
  MovingSolid* body = c.solid->moving;
  if (!body) {
    c.solid->object.setWorldTransform(transform);
    world->StaticMoved(*c.staticSolid);
    return;
  }
  const int child = body->IndexOf(c);
  if (body->childTransforms[child] == transform) return;
  body->SetChildTransform(child, transform);
  world->ShapeChanged(*body);
}

// transform: as in MoveCollider
void Solver::Attach(Collider& c, MovingSolid* to, const btTransform& transform) {
  if (!to) {
    c.staticSolid = std::make_shared<StaticSolid>(c, transform);
    c.solid = c.staticSolid.get();
    World().AddStatic(*c.staticSolid);
    return;
  }
  c.solid = to;
  to->colliders.push_back(&c);
  to->childTransforms.push_back(transform);
  to->shape.addChildShape(btTransform(transform.getBasis(), transform.getOrigin() - ToBt(to->centerOfMass)), c.shape.get());
  to->isMassStale = true;
  MarkChanged(*to);
  world->ShapeChanged(*to);
}

void Solver::Detach(Collider& c) {
  Solid* solid = std::exchange(c.solid, nullptr);
  if (!solid) return;
  if (c.staticSolid) {
    world->RemoveSolid(*solid);
    c.staticSolid = nullptr;
    return;
  }
  MovingSolid& body = *solid->moving;

  const int child = body.IndexOf(c);
  body.shape.removeChildShapeByIndex(child);  // the last child takes its index
  body.colliders[child] = body.colliders.back();
  body.colliders.pop_back();
  body.childTransforms[child] = body.childTransforms.back();
  body.childTransforms.pop_back();

  if (body.coreCollider == &c) {
    body.core = nullptr;
    body.coreCollider = nullptr;
  }
  body.isMassStale = true;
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
  world->stepSimulation(Clock::delta, /*maxSubSteps=*/0);  // 0: the library makes one step of exactly this length
  world->OptimizeTree();
  for (MovingSolid* solid : bodies)
    if (solid->IsDynamic() && solid->rigidBody.isActive()) solid->ReadPose();
  WriteTransforms(Viewer::Step);
}

static Pose PoseToShow(const MovingSolid& solid, float fraction) {
  const Pose &before = solid.previousPose, &after = solid.currentPose;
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
  bool anyWritten;
  do {  // Writing a transform also moves the bodies below it, so they are written again in the next pass, until none has moved.
    anyWritten = false;
    for (MovingSolid* solid : bodies) {
      const bool isSkipped = solid->isSettled || solid->body.kinematic || (viewer == Viewer::Step && solid->body.debris);
      if (!isSkipped && WriteIfMoved(*solid, fraction)) anyWritten = true;
    }
  } while (anyWritten);
  isWriting = false;
}

}  // namespace engine::physics
