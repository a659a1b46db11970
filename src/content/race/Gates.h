#pragma once
#include <vector>
#include "engine/core/Transform.h"

// Gates on the road, the countdown in the air at the start, and the place numbers at the finish.
namespace content {

engine::Ref<engine::SceneObject> AddFinishLine(engine::SceneObject& parent);  // hidden until a race needs it

// Adds the arch behind the finish, where the winner is celebrated, with a board below it. Returns the place numbers on the board,
// which are hidden.
std::vector<engine::Ref<engine::SceneObject>> AddWinnersArch(engine::SceneObject& parent);

// These functions add numbers at the origin of their parent, and return them. The numbers are hidden at first.
std::vector<engine::Ref<engine::SceneObject>> AddStartNumbers(engine::SceneObject& parent);  // 3, 2, 1, GO
std::vector<engine::Ref<engine::SceneObject>> AddPlaceNumbers(engine::SceneObject& parent);  // 1, 2, 3

}  // namespace content
