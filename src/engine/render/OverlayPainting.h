#pragma once
#include <vector>
#include "engine/core/Maths.h"

// Only for Display.
namespace engine {

// The overlays over the screen have to be painted again completely, since something below them has changed.
void InvalidateOverlays();

// The areas of the screen in which overlays have changed since the last call: left, bottom, right and top edges in pixels.
std::vector<Vector4> TakeDirtyAreas(int width, int height);

}  // namespace engine
