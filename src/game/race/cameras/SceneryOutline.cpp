#include "game/race/cameras/SceneryOutline.h"
#define GLM_ENABLE_EXPERIMENTAL  // for intersectRayTriangle
#include <glm/gtx/intersect.hpp>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"

using engine::Ref, engine::Vector3;

REGISTER(SceneryOutline);

static engine::Static<std::vector<Ref<SceneryOutline>>> outlines;

void SceneryOutline::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(mesh);
}
void SceneryOutline::AtEnable() { outlines.push_back(this); }
void SceneryOutline::AtDisable() { std::erase(outlines, Ref<SceneryOutline>(this)); }

bool SceneryOutline::Hides(Vector3 from, Vector3 to) {
  return std::ranges::any_of(outlines, [&](const Ref<SceneryOutline>& outline) { return outline->StandsBetween(from, to); });
}

bool SceneryOutline::IsInSight(Vector3 from, Vector3 car, int solidLayers) {
  constexpr float uncheckedShare = .1f;  // near the car: objects on which it lies or leans don't hide it
  const Vector3 nearCar = car + (from - car) * uncheckedShare;
  // Bodies such as the car's own doors don't count. Colliders can be solid on one side only, so both directions are checked.
  const auto isFree = [&](Vector3 a, Vector3 b) {
    return !CarCameraAntiClipSolver::RaycastStaticObjects(a, engine::Normalized(b - a), engine::Distance(a, b), solidLayers);
  };
  return !Hides(from, nearCar) && isFree(from, nearCar) && isFree(nearCar, from);
}

bool SceneryOutline::StandsBetween(Vector3 from, Vector3 to) const {
  const engine::Transform& transform = *object->Transform();
  const Vector3 a = transform.InverseTransformPoint(from);
  const Vector3 b = transform.InverseTransformPoint(to);
  const Vector3 direction = b - a;
  const Vector3 min = glm::min(a, b);
  const Vector3 max = glm::max(a, b);
  const bool isOutsideBounds =
      glm::any(glm::lessThan(max, mesh->bounds.Min())) || glm::any(glm::greaterThan(min, mesh->bounds.Max()));
  if (isOutsideBounds) return false;  // the usual case, which needs no check of the triangles
  const auto corner = [&](size_t i) { return mesh->vertices[mesh->triangles[i]].position; };
  for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
    glm::vec2 barycentric;
    float fraction;
    const bool isHit = glm::intersectRayTriangle(a, direction, corner(i), corner(i + 1), corner(i + 2), barycentric, fraction);
    if (isHit && fraction > 0 && fraction < 1) return true;
  }
  return false;
}
