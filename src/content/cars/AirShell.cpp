// The shell of glowing air around a fast car: it follows the car's outline from the nose on, and tapers off behind the tail.
#include "content/cars/CarMeshes.h"

namespace content {

static constexpr int stepsAround = 28, stepsAlong = 16;
using AirRing = std::array<float, stepsAround>;  // m from the middle, in each direction

static Vector2 AirDirection(int i) {
  const float angle = float(i) / stepsAround * 2 * Pi;
  return {std::cos(angle), std::sin(angle)};
}

// A section of the car between two positions along its length (z).
struct CarSlice {
  float rear, front;
  float middleY;  // height of the middle of the ring round the slice
};

// Returns how far the slice reaches in each direction.
static AirRing ExtentsOf(const Car& car, const CarSlice& slice) {
  AirRing extents{};
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      for (const Vertex& corner : piece.mesh->vertices) {
        const bool isInSlice = corner.position.z >= slice.rear && corner.position.z <= slice.front;
        if (!isInSlice) continue;
        const Vector2 fromMiddle(corner.position.x, corner.position.y - slice.middleY);
        for (int i = 0; i < stepsAround; ++i) extents[i] = std::max(extents[i], Dot(AirDirection(i), fromMiddle));
      }
  return extents;
}

// Returns the ring round a slice: approximately its convex hull, which covers hollows with straight lines.
static AirRing RingOf(const Car& car, const CarSlice& slice) {
  constexpr float minCosine = .2f;  // lines that are nearly parallel to a direction cross it far away
  const AirRing extents = ExtentsOf(car, slice);
  AirRing ring;
  ring.fill(Infinity);
  for (int i = 0; i < stepsAround; ++i)
    for (int k = 0; k < stepsAround; ++k) {
      const float cosine = Dot(AirDirection(i), AirDirection(k));
      if (cosine > minCosine) ring[i] = std::min(ring[i], extents[k] / cosine);
    }
  return ring;
}

// Adds the faces between rings of stepsAround + 1 vertices. Each face is added twice, to be visible from inside and outside.
static void AddAirFaces(Mesh& shell) {
  for (uint32_t slice = 0; slice < stepsAlong; ++slice)
    for (uint32_t i = 0; i < stepsAround; ++i) {
      const uint32_t current = slice * (stepsAround + 1) + i, next = current + stepsAround + 1;
      for (uint32_t corner :
          {current, next, current + 1, current + 1, next, next + 1, current, current + 1, next, current + 1, next + 1, next})
        shell.triangles.push_back(corner);
    }
}

Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset) {
  constexpr float clearance = .09f;            // m from the paint
  constexpr float ahead = .2f, behind = 1.7f;  // how far the shell reaches beyond the car's nose and tail, in m
  constexpr float frontScale = .6f;            // size of the shell's first ring, relative to the car's nose
  constexpr float narrowing = .45f;            // how much smaller the shell's last ring is than the car's tail
  const float middleY = car.height * .45f, nose = car.centerZ + car.length / 2, tail = nose - car.length;
  const float step = (car.length + ahead + behind) / stepsAlong;
  Owned<Mesh> shell(new Mesh);
  AirRing previousRing{};
  for (int slice = 0; slice <= stepsAlong; ++slice) {
    const float z = nose + ahead - float(slice) * step;
    const float sampleZ = Clamp(z, tail + step, nose - step / 2);  // beyond the car's ends, rings have the shape of these
    const AirRing ring = RingOf(car, {.rear = sampleZ - step, .front = sampleZ + step, .middleY = middleY});
    const float tailProgress = std::max((tail - z) / behind, 0.f);
    const float scale = slice == 0 ? frontScale : 1 - narrowing * tailProgress * tailProgress;
    AirRing reaches{};
    for (int i = 0; i < stepsAround; ++i) reaches[i] = (ring[i] + clearance) * scale;
    for (int i = 0; i <= stepsAround; ++i) {  // the last vertex is at the place of the first one
      const Vector2 direction = AirDirection(i % stepsAround);
      const float reach = reaches[i % stepsAround];
      const float previousReach = slice ? previousRing[i % stepsAround] : reach * frontScale;
      shell->vertices.push_back({.position = offset + Vector3(direction.x * reach, middleY + direction.y * reach, z),
          .normal = Normalized(Vector3(direction, (reach - previousReach) / step)),
          .uv = {float(i) / stepsAround, float(slice) / stepsAlong}});
    }
    previousRing = reaches;
  }
  AddAirFaces(*shell);
  shell->Changed();
  return shell;
}

}  // namespace content
