#pragma once
#include "content/tracks/Dressing.h"

namespace content {

// Fireworks over the road. Against recorded drivers they come at times that are the same for everyone; in other races one greets
// the player at the start, and one before the finish.
void AddSalutes(SceneObject& level);
void AddStartSalute(SceneObject& startPiece);

// A ball of sparks that sink and fade, after a flash; its coloured smoke is seen by day. Its delay is in s, and it needs an Explosion
// above it.
void AddShell(SceneObject& salute, Vector3 place, uint32_t colour, float delay);

}  // namespace content
