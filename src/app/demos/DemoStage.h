#pragma once
#include <string>
#include "content/tracks/Scheme.h"
#include "engine/core/Color.h"
#include "engine/core/Scene.h"

namespace engine {
class Camera;
}  // namespace engine

// A stage for demos of objects: a floor, a sky and a camera. Its objects stay in the scene when this record is destroyed.
struct DemoStage {
  enum class Floor { Solid, Polished };  // Polished: semi-transparent, so that mirrored copies below it look like reflections
  explicit DemoStage(content::Hour hour = content::Hour::Showroom, Floor kind = Floor::Solid);

  engine::Ref<engine::Camera> camera;
  engine::Ref<engine::SceneObject> floor;
};

// Creates a coloured box, with or without a stage. position: of its centre. size: in m
engine::Ref<engine::SceneObject> MakeBox(
    const std::string& name, engine::Vector3 position, engine::Vector3 size, engine::Color color);

void UseHighestQuality();  // draws everything in the highest quality, with smooth edges
