#include "engine/physics/SolverWorld.h"
#include "engine/physics/BallContacts.h"
#include "engine/physics/MeshContacts.h"

namespace engine::physics {

// Collision groups of the library: static colliders only collide with moving ones.
enum Group { Still = 1, Moving = 2 };

static btDefaultCollisionConstructionInfo PoolSizes() {
  btDefaultCollisionConstructionInfo info;
  info.m_customCollisionAlgorithmMaxElementSize = MeshContacts::PoolSize();
  // Manifolds and algorithms beyond the pools are allocated individually.
  info.m_defaultMaxPersistentManifoldPoolSize = info.m_defaultMaxCollisionAlgorithmPoolSize = 512;
  return info;
}

// Skips pairs at rest, and those whose layers don't collide.
static void Near(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  Solid &a = Solid::Of(pair.m_pProxy0), &b = Solid::Of(pair.m_pProxy1);
  if (!a.object.isActive() && !b.object.isActive()) return;
  for (Solid* one : {&a, &b})
    if (!one->object.isActive()) one->ReadLayers();  // the others have done so at the begin of the step
  if (a.MayCollide(b)) btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

SolverParts::SolverParts() : configuration(PoolSizes()), dispatcher(&configuration) {
  MeshContacts::Register(dispatcher);
  BallContacts::Register(dispatcher);
  dispatcher.setNearCallback(Near);
}

SolverWorld::SolverWorld() : btDiscreteDynamicsWorld(&dispatcher, &broadphase, &solver, &configuration) {
  setGravity({0, 0, 0});  // see AddForces
  setForceUpdateAllAabbs(false);
  getDispatchInfo().m_useContinuous = false;   // see Sweeps.cpp for fast bodies
  getDispatchInfo().m_enableSatConvex = true;  // for collisions between cars
  btContactSolverInfo& info = getSolverInfo();
  info.m_splitImpulsePenetrationThreshold = 0;  // otherwise an overlap of 3 cm would add 0.3 m/s
  info.m_erp2 = .8f;
  info.m_restitutionVelocityThreshold = 1;  // otherwise bouncy bodies would tremble under extra downforce
}

void SolverWorld::AddStatic(StaticSolid& solid) {
  used = true;
  ++added;
  quietSteps = 0;
  solid.still.setCollisionShape(solid.colliders[0]->shape.get());
  addCollisionObject(&solid.still, Still, Moving);
  targets.Add(solid);
}
void SolverWorld::AddMoving(MovingSolid& solid) {
  used = true;
  addRigidBody(&solid.rigid, Moving, Still | Moving);
  targets.BodiesChanged();
}
void SolverWorld::RemoveSolid(Solid& solid) {
  if (solid.moving) {
    removeRigidBody(&solid.moving->rigid);
    targets.BodiesChanged();
  } else {
    removeCollisionObject(&solid.object);
    targets.Remove(static_cast<StaticSolid&>(solid));
  }
}
void SolverWorld::StaticMoved(StaticSolid& solid) {
  updateSingleAabb(&solid.still);
  targets.StaticMoved();
}
void SolverWorld::ShapeChanged(Solid& solid) {
  // Contacts refer to child shapes by index.
  broadphase.getOverlappingPairCache()->cleanProxyFromPairs(solid.object.getBroadphaseHandle(), &dispatcher);
  updateSingleAabb(&solid.object);
}

void SolverWorld::TidyTree() {
  if (added < 20 || ++quietSteps < 10) return;
  broadphase.optimize();
  added = 0;
}

// The library lets a body sleep after it was slow for two seconds; debris sleeps after an eighth of that.
void SolverWorld::updateActivationState(btScalar dt) {
  for (MovingSolid* solid : Solver::Get().Bodies())
    if (solid->body.IsDebris() && solid->rigid.isActive())
      solid->rigid.setDeactivationTime(solid->rigid.getDeactivationTime() + 7 * dt);
  btDiscreteDynamicsWorld::updateActivationState(dt);
}

// ---- contacts

static float Combined(float a, float b, Combine how) {
  switch (how) {
    case Combine::Average: return (a + b) / 2;
    case Combine::Minimum: return std::min(a, b);
    case Combine::Multiply: return a * b;
    default: return std::max(a, b);
  }
}

static void SetSurface(btManifoldPoint& point, const Collider& a, const Collider& b, const btVector3& between) {
  static const PhysicMaterial plain;
  const auto of = [](const Collider& collider) -> const PhysicMaterial& {
    const PhysicMaterial* own = collider.Material().Get();
    return own ? *own : plain;
  };
  const PhysicMaterial &m = of(a), &n = of(b);
  const btVector3 slip = between - point.m_normalWorldOnB * point.m_normalWorldOnB.dot(between);
  const auto friction = slip.length2() > .01f ? &PhysicMaterial::dynamicFriction : &PhysicMaterial::staticFriction;
  point.m_combinedFriction = Combined(m.*friction, n.*friction, std::max(m.frictionCombine, n.frictionCombine));
  point.m_combinedRestitution = Combined(m.bounciness, n.bounciness, std::max(m.bounceCombine, n.bounceCombine));
}

void SolverWorld::solveConstraints(btContactSolverInfo& info) {
  FilterContacts(info.m_timeStep);
  btDiscreteDynamicsWorld::solveConstraints(info);
  for (MovingSolid* solid : Solver::Get().Bodies())
    if (solid->IsDynamic() && solid->rigid.isActive()) solid->Check();
  RecordContacts();
}

// Bodies only push debris aside: a car that drives over it would otherwise press it through the road. A fast body already
// overlaps it deeply at the first contact, where the normal points downwards: then the debris is pushed ahead. False if there
// is no direction to push it in.
static bool PushAside(btManifoldPoint& point, const Solid& a, const Solid& b) {
  const auto isDebris = [](const Solid& solid) { return solid.moving && solid.moving->body.IsDebris(); };
  if (isDebris(a) == isDebris(b) || !(a.moving && b.moving)) return true;
  btVector3& normal = point.m_normalWorldOnB;  // towards a
  if (isDebris(a) ? normal.y() >= 0 : normal.y() <= 0) return true;
  normal.setY(0);
  if (normal.length2() < .01f) {
    constexpr float fast = 10;  // m/s
    normal = (b.moving->rigid.getLinearVelocity() - a.moving->rigid.getLinearVelocity()) * btVector3(1, 0, 1);
    if (normal.length2() < fast * fast) return false;
  }
  normal.normalize();
  return true;
}

void SolverWorld::FilterContacts(float dt) {
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    solid->velocityBefore = solid->rigid.getLinearVelocity();
    solid->spinBefore = solid->rigid.getAngularVelocity();
  }
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& contacts = *dispatcher.getManifoldByIndexInternal(i);
    const Solid &a = Solid::Of(contacts.getBody0()), &b = Solid::Of(contacts.getBody1());
    if (!a.object.isActive() && !b.object.isActive()) continue;
    const bool mayCollide = contacts.getNumContacts() && a.MayCollide(b);
    float maxDepenetration = BT_LARGE_FLOAT;
    for (const MovingSolid* one : {a.moving, b.moving})
      if (one) maxDepenetration = std::min(maxDepenetration, one->body.MaxDepenetrationVelocity());
    for (int k = contacts.getNumContacts(); k--;) {
      btManifoldPoint& point = contacts.getContactPoint(k);
      Collider &one = a.At(point.m_index0), &other = b.At(point.m_index1);
      const bool meet = mayCollide && Solver::CanCollide(one, other), trigger = one.IsTrigger() || other.IsTrigger();
      if (meet && trigger && point.getDistance() <= 0) Solver::Get().Record(one, other, point, true);
      if (!meet || trigger || !PushAside(point, a, b)) {
        contacts.removeContactPoint(k);
        continue;
      }
      SetSurface(point, one, other, a.VelocityAt(point.getPositionWorldOnB()) - b.VelocityAt(point.getPositionWorldOnB()));
      point.setDistance(std::max(point.getDistance(), -maxDepenetration * dt / getSolverInfo().m_erp2));
    }
  }
}

void SolverWorld::RecordContacts() {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& contacts = *dispatcher.getManifoldByIndexInternal(i);
    const Solid &a = Solid::Of(contacts.getBody0()), &b = Solid::Of(contacts.getBody1());
    if (!a.object.isActive() && !b.object.isActive()) continue;
    for (int k = 0; k < contacts.getNumContacts(); ++k) {
      const btManifoldPoint& point = contacts.getContactPoint(k);
      if (point.getDistance() > 0 && point.m_appliedImpulse <= 0) continue;
      Solver::Get().Record(a.At(point.m_index0), b.At(point.m_index1), point, false);
    }
  }
}

}  // namespace engine::physics
