#include "engine/physics/SolverWorld.h"
#include "engine/physics/BoxSphereContacts.h"
#include "engine/physics/MeshContacts.h"

namespace engine::physics {

// Collision groups of the library: static colliders only collide with moving ones.
enum CollisionGroup { StaticGroup = 1, MovingGroup = 2 };

static btDefaultCollisionConstructionInfo PoolSizes() {
  btDefaultCollisionConstructionInfo info;
  info.m_customCollisionAlgorithmMaxElementSize = MeshContacts::PoolSize();
  // Manifolds (the contacts of a pair of objects) and algorithms beyond the pools are allocated individually.
  info.m_defaultMaxPersistentManifoldPoolSize = 512;
  info.m_defaultMaxCollisionAlgorithmPoolSize = 512;
  return info;
}

// Skips pairs at rest, and those whose layers don't collide.
static void FilterPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  Solid &a = Solid::Of(pair.m_pProxy0), &b = Solid::Of(pair.m_pProxy1);
  if (!a.object.isActive() && !b.object.isActive()) return;
  for (Solid* solid : {&a, &b})
    if (!solid->object.isActive()) solid->UpdateLayers();  // active objects have updated their layers at the start of the step
  if (a.MayCollide(b)) btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

SolverParts::SolverParts() : configuration(PoolSizes()), dispatcher(&configuration) {
  MeshContacts::Register(dispatcher);
  BoxSphereContacts::Register(dispatcher);
  dispatcher.setNearCallback(FilterPair);
}

SolverWorld::SolverWorld() : btDiscreteDynamicsWorld(&dispatcher, &broadphase, &solver, &configuration) {
  setGravity({0, 0, 0});                       // see AddForces
  setForceUpdateAllAabbs(false);               // the boxes of sleeping bodies don't change
  getDispatchInfo().m_useContinuous = false;   // see Sweeps.cpp for fast bodies
  getDispatchInfo().m_enableSatConvex = true;  // collisions between cars need this
  btContactSolverInfo& info = getSolverInfo();
  info.m_splitImpulsePenetrationThreshold = 0;  // otherwise an overlap of 3 cm would add 0.3 m/s
  info.m_erp2 = .8f;                            // fraction of an overlap that a step removes
  info.m_restitutionVelocityThreshold = 1;      // m/s; otherwise bouncy bodies would tremble while a force presses them down
}

void SolverWorld::AddStatic(StaticSolid& solid) {
  wasUsed = true;
  ++addedStatics;
  stepsSinceAdded = 0;
  solid.staticObject.setCollisionShape(solid.colliders[0]->shape.get());
  addCollisionObject(&solid.staticObject, StaticGroup, MovingGroup);
  targets.Add(solid);
}
void SolverWorld::AddMoving(MovingSolid& solid) {
  wasUsed = true;
  addRigidBody(&solid.rigidBody, MovingGroup, StaticGroup | MovingGroup);
  targets.BodiesChanged();
}
void SolverWorld::RemoveSolid(Solid& solid) {
  if (solid.moving) {
    removeRigidBody(&solid.moving->rigidBody);
    targets.BodiesChanged();
  } else {
    removeCollisionObject(&solid.object);
    targets.Remove(static_cast<StaticSolid&>(solid));
  }
}
void SolverWorld::StaticMoved(StaticSolid& solid) {
  updateSingleAabb(&solid.staticObject);
  targets.StaticsChanged();
}
void SolverWorld::ShapeChanged(Solid& solid) {
  // Contacts refer to child shapes by index.
  broadphase.getOverlappingPairCache()->cleanProxyFromPairs(solid.object.getBroadphaseHandle(), &dispatcher);
  updateSingleAabb(&solid.object);
}

// Optimizes the tree. That takes long, so it waits until many colliders were added and no more follow.
void SolverWorld::OptimizeTree() {
  constexpr int minAdded = 20;
  constexpr int minWait = 10;  // steps
  if (addedStatics < minAdded) return;
  ++stepsSinceAdded;
  if (stepsSinceAdded < minWait) return;
  broadphase.optimize();
  addedStatics = 0;
}

// The library lets a body sleep after it was slow for two seconds; debris sleeps after an eighth of that.
void SolverWorld::updateActivationState(btScalar dt) {
  constexpr float speedup = 8;  // debris falls asleep this many times sooner
  for (MovingSolid* solid : Solver::Get().Bodies())
    if (solid->body.IsDebris() && solid->rigidBody.isActive())
      solid->rigidBody.setDeactivationTime(solid->rigidBody.getDeactivationTime() + (speedup - 1) * dt);
  btDiscreteDynamicsWorld::updateActivationState(dt);
}

// ---- contacts

static float Combined(float a, float b, Combine mode) {
  switch (mode) {
    case Combine::Average: return (a + b) / 2;
    case Combine::Minimum: return std::min(a, b);
    case Combine::Multiply: return a * b;
    case Combine::Maximum: break;
  }
  return std::max(a, b);
}

static void SetSurface(btManifoldPoint& point, const Collider& a, const Collider& b, const btVector3& relativeVelocity) {
  static const PhysicMaterial defaultMaterial;
  const auto materialOf = [](const Collider& collider) -> const PhysicMaterial& {
    const PhysicMaterial* own = collider.Material().Get();
    return own ? *own : defaultMaterial;
  };
  const PhysicMaterial &materialA = materialOf(a), &materialB = materialOf(b);
  const btVector3 slidingVelocity = relativeVelocity - point.m_normalWorldOnB * point.m_normalWorldOnB.dot(relativeVelocity);
  constexpr float minSlidingSquare = .01f;  // square of 0.1 m/s
  const bool slides = slidingVelocity.length2() > minSlidingSquare;
  const auto frictionField = slides ? &PhysicMaterial::dynamicFriction : &PhysicMaterial::staticFriction;
  point.m_combinedFriction =
      Combined(materialA.*frictionField, materialB.*frictionField, std::max(materialA.frictionCombine, materialB.frictionCombine));
  point.m_combinedRestitution =
      Combined(materialA.bounciness, materialB.bounciness, std::max(materialA.bounceCombine, materialB.bounceCombine));
}

void SolverWorld::solveConstraints(btContactSolverInfo& info) {
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    solid->velocityBefore = solid->rigidBody.getLinearVelocity();
    solid->angularVelocityBefore = solid->rigidBody.getAngularVelocity();
  }
  PrepareContacts(info.m_timeStep);
  btDiscreteDynamicsWorld::solveConstraints(info);
  for (MovingSolid* solid : Solver::Get().Bodies())
    if (solid->IsDynamic() && solid->rigidBody.isActive()) solid->LimitVelocities();
  RecordContacts();
}

// Keeps bodies from pressing debris into the road: if a contact would push debris down, only its horizontal part counts. If it has
// none, since a fast body is already above the debris, the debris is pushed ahead of the body. Returns false if the body is too
// slow for that: then the contact has to be removed.
static bool RedirectDebrisContact(btManifoldPoint& point, const Solid& a, const Solid& b) {
  const auto isDebris = [](const Solid& solid) { return solid.moving && solid.moving->body.IsDebris(); };
  const bool isOneDebris = isDebris(a) != isDebris(b);
  if (!isOneDebris || !a.moving || !b.moving) return true;

  btVector3& normal = point.m_normalWorldOnB;                 // unit length, from b towards a
  const float lift = isDebris(a) ? normal.y() : -normal.y();  // above 0 if the contact pushes the debris upwards
  if (lift >= 0) return true;
  normal.setY(0);
  const bool wasVertical = normal.length2() < .01f;  // up to 6° from it
  if (wasVertical) {
    constexpr float minSpeed = 10;  // m/s
    // The direction in which b moves relative to a.
    normal = (b.moving->rigidBody.getLinearVelocity() - a.moving->rigidBody.getLinearVelocity()) * btVector3(1, 0, 1);
    if (normal.length2() < minSpeed * minSpeed) return false;
  }
  normal.normalize();
  return true;
}

// Removes the contacts that the solver must ignore, and prepares the others.
void SolverWorld::PrepareContacts(float dt) {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const Solid &a = Solid::Of(manifold.getBody0()), &b = Solid::Of(manifold.getBody1());
    if (!manifold.getNumContacts() || (!a.object.isActive() && !b.object.isActive())) continue;

    float maxDepenetration = BT_LARGE_FLOAT;
    for (const MovingSolid* solid : {a.moving, b.moving})
      if (solid) maxDepenetration = std::min(maxDepenetration, solid->body.MaxDepenetrationVelocity());
    // The overlap that the solver would remove in this step at the greatest allowed speed.
    const float maxOverlap = maxDepenetration * dt / getSolverInfo().m_erp2;

    const bool mayCollide = a.MayCollide(b);
    for (int k = manifold.getNumContacts() - 1; k >= 0; --k) {  // backwards, since contacts are removed
      btManifoldPoint& point = manifold.getContactPoint(k);
      if (mayCollide && PrepareContact(point, a, b)) point.setDistance(std::max(point.getDistance(), -maxOverlap));
      else manifold.removeContactPoint(k);
    }
  }
}

// Prepares a contact for the solver. Returns false if the solver mustn't separate the two colliders: one is a trigger, whose
// contact is only recorded, or they ignore each other.
bool SolverWorld::PrepareContact(btManifoldPoint& point, const Solid& a, const Solid& b) {
  Collider &colliderA = a.ColliderAt(point.m_index0), &colliderB = b.ColliderAt(point.m_index1);
  if (!Solver::CanCollide(colliderA, colliderB)) return false;
  if (colliderA.IsTrigger() || colliderB.IsTrigger()) {
    if (point.getDistance() <= 0) Solver::Get().Record(colliderA, colliderB, point, /*isTrigger=*/true);
    return false;
  }
  if (!RedirectDebrisContact(point, a, b)) return false;
  const btVector3 position = point.getPositionWorldOnB();
  SetSurface(point, colliderA, colliderB, /*relativeVelocity=*/a.VelocityAt(position) - b.VelocityAt(position));
  return true;
}

void SolverWorld::RecordContacts() {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const Solid &a = Solid::Of(manifold.getBody0()), &b = Solid::Of(manifold.getBody1());
    if (!a.object.isActive() && !b.object.isActive()) continue;
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      if (point.getDistance() > 0 && point.m_appliedImpulse <= 0) continue;  // near, but not touching
      Solver::Get().Record(a.ColliderAt(point.m_index0), b.ColliderAt(point.m_index1), point, /*isTrigger=*/false);
    }
  }
}

}  // namespace engine::physics
