#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
class MeshRenderer;
}  // namespace engine

namespace content {

struct StageOptions {
  bool isDark = false;   // a dark stage, for glowing objects
  float ceiling = 4.4f;  // m above the floor
};
// Adds a stage for cars and cases: a polished floor below one lamp. Its objects are "Camera", which sees the sky, "Lamp" and
// "Floor"; they are lit once the stage is in a scene. Returns the camera.
engine::Ref<engine::Camera> AddStage(engine::Ref<engine::SceneObject> root, const StageOptions& options = {});

// Adds "Shine": light that rises in slow rays, switched off at first. The caller sets the renderer's properties "_Color" and
// "_Strength". base: middle of the lower edge, in m; size: m
engine::Ref<engine::MeshRenderer> AddShine(
    engine::Ref<engine::SceneObject> parent, engine::Vector3 base, engine::Vector2 size, float yawDegrees = 0);

}  // namespace content
