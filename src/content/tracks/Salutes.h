#pragma once
#include <cstdint>
#include "content/tracks/Dressing.h"

namespace content {

// Adds fireworks over the road. In races against recorded drivers they come at fixed times, which are the same for everyone; other
// races have one salute at the start, and one before the finish.
void AddSalutes(SceneObject& level);
void AddStartSalute(SceneObject& startPiece);

// Adds a ball of sparks that sink and fade after a flash, with coloured smoke for daylight. salute: has an Explosion, which starts
// the firework; delay: s from then on
void AddFirework(SceneObject& salute, Vector3 position, uint32_t color, float delay);

}  // namespace content
