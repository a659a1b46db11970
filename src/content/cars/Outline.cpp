// The shell of air round a fast car: it follows the car's outline from the nose on, and tapers off behind the tail.
#include "content/cars/CarMaker.h"

namespace content {

static constexpr int outlineAround = 28, outlineAlong = 16;  // steps
using OutlineRing = std::array<float, outlineAround>;        // m from the middle, in each direction

static Vector2 OutlineDirection(int i) {
  const float angle = float(i) / outlineAround * 2 * Pi;
  return {std::cos(angle), std::sin(angle)};
}

// How far a slice of the car reaches in each direction, with straight lines over its hollows.
static OutlineRing RingOf(const Car& car, float from, float to, float height) {
  OutlineRing extents{}, ring{};
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      for (const Vertex& corner : piece.mesh->vertices) {
        const bool isInSlice = corner.position.z >= from && corner.position.z <= to;
        if (!isInSlice) continue;
        const Vector2 fromMiddle(corner.position.x, corner.position.y - height);
        for (int i = 0; i < outlineAround; ++i) extents[i] = std::max(extents[i], Dot(OutlineDirection(i), fromMiddle));
      }

  // The extent in each direction bounds the slice by a line across it; the nearest of these lines ends the ring.
  ring.fill(Infinity);
  for (int i = 0; i < outlineAround; ++i)
    for (int k = 0; k < outlineAround; ++k)
      if (const float cosine = Dot(OutlineDirection(i), OutlineDirection(k)); cosine > .2f)
        ring[i] = std::min(ring[i], extents[k] / cosine);
  return ring;
}

Owned<Mesh> MakeOutline(const Car& car, Vector3 offset) {
  constexpr float clearance = .09f;            // m from the paint
  constexpr float ahead = .2f, behind = 1.7f;  // m before the nose and behind the tail
  const float height = car.height * .45f, nose = car.centreZ + car.length / 2, tail = nose - car.length;
  const float step = (car.length + ahead + behind) / outlineAlong;
  Owned<Mesh> shell(new Mesh);
  OutlineRing previousRing{};
  for (int z = 0; z <= outlineAlong; ++z) {
    const float sliceZ = nose + ahead - float(z) * step;
    const float sampleZ = Clamp(sliceZ, tail + step, nose - step / 2);
    const OutlineRing ring = RingOf(car, sampleZ - step, sampleZ + step, height);
    // The ring narrows at its front end, and tapers off behind the tail.
    const float tailProgress = std::max((tail - sliceZ) / behind, 0.f);
    const float scale = z == 0 ? .6f : 1 - .45f * tailProgress * tailProgress;
    for (int i = 0; i <= outlineAround; ++i) {
      const Vector2 direction = OutlineDirection(i % outlineAround);
      const float reach = (ring[i % outlineAround] + clearance) * scale;
      const float previousReach = z ? previousRing[i % outlineAround] : reach * .6f;
      shell->vertices.push_back({.position = offset + Vector3(direction.x * reach, height + direction.y * reach, sliceZ),
          .normal = Normalized(Vector3(direction, (reach - previousReach) / step)),
          .uv = {float(i) / outlineAround, float(z) / outlineAlong}});
      if (i == outlineAround) continue;
      previousRing[i] = reach;
    }
  }

  for (uint32_t z = 0; z < outlineAlong; ++z)
    for (uint32_t i = 0; i < outlineAround; ++i) {
      const uint32_t current = z * (outlineAround + 1) + i, next = current + outlineAround + 1;
      // Each face twice, since it is seen from inside and outside.
      for (uint32_t corner :
          {current, next, current + 1, current + 1, next, next + 1, current, current + 1, next, current + 1, next + 1, next})
        shell->triangles.push_back(corner);
    }
  shell->Changed();
  return shell;
}

}  // namespace content
