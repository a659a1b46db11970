#pragma once
#include "content/tracks/PieceTemplates.h"

namespace content {

// Scenes of a race day beside the road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia
void AddStartScenes(SceneObject& root, const Piece& piece);  // on a first piece, in every race
void AddRaceDay(SceneObject& root, const Piece& piece);      // on a piece of road: each race selects one scene, or none, at random
void AddRunOut(SceneObject& root, const Piece& piece);       // behind the finish of a fixed track

}  // namespace content
