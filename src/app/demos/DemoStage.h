#pragma once
#include <string>
#include "content/tracks/Scheme.h"
#include "engine/core/Color.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
}  // namespace engine

// A stage for demos of objects: a floor, a sky and a camera. Demos of widgets and pages use MakeInterface below.
struct DemoStage {
  enum class Floor { Solid, Polished };  // Polished: semi-transparent, so that mirrored copies below it look like reflections
  explicit DemoStage(content::Hour hour = content::Hour::Showroom, Floor kind = Floor::Solid);

  engine::Ref<engine::Camera> camera;
  engine::Ref<engine::SceneObject> floor;

  // Creates a box; position and size in m. It doesn't need a stage.
  static engine::Ref<engine::SceneObject> Box(
      const std::string& name, engine::Vector3 position, engine::Vector3 size, engine::Color color);
};

void UseHighestQuality();  // draws everything in the highest quality, with smooth edges

// Creates the game's interface without any screens, and returns the parent for the demo's own elements.
engine::Ref<engine::SceneObject> MakeInterface();
// Creates the interface like MakeInterface, with a picture of a road at dusk behind the demo's elements.
engine::Ref<engine::SceneObject> MakeInterfaceWithBackdrop();

// Changes the language if the name is that of one, such as "de". Returns false for other names.
bool SetLanguage(const std::string& name);
