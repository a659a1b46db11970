// How SolverWorld prepares the contacts for the library's solver, and records them afterwards. The library keeps the contact points
// of two objects, a and b, in a "manifold".
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

// ---- surfaces

static const PhysicMaterial& MaterialOf(const Collider& collider) {
  static const PhysicMaterial defaultMaterial;
  const PhysicMaterial* own = collider.Material().Get();
  return own ? *own : defaultMaterial;
}

static float Combined(float a, float b, Combine mode) {
  switch (mode) {
    case Combine::Average: return (a + b) / 2;
    case Combine::Minimum: return std::min(a, b);
    case Combine::Multiply: return a * b;
    case Combine::Maximum: break;
  }
  return std::max(a, b);
}

// Sets how much the surfaces brake each other and bounce.
static void SetSurface(
    btManifoldPoint& point, const PhysicMaterial& a, const PhysicMaterial& b, const btVector3& relativeVelocity) {
  const btVector3& normal = point.m_normalWorldOnB;
  const btVector3 slidingVelocity = relativeVelocity - normal * normal.dot(relativeVelocity);
  constexpr float minSlidingSquare = .01f;  // square of 0.1 m/s
  const bool isSliding = slidingVelocity.length2() > minSlidingSquare;
  const float frictionA = isSliding ? a.dynamicFriction : a.staticFriction;
  const float frictionB = isSliding ? b.dynamicFriction : b.staticFriction;
  // If the materials have different settings, the later enumerator of Combine applies.
  point.m_combinedFriction = Combined(frictionA, frictionB, std::max(a.frictionCombine, b.frictionCombine));
  point.m_combinedRestitution = Combined(a.bounciness, b.bounciness, std::max(a.bounceCombine, b.bounceCombine));
}

// ---- debris

static bool IsDebris(const Solid& solid) { return solid.moving && solid.moving->body.IsDebris(); }

// Keeps other bodies from pressing debris into the road: a contact that would push debris down pushes it sideways instead. Returns
// false if the contact has to be removed, since it has no sideways direction.
static bool PushDebrisSideways(btManifoldPoint& point, const Solid& a, const Solid& b) {
  const bool isOneDebris = IsDebris(a) != IsDebris(b);
  if (!isOneDebris || !a.moving || !b.moving) return true;

  btVector3& normal = point.m_normalWorldOnB;                 // unit length, from b towards a
  const float lift = IsDebris(a) ? normal.y() : -normal.y();  // above 0 if the contact pushes the debris upwards
  if (lift >= 0) return true;

  normal.setY(0);
  const bool wasVertical = normal.length2() < .01f;  // the normal differed from the vertical by 6° at most
  if (wasVertical) {
    // The other body is above the debris. If it is fast, it pushes the debris ahead.
    constexpr float minSpeed = 10;  // m/s
    const btVector3 motion = b.moving->rigidBody.getLinearVelocity() - a.moving->rigidBody.getLinearVelocity();
    normal = motion * btVector3(1, 0, 1);
    if (normal.length2() < minSpeed * minSpeed) return false;
  }
  normal.normalize();
  return true;
}

// ---- before and after the solver

// Returns false if the solver mustn't separate the two colliders: they ignore each other, or one of them is a trigger. Contacts
// with triggers are only recorded.
static bool PrepareContact(btManifoldPoint& point, const Solid& a, const Solid& b) {
  Collider& colliderA = a.ColliderAt(point.m_index0);
  Collider& colliderB = b.ColliderAt(point.m_index1);
  if (!Solver::CanCollide(colliderA, colliderB)) return false;
  if (colliderA.IsTrigger() || colliderB.IsTrigger()) {
    if (point.getDistance() <= 0) Solver::Get().contacts.Record(colliderA, colliderB, point);
    return false;
  }
  if (!PushDebrisSideways(point, a, b)) return false;
  const btVector3 position = point.getPositionWorldOnB();
  SetSurface(point, MaterialOf(colliderA), MaterialOf(colliderB), a.VelocityAt(position) - b.VelocityAt(position));
  return true;
}

// Returns the greatest overlap, in m, that the solver may see. In a step, it removes the fraction m_erp2 of an overlap, which must
// not separate the bodies faster than they allow.
static float MaxOverlap(const Solid& a, const Solid& b, const btContactSolverInfo& info) {
  float maxSpeed = BT_LARGE_FLOAT;
  for (const MovingSolid* solid : {a.moving, b.moving})
    if (solid) maxSpeed = std::min(maxSpeed, solid->body.MaxDepenetrationVelocity());
  return maxSpeed * info.m_timeStep / info.m_erp2;
}

// Removes the contacts that the solver must ignore, and prepares the others.
static void PrepareContacts(btPersistentManifold& manifold, const Solid& a, const Solid& b, const btContactSolverInfo& info) {
  const float maxOverlap = MaxOverlap(a, b, info);
  const bool mayCollide = a.MayCollide(b);
  for (int i = manifold.getNumContacts() - 1; i >= 0; --i) {  // backwards, since contacts are removed
    btManifoldPoint& point = manifold.getContactPoint(i);
    if (mayCollide && PrepareContact(point, a, b)) point.setDistance(std::max(point.getDistance(), -maxOverlap));
    else manifold.removeContactPoint(i);
  }
}

static void RecordContacts(const btPersistentManifold& manifold, const Solid& a, const Solid& b) {
  for (int i = 0; i < manifold.getNumContacts(); ++i) {
    const btManifoldPoint& point = manifold.getContactPoint(i);
    const bool isTouching = point.getDistance() <= 0 || point.m_appliedImpulse > 0;  // otherwise, the objects are only near
    if (isTouching) Solver::Get().contacts.Record(a.ColliderAt(point.m_index0), b.ColliderAt(point.m_index1), point);
  }
}

// Calls `visit` for the contacts of each two objects, unless both are at rest.
template <class Visit> static void ForEachManifold(btDispatcher& dispatcher, Visit visit) {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const Solid& a = Solid::Of(manifold.getBody0());
    const Solid& b = Solid::Of(manifold.getBody1());
    const bool isAnyActive = a.object.isActive() || b.object.isActive();
    if (isAnyActive && manifold.getNumContacts() > 0) visit(manifold, a, b);
  }
}

void SolverWorld::solveConstraints(btContactSolverInfo& info) {
  for (MovingSolid* solid : Solver::Get().MovingSolids()) {
    solid->velocityBefore = solid->rigidBody.getLinearVelocity();
    solid->angularVelocityBefore = solid->rigidBody.getAngularVelocity();
  }
  ForEachManifold(
      dispatcher, [&](btPersistentManifold& manifold, const Solid& a, const Solid& b) { PrepareContacts(manifold, a, b, info); });
  btDiscreteDynamicsWorld::solveConstraints(info);
  for (MovingSolid* solid : Solver::Get().MovingSolids())
    if (solid->IsDynamic() && solid->rigidBody.isActive()) solid->LimitVelocities();
  ForEachManifold(dispatcher, RecordContacts);
}

}  // namespace engine::physics
