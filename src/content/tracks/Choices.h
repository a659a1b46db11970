#pragma once
#include "engine/core/Scene.h"

class FilledWhenNear;

namespace content {

// Alternative objects for one place of a road. Each race selects one of them and only creates that one: at random, or by the race's
// seed if it has one.
class Choices {
 public:
  Choices(engine::SceneObject& piece, const char* name);  // name: of the place, such as "standing traffic"
  // Adds a choice, and returns the component to whose `things` the caller adds the objects of this choice. notInModes: flags of
  // ContextualTrackObject::GameMode in which the place stays empty if this choice is selected.
  engine::Ref<FilledWhenNear> Add(const char* name, int notInModes = 0);

 private:
  engine::SceneObject& root;
};

}  // namespace content
