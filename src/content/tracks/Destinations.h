#pragma once
#include "content/tracks/Pieces.h"

namespace content {

// What races of the Siberian series are driven to, by their stories: a convoy, a bomb, a rocket. A race against the clock ends there.
void AddDestinations(SceneObject& runOut, const Piece& piece);  // behind the finish
void AddArrival(SceneObject& level);
void AddRunaway(SceneObject& level);  // for the level on which one race chases a missile: it drives ahead, and stops there

void AddAirstrip(SceneObject& root, const Piece& piece);  // a plane waits on the ice beside the road

}  // namespace content
