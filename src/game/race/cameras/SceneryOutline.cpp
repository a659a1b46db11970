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

// Returns true if a solid object stands between both points. Moving bodies, such as the car's own doors, don't count.
static bool IsBlocked(Vector3 from, Vector3 to, int solidLayers) {
  const Vector3 direction = engine::Normalized(to - from);
  return bool(CarCameraAntiClipSolver::RaycastStaticObjects(from, direction, engine::Distance(from, to), solidLayers));
}

bool SceneryOutline::IsInSight(Vector3 from, Vector3 car, int solidLayers) {
  constexpr float uncheckedShare = .1f;  // share of the line of sight, at its end: objects that touch the car don't hide it
  const Vector3 nearCar = car + (from - car) * uncheckedShare;
  if (Hides(from, nearCar)) return false;
  // Colliders can be solid on one side only, so both directions are checked.
  return !IsBlocked(from, nearCar, solidLayers) && !IsBlocked(nearCar, from, solidLayers);
}

bool SceneryOutline::StandsBetween(Vector3 from, Vector3 to) const {
  const engine::Transform& transform = *object->Transform();
  const Vector3 localFrom = transform.InverseTransformPoint(from);
  const Vector3 localTo = transform.InverseTransformPoint(to);
  const Vector3 min = glm::min(localFrom, localTo);
  const Vector3 max = glm::max(localFrom, localTo);
  const bool isOutsideBounds =
      glm::any(glm::lessThan(max, mesh->bounds.Min())) || glm::any(glm::greaterThan(min, mesh->bounds.Max()));
  if (isOutsideBounds) return false;  // the usual case, which needs no check of the triangles

  const Vector3 line = localTo - localFrom;
  const auto corner = [&](size_t i) { return mesh->vertices[mesh->triangles[i]].position; };
  for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
    glm::vec2 barycentric;  // required by intersectRayTriangle, but not used
    float fraction;         // share of the line up to the triangle's plane
    const bool isHit = glm::intersectRayTriangle(localFrom, line, corner(i), corner(i + 1), corner(i + 2), barycentric, fraction);
    if (isHit && fraction > 0 && fraction < 1) return true;
  }
  return false;
}
