#pragma once
#include <unordered_map>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// State of copying an object tree: maps originals to their copies. See TwinOf in Declaration.h.
struct Copying {
  std::unordered_map<uint32_t, Object*> twins;  // copies, by the slot of their original
  std::vector<std::pair<Component*, Component*>> components;
};

}  // namespace engine
