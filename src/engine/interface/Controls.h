#pragma once
#include <vector>
#include "engine/interface/Button.h"

namespace engine {

// An on/off switch with a sliding knob.
class Toggle : public Selectable, public PointerClick {
 public:
  ControlEvent onChange;  // whenever the value changes, also by code
  bool Value() const { return value; }
  void SetValue(bool to);
  void AtPointerClick(PointerEvent&) override {
    if (IsInteractable()) SetValue(!value);
  }
  void AtLoaded() override {
    Selectable::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  bool value = false;
  Ref<Image> track;
  Ref<RectTransform> knob;
};

class ScrollView;

// A value within a range, set by dragging. In a vertical scroll view a finger may touch the slider by accident: there the value
// only changes once the finger has moved along the slider, or is lifted without having moved.
class Slider : public Selectable, public PointerDown, public PointerUp, public PointerDrag {
 public:
  ControlEvent onChange;  // whenever the value changes, also by code
  float Value() const { return value; }
  float Normalised() const { return InverseLerp(min, max, value); }
  void SetValue(float to);  // clamped, and rounded if wholeNumbers is set
  void SetNormalised(float to) { SetValue(min + (max - min) * to); }
  void Step(int by) { SetValue(value + float(by) * (wholeNumbers ? 1 : (max - min) / 100)); }  // for keys
  void SetRange(float from, float to) {
    min = from;
    max = to;
    SetValue(value);
  }
  void AtPointerDown(PointerEvent& event) override;
  void AtPointerUp(PointerEvent& event) override;
  void AtPotentialDrag(PointerEvent& event) override { event.useDragThreshold = false; }
  void AtDrag(PointerEvent& event) override;
  void AtLoaded() override {
    Selectable::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  void MoveTo(const PointerEvent& event);
  float value = 0;
  float min = 0;
  float max = 1;
  bool wholeNumbers = false;
  Ref<ScrollView> scrollView;  // enclosing scroll view that the finger may want to scroll instead
  Ref<RectTransform> fill;
  Ref<RectTransform> handle;
};

// A bar that is full at 1; `gain` is about to be added, and shown in a lighter colour.
class FillBar : public RectPart {
 public:
  float Value() const { return value; }
  void SetValue(float value, float gain = 0);
  void AtLoaded() override {
    RectPart::AtLoaded();
    SetValue(value, gain);
  }
  void Declare(Declaration& d) override;

 private:
  float value = 0.5f;
  float gain = 0;
  Ref<Image> bar;
  Ref<Image> more;
};

// A row of tabs, each with children Icon, Caption and Mark. A click selects a tab.
class TabBar : public RectPart, public PointerClick {
 public:
  ControlEvent onSelect;
  int Selected() const { return selected; }
  void Select(int index);
  void AtPointerClick(PointerEvent& event) override;
  void AtLoaded() override {
    RectPart::AtLoaded();
    UpdateVisuals();
  }
  void Declare(Declaration& d) override;

 private:
  void UpdateVisuals();
  int selected = 0;
  std::vector<Ref<RectTransform>> tabs;
  Color on = colors::Accent;  // of the selected tab's icon and caption
  Color off = colors::Quiet;  // of the others'
};

// A view of content that is larger than itself. The content follows the latest finger, glides on, and springs back if it was
// dragged beyond its end. It is a child, anchored to the top left if it should begin there.
class ScrollView : public RectPart, public PointerDrag, public PointerScroll {
 public:
  ENUM_IN_CLASS(Movement, Unrestricted, Elastic, Clamped);  // beyond its ends, the content moves on, springs back, or stops there
  ControlEvent onChange;                                    // whenever the content has moved
  Ref<RectTransform> Content() const { return content; }
  RectTransform& Viewport() const { return viewport ? *viewport : rect; }
  void SetContent(Ref<RectTransform> to) { content = to; }
  void SetAxes(bool alongX, bool alongY) {
    horizontal = alongX;
    vertical = alongY;
  }
  bool IsHorizontal() const { return horizontal; }
  bool IsVertical() const { return vertical; }
  Vector2 Velocity() const { return velocity; }  // units per second
  void SetVelocity(Vector2 to) { velocity = to; }
  void StopMovement();  // ends gliding and scroll animations
  void SetInertia(bool to) { inertia = to; }
  void SetMovement(Movement to) { movement = to; }
  bool IsDragging() const { return dragging; }
  Vector2 NormalizedPosition() const;  // 0 is left and bottom
  void SetNormalizedPosition(Vector2 to);

  void AtPotentialDrag(PointerEvent& event) override;
  void AtBeginDrag(PointerEvent& event) override;
  void AtDrag(PointerEvent& event) override;
  void AtEndDrag(PointerEvent& event) override {
    if (event.id == pointerId) EndDrag();
  }
  void AtPointerScroll(PointerEvent& event) override;
  void AfterFrame() override;
  void AtDisable() override {
    dragging = false;
    velocity = Vector2(0);
  }
  void Declare(Declaration& d) override;

 protected:
  void EndDrag() { dragging = false; }
  virtual void MoveContent(Vector2 to);                 // to: anchored position; axes that don't scroll are ignored
  Vector2 Overshoot(Vector2 moved = Vector2(0)) const;  // how far the content has to return after moving by `moved`

  Ref<RectTransform> content;
  Ref<RectTransform> viewport;
  bool horizontal = false;
  bool vertical = true;
  bool inertia = true;
  Movement movement = Movement::Elastic;
  float elasticity = .1f;      // s to spring back
  float deceleration = .135f;  // share of the velocity that is left after a second
  float scrollStep = 120;      // units per wheel notch; horizontally at least a sixth of the view

 private:
  void Glide(float delta);
  Box ContentBox() const;  // in the viewport's space
  void StopAnimations();
  Vector2 velocity{0};      // units per second
  Vector2 dragStart{0};     // position of the finger when the drag began
  Vector2 contentStart{0};  // position of the content then
  Vector2 lastPosition{0};  // of the content, in the last frame
  int pointerId = 0;
  bool dragging = false;
  bool hasLastPosition = false;
  bool wasDragged = false;  // dragged in this frame, even if the finger was lifted in it
};

}  // namespace engine
