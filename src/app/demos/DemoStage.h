#pragma once
#include "content/tracks/Scheme.h"
#include "engine/core/Colour.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
}  // namespace engine

// A floor under a sky, and a camera before it: for what is looked at apart from the game.
struct DemoStage {
  enum class Floor { Solid, Polished };  // Polished: what hangs below it looks like its mirror image
  explicit DemoStage(content::Hour hour = content::Hour::Showroom, Floor kind = Floor::Solid);
  // m
  static engine::Ref<engine::SceneObject> Box(
      const std::string& name, engine::Vector3 place, engine::Vector3 size, engine::Colour colour);
  engine::Ref<engine::Camera> camera;
  engine::Ref<engine::SceneObject> floor;
};

// The game's interface without its own screens. Whatever is shown stands below this.
engine::Ref<engine::SceneObject> MakeInterface();
