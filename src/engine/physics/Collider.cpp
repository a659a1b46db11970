/*
 * Links box, sphere and mesh colliders to the solver. Enabling, moving or changing the shape of a
 * collider only marks it as changed, so that several changes can share one update. MakeShape later
 * builds the Bullet shape for the scale and convexity that it is given.
 */
#include "engine/physics/Collider.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/MeshShape.h"
#include "engine/physics/Shapes.h"
#include "engine/physics/Solver.h"

namespace engine {

REGISTER(BoxCollider);
REGISTER(SphereCollider);
REGISTER(MeshCollider);

void Collider::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(material);
  FIELD(trigger);
}

void BoxCollider::Declare(Declaration& d) {
  Collider::Declare(d);
  FIELD(center);
  FIELD(size);
}

void SphereCollider::Declare(Declaration& d) {
  Collider::Declare(d);
  FIELD(center);
  FIELD(radius);
}

void MeshCollider::Declare(Declaration& d) {
  Collider::Declare(d);
  FIELD(mesh);
  FIELD(convex);
}

void Collider::AtEnable() {
  isOn = true;
  object->Transform()->AddListener(this);
  Solver::Get().MarkChanged(*this);
}

void Collider::AtDisable() {
  isOn = false;
  object->Transform()->RemoveListener(this);
  Solver::Get().Remove(*this);
}

void Collider::AtMoved() { Solver::Get().MarkChanged(*this); }

// ---- settings

void Collider::InvalidateShape() {
  // Without recorded needs, the shape counts as outdated even if scale and convexity stay the
  // same. A disabled collider isn't marked here, since AtEnable does that.
  shapeNeeds.reset();
  if (isOn) Solver::Get().MarkChanged(*this);
}

void Collider::SetTrigger(bool on) {
  if (trigger == on) return;
  trigger = on;
  InvalidateShape();  // a mesh collider uses its convex hull while it is a trigger
}

// ---- shapes

Collider::Shape BoxCollider::MakeShape(const ShapeNeeds& needs) const { return BoxShape(glm::abs(size * needs.scale)); }

Collider::Shape SphereCollider::MakeShape(const ShapeNeeds& needs) const {
  const Vector3 radii = glm::abs(needs.scale * radius);
  // A sphere can't be stretched, so the largest scale counts: radius 0.5 with scale (1, -3, 2)
  // gives 1.5.
  return SphereShape(std::max({radii.x, radii.y, radii.z}));
}

Collider::Shape MeshCollider::MakeShape(const ShapeNeeds& needs) const {
  if (!mesh) return nullptr;  // the mesh may be set later
  return needs.mustBeConvex || convex ? HullShape(*mesh, needs.scale) : TriangleMeshShape(*mesh, needs.scale);
}

// ---- queries

Ref<RigidBody> Collider::Body() const {
  const bool isInSolver = solid != nullptr;  // only enabled colliders are in the solver
  if (isInSolver) return solid->moving ? &solid->moving->body : nullptr;
  // An enabled collider without a shape also gets here. Inactive bodies count, since the
  // collider's own object may be inactive.
  return object->Get<RigidBody>(Scope::Ancestors, Inactive::Include);
}

Bounds Collider::WorldBounds() const { return LocalBounds().Transformed(object->Transform()->LocalToWorld()); }

}  // namespace engine
