#pragma once
#include "content/tracks/Piece.h"

namespace content {

// Of clothes, flags and balloons
inline constexpr uint32_t brightColors[] = {0xF2B705, 0xE8442C, 0x2B8CE6, 0xF4F1EA, 0x28B070, 0xE0508C, 0x8A5AD0, 0xF27A1C};

// Scenes of a race day beside the road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Crowds.cpp and
// RaceDayScenes.cpp make them.
void AddStartScenes(SceneObject& root, const Piece& piece);  // on a first piece, in every race
void AddRaceDay(SceneObject& root, const Piece& piece);      // on a piece of road: each race selects one scene, or none, at random
void AddRunOut(SceneObject& root, const Piece& piece);       // behind the finish of a fixed track

}  // namespace content
