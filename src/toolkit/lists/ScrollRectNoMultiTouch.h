#pragma once
#include "engine/interface/ScrollView.h"

// A scroll view whose drag ends when any finger is lifted. In a plain ScrollView, only the finger that drags ends it.
class ScrollRectNoMultiTouch : public engine::ScrollView {
 public:
  void AtEndDrag(engine::PointerEvent&) override { EndDrag(); }

  // ---- not called by the game yet
  bool isDragging() const { return IsDragging(); }
};
