#include "engine/render/Frustum.h"

namespace engine {

FrustumPlanes PlanesOf(const Matrix4& viewProjection) {
  // A visible point has clip coordinates from -w to w on each axis. So w + x >= 0 describes the left plane, and so on.
  const Matrix4 rows = glm::transpose(viewProjection);
  const Vector4 x = rows[0];
  const Vector4 y = rows[1];
  const Vector4 z = rows[2];
  const Vector4 w = rows[3];
  FrustumPlanes planes{
      w + x,  // left
      w - x,  // right
      w + y,  // bottom
      w - y,  // top
      w + z,  // near
      w - z,  // far
  };
  constexpr float minLength = 1e-20f;  // avoids a division by 0 if the matrix is invalid
  for (Vector4& plane : planes) plane /= std::max(Magnitude(Vector3(plane)), minLength);
  return planes;
}

bool Intersects(const FrustumPlanes& planes, const Bounds& box) {
  for (const Vector4& plane : planes) {
    const Vector3 normal(plane);
    const float reach = Dot(glm::abs(normal), box.extents);  // from the centre to the innermost corner, along the normal
    if (Dot(normal, box.center) + reach + plane.w < 0) return false;
  }
  return true;
}

}  // namespace engine
