#pragma once
#include <string>
#include "engine/core/Scene.h"

namespace content {

// Adds the lessons of the training to its levels; other levels stay as they are. title: LevelName::title, which selects the lesson
void AddLessons(engine::SceneObject& level, const std::string& title);

}  // namespace content
