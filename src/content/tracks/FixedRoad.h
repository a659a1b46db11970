#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "content/tracks/LevelName.h"

namespace content {

// Returns the names of the pieces of a road with a finish, in their order; other roads are endless. seed: a hash of the level's
// name, so that the same level always has the same road
std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed);

}  // namespace content
