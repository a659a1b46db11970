#pragma once
#include "content/tracks/Piece.h"

namespace engine {
class SceneObject;
}

// The scenes of a race day beside the road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Crowds.cpp,
// Balloons.cpp and RaceDayScenes.cpp make them.
namespace content {

// These functions add the scenes to a piece's template. root: the template
void AddStartScenes(engine::SceneObject& root, const Piece& piece);  // to the first piece of a race
void AddRaceDay(engine::SceneObject& root, const Piece& piece);      // to a piece of road; each race selects one or none at random
void AddRunOut(engine::SceneObject& root, const Piece& piece);       // behind the finish line, where the player loses control

// Colours of clothes, flags and balloons
inline constexpr uint32_t brightColors[] = {0xF2B705, 0xE8442C, 0x2B8CE6, 0xF4F1EA, 0x28B070, 0xE0508C, 0x8A5AD0, 0xF27A1C};

}  // namespace content
