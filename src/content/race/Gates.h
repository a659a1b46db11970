#pragma once
#include <vector>
#include "engine/core/Transform.h"

// The gate at the finish. The gates that add time on endless tracks are a resource, "Race/CheckPoint".
namespace content {

// Adds the finish line with its gate, which is hidden until a race needs it.
engine::Ref<engine::SceneObject> AddFinishLine(engine::SceneObject& parent);

// Adds the arch behind the finish, where the winner is celebrated, with a board below it. Returns the place numbers on the board,
// which are hidden.
std::vector<engine::Ref<engine::SceneObject>> AddWinnersArch(engine::SceneObject& parent);

}  // namespace content
