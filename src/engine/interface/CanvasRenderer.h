#pragma once
#include "engine/interface/Painting.h"
#include "engine/interface/PictureAtlas.h"

namespace engine {

// Draws the paintings of all canvases with OpenGL, and owns the atlas with their pictures.
class CanvasRenderer {
 public:
  static CanvasRenderer& Get();  // the only instance; the OpenGL context must be current
  PictureAtlas& Atlas() { return atlas; }
  void Draw(Painting& painting, int width, int height);  // draws into the bound framebuffer, which has this size in pixels

 private:
  void DrawBatch(const Painting::Batch& batch, Vector2 framebufferSize);
  PictureAtlas atlas;
};

}  // namespace engine
