#pragma once
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// State of copying an object tree: maps originals to their copies. See CopyOf in Declaration.h.
struct CopyContext {
  std::unordered_map<uint32_t, Object*> copies;               // copies, by the slot of their original's Identity
  std::vector<std::pair<Component*, Component*>> components;  // originals and their copies, in the order in which fields are copied
};

}  // namespace engine
