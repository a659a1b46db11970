#pragma once
#include "engine/core/Random.h"

// Returns the random generator for purely visual things: effects and roadside decoration. Its draws don't affect the game's own
// generator, so they can't change the course of a race. The numbers differ each time the game is started, except in tests and
// scripted runs.
engine::RandomGenerator& NonGameplayRandom();
