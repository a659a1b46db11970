#pragma once
#include <cstdint>
#include "content/tracks/Dressing.h"

namespace content {

// Adds fireworks over the road: at fixed times in versus races, and before the finish. The times are the same for all drivers,
// since versus races are against recorded driving.
void AddSalutes(SceneObject& level);
void AddStartSalute(SceneObject& startPiece);  // adds fireworks just after the start, for all other races

// Adds a ball of sparks that sink and fade after a flash, with coloured smoke for daylight. salute: has an Explosion, which starts
// the firework; delay: s from then on
void AddFirework(SceneObject& salute, Vector3 position, uint32_t color, float delay);

}  // namespace content
