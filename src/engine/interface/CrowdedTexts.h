#pragma once
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Describes each visible text that doesn't fit its rectangle or overlaps another text of the same parent.
std::vector<std::string> FindCrowdedTexts(SceneObject& root);

}  // namespace engine
