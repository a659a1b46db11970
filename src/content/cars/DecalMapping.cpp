#include "content/cars/DecalMapping.h"
#include <algorithm>
#include <cmath>

namespace content {

static constexpr float cosineOf45Degrees = .7f;  // approximately

static Vector3 NormalOf(const Triangle& t) { return Normalized(t.Normal()); }

// Returns true for the bonnet, which is mapped from above, including the sides of its domes.
static bool IsMappedFromAbove(const Triangle& t) { return t.part == CarPart::Hood; }

static bool IsOfFlank(const Triangle& t) {
  return t.layer != cabinLayer && !IsMappedFromAbove(t) && std::abs(NormalOf(t).x) > cosineOf45Degrees;
}

// ---- measuring the car

// Returns the faces of flanks, nose and tail. Only they are on shellLayer alone; the deck is also on deckLayer, and mirrors, wings
// and bumpers are on others. Tanks have no shell, so all their faces count.
static std::vector<const Triangle*> UprightSkinOf(const std::vector<Triangle>& car) {
  const bool hasShell = std::ranges::any_of(car, [](const Triangle& t) { return t.layer == shellLayer; });
  std::vector<const Triangle*> skin;
  for (const Triangle& t : car)
    if (IsLacquer(t.finish) && (!hasShell || t.layer == shellLayer)) skin.push_back(&t);
  return skin;
}

DecalMapping::DecalMapping(const std::vector<Triangle>& car) {
  const std::vector<const Triangle*> skin = UprightSkinOf(car);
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

// ---- unfolding it

Vector2 DecalMapping::PlaceOnSheet(const Triangle& face, Vector3 corner) const {
  const float along = corner.z - MiddleZ() + UnfoldedBy(face, corner);  // m ahead of the car's middle
  const float x = .5f - along / HalfLength() * (.5f - noseAt);          // noseAt at the nose, .5 in the car's middle
  return {x, AcrossSheet(face, corner)};
}

float DecalMapping::AcrossSheet(const Triangle& face, Vector3 corner) const {
  if (!IsOfFlank(face)) return corner.x / halfWidth * shoulderAt;                       // seen from above
  const float depth = Clamp01((shoulder - corner.y) / std::max(shoulder - sill, .1f));  // 0 at the shoulder, 1 at the sill
  return std::copysign(LerpUnclamped(flankStart, sillAt, depth), corner.x);
}

// Nose and tail are unfolded, so that they continue the pictures of bonnet and boot. Returns by how many metres this moves a corner
// forwards: 0 for other faces, and negative on the tail.
float DecalMapping::UnfoldedBy(const Triangle& face, Vector3 corner) const {
  const Vector3 normal = NormalOf(face);
  const bool isUpright = std::abs(normal.z) > std::abs(normal.y);
  if (!isUpright || IsMappedFromAbove(face) || IsOfFlank(face)) return 0;
  // Excludes the windscreen and the rear glass, which are upright, too, but closer to the car's middle.
  const float fromMiddle = corner.z - MiddleZ();
  const bool isNose = normal.z > 0 && fromMiddle > HalfLength() / 2, isTail = normal.z < 0 && fromMiddle < -HalfLength() / 2;
  if (isNose) return std::max(noseTop - corner.y, 0.f);
  return isTail ? -std::max(tailTop - corner.y, 0.f) : 0;
}

}  // namespace content
