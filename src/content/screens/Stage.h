#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
class MeshRenderer;
}  // namespace engine

namespace content {

// What cars and cases are shown on: a polished floor under one lamp. Adds "Camera", which sees the sky, "Lamp" and "Floor";
// they are lit once the stage stands in a scene. isDark: for what shines by itself. ceiling: its height, metres
engine::Ref<engine::Camera> AddStage(engine::Ref<engine::SceneObject> root, bool isDark = false, float ceiling = 4.4f);

// "Shine": light that rises in slow rays, switched off at first. Whoever has it sets "_Color" and "_Strength". size: metres;
// turn: degrees
engine::Ref<engine::MeshRenderer> AddShine(
    engine::Ref<engine::SceneObject> parent, engine::Vector3 foot, engine::Vector2 size, float turn = 0);

}  // namespace content
