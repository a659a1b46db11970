#pragma once
#include "engine/render/Camera.h"

// Functions that the display shares with cameras and image effects. For the renderer only.
namespace engine {

bool IsDrawn(const Camera& camera);  // false while nobody would see its picture
RenderTexture& BeginScreen();  // returns the game's picture for a camera to draw into; all overlays are then painted over it again
void DrawCopy(RenderTexture& source);  // fills the whole viewport

}  // namespace engine
