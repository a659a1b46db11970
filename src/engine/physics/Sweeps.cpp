#include "engine/physics/Casts.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/SolverWorld.h"

// Continuous collision detection. A body that is fast enough to pass through a wall or far into it within a step is swept along its
// path, and moves towards the wall only until it touches it. The body keeps its velocity, so the next step finds a regular contact
// with the full impact. The movement along the wall continues: otherwise a car that grazes a wall would visibly stand still for
// some steps.
namespace engine::physics {

static constexpr float minSweepDistance = .2f;  // m per step; the paths of faster bodies are checked for obstacles
static constexpr float minContinuousDistance = minSweepDistance / 20;  // m per step; the same for bodies with IsContinuous
// Cosine of the angle between the motion and the opposite of the surface's normal. Below it, the body only grazes the surface and
// isn't stopped.
static constexpr float minStoppingCosine = .05f;

// Returns true if the bodies are close enough to stop each other, and neither is much lighter than the other. distance: how far
// they can approach each other in this step, in m
bool SolverWorld::SweptBody::MayStop(const SweptBody& other, float distance) const {
  constexpr float minMassRatio = 1 / 8.f;  // fraction of the other's mass
  const float reach = radius + other.radius + distance;
  return mass >= other.mass * minMassRatio && other.mass >= mass * minMassRatio && center.distance2(other.center) <= reach * reach;
}

static bool IsFast(const MovingSolid& solid, float dt) {
  const float minDistance = solid.body.IsContinuous() ? minContinuousDistance : minSweepDistance;
  return solid.rigidBody.isActive() && solid.rigidBody.getLinearVelocity().length() * dt >= minDistance;
}

// Resets the sweep state of all bodies, and collects those that can stop others.
void SolverWorld::BeginSweeps(float dt) {
  sweptBodies.clear();
  maxSweptDistance = 0;
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    solid->motion = solid->rigidBody.getLinearVelocity() * dt;
    solid->stepsStoppedByBody = solid->isStoppedByBody ? solid->stepsStoppedByBody + 1 : 0;
    solid->isStoppedByBody = false;
    if (!IsFast(*solid, dt)) solid->stepsStoppedByWall = 0;
    if (!solid->CanBeSwept() || solid->body.IsDebris()) continue;
    sweptBodies.push_back({
        .solid = solid,
        .center = solid->rigidBody.getCenterOfMassPosition(),
        .mass = solid->body.Mass(),
        .radius = solid->radius,
    });
    maxSweptDistance = std::max(maxSweptDistance, solid->rigidBody.getLinearVelocity().length() * dt);
  }
}

// Shortens the motion of fast bodies, so that they stop at walls and at each other.
void SolverWorld::SweepAll(float dt) {
  for (MovingSolid* solid : Solver::Get().Bodies())
    if (solid->body.IsDebris() && solid->CanBeSwept() && IsFast(*solid, dt)) SweepAgainstStatic(*solid);
  for (const SweptBody& one : sweptBodies) {
    MovingSolid& solid = *one.solid;
    if (!IsFast(solid, dt)) continue;
    SweepAgainstStatic(solid);
    const float distance = solid.rigidBody.getLinearVelocity().length() * dt;
    for (const SweptBody& other : sweptBodies)
      // The other body may move, too: at most as far as the fastest one, maxSweptDistance.
      if (&other != &one && one.MayStop(other, distance + maxSweptDistance)) SweepAgainstMoving(solid, *other.solid);
  }
}

void SolverWorld::integrateTransforms(btScalar dt) {
  BeginSweeps(dt);
  SweepAll(dt);
  // The library moves bodies by their velocity, so bodies with a shortened motion temporarily get a lower velocity.
  shortenedMotions.clear();
  for (MovingSolid* solid : Solver::Get().Bodies()) {
    const btVector3 velocity = solid->rigidBody.getLinearVelocity();
    const bool isUnchanged = solid->motion == velocity * dt;  // exactly as BeginSweeps has set it
    if (isUnchanged) continue;
    shortenedMotions.push_back({.solid = solid, .fullVelocity = velocity});
    solid->rigidBody.setLinearVelocity(solid->motion / dt);
  }
  btDiscreteDynamicsWorld::integrateTransforms(dt);
  for (const ShortenedMotion& shortened : shortenedMotions) shortened.solid->rigidBody.setLinearVelocity(shortened.fullVelocity);
}

// Finds where a moving body hits a surface. The shape cast may miss long, thin triangles, so a ray from the shape's centre is cast
// as well: if it hits a triangle, the shape stops at the triangle's plane. For debris the ray is enough.
static CastHit Sweep(const MovingSolid& solid, const btVector3& motion) {
  const btTransform from = solid.rigidBody.getWorldTransform() * solid.coreTransform;
  const CastFilter filter{.mover = solid.coreCollider, .minCosine = minStoppingCosine};
  CastHit hit = solid.body.IsDebris() ? CastHit() : CastShape(*solid.core, from, motion, filter);
  const btVector3 center = from * solid.coreCenter;
  const CastHit ray = CastRay(center, center + motion, filter);
  if (!ray.collider) return hit;
  const float approach = -ray.normal.dot(motion);  // m; how far the motion leads towards the surface
  const bool isGrazing = approach <= minStoppingCosine * motion.length();
  if (isGrazing) return hit;
  // The front of the shape reaches the plane earlier than its centre does.
  const btVector3 foremost = FurthestPoint(*solid.core, from, -ray.normal);
  const float leadFraction = (center - foremost).dot(ray.normal) / approach;
  const float fraction = std::max(0.f, ray.fraction - leadFraction);
  if (fraction < hit.fraction) {
    hit = ray;
    hit.fraction = fraction;
  }
  return hit;
}

// Removes the part of the movement that leads into surfaces. Does so for up to three surfaces, as in a corner; a fourth surface
// stops the body.
static void SlideAlong(MovingSolid& solid, CastHit hit) {
  constexpr int maxSurfaces = 3;
  constexpr float fullMotion = .99f;  // a shortened motion ends exactly at the surface, so a hit at its very end doesn't count
  for (int surfaceCount = 0; hit.fraction < fullMotion && surfaceCount < maxSurfaces; ++surfaceCount) {
    const float blockedFraction = 1 - hit.fraction;
    solid.motion -= hit.normal * (blockedFraction * hit.normal.dot(solid.motion));
    hit = Sweep(solid, solid.motion);
  }
  solid.motion *= hit.fraction;  // all of it, unless another surface is in the way
}

// Returns true if a contact in this step has already removed the speed towards the surface that stops the body.
static bool HasContact(btDispatcher& dispatcher, const MovingSolid& solid, const CastHit& hit) {
  constexpr float minCosine = .7f;  // cosine between the two normals
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
    const bool isFirst = manifold.getBody0() == &solid.rigidBody;
    if (!isFirst && manifold.getBody1() != &solid.rigidBody) continue;
    const Solid& other = Solid::Of(isFirst ? manifold.getBody1() : manifold.getBody0());
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      const btVector3 normal = isFirst ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
      const Collider& touched = other.ColliderAt(isFirst ? point.m_index1 : point.m_index0);
      if (&touched == hit.collider && point.m_appliedImpulse > 0 && normal.dot(hit.normal) > minCosine) return true;
    }
  }
  return false;
}

void SolverWorld::SweepAgainstStatic(MovingSolid& solid) {
  const CastHit hit = Sweep(solid, solid.motion);
  if (!hit.collider) {
    solid.stepsStoppedByWall = 0;
    return;
  }
  SlideAlong(solid, hit);
  ++solid.stepsStoppedByWall;
  const bool hadTimeForContact = solid.stepsStoppedByWall >= 2;  // contacts arise in the step after the sweep
  if (hadTimeForContact && !HasContact(dispatcher, solid, hit)) StopAtEdge(solid, hit);
}

// Stops a body that hits an edge, by an impulse, since edges create no contacts.
void SolverWorld::StopAtEdge(MovingSolid& solid, const CastHit& hit) {
  const btVector3 arm = hit.point - solid.rigidBody.getCenterOfMassPosition();
  const float speed = solid.VelocityAt(hit.point).dot(hit.normal);
  if (speed >= 0) return;  // the body already moves away from the edge
  const float impulse = -speed / solid.rigidBody.computeImpulseDenominator(hit.point, hit.normal);
  solid.rigidBody.applyImpulse(hit.normal * impulse, arm);
}

// Returns true if the bodies are close enough to collide in this step, and approach each other fast.
static bool MayMeet(const MovingSolid& solid, const MovingSolid& other, const btVector3& relativeMotion) {
  const btVector3 offset = other.rigidBody.getCenterOfMassPosition() - solid.rigidBody.getCenterOfMassPosition();
  const float distance = relativeMotion.length();
  const float reach = solid.radius + other.radius + distance;
  return distance >= minSweepDistance && offset.length2() <= reach * reach && offset.dot(relativeMotion) > 0 &&
      Solver::CanCollide(*solid.coreCollider, *other.coreCollider);
}

// Stops two bodies from moving into each other. Otherwise, cars that race towards each other would overlap so far that the
// contact's direction is arbitrary. If the simulation finds no contact, as between two corners, the bodies may move on after some
// steps. Otherwise, they would be stuck at full speed.
void SolverWorld::SweepAgainstMoving(MovingSolid& solid, MovingSolid& other) {
  const btVector3 motion = solid.motion - other.motion;  // motion relative to the other body
  if (!MayMeet(solid, other, motion)) return;
  const int child = other.IndexOf(*other.coreCollider);
  CastHit hit;
  CastShapeAtCollider({other, child, other.TransformOf(child)}, *solid.core,
      solid.rigidBody.getWorldTransform() * solid.coreTransform, motion, minStoppingCosine, hit);
  if (!hit.collider) return;

  // Also set if the function returns below: otherwise, the count of stopped steps would restart, and two bodies that have been
  // allowed to move on would be stopped again in the next step.
  solid.isStoppedByBody = other.isStoppedByBody = true;
  constexpr int maxStoppedSteps = 3;
  if (solid.stepsStoppedByBody >= maxStoppedSteps && other.stepsStoppedByBody >= maxStoppedSteps) return;

  // From the point of contact on, they move together: each gives way in proportion to the other's mass.
  const float overlap = (hit.fraction - 1) * hit.normal.dot(motion);  // m; the approach that remains after the contact
  const btVector3 excess = hit.normal * (overlap / (solid.body.Mass() + other.body.Mass()));
  solid.motion += excess * other.body.Mass();
  other.motion -= excess * solid.body.Mass();
  // One of the bodies may now move towards a wall, so both are swept against static colliders again.
  for (MovingSolid* one : {&solid, &other}) SlideAlong(*one, Sweep(*one, one->motion));
}

}  // namespace engine::physics
