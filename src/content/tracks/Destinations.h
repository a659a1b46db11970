#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds the destinations of the races of the Siberian series behind the finish, by their stories: a convoy, a bomb, rockets.
void AddDestinations(SceneObject& runOut, const Piece& piece);

// Ends races against the clock just before the finish, where they reach their destination.
void AddArrival(SceneObject& level);

// Adds the lorry with the missile that the player chases in one level. It drives ahead and stops at the destination.
void AddRunaway(SceneObject& level);

}  // namespace content
