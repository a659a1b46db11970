#pragma once
#include <optional>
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
    if (dragPointerId) EndDrag();
    dragPointerId.reset();
  }
  void AtDisable() override {
    dragPointerId.reset();
    ScrollView::AtDisable();
  }

  // ---- not called by the game yet
  bool isDragging() const { return dragPointerId.has_value(); }

 private:
  std::optional<int> dragPointerId;
};
