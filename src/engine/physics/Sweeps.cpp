#include "engine/physics/Casts.h"
#include "engine/physics/SolverWorld.h"

// A body that is fast enough to pass through a wall within a step, or far into it, is swept along its way and stops where
// it first touches. The next step finds a true contact there, with the full speed.
namespace engine::physics {

static constexpr float Far = .2f;                      // m in a step, from where on bodies are swept

// Glancing along a surface is no hit.
static bool IsAgainst(const CastHit& hit, const btVector3& way) {
  return hit.collider && hit.normal.dot(way) < -.05f * way.length();
}

void SolverWorld::integrateTransforms(btScalar dt) {
  const auto& bodies = Solver::Get().Bodies();
  for (MovingSolid* solid : bodies) solid->share = 1;
  for (MovingSolid* solid : bodies) {
    const float far = solid->rigid.getLinearVelocity().length() * dt;
    if (!solid->CanBeSwept() || !solid->rigid.isActive() || far < (solid->body.IsContinuous() ? Far / 20 : Far)) continue;
    SweepAgainstStill(*solid, dt);
    for (MovingSolid* other : bodies)
      if (other != solid && other->CanBeSwept()) SweepAgainstMoving(*solid, *other, dt);
  }

  cut.clear();
  for (MovingSolid* solid : bodies) {
    if (solid->share == 1) continue;
    cut.push_back({solid, solid->rigid.getLinearVelocity(), solid->rigid.getAngularVelocity()});
    solid->rigid.setLinearVelocity(cut.back().velocity * solid->share);
    solid->rigid.setAngularVelocity(cut.back().spin * solid->share);
  }
  btDiscreteDynamicsWorld::integrateTransforms(dt);
  for (const Cut& c : cut) c.solid->rigid.setLinearVelocity(c.velocity), c.solid->rigid.setAngularVelocity(c.spin);
}

void SolverWorld::SweepAgainstStill(MovingSolid& solid, float dt) {
  const btVector3 way = solid.rigid.getLinearVelocity() * dt;
  const CastHit hit = CastShape(*solid.core, solid.rigid.getWorldTransform() * solid.coreAt, way, {.mover = solid.coreOf});
  if (!IsAgainst(hit, way)) {
    solid.held = 0;
    return;
  }
  solid.share = std::min(solid.share, hit.fraction);
  if (++solid.held < 2 || solid.touched) return;
  const btVector3 arm = hit.point - solid.rigid.getCenterOfMassPosition();             // no contact has stopped it: this does
  const float speed = solid.VelocityAt(hit.point).dot(hit.normal);
  if (speed < 0)
    solid.rigid.applyImpulse(hit.normal * (-speed / solid.rigid.computeImpulseDenominator(hit.point, hit.normal)), arm);
}

// Cars that race towards each other would meet deep inside, where no contact knows which side they came from. What is
// light holds nobody up.
void SolverWorld::SweepAgainstMoving(MovingSolid& solid, MovingSolid& other, float dt) {
  constexpr float light = 1 / 8.f;                     // share of the other's mass
  const float mass = solid.body.Mass(), otherMass = other.body.Mass();
  if (mass < otherMass * light || otherMass < mass * light) return;
  const btVector3 way = (solid.rigid.getLinearVelocity() - other.rigid.getLinearVelocity()) * dt;
  const btVector3 between = other.rigid.getCenterOfMassPosition() - solid.rigid.getCenterOfMassPosition();
  const float far = way.length(), reach = solid.radius + other.radius;
  if (far < Far || between.length2() > (reach + far) * (reach + far) || between.dot(way) <= 0 ||
      !Solver::Meet(*solid.coreOf, *other.coreOf))
    return;
  const int child = other.ChildOf(*other.coreOf);
  CastHit hit;
  CastShapeAt(other, child, other.PlaceOf(child), *solid.core, solid.rigid.getWorldTransform() * solid.coreAt, way, hit);
  if (IsAgainst(hit, way)) solid.share = std::min(solid.share, hit.fraction), other.share = std::min(other.share, hit.fraction);
}

}  // namespace engine::physics
