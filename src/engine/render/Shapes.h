#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Simple shapes around the origin, with sides of 1 m. All callers share the same two meshes, so they mustn't be changed.
Ref<Mesh> SquareMesh();  // facing -z
Ref<Mesh> CubeMesh();

}  // namespace engine
