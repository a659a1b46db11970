#pragma once
#include "content/tracks/Piece.h"

namespace engine {
class SceneObject;
}

namespace content {

// Colours of clothes, flags and balloons
inline constexpr uint32_t brightColors[] = {0xF2B705, 0xE8442C, 0x2B8CE6, 0xF4F1EA, 0x28B070, 0xE0508C, 0x8A5AD0, 0xF27A1C};

// Scenes of a race day beside the road: crowds, flags, arches and balloons in Los Angeles, the army in Siberia. Crowds.cpp and
// RaceDayScenes.cpp make them.
void AddStartScenes(engine::SceneObject& root, const Piece& piece);  // adds the scenes that every race has on its first piece
// Adds scenes to a piece of road. Each race selects one of them, or none, at random.
void AddRaceDay(engine::SceneObject& root, const Piece& piece);
// Adds the scenes behind the finish line of a road with an end. There, the player can't steer or boost any more.
void AddRunOut(engine::SceneObject& root, const Piece& piece);

}  // namespace content
