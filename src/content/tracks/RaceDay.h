#pragma once
#include "content/tracks/Pieces.h"

namespace content {

// What a race brings to its road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Each race draws anew
// what stands on a piece; on the first one somebody always waits.
void AddRaceDay(SceneObject& root, const Piece& piece, bool isStart);

}  // namespace content
