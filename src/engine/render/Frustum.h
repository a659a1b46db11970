#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// The six planes around a camera's view: normals that point inwards, and their distance from the origin.
using FrustumPlanes = std::array<Vector4, 6>;

FrustumPlanes PlanesOf(const Matrix4& viewProjection);
bool IsInside(const FrustumPlanes& planes, const Bounds& box);  // at least partly; an empty box counts as a point

}  // namespace engine
