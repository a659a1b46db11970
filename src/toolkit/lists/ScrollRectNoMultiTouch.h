#pragma once
#include "engine/interface/Controls.h"

// A scroll view that can't be dragged by several fingers at once. Lifting any finger ends the drag; in a plain ScrollView, only the
// finger that drags does.
class ScrollRectNoMultiTouch : public engine::ScrollView {
 public:
  void AtEndDrag(engine::PointerEvent&) override { EndDrag(); }

  // ---- not called by the game yet
  bool isDragging() const { return IsDragging(); }
};
