#include "content/cars/DecalPlaces.h"

namespace content {

static Vector3 Facing(const Triangle& t) {
  return Normalized(Cross(t.corners[1].position - t.corners[0].position, t.corners[2].position - t.corners[0].position));
}
static bool IsFromAbove(const Triangle& t) { return t.part == CarPart::Hood; }  // the bonnet, including the sides of its domes
static bool IsOfFlank(const Triangle& t) { return t.layer != cabinLayer && !IsFromAbove(t) && std::abs(Facing(t).x) > .7f; }

DecalPlaces::DecalPlaces(const std::vector<Triangle>& car) {
  const bool hasShell = std::ranges::any_of(car, [](const Triangle& t) { return t.layer == shellLayer; });
  std::vector<const Triangle*> skin;  // without mirrors, wings and bumpers
  for (const Triangle& t : car)
    if (IsLacquer(t.finish) && (!hasShell || t.layer == shellLayer)) skin.push_back(&t);
  for (const Triangle* t : skin)
    for (const Vertex& v : t->corners) {
      front = std::max(front, v.position.z);
      back = std::min(back, v.position.z);
      half = std::max(half, std::abs(v.position.x));
      if (!IsOfFlank(*t)) continue;
      sill = std::min(sill, v.position.y);
      shoulder = std::max(shoulder, v.position.y);
    }
  for (const Triangle* t : skin)
    for (const Vertex& v : t->corners) {
      const float facing = Facing(*t).z, end = (front - back) * .12f;
      if (facing > .7f && v.position.z > front - end) frontEdge = std::max(frontEdge, v.position.y);
      if (facing < -.7f && v.position.z < back + end) backEdge = std::max(backEdge, v.position.y);
    }
}

Vector2 DecalPlaces::Of(const Triangle& face, Vector3 corner) const {
  const float middle = (front + back) / 2, reach = (front - back) / 2;
  float along = corner.z - middle, aside = corner.x / half * shoulderAt;
  if (IsOfFlank(face)) {
    const float down = Clamp01((shoulder - corner.y) / std::max(shoulder - sill, .1f));
    aside = std::copysign(LerpUnclamped(shoulderAt + .005f, sillAt, down), corner.x);
  } else if (const Vector3 facing = Facing(face);
             !IsFromAbove(face) && std::abs(facing.z) > std::abs(facing.y)) {  // upright faces continue the sheet downwards
    if (facing.z > 0 && along > reach / 2) along += std::max(frontEdge - corner.y, 0.f);
    if (facing.z < 0 && along < -reach / 2) along -= std::max(backEdge - corner.y, 0.f);
  }
  return {.5f - along / reach * (.5f - noseAt), aside};
}

}  // namespace content
