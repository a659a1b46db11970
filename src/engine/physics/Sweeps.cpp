#include "engine/physics/Casts.h"
#include "engine/physics/SolverWorld.h"

// A body that is fast enough to pass through a wall within a step, or far into it, is swept along its way, and gets towards
// the wall only as far as it touches it. The next step finds a true contact there, with the full speed. Along the wall it goes
// on: a car that grazes one would else stand still for some steps, and with it all that the player sees.
namespace engine::physics {

static constexpr float Far = .2f;  // m in a step, from where on bodies are swept

static constexpr float Against = .05f;  // glancing along a surface is no hit

// What is light holds nobody up.
bool SolverWorld::Swept::MayStop(const Swept& other, float far) const {
  constexpr float light = 1 / 8.f;  // share of the other's mass
  const float reach = radius + other.radius + far;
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
    solid->met = std::exchange(solid->isMet, false) ? solid->met + 1 : 0;
    if (!solid->CanBeSwept() || solid->body.IsDebris()) continue;
    swept.push_back({solid, solid->rigid.getCenterOfMassPosition(), solid->body.Mass(), solid->radius});
    fastest = std::max(fastest, solid->rigid.getLinearVelocity().length() * dt);
  }
  for (MovingSolid* solid : bodies)
    if (solid->body.IsDebris() && solid->CanBeSwept() && IsFast(*solid, dt)) SweepAgainstStill(*solid);
  for (const Swept& one : swept) {
    MovingSolid& solid = *one.solid;
    if (!IsFast(solid, dt)) continue;
    SweepAgainstStill(solid);
    const float far = solid.rigid.getLinearVelocity().length() * dt;
    for (const Swept& other : swept)
      if (&other != &one && one.MayStop(other, far + fastest)) SweepAgainstMoving(solid, *other.solid);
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

// The search for the shape can miss triangles that are long and thin. A ray from its middle never does: then the shape
// stops where it reaches that triangle's plane. For debris the ray is enough.
static CastHit Sweep(const MovingSolid& solid, const btVector3& way) {
  const btTransform from = solid.rigid.getWorldTransform() * solid.coreAt;
  const Wanted wanted{.mover = solid.coreOf, .against = Against};
  CastHit hit = solid.body.IsDebris() ? CastHit() : CastShape(*solid.core, from, way, wanted);
  const btVector3 middle = from * solid.coreMiddle;
  const CastHit ray = CastRay(middle, middle + way, wanted);
  const float towards = ray.collider ? -ray.normal.dot(way) : 0;
  if (towards <= Against * way.length()) return hit;
  const btVector3 foremost = from * solid.core->localGetSupportingVertex(-ray.normal * from.getBasis());
  const float fraction = std::max(0.f, ray.fraction - (middle - foremost).dot(ray.normal) / towards);
  if (fraction < hit.fraction) {
    hit = ray;
    hit.fraction = fraction;
  }
  return hit;
}

// Takes from its way what leads into the surfaces that it meets; where there are more than a corner has, it stops.
static void LeadAlong(MovingSolid& solid, CastHit hit) {
  constexpr float allOfIt = .99f;
  for (int surfaces = 0; hit.fraction < allOfIt && surfaces < 3; ++surfaces) {
    solid.way -= hit.normal * ((1 - hit.fraction) * hit.normal.dot(solid.way));
    hit = Sweep(solid, solid.way);
  }
  solid.way *= hit.fraction;
}

// Whether this step's contacts answered for the surface that stops the body: they have taken the speed towards it.
static bool IsAnswered(btDispatcher& dispatcher, const MovingSolid& solid, const CastHit& hit) {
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

void SolverWorld::SweepAgainstStill(MovingSolid& solid) {
  const CastHit hit = Sweep(solid, solid.way);
  if (!hit.collider) {
    solid.held = 0;
    return;
  }
  LeadAlong(solid, hit);
  if (++solid.held < 2 || IsAnswered(dispatcher, solid, hit)) return;
  const btVector3 arm = hit.point - solid.rigid.getCenterOfMassPosition();  // an edge makes no contact: this stops it
  const float speed = solid.VelocityAt(hit.point).dot(hit.normal);
  if (speed < 0)
    solid.rigid.applyImpulse(hit.normal * (-speed / solid.rigid.computeImpulseDenominator(hit.point, hit.normal)), arm);
}

// Cars that race towards each other would meet deep inside, where no contact knows which side they came from. Where none arises
// on the way either, corner to corner, they go on after some steps: else both would hang there with all their speed.
void SolverWorld::SweepAgainstMoving(MovingSolid& solid, MovingSolid& other) {
  const btVector3 way = solid.way - other.way;
  const btVector3 between = other.rigid.getCenterOfMassPosition() - solid.rigid.getCenterOfMassPosition();
  const float far = way.length(), reach = solid.radius + other.radius;
  if (far < Far || between.length2() > (reach + far) * (reach + far) || between.dot(way) <= 0 ||
      !Solver::Meet(*solid.coreOf, *other.coreOf))
    return;
  const int child = other.ChildOf(*other.coreOf);
  CastHit hit;
  CastShapeAt(other, child, other.PlaceOf(child), *solid.core, solid.rigid.getWorldTransform() * solid.coreAt, way, Against, hit);
  if (!hit.collider) return;
  constexpr int patience = 3;  // steps
  solid.isMet = other.isMet = true;
  if (solid.met >= patience && other.met >= patience) return;
  // from there on they go the same way, the lighter one more as the other does
  const btVector3 tooFar = hit.normal * ((hit.fraction - 1) * hit.normal.dot(way) / (solid.body.Mass() + other.body.Mass()));
  solid.way += tooFar * other.body.Mass();
  other.way -= tooFar * solid.body.Mass();
  for (MovingSolid* one : {&solid, &other}) LeadAlong(*one, Sweep(*one, one->way));
}

}  // namespace engine::physics
