#pragma once
#include "content/tracks/PieceTemplates.h"

namespace content {

// Adds scenes of a race day beside the road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Each race
// selects at random what stands on a piece; the first piece always has a scene.
void AddRaceDay(SceneObject& root, const Piece& piece, bool isStart);
void AddRunOut(SceneObject& root, const Piece& piece);  // behind the finish of a fixed track

}  // namespace content
