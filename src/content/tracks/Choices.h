#pragma once
#include "engine/core/Scene.h"

class FilledWhenNear;

namespace content {

// Several things that may stand at one place of a road. Each race draws one of them anew, by its seed if it has one, and only
// that is ever made.
class Choices {
 public:
  Choices(engine::SceneObject& piece, const char* name);
  // What `notInModes` names (ContextualTrackObject::GameMode) has nothing there when this one is drawn.
  engine::Ref<FilledWhenNear> Add(const char* name, int notInModes = 0);

 private:
  engine::SceneObject& root;
};

}  // namespace content
