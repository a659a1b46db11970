#pragma once
#include "engine/core/Random.h"

// Returns the random generator for purely visual things: effects and roadside decoration. Its draws don't affect the game's own
// generator, so a balloon can't change a race. It is seeded differently at each start of the game.
engine::RandomGenerator& NonGameplayRandom();
