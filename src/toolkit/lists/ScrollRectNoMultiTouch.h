#pragma once
#include "engine/interface/Controls.h"

// A scroll view that follows one finger: a second finger takes over, and lifting either of them ends the drag.
class ScrollRectNoMultiTouch : public engine::ScrollView {
 public:
  void AtBeginDrag(engine::PointerEvent& event) override {
    dragPointerId = event.id;
    ScrollView::AtBeginDrag(event);
  }
  void AtDrag(engine::PointerEvent& event) override {
    if (event.id == dragPointerId) ScrollView::AtDrag(event);
  }
  void AtEndDrag(engine::PointerEvent&) override {
    if (isDragging()) EndDrag();
    dragPointerId = NoPointerId;
  }
  void AtDisable() override {
    dragPointerId = NoPointerId;
    ScrollView::AtDisable();
  }

  bool isDragging() const { return dragPointerId != NoPointerId; }

 private:
  static constexpr int NoPointerId = -100;  // between drags; ids of fingers are positive, that of the mouse is 0
  int dragPointerId = NoPointerId;
};
