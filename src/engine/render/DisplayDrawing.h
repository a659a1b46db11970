#pragma once
#include "engine/render/Camera.h"

// Functions that the display and the cameras share. For the renderer only.
namespace engine {

bool IsDrawn(const Camera& camera);    // false while nobody would see its picture
RenderTexture& BeginScreen();          // the game's picture, for drawing below the overlays
void DrawCopy(RenderTexture& source);  // fills the whole viewport

}  // namespace engine
