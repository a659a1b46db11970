#pragma once
#include <optional>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/core/Static.h"
#include "engine/interface/ScrollView.h"

// A list that shows one child object at a time. Swipes to the left and right change the child, and the last one is followed by the
// first. Vertical drags go to the scroll view around the list. No template uses it yet.
class LoopScroller : public engine::RectPart, public engine::PointerDrag {
 public:
  void AtBeginDrag(engine::PointerEvent& event) override;
  void AtDrag(engine::PointerEvent& event) override;
  void AtEndDrag(engine::PointerEvent& event) override;
  void AtCreation() override { UpdateOpacities(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // Lets the other scroller follow when this one is dragged, but not vice versa.
  void LinkWithOtherLoopScroller(engine::Ref<LoopScroller> other);
  bool snapIsTweening() const { return bool(snapTween); }
  int FocusedChildIndex() const { return focusedChildIndex; }

 private:
  // ---- the steps of a drag, for this scroller and for linked scrollers
  void Begin(engine::PointerEvent& event);
  void Drag(engine::PointerEvent& event);
  void End(engine::PointerEvent& event);
  void PropagateToOtherLoopScrollers(void (LoopScroller::*step)(engine::PointerEvent&), engine::PointerEvent& event);
  float FingerOffset(const engine::PointerEvent& event) const;  // units to the right since the drag began

  // ---- the children
  engine::RectTransform& Child(int offset) const;  // offset from the focused child; wraps around
  float ChildWidth() const { return childsRectTransform.at(0)->Width(); }
  void Snap(engine::RectTransform& child, float x);  // lets the child glide to x
  void UpdateOpacities();

  // ---- set by templates
  std::vector<engine::Ref<engine::RectTransform>> childsRectTransform;
  engine::Curve opactiyChangeCurve = engine::Curve::Constant(1);  // opacity by the distance from the middle in units
  engine::Ref<engine::ScrollView> rtFallThrough;                  // the scroll view around the list

  std::vector<engine::Ref<LoopScroller>> otherLoopScrollers;  // linked scrollers, which follow this one
  int focusedChildIndex = 0;
  engine::Ref<engine::Tween> snapTween;  // of the child that Snap moved last

  // ---- the current drag
  std::optional<int> dragPointerId;
  int firstDragFrame = 0;                     // number of movements so far
  int dir = 0;                                // 1 to the right, so the next child comes from the left; -1 to the left; 0 none
  engine::Vector2 fingerInitialPosition{0};   // pixels
  engine::Vector2 fingerPreviousPosition{0};  // pixels
  static engine::Static<bool> blockChildsScrolling;  // the drag moves the scroll view around the list, not the list
};
