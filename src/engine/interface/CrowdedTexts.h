#pragma once
#include <string>
#include <vector>
#include "engine/core/Scene.h"

namespace engine {

// Describes each visible text that doesn't fit its rectangle or overlaps another text of the same parent. Texts of different
// parents may lie on top of each other on purpose, such as a popup's over those of the screen behind it.
std::vector<std::string> FindCrowdedTexts(SceneObject& root);

}  // namespace engine
