// The shell of air round a fast car: it follows the car's outline from the nose on, and tapers off behind the tail.
#include "content/cars/CarMaker.h"

namespace content {

static constexpr int outlineAround = 28, outlineAlong = 16;
using OutlineRing = std::array<float, outlineAround>;  // m from the middle, in each direction

static Vector2 OutlineDirection(int i) {
  const float angle = float(i) / outlineAround * 2 * Pi;
  return {std::cos(angle), std::sin(angle)};
}

// How far a slice of the car reaches in each direction, with straight lines over its hollows.
static OutlineRing RingOf(const Car& car, float from, float to, float height) {
  OutlineRing reach{}, ring{};
  for (const auto* pieces : {&car.pieces, &car.tracks})
    for (const CarPiece& piece : *pieces)
      for (const Vertex& corner : piece.mesh->vertices)
        if (corner.position.z >= from && corner.position.z <= to)
          for (int i = 0; i < outlineAround; ++i)
            reach[i] = std::max(reach[i], Dot(OutlineDirection(i), Vector2(corner.position.x, corner.position.y - height)));
  ring.fill(Infinity);
  for (int i = 0; i < outlineAround; ++i)
    for (int k = 0; k < outlineAround; ++k)
      if (const float share = Dot(OutlineDirection(i), OutlineDirection(k)); share > .2f)
        ring[i] = std::min(ring[i], reach[k] / share);
  return ring;
}

Owned<Mesh> MakeOutline(const Car& car, Vector3 offset) {
  constexpr float apart = .09f, ahead = .2f, behind = 1.7f;  // m: from the paint, before the nose, behind the tail
  const float height = car.height * .45f, nose = car.middle + car.length / 2, tail = nose - car.length;
  const float step = (car.length + ahead + behind) / outlineAlong;
  Owned<Mesh> shell(new Mesh);
  OutlineRing last{};
  for (int z = 0; z <= outlineAlong; ++z) {
    const float at = nose + ahead - float(z) * step, inside = Clamp(at, tail + step, nose - step / 2);
    OutlineRing ring = RingOf(car, inside - step, inside + step, height);
    const float past = std::max((tail - at) / behind, 0.f), narrower = z == 0 ? .6f : 1 - .45f * past * past;
    for (int i = 0; i <= outlineAround; ++i) {
      const Vector2 way = OutlineDirection(i % outlineAround);
      const float reach = (ring[i % outlineAround] + apart) * narrower, before = z ? last[i % outlineAround] : reach * .6f;
      shell->vertices.push_back({.position = offset + Vector3(way.x * reach, height + way.y * reach, at),
          .normal = Normalized(Vector3(way, (reach - before) / step)),
          .uv = {float(i) / outlineAround, float(z) / outlineAlong}});
      if (i == outlineAround) continue;
      last[i] = reach;
    }
  }
  for (uint32_t z = 0; z < outlineAlong; ++z)
    for (uint32_t i = 0; i < outlineAround; ++i) {
      const uint32_t at = z * (outlineAround + 1) + i, next = at + outlineAround + 1;
      for (uint32_t corner : {at, next, at + 1, at + 1, next, next + 1, at, at + 1, next, at + 1, next + 1, next})
        shell->triangles.push_back(corner);
    }
  shell->Changed();
  return shell;
}

}  // namespace content
