#include "engine/physics/SolverWorld.h"
#include "engine/physics/BoxSphereContacts.h"
#include "engine/physics/MeshContacts.h"

namespace engine::physics {

// Collision groups of the library: static colliders only collide with moving ones.
enum CollisionGroup { StaticGroup = 1, MovingGroup = 2 };

// ---- settings of the library

static btDefaultCollisionConstructionInfo PoolSizes() {
  btDefaultCollisionConstructionInfo info;
  info.m_customCollisionAlgorithmMaxElementSize = MeshContacts::PoolSize();
  // Manifolds (the contacts of a pair of objects) and algorithms beyond the pools are allocated individually.
  info.m_defaultMaxPersistentManifoldPoolSize = 512;
  info.m_defaultMaxCollisionAlgorithmPoolSize = 512;
  return info;
}

// Finds the contacts of two objects whose bounding boxes overlap. Skips objects at rest, and objects whose layers don't collide.
static void FindContacts(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  Solid& a = Solid::Of(pair.m_pProxy0);
  Solid& b = Solid::Of(pair.m_pProxy1);
  if (!a.object.isActive() && !b.object.isActive()) return;
  for (Solid* solid : {&a, &b})
    if (!solid->object.isActive()) solid->UpdateLayers();  // active objects have updated their layers at the start of the step
  if (a.MayCollide(b)) btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

SolverParts::SolverParts() : configuration(PoolSizes()), dispatcher(&configuration) {
  MeshContacts::Register(dispatcher);
  BoxSphereContacts::Register(dispatcher);
  dispatcher.setNearCallback(FindContacts);
}

SolverWorld::SolverWorld() : btDiscreteDynamicsWorld(&dispatcher, &broadphase, &solver, &configuration) {
  setGravity({0, 0, 0});                       // see AddForces
  setForceUpdateAllAabbs(false);               // the boxes of sleeping bodies don't change
  getDispatchInfo().m_useContinuous = false;   // see Sweeps.cpp for fast bodies
  getDispatchInfo().m_enableSatConvex = true;  // collisions between cars need this
  btContactSolverInfo& info = getSolverInfo();
  info.m_splitImpulsePenetrationThreshold = 0;  // m; bodies with a greater overlap are separated without gaining speed
  info.m_erp2 = .8f;                            // fraction of an overlap that a step removes
  info.m_restitutionVelocityThreshold = 1;      // m/s; otherwise bouncy bodies would tremble while a force presses them down
}

// ---- objects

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
  // Removes the object's contacts, since they refer to its colliders by their former indices.
  broadphase.getOverlappingPairCache()->cleanProxyFromPairs(solid.object.getBroadphaseHandle(), &dispatcher);
  updateSingleAabb(&solid.object);
}

// ---- called in each step

// Optimizing takes long, so it waits until many colliders were added and no more follow.
void SolverWorld::OptimizeTree() {
  constexpr int minAdded = 20;
  constexpr int minWait = 10;  // steps
  if (addedStatics < minAdded) return;
  ++stepsSinceAdded;
  if (stepsSinceAdded < minWait) return;
  broadphase.optimize();
  addedStatics = 0;
}

// The library lets a body sleep once it has been slow for two seconds. For debris, that time passes faster.
void SolverWorld::updateActivationState(btScalar dt) {
  constexpr float debrisSpeedup = 8;
  for (MovingSolid* solid : Solver::Get().MovingSolids())
    if (solid->body.IsDebris() && solid->rigidBody.isActive())
      solid->rigidBody.setDeactivationTime(solid->rigidBody.getDeactivationTime() + (debrisSpeedup - 1) * dt);
  btDiscreteDynamicsWorld::updateActivationState(dt);  // adds dt for all bodies
}

}  // namespace engine::physics
