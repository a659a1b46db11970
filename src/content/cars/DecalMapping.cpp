#include "content/cars/DecalMapping.h"

namespace content {

static constexpr float cosineOf45Degrees = .7f;  // approximately

static Vector3 NormalOf(const Triangle& t) { return Normalized(t.Normal()); }

// Returns true for the bonnet, which is mapped from above, including the sides of its domes.
static bool IsMappedFromAbove(const Triangle& t) { return t.part == CarPart::Hood; }

static bool IsOfFlank(const Triangle& t) {
  return t.layer != cabinLayer && !IsMappedFromAbove(t) && std::abs(NormalOf(t).x) > cosineOf45Degrees;
}

// Measures the car.
DecalMapping::DecalMapping(const std::vector<Triangle>& car) {
  const bool hasShell = std::ranges::any_of(car, [](const Triangle& t) { return t.layer == shellLayer; });
  // The faces to measure: flanks, nose and tail. Only they are on shellLayer alone; the deck is also on deckLayer, and mirrors,
  // wings and bumpers are on others. Tanks have no shell, so all their faces count.
  std::vector<const Triangle*> skin;
  for (const Triangle& t : car)
    if (IsLacquer(t.finish) && (!hasShell || t.layer == shellLayer)) skin.push_back(&t);

  for (const Triangle* t : skin)
    for (const Vertex& v : t->corners) {
      front = std::max(front, v.position.z);
      back = std::min(back, v.position.z);
      halfWidth = std::max(halfWidth, std::abs(v.position.x));
      if (!IsOfFlank(*t)) continue;
      sill = std::min(sill, v.position.y);
      shoulder = std::max(shoulder, v.position.y);
    }

  // m from the car's ends; upright faces further away belong to the windscreen and the rear glass
  const float endLength = (front - back) * .12f;
  for (const Triangle* t : skin) {
    const float forwardness = NormalOf(*t).z;
    for (const Vertex& v : t->corners) {
      if (forwardness > cosineOf45Degrees && v.position.z > front - endLength) noseTop = std::max(noseTop, v.position.y);
      if (forwardness < -cosineOf45Degrees && v.position.z < back + endLength) tailTop = std::max(tailTop, v.position.y);
    }
  }
}

Vector2 DecalMapping::PlaceOnSheet(const Triangle& face, Vector3 corner) const {
  const float middleZ = (front + back) / 2, halfLength = (front - back) / 2;
  float along = corner.z - middleZ;                  // m
  float across = corner.x / halfWidth * shoulderAt;  // 0 in the car's middle, shoulderAt at its full width
  const Vector3 normal = NormalOf(face);
  const bool isUpright = !IsMappedFromAbove(face) && std::abs(normal.z) > std::abs(normal.y);
  if (IsOfFlank(face)) {
    const float depth = Clamp01((shoulder - corner.y) / std::max(shoulder - sill, .1f));  // 0 at the shoulder, 1 at the sill
    across = std::copysign(LerpUnclamped(flankStart, sillAt, depth), corner.x);
  } else if (isUpright) {
    // Nose and tail are unfolded, so that they continue the pictures of bonnet and boot. Windscreen and rear glass are upright,
    // too, but are mapped from above.
    const bool isNose = normal.z > 0 && along > halfLength / 2, isTail = normal.z < 0 && along < -halfLength / 2;
    if (isNose) along += std::max(noseTop - corner.y, 0.f);
    if (isTail) along -= std::max(tailTop - corner.y, 0.f);
  }
  const float x = .5f - along / halfLength * (.5f - noseAt);  // noseAt at the nose, .5 in the car's middle
  return {x, across};
}

}  // namespace content
