#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// The six sides of what a camera sees: normals that look inwards, and their distance from the origin.
using FrustumPlanes = std::array<Vector4, 6>;

FrustumPlanes PlanesOf(const Matrix4& viewProjection);
bool IsInside(const FrustumPlanes& planes, const Bounds& box);  // in part at least; an empty box counts as a point

}  // namespace engine
