#pragma once
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

namespace engine {

class Camera;

// Base of everything that is painted over a finished picture: canvases, developer panels. Overlays register themselves.
class Overlay {
 public:
  Overlay();
  Overlay(const Overlay&) = delete;
  Overlay& operator=(const Overlay&) = delete;

  int order = 0;       // overlays with a lower order are painted first; with the same order, those created first
  Ref<Camera> camera;  // null: over the screen, after all cameras; otherwise over the picture of this camera

  // Called with the OpenGL context current and the framebuffer bound. It doesn't need to restore OpenGL state.
  virtual void Paint(int width, int height) = 0;  // pixels
  virtual bool IsShown() const { return true; }
  // Areas that have changed since it was last painted, in pixels. Only these are painted again.
  virtual std::vector<Box> ChangedAreas(int width, int height) { return {{{0, 0}, {width, height}}}; }

 protected:
  virtual ~Overlay();
};

// ---- for the display and the cameras

// Paints the overlays of a camera's picture, or those over the screen if there is no camera.
void PaintOverlays(Ref<Camera> camera, unsigned framebuffer, int width, int height);

// Makes the next TakeDirtyAreas return the whole screen. To be called when something below the overlays has changed.
void InvalidateOverlays();

// Returns the areas of the screen in which overlays have changed since the last call, in pixels.
std::vector<Box> TakeDirtyAreas(int width, int height);

}  // namespace engine
