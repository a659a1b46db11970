#pragma once
#include "content/tracks/Pieces.h"

namespace content {

// What a race brings to its road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Each race draws anew
// what stands on a piece; on the first one somebody always waits.
void AddRaceDay(SceneObject& root, const Piece& piece, bool isStart);
void AddRunOut(SceneObject& root, const Piece& piece);  // behind the finish of a fixed track

}  // namespace content
