// The shell of air round a fast car: it follows the car's outline from the nose on, and tapers off behind the tail.
#include "content/cars/CarMaker.h"

namespace content {

static constexpr int stepsAround = 28, stepsAlong = 16;
using AirRing = std::array<float, stepsAround>;  // m from the middle, in each direction

static Vector2 AirDirection(int i) {
  const float angle = float(i) / stepsAround * 2 * Pi;
  return {std::cos(angle), std::sin(angle)};
}

// How far a slice of the car reaches in each direction, with straight lines over its hollows.
static AirRing RingOf(const Car& car, float from, float to, float height) {
  AirRing extents{}, ring{};
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      for (const Vertex& corner : piece.mesh->vertices) {
        const bool isInSlice = corner.position.z >= from && corner.position.z <= to;
        if (!isInSlice) continue;
        const Vector2 fromMiddle(corner.position.x, corner.position.y - height);
        for (int i = 0; i < stepsAround; ++i) extents[i] = std::max(extents[i], Dot(AirDirection(i), fromMiddle));
      }

  // The extent in each direction bounds the slice by a line across it; the nearest of these lines ends the ring.
  ring.fill(Infinity);
  for (int i = 0; i < stepsAround; ++i)
    for (int k = 0; k < stepsAround; ++k)
      if (const float cosine = Dot(AirDirection(i), AirDirection(k)); cosine > .2f)
        ring[i] = std::min(ring[i], extents[k] / cosine);
  return ring;
}

Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset) {
  constexpr float clearance = .09f;            // m from the paint
  constexpr float ahead = .2f, behind = 1.7f;  // m before the nose and behind the tail
  const float height = car.height * .45f, nose = car.centreZ + car.length / 2, tail = nose - car.length;
  const float step = (car.length + ahead + behind) / stepsAlong;
  Owned<Mesh> shell(new Mesh);
  AirRing previousRing{};
  for (int z = 0; z <= stepsAlong; ++z) {
    const float sliceZ = nose + ahead - float(z) * step;
    const float sampleZ = Clamp(sliceZ, tail + step, nose - step / 2);
    const AirRing ring = RingOf(car, sampleZ - step, sampleZ + step, height);
    // The ring narrows at its front end, and tapers off behind the tail.
    const float tailProgress = std::max((tail - sliceZ) / behind, 0.f);
    const float scale = z == 0 ? .6f : 1 - .45f * tailProgress * tailProgress;
    AirRing reaches{};
    for (int i = 0; i < stepsAround; ++i) reaches[i] = (ring[i] + clearance) * scale;
    for (int i = 0; i <= stepsAround; ++i) {  // the last vertex is at the place of the first one
      const Vector2 direction = AirDirection(i % stepsAround);
      const float reach = reaches[i % stepsAround];
      const float previousReach = z ? previousRing[i % stepsAround] : reach * .6f;
      shell->vertices.push_back({.position = offset + Vector3(direction.x * reach, height + direction.y * reach, sliceZ),
          .normal = Normalized(Vector3(direction, (reach - previousReach) / step)),
          .uv = {float(i) / stepsAround, float(z) / stepsAlong}});
    }
    previousRing = reaches;
  }

  for (uint32_t z = 0; z < stepsAlong; ++z)
    for (uint32_t i = 0; i < stepsAround; ++i) {
      const uint32_t current = z * (stepsAround + 1) + i, next = current + stepsAround + 1;
      // Each face twice, since it is seen from inside and outside.
      for (uint32_t corner :
          {current, next, current + 1, current + 1, next, next + 1, current, current + 1, next, current + 1, next + 1, next})
        shell->triangles.push_back(corner);
    }
  shell->Changed();
  return shell;
}

}  // namespace content
