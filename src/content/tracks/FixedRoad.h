#pragma once
#include <string>
#include <vector>
#include "content/tracks/LevelName.h"

namespace content {

// Returns the names of the pieces of a road with a finish, in their order; other roads are endless. The same level always has the
// same road.
std::vector<std::string> LayOutRoad(const LevelName& level);

}  // namespace content
