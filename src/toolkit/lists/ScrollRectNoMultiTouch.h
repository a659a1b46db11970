#pragma once
#include "engine/interface/Controls.h"

// A scroll view that can't be dragged by several fingers at once: the drag ends as soon as any finger is lifted, not only the one
// that the content follows.
class ScrollRectNoMultiTouch : public engine::ScrollView {
 public:
  void AtEndDrag(engine::PointerEvent&) override { EndDrag(); }

  // ---- not called by the game yet
  bool isDragging() const { return IsDragging(); }
};
