#pragma once
#include <array>
#include <functional>
#include "engine/core/Maths.h"

namespace content {

using engine::Vector2;

// Draws a letter's strokes as straight parts; their clockwise corners lie `halfWidth` from the middle. toWall: maps the letter's
// points to the wall; they are up to 10 units to the right and 14 units down.
void DrawLetter(char letter, const std::function<Vector2(Vector2)>& toWall, float halfWidth,
    const std::function<void(const std::array<Vector2, 4>& corners)>& draw);

}  // namespace content
