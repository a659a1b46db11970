#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace content {

// Adds its lesson to a level of the training, such as steering or takedowns. Does nothing for other levels. title: see LevelName
void AddLessons(engine::SceneObject& level, const std::string& title);

}  // namespace content
