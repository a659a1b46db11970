#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace content {

// Adds the lesson to a level of the training, such as a wall to break through. Does nothing for other levels. title:
// LevelName::title
void AddLessons(engine::SceneObject& level, const std::string& title);

}  // namespace content
