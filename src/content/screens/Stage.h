#pragma once
#include "engine/core/Scene.h"

namespace engine { class Camera; }

namespace content {

// What cars and cases are shown on: a polished floor under one lamp. Adds "Camera", which sees the sky, "Lamp" and "Floor";
// they are lit once the stage stands in a scene. isDark: for what shines by itself.
engine::Ref<engine::Camera> AddStage(engine::Ref<engine::SceneObject> root, bool isDark = false);

}  // namespace content
