#pragma once
#include <optional>
#include <vector>
#include "engine/interface/Controls.h"
#include "toolkit/framework/AnimationDefinition.h"

// A few children that rotate endlessly: one in the middle and, while it is dragged, the next one beside it. Vertical drags go to
// the scroll view around it. Linked scrollers move together. No template uses it yet.
class LoopScroller : public engine::RectPart, public engine::PointerDrag {
 public:
  void AtBeginDrag(engine::PointerEvent& event) override;
  void AtDrag(engine::PointerEvent& event) override;
  void AtEndDrag(engine::PointerEvent& event) override;
  void AtCreation() override { UpdateOpacities(); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  void LinkWithOtherLoopScroller(engine::Ref<LoopScroller> other);
  bool snapIsTweening() const { return bool(snapTween); }
  int FocusedChildIndex() const { return focusedChildIndex; }

 private:
  enum class FingerState { Down, Drag, Up };
  void HandleDrag(FingerState state, engine::PointerEvent& event);
  void Begin(engine::PointerEvent& event);
  void Drag(engine::PointerEvent& event);
  void End(engine::PointerEvent& event);
  float ChildWidth() const { return childsRectTransform.at(0)->Width(); }
  engine::RectTransform& Child(int offset) const;               // offset from the focused child; wraps around
  float FingerOffset(const engine::PointerEvent& event) const;  // units to the right since the drag began
  void Snap(engine::RectTransform& child, float x);
  void UpdateOpacities();

  std::vector<engine::Ref<engine::RectTransform>> childsRectTransform;
  engine::Curve opactiyChangeCurve = engine::Curve::Constant(1);  // opacity by the distance from the middle in units
  engine::Ref<engine::ScrollView> rtFallThrough;                  // the scroll view around it
  std::vector<engine::Ref<LoopScroller>> otherLoopScrollers;
  int focusedChildIndex = 0;
  std::optional<int> dragPointerId;
  int dir = 0;                                // direction of this swipe: 1 right, -1 left, 0 between swipes
  int firstDragFrame = 0;                     // despite its name, the number of movements in this drag so far
  engine::Vector2 fingerInitialPosition{0};   // pixels
  engine::Vector2 fingerPreviousPosition{0};  // pixels
  engine::Ref<engine::Tween> snapTween;
  static engine::Static<bool> blockChildsScrolling;  // the current drag moves the scroll view around the list, not the list
};
