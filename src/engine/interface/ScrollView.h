#pragma once
#include <optional>
#include "engine/interface/Action.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/RectTransform.h"

namespace engine {

// A scrollable view of content that is larger than the view. The content follows the latest finger, glides on after release, and
// springs back if it was dragged beyond its end. The content is a child, anchored to the top left if it should begin there.
class ScrollView : public RectPart, public PointerDrag, public PointerScroll {
 public:
  ENUM_IN_CLASS(Movement, Unrestricted, Elastic, Clamped);  // at its ends, the content moves on, springs back, or stops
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
  bool IsDragging() const { return drag.has_value(); }
  Vector2 NormalizedPosition() const;  // from 0, scrolled to the left and the bottom, to 1, to the right and the top
  void SetNormalizedPosition(Vector2 to);

  void AtPotentialDrag(PointerEvent& event) override;
  void AtBeginDrag(PointerEvent& event) override;
  void AtDrag(PointerEvent& event) override;
  void AtEndDrag(PointerEvent& event) override {
    if (drag && drag->pointerId == event.id) EndDrag();
  }
  void AtPointerScroll(PointerEvent& event) override;
  void AfterFrame() override;
  void AtDisable() override {
    EndDrag();
    velocity = Vector2(0);
  }
  void Declare(Declaration& d) override;

 protected:
  void EndDrag() { drag.reset(); }
  virtual void MoveContent(Vector2 to);  // to: anchored position; axes that don't scroll are ignored
  // Returns the movement that brings the content back if it was dragged beyond an end; otherwise 0. moved: calculates this for the
  // content after that movement
  Vector2 WayBack(Vector2 moved = Vector2(0)) const;

  Ref<RectTransform> content;
  Ref<RectTransform> viewport;
  bool horizontal = false;
  bool vertical = true;
  bool inertia = true;  // the content glides on after it is released
  Movement movement = Movement::Elastic;
  float elasticity = .1f;      // s; roughly the time to spring back
  float deceleration = .135f;  // share of the velocity that is left after a second
  float scrollStep = 120;      // units per wheel notch; horizontally at least a sixth of the view

 private:
  void UpdateVelocity(Vector2 current, float delta);
  void Glide(float delta);
  Box ContentBox() const;                                 // rectangle of the content, in the viewport's coordinates
  float GapAlong(int axis, const Box& contentBox) const;  // movement that closes the gap between content and view on this axis
  void StopAnimations();                                  // stops scroll animations only
  struct Drag {
    int pointerId;
    Vector2 start;         // position of the finger when the drag began, in the viewport's space
    Vector2 contentStart;  // position of the content when the drag began
  };
  std::optional<Drag> drag;             // while a finger drags the content
  bool wasDragged = false;              // dragged in this frame, even if the finger was lifted in it
  Vector2 velocity{0};                  // units per second
  std::optional<Vector2> lastPosition;  // position of the content in the last frame
};

}  // namespace engine
