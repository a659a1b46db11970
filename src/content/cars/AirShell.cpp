#include "content/cars/CarMeshes.h"

namespace content {
namespace {

// Builds the shell of glowing air around a fast car from rings. The rings follow the car's outline from the nose on, and taper off
// behind the tail. Lengths are in metres; x points to the right, y up, z ahead.
class AirShell {
 public:
  explicit AirShell(const Car& car) : car(car) {}

  Owned<Mesh> MakeMesh(Vector3 offset) const {
    Owned<Mesh> shell(new Mesh);
    Ring previousRing{};
    for (int i = 0; i <= stepsAlong; ++i) {
      const Ring ring = MakeRing(i);
      if (i == 0) previousRing = Scaled(ring, frontScale);  // the first ring has no previous ring, so a smaller copy replaces it
      AddVertices(*shell, i, ring, previousRing, offset);
      previousRing = ring;
    }
    AddFaces(*shell);
    shell->Changed();
    return shell;
  }

 private:
  static constexpr int stepsAround = 28, stepsAlong = 16;
  using Ring = std::array<float, stepsAround>;  // distances from the ring's middle, in each direction

  static Vector2 DirectionAt(int i) {
    const float angle = float(i) / stepsAround * 2 * Pi;
    return {std::cos(angle), std::sin(angle)};
  }
  static Ring Scaled(Ring ring, float scale) {
    for (float& distance : ring) distance *= scale;
    return ring;
  }
  float ZOf(int ring) const { return nose + ahead - float(ring) * step; }

  // Returns how far the car reaches in each direction, between two z.
  Ring ExtentsBetween(float rear, float front) const {
    Ring extents{};
    for (const auto* pieces : {&car.pieces, &car.tracks})
      for (const CarPiece& piece : *pieces)
        for (const Vertex& corner : piece.mesh->vertices) {
          const bool isInside = corner.position.z >= rear && corner.position.z <= front;
          if (!isInside) continue;
          const Vector2 fromMiddle(corner.position.x, corner.position.y - middleY);
          for (int i = 0; i < stepsAround; ++i) extents[i] = std::max(extents[i], Dot(DirectionAt(i), fromMiddle));
        }
    return extents;
  }

  // Returns approximately the convex hull of a cross-section of the car, which bridges hollows with straight lines. Each extent has
  // a tangent: the line that touches the car at its end, at right angles to it. In each direction, the nearest tangent limits the
  // hull.
  static Ring HullOf(const Ring& extents) {
    constexpr float minCosine = .2f;  // lines that are nearly parallel to a direction cross it far away
    Ring hull;
    hull.fill(Infinity);
    for (int i = 0; i < stepsAround; ++i)
      for (int k = 0; k < stepsAround; ++k) {
        const float cosine = Dot(DirectionAt(i), DirectionAt(k));
        if (cosine > minCosine) hull[i] = std::min(hull[i], extents[k] / cosine);
      }
    return hull;
  }

  Ring MakeRing(int index) const {
    constexpr float clearance = .09f;  // distance from the car's paint to the shell
    constexpr float narrowing = .45f;  // how much smaller the last ring is than the car's tail, as a fraction
    const float z = ZOf(index);
    const float sampleZ = Clamp(z, tail + step, nose - step / 2);  // beyond the car's ends, rings have the shape of these
    Ring ring = HullOf(ExtentsBetween(sampleZ - step, sampleZ + step));
    for (float& distance : ring) distance += clearance;

    const float tailProgress = std::max((tail - z) / behind, 0.f);  // 0 at the car's tail, 1 at the last ring
    return Scaled(ring, index == 0 ? frontScale : 1 - narrowing * tailProgress * tailProgress);
  }

  void AddVertices(Mesh& shell, int index, const Ring& ring, const Ring& previousRing, Vector3 offset) const {
    for (int i = 0; i <= stepsAround; ++i) {  // the last vertex is at the place of the first one
      const Vector2 direction = DirectionAt(i % stepsAround);
      const float distance = ring[i % stepsAround];
      const float slope = (distance - previousRing[i % stepsAround]) / step;
      shell.vertices.push_back({.position = offset + Vector3(direction.x * distance, middleY + direction.y * distance, ZOf(index)),
          .normal = Normalized(Vector3(direction, slope)),
          .uv = {float(i) / stepsAround, float(index) / stepsAlong}});
    }
  }

  // Adds the faces between the rings. Each face is added twice, to be visible from inside and outside.
  static void AddFaces(Mesh& shell) {
    constexpr uint32_t verticesPerRing = stepsAround + 1;
    for (uint32_t ring = 0; ring < stepsAlong; ++ring)
      for (uint32_t i = 0; i < stepsAround; ++i) {
        const uint32_t a = ring * verticesPerRing + i, b = a + 1;
        const uint32_t nextA = a + verticesPerRing, nextB = b + verticesPerRing;  // the same places on the next ring
        shell.triangles.insert(shell.triangles.end(), {a, nextA, b, b, nextA, nextB});
        shell.triangles.insert(shell.triangles.end(), {a, b, nextA, b, nextB, nextA});
      }
  }

  static constexpr float ahead = .2f, behind = 1.7f;  // how far the shell reaches beyond the car's nose and tail
  static constexpr float frontScale = .6f;            // size of the first ring, relative to the car's nose

  const Car& car;
  const float middleY = car.height * .45f;  // height of the middle of all rings
  const float nose = car.centerZ + car.length / 2;
  const float tail = nose - car.length;
  const float step = (car.length + ahead + behind) / stepsAlong;  // distance between two rings
};

}  // namespace

Owned<Mesh> MakeAirShell(const Car& car, Vector3 offset) { return AirShell(car).MakeMesh(offset); }

}  // namespace content
