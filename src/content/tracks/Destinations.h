#pragma once
#include "content/tracks/PieceTemplates.h"

namespace content {

// Destinations of the races of the Siberian series, by their stories: a convoy, a bomb, a rocket. Races against the clock end
// there.
void AddDestinations(SceneObject& runOut, const Piece& piece);  // behind the finish
void AddArrival(SceneObject& level);
// For the level in which the player chases a missile: its lorry drives ahead and stops at the destination.
void AddRunaway(SceneObject& level);

void AddAirstrip(SceneObject& root, const Piece& piece);  // a plane waits on the ice beside the road

}  // namespace content
