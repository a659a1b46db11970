#pragma once
#include <vector>
#include "engine/core/Transform.h"

// Large glowing numbers. These functions add them at the origin of their parent, and return them. The numbers are hidden at first.
namespace content {

std::vector<engine::Ref<engine::SceneObject>> AddStartNumbers(engine::SceneObject& parent);  // 3, 2, 1, GO!
std::vector<engine::Ref<engine::SceneObject>> AddPlaceNumbers(engine::SceneObject& parent);  // 1, 2, 3

}  // namespace content
