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
  ControlEvent onChange;  // whenever the content has moved

  Ref<RectTransform> Content() const { return content; }
  void SetContent(Ref<RectTransform> to) { content = to; }
  RectTransform& Viewport() const { return rect; }  // the content is visible within it
  bool IsHorizontal() const { return horizontal; }
  bool IsVertical() const { return vertical; }
  void SetAxes(bool alongX, bool alongY) {
    horizontal = alongX;
    vertical = alongY;
  }

  // From 0, scrolled to the left and the bottom, to 1, scrolled to the right and the top.
  Vector2 NormalizedPosition() const;
  void SetNormalizedPosition(Vector2 to);

  Vector2 Velocity() const { return velocity; }  // units per second
  void SetVelocity(Vector2 to) { velocity = to; }
  void StopMovement();  // ends gliding and scroll animations
  bool IsDragging() const { return drag.has_value(); }

  void AtPotentialDrag(PointerEvent& event) override;
  void AtBeginDrag(PointerEvent& event) override;
  void AtDrag(PointerEvent& event) override;
  void AtEndDrag(PointerEvent& event) override;
  void AtPointerScroll(PointerEvent& event) override;
  void AfterFrame() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 protected:
  void EndDrag() { drag.reset(); }
  void ScrollBy(Vector2 distance);       // moves the content by this distance, but not beyond its ends
  virtual void MoveContent(Vector2 to);  // to: anchored position; axes that don't scroll are ignored

  Ref<RectTransform> content;
  bool horizontal = false;
  bool vertical = true;
  bool isEndless = false;  // true: the content can be moved beyond its ends
  float scrollStep = 120;  // units per wheel notch; horizontally at least a sixth of the view

 private:
  struct Drag {
    int pointerId;
    Vector2 start;         // position of the finger when the drag began, in the view's space
    Vector2 contentStart;  // position of the content when the drag began
  };

  // If this movement of the content leaves a gap at an end of the view, returns the further movement that closes it; otherwise 0.
  Vector2 GapAfter(Vector2 movement) const;
  float GapAlong(int axis, const Box& contentBox) const;
  Box ContentBox() const;  // rectangle of the content, in the view's space
  void UpdateVelocity(Vector2 current, float delta);
  void Glide(float delta);
  void StopAnimations();

  std::optional<Drag> drag;             // while a finger drags the content
  bool wasDragged = false;              // dragged in this frame, even if the finger was lifted in it
  Vector2 velocity{0};                  // units per second
  std::optional<Vector2> lastPosition;  // position of the content in the last frame
};

}  // namespace engine
