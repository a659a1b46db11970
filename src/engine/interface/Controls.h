#pragma once
#include "engine/interface/Button.h"

namespace engine {

// On or off: the knob slides to its side.
class Toggle : public Selectable, public PointerClick {
 public:
  ControlEvent onChange;  // whenever the value really changes, by code too
  bool Value() const { return value; }
  void SetValue(bool to);
  void AtPointerClick(PointerEvent&) override {
    if (IsInteractable()) SetValue(!value);
  }
  void AtLoaded() override {
    Selectable::AtLoaded();
    Show();
  }
  void Declare(Declaration& d) override;

 private:
  void Show();
  bool value = false;
  Ref<Image> track;
  Ref<RectTransform> knob;
};

class ScrollView;

// A value between two others, set by dragging along it. In a list that scrolls up and down a finger may come down on it by
// chance: there it changes nothing until the finger has gone along it, or lifts where it was.
class Slider : public Selectable, public PointerDown, public PointerUp, public PointerDrag {
 public:
  ControlEvent onChange;  // whenever the value really changes, by code too
  float Value() const { return value; }
  float Normalised() const { return InverseLerp(min, max, value); }
  void SetValue(float to);  // clamped, and rounded when it knows whole numbers only
  void SetNormalised(float to) { SetValue(min + (max - min) * to); }
  void Step(int by) { SetValue(value + float(by) * (wholeNumbers ? 1 : (max - min) / 100)); }  // as keys do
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
    Show();
  }
  void Declare(Declaration& d) override;

 private:
  void Show();
  void Follow(const PointerEvent& event);
  float value = 0, min = 0, max = 1;
  bool wholeNumbers = false;
  Ref<ScrollView> list;  // which the finger may mean instead
  Ref<RectTransform> fill, handle;
};

// A bar that is full at 1; `gain` shows in a lighter colour what is about to be added.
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
  float value = 0.5f, gain = 0;
  Ref<Image> bar, more;
};

// A row of tabs, each with Icon, Caption and Mark; one of them is selected. A click on another one selects it.
class TabBar : public RectPart, public PointerClick {
 public:
  ControlEvent onSelect;
  int Selected() const { return selected; }
  void Select(int index);
  void AtPointerClick(PointerEvent& event) override;
  void AtLoaded() override {
    RectPart::AtLoaded();
    Show();
  }
  void Declare(Declaration& d) override;

 private:
  void Show();
  int selected = 0;
  std::vector<Ref<RectTransform>> tabs;
  Colour on = colours::Accent, off = colours::Quiet;  // of icon and caption
};

// Something larger than the window it is seen through: the content follows the finger that came last, glides on, and comes
// back when it was drawn beyond its end. The content is a child, and hangs from the top left if it should begin there.
class ScrollView : public RectPart, public PointerDrag, public PointerScroll {
 public:
  ENUM_IN_CLASS(Movement, Unrestricted, Elastic, Clamped);
  ControlEvent onChange;  // whenever the content has moved
  Ref<RectTransform> Content() const { return content; }
  RectTransform& Viewport() const { return viewport ? *viewport : rect; }
  void SetContent(Ref<RectTransform> to) { content = to; }
  void SetAxes(bool alongX, bool alongY) {
    horizontal = alongX;
    vertical = alongY;
  }
  bool IsHorizontal() const { return horizontal; }
  bool IsVertical() const { return vertical; }
  Vector2 Velocity() const { return velocity; }  // units a second
  void SetVelocity(Vector2 to) { velocity = to; }
  void StopMovement();  // by a finger, or to where it was sent
  void SetInertia(bool to) { inertia = to; }
  void SetMovement(Movement to) { movement = to; }
  bool IsDragging() const { return dragging; }
  Vector2 NormalizedPosition() const;  // 0 is left and bottom
  void SetNormalizedPosition(Vector2 to);

  void AtPotentialDrag(PointerEvent& event) override;
  void AtBeginDrag(PointerEvent& event) override;
  void AtDrag(PointerEvent& event) override;
  void AtEndDrag(PointerEvent& event) override {
    if (event.id == finger) EndDrag();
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
  virtual void MoveContent(Vector2 to);              // its anchored position; axes that don't scroll stay
  Vector2 Beyond(Vector2 moved = Vector2(0)) const;  // how far the content must come back after that movement

  Ref<RectTransform> content, viewport;
  bool horizontal = false, vertical = true, inertia = true;
  Movement movement = Movement::Elastic;
  float elasticity = .1f;      // s to come back
  float deceleration = .135f;  // what is left of the velocity after a second
  float scrollStep = 120;      // units for a notch of the wheel; sideways at least a sixth of what is seen

 private:
  Box ContentBox() const;  // in the viewport's space
  void StopGliding();
  Vector2 velocity{0}, grabbed{0}, start{0}, before{0};
  int finger = 0;
  bool dragging = false, known = false;
  bool isDrawn = false;  // by the finger in this frame, in which it may have let go
};

}  // namespace engine
