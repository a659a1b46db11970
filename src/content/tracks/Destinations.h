#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds the destinations of races of the Siberian series behind the finish line. The race's story letter selects one of them: a
// convoy, a bomb, or rockets.
void AddDestinations(SceneObject& runOut, const Piece& piece);

// Ends races against the clock where the player reaches the destination, just before the finish line.
void AddArrival(SceneObject& level);

// Adds the lorry with the missile that the player chases in the level "ridgeClimb". It drives ahead and stops at the destination.
void AddRunaway(SceneObject& level);

}  // namespace content
