#pragma once
#include "engine/core/Scene.h"

class FilledWhenNear;

namespace content {

// Alternative scenes for one place of a road, such as parked cars, a crowd, or nothing. Each race selects a scene at random, and
// only creates the objects of this scene. A road with a seed always gets the same scene.
class Choices {
 public:
  Choices(engine::SceneObject& piece, const char* name);  // name: of the place, such as "standing traffic"

  // Adds a choice, empty at first. The caller adds its objects to the `things` of the result. notInModes: bits of
  // ContextualTrackObject::GameMode; if a race in one of these modes selects this choice, the place stays empty
  engine::Ref<FilledWhenNear> Add(const char* name, int notInModes = 0);

 private:
  engine::SceneObject& root;
};

}  // namespace content
