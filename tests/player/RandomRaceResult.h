#pragma once
#include "engine/core/Random.h"
#include "game/race/modes/DGameMode.h"

namespace KovraEngine {
class DriftCar;
}

// Sets the state of the game as if the player had just driven this race: victory or defeat, damage, statistics, takedowns and
// checkpoints. The values are random, but typical. The more difficult the race looks, the rarer victories are.
void SetRandomRaceResult(Row<DGameMode> mode, Row<DRace> race, KovraEngine::DriftCar& car, engine::RandomGenerator& random);
