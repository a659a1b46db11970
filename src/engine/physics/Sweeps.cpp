// Continuous collision detection, as a part of SolverWorld's simulation step. A body that is fast enough to pass through a wall or
// far into it within a step is swept along its path, and moves towards the wall only until it touches it. The body keeps its
// velocity, so the next step finds a regular contact with the full impact. The movement along the wall continues: otherwise a car
// that grazes a wall would visibly stand still for some steps. A "wall" is any collider without a dynamic body, also the ground.
#include "engine/physics/Casts.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/SolverWorld.h"

namespace engine::physics {

static constexpr float minSweepDistance = .2f;  // m per step; the paths of faster bodies are checked for obstacles
static constexpr float minContinuousDistance = minSweepDistance / 20;  // m per step; the same for bodies with IsContinuous
// Cosine of the angle between the motion and the opposite of the surface's normal. Below it, the body only grazes the surface and
// isn't stopped.
static constexpr float minStoppingCosine = .05f;

static float DistancePerStep(const MovingSolid& solid, float dt) { return solid.rigidBody.getLinearVelocity().length() * dt; }

static bool IsFast(const MovingSolid& solid, float dt) {
  const float minDistance = solid.body.IsContinuous() ? minContinuousDistance : minSweepDistance;
  return solid.rigidBody.isActive() && DistancePerStep(solid, dt) >= minDistance;
}

// Finds the first wall on a body's path. The shape cast may miss long, thin triangles, so a ray from the shape's centre is cast as
// well: if it hits a triangle, the shape stops at the triangle's plane. For debris the ray is enough.
static CastHit FindWall(const MovingSolid& solid, const btVector3& motion) {
  const MovingSolid::Core& core = *solid.core;
  const btTransform from = solid.rigidBody.getWorldTransform() * core.transform;
  const CastFilter filter{.mover = core.collider};
  const CastHit hit = solid.body.IsDebris() ? CastHit() : CastShape({*core.shape, from, motion, minStoppingCosine}, filter);

  const btVector3 center = from * core.center;
  CastHit rayHit = CastRay(center, center + motion, filter);
  if (!rayHit.collider) return hit;
  const float approach = -rayHit.normal.dot(motion);  // m; how far the motion leads towards the surface
  const bool isGrazing = approach <= minStoppingCosine * motion.length();
  if (isGrazing) return hit;

  // The front of the shape reaches the plane earlier than its centre does.
  const btVector3 front = FurthestPoint(*core.shape, from, -rayHit.normal);
  const float leadFraction = (center - front).dot(rayHit.normal) / approach;
  rayHit.fraction = std::max(0.f, rayHit.fraction - leadFraction);
  return rayHit.fraction < hit.fraction ? rayHit : hit;
}

// Removes the part of the motion that leads into walls. Does so for up to three walls, as in a corner; a fourth wall stops the
// body. hit: where the motion reaches the first wall
static void SlideAlong(MovingSolid& solid, CastHit hit) {
  constexpr int maxWalls = 3;
  constexpr float fullMotion = .99f;  // a shortened motion ends exactly at the wall, so a hit at its very end doesn't count
  for (int wallCount = 0; hit.fraction < fullMotion && wallCount < maxWalls; ++wallCount) {
    const float blockedFraction = 1 - hit.fraction;
    solid.motion -= hit.normal * (blockedFraction * hit.normal.dot(solid.motion));
    hit = FindWall(solid, solid.motion);
  }
  solid.motion *= hit.fraction;  // keeps the remaining motion, unless another wall is in the way
}

// ---- static colliders

// Returns true if one of these contacts has removed the body's speed towards the wall that the sweep has hit.
static bool HasContact(const btPersistentManifold& manifold, const MovingSolid& solid, const CastHit& wall) {
  constexpr float minCosine = .7f;  // cosine between the normals of contact and wall
  const bool isFirst = manifold.getBody0() == &solid.rigidBody;
  const Solid& other = Solid::Of(isFirst ? manifold.getBody1() : manifold.getBody0());
  for (int i = 0; i < manifold.getNumContacts(); ++i) {
    const btManifoldPoint& point = manifold.getContactPoint(i);
    const btVector3 normal = isFirst ? point.m_normalWorldOnB : -point.m_normalWorldOnB;  // towards the body
    const Collider& touched = other.ColliderAt(isFirst ? point.m_index1 : point.m_index0);
    if (&touched == wall.collider && point.m_appliedImpulse > 0 && normal.dot(wall.normal) > minCosine) return true;
  }
  return false;
}

static bool HasContact(btDispatcher& dispatcher, const MovingSolid& solid, const CastHit& wall) {
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const bool isOfBody = manifold.getBody0() == &solid.rigidBody || manifold.getBody1() == &solid.rigidBody;
    if (isOfBody && HasContact(manifold, solid, wall)) return true;
  }
  return false;
}

// Stops a body that hits an edge, by an impulse, since edges create no contacts.
static void StopAtEdge(MovingSolid& solid, const CastHit& edge) {
  const btVector3 arm = edge.point - solid.rigidBody.getCenterOfMassPosition();
  const float speed = solid.VelocityAt(edge.point).dot(edge.normal);
  if (speed >= 0) return;  // the body already moves away from the edge
  const float impulse = -speed / solid.rigidBody.computeImpulseDenominator(edge.point, edge.normal);
  solid.rigidBody.applyImpulse(edge.normal * impulse, arm);
}

static void SweepAgainstWalls(btDispatcher& dispatcher, MovingSolid& solid) {
  const CastHit hit = FindWall(solid, solid.motion);
  if (!hit.collider) {
    solid.stepsStoppedByWall = 0;
    return;
  }
  SlideAlong(solid, hit);
  ++solid.stepsStoppedByWall;
  const bool hadTimeForContact = solid.stepsStoppedByWall >= 2;  // contacts arise in the step after the sweep
  if (hadTimeForContact && !HasContact(dispatcher, solid, hit)) StopAtEdge(solid, hit);
}

// ---- other bodies

namespace {
struct SweptBody {  // what CanStopEachOther needs, copied into one array, since all pairs are tested
  MovingSolid* solid;
  btVector3 center;  // centre of mass
  float mass;
  float radius;
};
}  // namespace

// Returns the bodies that can stop others.
static std::vector<SweptBody> CollectSweptBodies() {
  std::vector<SweptBody> bodies;
  for (MovingSolid* solid : Solver::Get().MovingSolids()) {
    if (!solid->CanBeSwept() || solid->body.IsDebris()) continue;
    bodies.push_back({
        .solid = solid,
        .center = solid->rigidBody.getCenterOfMassPosition(),
        .mass = solid->body.Mass(),
        .radius = solid->radius,
    });
  }
  return bodies;
}

// Returns true if the bodies are close to each other, and neither is much lighter than the other. approach: distance in m by which
// they can approach each other in this step
static bool CanStopEachOther(const SweptBody& a, const SweptBody& b, float approach) {
  constexpr float minMassRatio = 1 / 8.f;  // fraction of the other's mass
  const float reach = a.radius + b.radius + approach;
  return a.mass >= b.mass * minMassRatio && b.mass >= a.mass * minMassRatio && a.center.distance2(b.center) <= reach * reach;
}

// Returns true if the bodies approach each other fast enough to collide in this step.
static bool MayMeet(const MovingSolid& solid, const MovingSolid& other, const btVector3& relativeMotion) {
  const btVector3 offset = other.rigidBody.getCenterOfMassPosition() - solid.rigidBody.getCenterOfMassPosition();
  const float distance = relativeMotion.length();
  const float reach = solid.radius + other.radius + distance;
  return distance >= minSweepDistance && offset.length2() <= reach * reach && offset.dot(relativeMotion) > 0 &&
      Solver::CanCollide(*solid.core->collider, *other.core->collider);
}

static CastHit FindHit(const MovingSolid& solid, const MovingSolid& other, const btVector3& relativeMotion) {
  const CastTarget target(other, other.IndexOf(*other.core->collider));
  const btTransform from = solid.rigidBody.getWorldTransform() * solid.core->transform;
  CastHit hit;
  CastShapeAtCollider(target, {*solid.core->shape, from, relativeMotion, minStoppingCosine}, hit);
  return hit;
}

// Stops two bodies from moving into each other. Otherwise, cars that race towards each other would overlap so far that the
// contact's direction is arbitrary.
static void SweepAgainstBody(MovingSolid& solid, MovingSolid& other) {
  const btVector3 relativeMotion = solid.motion - other.motion;
  if (!MayMeet(solid, other, relativeMotion)) return;
  const CastHit hit = FindHit(solid, other, relativeMotion);
  if (!hit.collider) return;

  // Two corners can meet without a contact. So that the bodies don't get stuck at full speed, they may move on after some steps.
  // They still count as stopped then: otherwise, the next step would stop them again.
  solid.isStoppedByBody = other.isStoppedByBody = true;
  constexpr int maxStoppedSteps = 3;
  if (solid.stepsStoppedByBody >= maxStoppedSteps && other.stepsStoppedByBody >= maxStoppedSteps) return;

  // From the point of contact on, they move together: each gives way in proportion to the other's mass.
  const float overlap = (hit.fraction - 1) * hit.normal.dot(relativeMotion);  // m; the approach that remains after the contact
  const btVector3 excess = hit.normal * (overlap / (solid.body.Mass() + other.body.Mass()));
  solid.motion += excess * other.body.Mass();
  other.motion -= excess * solid.body.Mass();
  // One of the bodies may now move towards a wall.
  for (MovingSolid* moved : {&solid, &other}) SlideAlong(*moved, FindWall(*moved, moved->motion));
}

// ---- the step

// Sets the motion that the body's velocity demands, and counts the steps in which it was stopped.
static void BeginSweep(MovingSolid& solid, float dt) {
  solid.motion = solid.rigidBody.getLinearVelocity() * dt;
  solid.stepsStoppedByBody = solid.isStoppedByBody ? solid.stepsStoppedByBody + 1 : 0;
  solid.isStoppedByBody = false;
  if (!IsFast(solid, dt)) solid.stepsStoppedByWall = 0;
}

// Shortens the motion of fast bodies, so that they stop at walls and at each other.
static void SweepFastBodies(btDispatcher& dispatcher, float dt) {
  // Debris only stops at walls.
  for (MovingSolid* solid : Solver::Get().MovingSolids())
    if (solid->body.IsDebris() && solid->CanBeSwept() && IsFast(*solid, dt)) SweepAgainstWalls(dispatcher, *solid);

  const std::vector<SweptBody> bodies = CollectSweptBodies();
  float maxDistance = 0;  // how far the fastest body moves
  for (const SweptBody& body : bodies) maxDistance = std::max(maxDistance, DistancePerStep(*body.solid, dt));
  for (const SweptBody& body : bodies) {
    if (!IsFast(*body.solid, dt)) continue;
    SweepAgainstWalls(dispatcher, *body.solid);
    const float maxApproach = DistancePerStep(*body.solid, dt) + maxDistance;
    for (const SweptBody& other : bodies)
      if (&other != &body && CanStopEachOther(body, other, maxApproach)) SweepAgainstBody(*body.solid, *other.solid);
  }
}

void SolverWorld::integrateTransforms(btScalar dt) {
  for (MovingSolid* solid : Solver::Get().MovingSolids()) BeginSweep(*solid, dt);
  SweepFastBodies(dispatcher, dt);

  // The library moves bodies by their velocity, so bodies with a shortened motion temporarily get a lower velocity.
  struct SlowedBody {
    btRigidBody& body;
    btVector3 fullVelocity;
  };
  std::vector<SlowedBody> slowedBodies;
  for (MovingSolid* solid : Solver::Get().MovingSolids()) {
    const btVector3 velocity = solid->rigidBody.getLinearVelocity();
    const bool isUnchanged = solid->motion == velocity * dt;  // no sweep has shortened the motion that BeginSweep has set
    if (isUnchanged) continue;
    slowedBodies.push_back({.body = solid->rigidBody, .fullVelocity = velocity});
    solid->rigidBody.setLinearVelocity(solid->motion / dt);
  }
  btDiscreteDynamicsWorld::integrateTransforms(dt);
  for (const SlowedBody& slowed : slowedBodies) slowed.body.setLinearVelocity(slowed.fullVelocity);
}

}  // namespace engine::physics
