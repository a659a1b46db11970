#pragma once
#include <cstdint>
#include <vector>
#include "engine/interface/Painting.h"
#include "engine/render/Overlay.h"

namespace engine {

class Canvas;
class Graphic;
class RectTransform;

// Paints a canvas with its descendants. Every canvas has this overlay, but only that of a layer is shown: see Canvas::IsLayer.
// Lengths have three units:
//   units of the canvas, in which templates place elements
//   screen pixels: those of Screen, in which world positions are
//   painted pixels: those of the window. Screen may have fewer, so that the scene is drawn faster.
class CanvasLayer : public Overlay {
 public:
  explicit CanvasLayer(Canvas& canvas) : canvas(canvas) {}
  bool IsShown() const override;
  std::vector<Box> ChangedAreas(int width, int height) override;
  void Paint(int width, int height) override;

 private:
  void UpdatePainting(int width, int height);  // collects the elements again if anything has changed since the last time
  void CollectAll(int width, int height);
  void Collect(RectTransform& node, DrawContext context, SoftMask softMask);
  void Add(Graphic& graphic, const DrawContext& context, const SoftMask& softMask);

  Canvas& canvas;
  Painting painting;
  uint64_t paintedChanges = 0;  // value of RectTransform::ChangeCount() when `painting` was collected
  float interfaceScale = 1;     // painted pixels per screen pixel
};

}  // namespace engine
