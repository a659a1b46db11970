#pragma once
#include "engine/core/Mesh.h"

namespace content {

// Gives stone and snow flat faces, each with its own light. Call this after all faces have been added to the mesh.
void BreakFacets(engine::Mesh& mesh);

}  // namespace content
