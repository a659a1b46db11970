#pragma once
#include "engine/core/Maths.h"

// For whatever is fired at the player: whoever just lets it happen is hit wherever the walls lead them, until they steer again.
namespace KovraEngine {

float HandsOffFor();                              // s that the player has let go of the wheel
engine::Vector3 PlayersPlaceAfter(float metres);  // along the road, as far aside as now

}  // namespace KovraEngine
