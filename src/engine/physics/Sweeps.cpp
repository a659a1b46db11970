#include "engine/physics/Casts.h"
#include "engine/physics/SolverWorld.h"

// Continuous collision detection. A body that is fast enough to pass through a wall or far into it within a step is swept along its
// way, and moves towards the wall only until it touches it. The next step finds a regular contact there, at full speed. The
// movement along the wall continues: otherwise a car that grazes a wall would visibly stand still for some steps.
namespace engine::physics {

static constexpr float Far = .2f;  // m per step; faster bodies are swept

static constexpr float MinCosine = .05f;  // grazing a surface doesn't count as a hit

// A much lighter body doesn't stop another one.
bool SolverWorld::Swept::MayStop(const Swept& other, float distance) const {
  constexpr float light = 1 / 8.f;  // share of the other's mass
  const float reach = radius + other.radius + distance;
  return mass >= other.mass * light && other.mass >= mass * light && center.distance2(other.center) <= reach * reach;
}

static bool IsFast(const MovingSolid& solid, float dt) {
  return solid.rigid.isActive() && solid.rigid.getLinearVelocity().length() * dt >= (solid.body.IsContinuous() ? Far / 20 : Far);
}

void SolverWorld::integrateTransforms(btScalar dt) {
  const auto& bodies = Solver::Get().Bodies();
  swept.clear();
  float fastest = 0;  // m in this step
  for (MovingSolid* solid : bodies) {
    solid->way = solid->rigid.getLinearVelocity() * dt;
    solid->blockedSteps = std::exchange(solid->isBlocked, false) ? solid->blockedSteps + 1 : 0;
    if (!solid->CanBeSwept() || solid->body.IsDebris()) continue;
    swept.push_back({solid, solid->rigid.getCenterOfMassPosition(), solid->body.Mass(), solid->radius});
    fastest = std::max(fastest, solid->rigid.getLinearVelocity().length() * dt);
  }
  for (MovingSolid* solid : bodies)
    if (solid->body.IsDebris() && solid->CanBeSwept() && IsFast(*solid, dt)) SweepAgainstStatic(*solid);
  for (const Swept& one : swept) {
    MovingSolid& solid = *one.solid;
    if (!IsFast(solid, dt)) continue;
    SweepAgainstStatic(solid);
    const float distance = solid.rigid.getLinearVelocity().length() * dt;
    for (const Swept& other : swept)
      if (&other != &one && one.MayStop(other, distance + fastest)) SweepAgainstMoving(solid, *other.solid);
  }

  cut.clear();
  for (MovingSolid* solid : bodies) {
    const btVector3 velocity = solid->rigid.getLinearVelocity();
    if (solid->way == velocity * dt) continue;
    cut.push_back({solid, velocity});
    solid->rigid.setLinearVelocity(solid->way / dt);
  }
  btDiscreteDynamicsWorld::integrateTransforms(dt);
  for (const Cut& c : cut) c.solid->rigid.setLinearVelocity(c.velocity);
}

// The shape cast may miss triangles that are long and thin. A ray from the centre of the shape never does: then the shape stops at
// the plane of that triangle. For debris the ray is enough.
static CastHit Sweep(const MovingSolid& solid, const btVector3& way) {
  const btTransform from = solid.rigid.getWorldTransform() * solid.coreAt;
  const CastFilter filter{.mover = solid.coreOf, .minCosine = MinCosine};
  CastHit hit = solid.body.IsDebris() ? CastHit() : CastShape(*solid.core, from, way, filter);
  const btVector3 middle = from * solid.coreMiddle;
  const CastHit ray = CastRay(middle, middle + way, filter);
  const float towards = ray.collider ? -ray.normal.dot(way) : 0;
  if (towards <= MinCosine * way.length()) return hit;
  const btVector3 foremost = from * solid.core->localGetSupportingVertex(-ray.normal * from.getBasis());
  const float fraction = std::max(0.f, ray.fraction - (middle - foremost).dot(ray.normal) / towards);
  if (fraction < hit.fraction) {
    hit = ray;
    hit.fraction = fraction;
  }
  return hit;
}

// Removes the part of the movement that leads into surfaces, of which a corner has up to three; the body stops at any further one.
static void LeadAlong(MovingSolid& solid, CastHit hit) {
  constexpr float fullWay = .99f;
  for (int surfaces = 0; hit.fraction < fullWay && surfaces < 3; ++surfaces) {
    solid.way -= hit.normal * ((1 - hit.fraction) * hit.normal.dot(solid.way));
    hit = Sweep(solid, solid.way);
  }
  solid.way *= hit.fraction;
}

// True if a contact in this step has already removed the speed towards the surface that stops the body.
static bool HasContact(btDispatcher& dispatcher, const MovingSolid& solid, const CastHit& hit) {
  constexpr float alike = .7f;  // cosine between the two normals
  for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& contacts = *dispatcher.getManifoldByIndexInternal(i);
    const bool isFirst = contacts.getBody0() == &solid.rigid;
    if (!isFirst && contacts.getBody1() != &solid.rigid) continue;
    const Solid& other = Solid::Of(isFirst ? contacts.getBody1() : contacts.getBody0());
    for (int k = 0; k < contacts.getNumContacts(); ++k) {
      const btManifoldPoint& point = contacts.getContactPoint(k);
      const btVector3 normal = isFirst ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
      if (point.m_appliedImpulse > 0 && &other.At(isFirst ? point.m_index1 : point.m_index0) == hit.collider &&
          normal.dot(hit.normal) > alike)
        return true;
    }
  }
  return false;
}

void SolverWorld::SweepAgainstStatic(MovingSolid& solid) {
  const CastHit hit = Sweep(solid, solid.way);
  if (!hit.collider) {
    solid.held = 0;
    return;
  }
  LeadAlong(solid, hit);
  if (++solid.held < 2 || HasContact(dispatcher, solid, hit)) return;
  // Edges create no contacts, so this impulse stops the body.
  const btVector3 arm = hit.point - solid.rigid.getCenterOfMassPosition();
  const float speed = solid.VelocityAt(hit.point).dot(hit.normal);
  if (speed < 0)
    solid.rigid.applyImpulse(hit.normal * (-speed / solid.rigid.computeImpulseDenominator(hit.point, hit.normal)), arm);
}

// Cars that race towards each other would overlap so far that the contact's direction is arbitrary. So they stop where they touch.
// If no contact arises there, corner to corner, they move on after some steps: otherwise both would be stuck at full speed.
void SolverWorld::SweepAgainstMoving(MovingSolid& solid, MovingSolid& other) {
  const btVector3 way = solid.way - other.way;
  const btVector3 between = other.rigid.getCenterOfMassPosition() - solid.rigid.getCenterOfMassPosition();
  const float distance = way.length(), reach = solid.radius + other.radius;
  if (distance < Far || between.length2() > (reach + distance) * (reach + distance) || between.dot(way) <= 0 ||
      !Solver::CanCollide(*solid.coreOf, *other.coreOf))
    return;
  const int child = other.ChildOf(*other.coreOf);
  CastHit hit;
  CastShapeAt(other, child, other.PlaceOf(child), *solid.core, solid.rigid.getWorldTransform() * solid.coreAt, way, MinCosine, hit);
  if (!hit.collider) return;
  constexpr int maxBlockedSteps = 3;
  solid.isBlocked = other.isBlocked = true;
  if (solid.blockedSteps >= maxBlockedSteps && other.blockedSteps >= maxBlockedSteps) return;
  // From that point on they move together, the lighter one more like the other.
  const btVector3 tooFar = hit.normal * ((hit.fraction - 1) * hit.normal.dot(way) / (solid.body.Mass() + other.body.Mass()));
  solid.way += tooFar * other.body.Mass();
  other.way -= tooFar * solid.body.Mass();
  for (MovingSolid* one : {&solid, &other}) LeadAlong(*one, Sweep(*one, one->way));
}

}  // namespace engine::physics
