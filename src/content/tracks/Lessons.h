#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace content {

// Puts the lessons of the training into its levels; others stay as they are.
void AddLessons(engine::SceneObject& level, const std::string& title);

}  // namespace content
