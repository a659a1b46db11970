#include "engine/physics/Solver.h"
#include "engine/core/Frame.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

static const bool staged = [] {
  stages[int(Stage::BeforeSteps)] = [] { Solver::Get().Show(Solver::Viewer::Step); };
  stages[int(Stage::Solve)] = [] { Solver::Get().Step(); };
  stages[int(Stage::Contacts)] = [] { Solver::Get().Dispatch(); };
  stages[int(Stage::AfterSteps)] = [] {
    static float share = 1;
    if (Clock::scale > 0) share = std::min(1.f, Clock::ahead / Clock::step);  // while paused, the bodies stay where they are
    Solver::Get().Show(Solver::Viewer::Frame, share);
  };
  return true;
}();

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
  solid.on = true;
  bodies.push_back(&solid);
  byObject[body.object] = &solid;
  body.object->Transform()->AddListener(&body);
  MarkChanged(solid);
  for (auto& collider : body.object->All<Collider>(Reach::Below))
    if (collider->solid) MarkChanged(*collider);
}

void Solver::Remove(RigidBody& body) {
  MovingSolid& solid = *body.solid;
  while (solid.rigid.getNumConstraintRefs())
    Remove(*static_cast<HingeJoint*>(solid.rigid.getConstraintRef(0)->getUserConstraintPtr()));
  while (!solid.colliders.empty()) {  // they move to the next body above, or become static
    Collider& collider = *solid.colliders.back();
    Detach(collider);
    MarkChanged(collider);
  }
  if (solid.inWorld) world->RemoveSolid(solid);
  solid.on = solid.inWorld = false;
  std::erase(bodies, &solid);
  byObject.erase(body.object);
  body.object->Transform()->RemoveListener(&body);
  if (std::exchange(solid.isQueued, false)) std::erase(changedBodies, &solid);
}

void Solver::Remove(Collider& collider) {
  Detach(collider);
  if (std::exchange(collider.isQueued, false)) std::erase(changed, &collider);
}

void Solver::MarkChanged(Collider& collider) {
  const bool follows = writing && collider.solid && collider.solid->moving;  // it moves with its own body
  if (!follows && !std::exchange(collider.isQueued, true)) changed.push_back(&collider);
}

void Solver::MarkChanged(MovingSolid& solid) {
  solid.rests = false;
  if (writing && !solid.body.kinematic) return;  // Show writes it anyway
  if (!std::exchange(solid.isQueued, true)) changedBodies.push_back(&solid);
}

// ---- applying changes

void Solver::TakeChanges() {
  if (world && world->IsSpent()) world = nullptr;
  for (MovingSolid* solid : changedBodies) {
    solid->Take();
    if (!std::exchange(solid->inWorld, true)) World().AddMoving(*solid);
  }
  for (Collider* collider : changed) {  // may add to the changed bodies
    collider->isQueued = false;
    ApplyChanges(*collider);
  }
  for (MovingSolid* solid : changedBodies) {
    solid->isQueued = false;
    if (solid->massStale) solid->UpdateMass();
  }
  for (HingeJoint* joint : changedJoints) ApplyChanges(*joint);
  if (!changedBodies.empty()) World().targets.BodiesChanged();
  changed.clear();
  changedBodies.clear();
  changedJoints.clear();
}

MovingSolid* Solver::BodyOf(const SceneObject* object) const {
  for (; object; object = object->Parent().Get())
    if (auto found = byObject.find(object); found != byObject.end()) return found->second;
  return nullptr;
}

// The pose of a collider relative to its body's object, computed from the local transforms between them, so that it
// doesn't depend on where the body is.
static btTransform PlaceIn(const SceneObject& body, const Collider& collider, Vector3 position) {
  Quaternion rotation(1, 0, 0, 0);
  const SceneObject* at = collider.object;
  for (; at != &body; at = at->Parent().Get()) {
    const Transform& step = *at->Transform();
    position = step.LocalPosition() + step.LocalRotation() * (step.LocalScale() * position);
    rotation = step.LocalRotation() * rotation;
  }
  return btTransform(ToBt(rotation), ToBt(position * body.Transform()->LossyScale()));
}

void Solver::ApplyChanges(Collider& c) {
  const Transform& transform = *c.object->Transform();
  const Vector3 scale = transform.LossyScale(), at = transform.TransformPoint(c.Center());
  MovingSolid* body = BodyOf(c.object);
  const btTransform place = body ? PlaceIn(*body->body.object, c, c.Center()) : btTransform(ToBt(transform.Rotation()), ToBt(at));
  if (!IsSound(IsFinite(scale) && IsFinite(FromBt(place.getOrigin())) && IsFinite(FromBt(place.getRotation())),
          "where a collider was put", &c))
    return;

  const bool mustBeConvex = c.trigger || (body && !body->body.kinematic);
  if (std::exchange(c.stale, false) || scale != c.shapeScale || mustBeConvex != c.mustBeConvex) {
    Detach(c);
    c.shapeScale = scale;
    c.mustBeConvex = mustBeConvex;
    c.shape = c.MakeShape(scale, mustBeConvex);
  }
  if (c.solid && c.solid->moving != body) Detach(c);
  if (!c.shape) return;
  if (!c.solid) Attach(c, body, place);
  else if (!body) {
    c.solid->object.setWorldTransform(place);
    world->StaticMoved(*c.alone);
  } else if (const int child = body->ChildOf(c); !(body->places[child] == place)) {
    body->SetPlace(child, place);
    world->ShapeChanged(*body);
  }
}

void Solver::Attach(Collider& c, MovingSolid* body, const btTransform& place) {
  if (!body) {
    c.alone = std::make_shared<StaticSolid>(c, place);
    c.solid = c.alone.get();
    World().AddStatic(*c.alone);
    return;
  }
  c.solid = body;
  body->colliders.push_back(&c);
  body->places.push_back(place);
  body->shape.addChildShape(btTransform(place.getBasis(), place.getOrigin() - ToBt(body->center)), c.shape.get());
  body->massStale = true;
  MarkChanged(*body);
  world->ShapeChanged(*body);
}

void Solver::Detach(Collider& c) {
  Solid* solid = std::exchange(c.solid, nullptr);
  if (!solid) return;
  if (c.alone) {
    world->RemoveSolid(*solid);
    c.alone = nullptr;
    return;
  }
  MovingSolid& body = *solid->moving;
  const int child = body.ChildOf(c);
  body.shape.removeChildShapeByIndex(child);  // the last one takes its place
  body.colliders[child] = body.colliders.back();
  body.colliders.pop_back();
  body.places[child] = body.places.back();
  body.places.pop_back();
  if (body.coreOf == &c) {
    body.core = nullptr;
    body.coreOf = nullptr;
  }
  body.massStale = true;
  MarkChanged(body);
  if (body.inWorld) world->ShapeChanged(body);
}

// ---- the step

void Solver::Step() {
  ApplyChanges();
  if (!world) return;
  for (MovingSolid* solid : bodies) {
    solid->before = solid->now;
    if (!solid->rigid.isActive()) continue;
    if (const uint32_t known = solid->layers; solid->ReadLayers(), solid->layers != known) world->targets.BodiesChanged();
    if (solid->IsDynamic()) solid->AddForces(Clock::delta);
  }
  world->stepSimulation(Clock::delta, 0);
  world->TidyTree();
  for (MovingSolid* solid : bodies)
    if (solid->IsDynamic() && solid->rigid.isActive()) solid->Read();
  Show(Viewer::Step);
}

// Writing a transform also moves the bodies below it. They are written again, until all have the right pose.
void Solver::Show(Viewer to, float share) {
  ApplyChanges();
  writing = true;
  for (bool again = true; std::exchange(again, false);)
    for (MovingSolid* solid : bodies) {
      if (solid->rests || solid->body.kinematic || (to == Viewer::Step && solid->body.debris)) continue;
      const bool between = share < 1 && solid->before != solid->now && solid->IsInterpolated();
      const Pose pose = !between ? solid->now
                                 : Pose{Lerp(solid->before.position, solid->now.position, share),
                                       Slerp(solid->before.rotation, solid->now.rotation, share)};
      if (pose == solid->aim && solid->IsShown()) {
        solid->rests = !solid->rigid.isActive() && solid->before == solid->now;
        continue;
      }
      solid->Show(pose);
      again = true;
    }
  writing = false;
}

}  // namespace engine::physics
