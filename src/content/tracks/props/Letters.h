#pragma once
#include <array>
#include <functional>
#include "engine/core/Maths.h"

namespace content {

// Draws a letter's strokes as quadrilaterals. For the available letters, see Lettering::Strokes.
// toWall: maps the letter's points to the wall. They are up to 10 units to the right and 14 units down from its top left.
// halfWidth: of the strokes, in the units of the wall
// draw: is called for each part, with its corners clockwise
void DrawLetter(char letter, const std::function<engine::Vector2(engine::Vector2)>& toWall, float halfWidth,
    const std::function<void(const std::array<engine::Vector2, 4>& corners)>& draw);

}  // namespace content
