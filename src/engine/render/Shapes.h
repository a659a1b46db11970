#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// A square of one metre that faces -z, standing around the origin. Shared: not to be changed.
Ref<Mesh> SquareMesh();

}  // namespace engine
