#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds the destinations of the Siberian series to the piece after the finish line. The race's story letter selects one of them: a
// convoy, a bomb, or rockets.
void AddDestinations(SceneObject& runOut, const Piece& piece);

// Makes races against the clock end some metres before the finish line, where the player has reached the destination. Races against
// opponents end at the line itself.
void AddArrival(SceneObject& level);

// Adds the lorry with the missile to the level "ridgeClimb". It only appears in the race in which the player chases it; see
// KovraEngine::Runaway.
void AddRunaway(SceneObject& level);

}  // namespace content
