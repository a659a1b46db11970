#pragma once
#include <array>
#include "engine/core/Maths.h"

namespace engine {

// The six planes around a camera's view. x, y and z are a plane's normal, which points inwards; w is the distance from the plane to
// the origin, positive if the origin is on the inner side.
using FrustumPlanes = std::array<Vector4, 6>;

FrustumPlanes PlanesOf(const Matrix4& viewProjection);

// Returns true if at least a part of the box is within the planes. Boxes just outside an edge may count, too.
bool Intersects(const FrustumPlanes& planes, const Bounds& box);

}  // namespace engine
