#pragma once
#include "engine/core/Transform.h"
#include "game/race/session/EndRaceSequences.h"

class GameEngine;
namespace KovraEngine {
class OutOfBoundsCinematic;
}

// The shots with which a race's camera shows takedowns, jumps, crashes and the end, most of them in slow motion.
namespace content {

// Adds all shots below `parent`, and registers them with the race.
void AddRaceShots(GameEngine& race, engine::SceneObject& parent);

// ---- used by AddRaceShots, each in a source file of its own

// Adds the shots after a race, and returns them by the race's outcome.
KovraEngine::EndRaceSequences AddEndShots(engine::SceneObject& parent);
// Adds the shot of a car that has left the track.
engine::Ref<KovraEngine::OutOfBoundsCinematic> AddOutOfBoundsShot(engine::SceneObject& parent);

}  // namespace content
