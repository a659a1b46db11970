#include "engine/physics/Solver.h"
#include "engine/core/Frame.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

static void ShowBodies() {
  static float fraction = 1;
  // while paused, the bodies stay where they are
  if (Clock::scale > 0) fraction = std::min(1.f, Clock::accumulator / Clock::step);
  Solver::Get().WriteTransforms(Solver::Viewer::Frame, fraction);
}
static const AtStartup registerStages([] {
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
  for (auto& collider : body.object->All<Collider>(Scope::Descendants))
    if (collider->solid) MarkChanged(*collider);
}

void Solver::Remove(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  while (solid.rigidBody.getNumConstraintRefs())
    Remove(*static_cast<HingeJoint*>(solid.rigidBody.getConstraintRef(0)->getUserConstraintPtr()));
  while (!solid.colliders.empty()) {  // they move to the next body above, or become static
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
  const bool follows = isWriting && collider.solid && collider.solid->moving;  // it moves with its own body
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
  for (MovingSolid* solid : changedBodies) {
    solid->ReadTransform();
    if (solid->isInWorld) continue;
    solid->isInWorld = true;
    World().AddMoving(*solid);
  }
  for (Collider* collider : changedColliders) {  // may add to the changed bodies
    collider->isQueued = false;
    ApplyChanges(*collider);
  }
  for (MovingSolid* solid : changedBodies) {
    solid->isQueued = false;
    if (solid->isMassStale) solid->UpdateMass();
  }
  for (HingeJoint* joint : changedJoints) ApplyChanges(*joint);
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

// The pose of a collider relative to its body's object, computed from the local transforms between them, so that it
// doesn't depend on where the body is.
static btTransform TransformIn(const SceneObject& body, const Collider& collider, Vector3 position) {
  Quaternion rotation(1, 0, 0, 0);
  const SceneObject* current = collider.object;
  for (; current != &body; current = current->Parent().Get()) {
    const Transform& transform = *current->Transform();
    position = transform.LocalPosition() + transform.LocalRotation() * (transform.LocalScale() * position);
    rotation = transform.LocalRotation() * rotation;
  }
  return btTransform(ToBt(rotation), ToBt(position * body.Transform()->LossyScale()));
}

void Solver::ApplyChanges(Collider& c) {
  const Transform& transform = *c.object->Transform();
  const Vector3 scale = transform.LossyScale(), position = transform.TransformPoint(c.Center());
  MovingSolid* body = BodyOf(c.object);
  const btTransform pose =
      body ? TransformIn(*body->body.object, c, c.Center()) : btTransform(ToBt(transform.Rotation()), ToBt(position));
  if (!CheckFinite(IsFinite(scale) && IsFinite(FromBt(pose.getOrigin())) && IsFinite(FromBt(pose.getRotation())),
          "a collider's position, rotation or scale", &c))
    return;

  const bool mustBeConvex = c.trigger || (body && !body->body.kinematic);
  if (c.isShapeStale || scale != c.shapeScale || mustBeConvex != c.mustBeConvex) {
    Detach(c);
    c.isShapeStale = false;
    c.shapeScale = scale;
    c.mustBeConvex = mustBeConvex;
    c.shape = c.MakeShape(scale, mustBeConvex);
  }
  if (c.solid && c.solid->moving != body) Detach(c);
  if (!c.shape) return;
  if (!c.solid) return Attach(c, body, pose);
  if (!body) {
    c.solid->object.setWorldTransform(pose);
    world->StaticMoved(*c.staticSolid);
    return;
  }
  const int child = body->IndexOf(c);
  if (body->childTransforms[child] == pose) return;
  body->SetChildTransform(child, pose);
  world->ShapeChanged(*body);
}

void Solver::Attach(Collider& c, MovingSolid* body, const btTransform& pose) {
  if (!body) {
    c.staticSolid = std::make_shared<StaticSolid>(c, pose);
    c.solid = c.staticSolid.get();
    World().AddStatic(*c.staticSolid);
    return;
  }
  c.solid = body;
  body->colliders.push_back(&c);
  body->childTransforms.push_back(pose);
  body->shape.addChildShape(btTransform(pose.getBasis(), pose.getOrigin() - ToBt(body->centerOfMass)), c.shape.get());
  body->isMassStale = true;
  MarkChanged(*body);
  world->ShapeChanged(*body);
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
  body.shape.removeChildShapeByIndex(child);  // the last one takes its place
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
  world->stepSimulation(Clock::delta, /*maxSubSteps=*/0);
  world->OptimiseTree();
  for (MovingSolid* solid : bodies)
    if (solid->IsDynamic() && solid->rigidBody.isActive()) solid->ReadPose();
  WriteTransforms(Viewer::Step);
}

// Writing a transform also moves the bodies below it. They are written again, until all have the right pose.
void Solver::WriteTransforms(Viewer viewer, float fraction) {
  ApplyChanges();
  isWriting = true;
  bool anyWritten;
  do {
    anyWritten = false;
    for (MovingSolid* solid : bodies) {
      if (solid->isSettled || solid->body.kinematic || (viewer == Viewer::Step && solid->body.debris)) continue;
      const bool isInterpolated = fraction < 1 && solid->previousPose != solid->currentPose && solid->IsInterpolated();
      Pose pose = solid->currentPose;
      if (isInterpolated) {
        pose.position = Lerp(solid->previousPose.position, pose.position, fraction);
        pose.rotation = Slerp(solid->previousPose.rotation, pose.rotation, fraction);
      }
      if (pose == solid->writtenPose && solid->IsTransformUnchanged()) {
        solid->isSettled = !solid->rigidBody.isActive() && solid->previousPose == solid->currentPose;
        continue;
      }
      solid->WriteTransform(pose);
      anyWritten = true;
    }
  } while (anyWritten);
  isWriting = false;
}

}  // namespace engine::physics
