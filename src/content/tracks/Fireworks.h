#pragma once
#include <cstdint>
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds a ball of sparks that sink and fade after a flash, with coloured smoke for daylight. explosion: an object with an Explosion,
// which starts the firework; delay: s from the explosion to the firework
void AddFirework(SceneObject& explosion, Vector3 position, uint32_t color, float delay);

}  // namespace content
