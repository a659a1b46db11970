#pragma once
#include <unordered_map>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// A tree on its way to a second one: which copy stands for which original. Declaration.h has TwinOf.
struct Copying {
  std::unordered_map<uint32_t, Object*> twins;  // from an original's slot to its copy
  std::vector<std::pair<Component*, Component*>> components;
};

}  // namespace engine
