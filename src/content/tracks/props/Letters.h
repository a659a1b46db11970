#pragma once
#include <array>
#include <functional>
#include <vector>
#include "engine/core/Maths.h"

namespace content {

// A straight part of a painted stroke: its four corners, clockwise where y points up.
using StrokePart = std::array<engine::Vector2, 4>;

// Returns all strokes of a letter, to be painted on a wall. For the available letters, see Lettering::Strokes.
// toWall: maps the letter's points to the wall. They are up to 10 units to the right and 14 units down from its top left.
// halfWidth: of the strokes, in the units of the wall
std::vector<StrokePart> PaintedStrokes(char letter, const std::function<engine::Vector2(engine::Vector2)>& toWall, float halfWidth);

}  // namespace content
