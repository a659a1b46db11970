#pragma once
#include "engine/core/Random.h"

// For what is only looked at: effects and what decorates a road. The game's own numbers stay as they are, so that no race goes
// otherwise for a balloon. Other ones each time the game is started.
engine::RandomGenerator& LooksRandom();
