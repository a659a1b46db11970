#include "engine/render/Frustum.h"

namespace engine {

FrustumPlanes PlanesOf(const Matrix4& m) {
  // Each plane is the sum or the difference of two rows of the matrix.
  const Matrix4 rows = glm::transpose(m);
  FrustumPlanes planes{
      rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1], rows[3] + rows[2], rows[3] - rows[2]};
  // Scales the normals to length 1, and avoids a division by 0 if the matrix is invalid.
  for (Vector4& p : planes) p /= std::max(Magnitude(Vector3(p)), 1e-20f);
  return planes;
}

bool IsInside(const FrustumPlanes& planes, const Bounds& box) {
  for (const Vector4& p : planes) {
    const Vector3 normal(p);
    if (Dot(normal, box.center) + Dot(glm::abs(normal), box.extents) + p.w < 0) return false;
  }
  return true;
}

}  // namespace engine
