#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// The six planes around a camera's view: normals that point inwards, and their distance from the origin.
using FrustumPlanes = std::array<Vector4, 6>;

FrustumPlanes PlanesOf(const Matrix4& viewProjection);
// true if at least a part of the box is inside; an empty box counts as a point
bool IsInside(const FrustumPlanes& planes, const Bounds& box);

}  // namespace engine
