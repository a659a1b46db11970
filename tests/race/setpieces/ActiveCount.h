#pragma once
#include <algorithm>
#include "engine/core/Scene.h"

// Returns the number of active objects with a component of this class.
template <class T> int ActiveCount() {
  const auto isActive = [](const engine::Ref<T>& component) { return component->object->IsActive(); };
  return int(std::ranges::count_if(engine::SceneObject::AllInScenes<T>(), isActive));
}
