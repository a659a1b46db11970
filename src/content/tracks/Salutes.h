#pragma once
#include "content/tracks/Dressing.h"

namespace content {

// Fireworks over the road. Against recorded drivers they come at times that are the same for everyone; in other races one greets
// the player at the start, and one before the finish.
void AddSalutes(SceneObject& level);
void AddStartSalute(SceneObject& startPiece);

}  // namespace content
