#pragma once
#include "engine/core/Random.h"

// Returns the random generator for purely visual things: effects and roadside decoration. Its draws don't affect the game's own
// generator, so a balloon can't change a race. Each start of the game gives other numbers, except in tests and scripted runs.
engine::RandomGenerator& NonGameplayRandom();
