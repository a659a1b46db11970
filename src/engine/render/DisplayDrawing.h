#pragma once
#include "engine/render/Camera.h"

// Functions that the display shares with cameras and image effects. For the renderer only.
namespace engine {

bool IsWatched();                    // false without a display, and after Display::SetUnwatched(true)
bool IsDrawn(const Camera& camera);  // false while nobody would see its picture

// Returns the game's picture, into which a camera is going to draw. Marks all overlays to be repainted over it.
RenderTexture& ScreenForCamera();

// Draws a texture over the whole viewport of the bound framebuffer.
void DrawCopy(RenderTexture& source);

// ---- for Display::Open and Close
void OpenGpuTimer();  // called for each new OpenGL context
void FreeScreen();    // frees the pictures of the screen

}  // namespace engine
