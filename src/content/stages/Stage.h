#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
class MeshRenderer;
}  // namespace engine

// The parts of the scenes in which menus show cars and cases.
namespace content {

struct StageOptions {
  bool isDark = false;   // a dark stage, for glowing objects
  float ceiling = 4.4f;  // m above the floor
};
// Adds a hall with a polished floor: the objects "Floor", "Lamp" and "Camera". While it is active, it determines the light of the
// whole scene. Returns the camera.
engine::Ref<engine::Camera> AddStage(engine::Ref<engine::SceneObject> root, const StageOptions& options = {});

// Adds "Shine": light that rises in slow rays, switched off at first. The caller sets the renderer's properties "_Color" and
// "_Strength". base: middle of the lower edge, in m; size: m; yawDegrees: 0 for rays that face -z
engine::Ref<engine::MeshRenderer> AddShine(
    engine::Ref<engine::SceneObject> parent, engine::Vector3 base, engine::Vector2 size, float yawDegrees = 0);

// Adds a square of 1 m, which faces -z and casts no shadow.
engine::Ref<engine::MeshRenderer> AddSquare(engine::Ref<engine::SceneObject> parent, const char* name);

}  // namespace content
