#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Simple shapes of one meter around the origin. Shared: not to be changed.
Ref<Mesh> SquareMesh();  // facing -z
Ref<Mesh> CubeMesh();

}  // namespace engine
