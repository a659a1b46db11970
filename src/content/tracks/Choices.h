#pragma once
#include "engine/core/Scene.h"

class FilledWhenNear;

namespace content {

// Alternative objects for one place of a road. Each race selects one of them, by its seed if it has one, and only creates that one.
class Choices {
 public:
  Choices(engine::SceneObject& piece, const char* name);
  // Adds a choice. notInModes: flags of ContextualTrackObject::GameMode in which the place stays empty if this choice is selected.
  engine::Ref<FilledWhenNear> Add(const char* name, int notInModes = 0);

 private:
  engine::SceneObject& root;
};

}  // namespace content
