#pragma once
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/render/Camera.h"

// How the display and the cameras paint overlays. For the renderer only.
namespace engine {

// Paints the overlays of a camera's picture, or those over the screen if there is no camera.
void PaintOverlays(Ref<Camera> camera, unsigned framebuffer, int width, int height);

// All overlays over the screen will be painted again, not only their changed areas. To be called when something below them has
// changed.
void InvalidateOverlays();

// The areas of the screen in which overlays have changed since the last call, in pixels.
std::vector<Box> TakeDirtyAreas(int width, int height);

}  // namespace engine
