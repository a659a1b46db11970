#pragma once
#include "engine/core/Mesh.h"

namespace engine {

// Has another thread add them: until they are there, the mesh itself is drawn. Driven frames wait for it.
void AddFarCopiesLater(Mesh& mesh);

}  // namespace engine
