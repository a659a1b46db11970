#include "engine/physics/Collider.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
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

void Collider::InvalidateShape() {
  isShapeStale = true;
  if (isOn) Solver::Get().MarkChanged(*this);
}
// Triggers may need another shape: a mesh collider uses its convex hull while it is a trigger.
void Collider::SetTrigger(bool on) {
  if (trigger == on) return;
  trigger = on;
  InvalidateShape();
}

Ref<RigidBody> Collider::Body() const {
  const bool isInSolver = solid != nullptr;  // only enabled colliders are in the solver
  if (isInSolver) return solid->moving ? &solid->moving->body : nullptr;
  return object->Get<RigidBody>(Scope::Ancestors, Inactive::Include);
}

Collider::Shape BoxCollider::MakeShape(Vector3 scale, bool) const { return BoxShape(glm::abs(size * scale)); }
Collider::Shape SphereCollider::MakeShape(Vector3 scale, bool) const {
  const Vector3 radii = glm::abs(scale * radius);
  return SphereShape(std::max({radii.x, radii.y, radii.z}));
}
Collider::Shape MeshCollider::MakeShape(Vector3 scale, bool mustBeConvex) const {
  if (!mesh) return nullptr;  // the mesh may be set later
  return mustBeConvex || convex ? HullShape(*mesh, scale) : TriangleMeshShape(*mesh, scale);
}

Bounds Collider::WorldBounds() const { return LocalBounds().Transformed(object->Transform()->LocalToWorld()); }

}  // namespace engine
