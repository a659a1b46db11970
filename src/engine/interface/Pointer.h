#pragma once
#include <cmath>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/core/Scene.h"

namespace engine {

struct Touch;

// The state of a finger or the mouse, as handlers of its events see it. They may change the event.
struct PointerEvent {
  int id = 0;                // number that identifies the finger; 0 for the mouse
  Vector2 position{0};       // pixels from the bottom left
  Vector2 pressPosition{0};  // where it was pressed
  Vector2 delta{0};          // movement since the last frame, in pixels
  Vector2 scroll{0};         // wheel notches, or movement of two fingers; up and right are positive
  bool dragging = false;
  bool eligibleForClick = false;  // false: the release doesn't count as a click
  bool useDragThreshold = true;   // false: any movement begins a drag
  Ref<SceneObject> hovered;       // object under the pointer
  Ref<SceneObject> pressed;       // receiver of the press
  Ref<SceneObject> dragged;       // receiver of the drag
  double pressTime = 0;           // real seconds

  // For horizontal scrolling: positive towards the start of a list. The stronger axis counts, since a wheel only turns up and down.
  float HorizontalScroll() const { return std::abs(scroll.y) > std::abs(scroll.x) ? scroll.y : -scroll.x; }
};

// Interfaces of components that handle pointer events. An event goes to the touched object or its nearest ancestor that handles
// that kind, and there to every component that does.

struct PointerDown {
  virtual ~PointerDown() = default;
  virtual void AtPointerDown(PointerEvent& event) = 0;
};

struct PointerUp {
  virtual ~PointerUp() = default;
  // Called when the pointer that has pressed the object is released, at any position, or begins to drag another object.
  virtual void AtPointerUp(PointerEvent& event) = 0;
};

struct PointerExit {
  virtual ~PointerExit() = default;
  virtual void AtPointerExit(PointerEvent& event) = 0;  // called when the pointer leaves the object
};

struct PointerClick {
  virtual ~PointerClick() = default;
  virtual void AtPointerClick(PointerEvent& event) = 0;  // called when the pointer is released on the object that it has pressed
};

struct PointerScroll {
  virtual ~PointerScroll() = default;
  virtual void AtPointerScroll(PointerEvent& event) = 0;
};

struct PointerDrag {
  virtual ~PointerDrag() = default;
  virtual void AtPotentialDrag(PointerEvent&) {}  // a press that may become a drag
  virtual void AtBeginDrag(PointerEvent&) {}
  virtual void AtDrag(PointerEvent& event) = 0;
  virtual void AtEndDrag(PointerEvent&) {}
};

// Sends pointer events to the interface while it is enabled. One per scene is enough; disabling it cancels all pointers.
class PointerDispatcher : public Component {
 public:
  // Returns the object that a touch at this pixel hits: a button there, else a small button close to it, else any other graphic
  // that takes touches, else the scene object behind the interface. Null if there is none.
  static Ref<SceneObject> ObjectAt(Vector2 pixel);
  static Vector2 CenterOf(SceneObject& object);  // centre of an interface object, in pixels
  static bool CanTouch(SceneObject& object);     // true if a touch on its centre would hit the object or a descendant

  int PointerCount() const { return int(pointers.size()); }  // number of pointers that are down
  void Dispatch();                                           // called once per frame, after the input was read
  void AtEnable() override;
  void AtDisable() override;

 private:
  void Handle(const Touch& touch);
  void Begin(const Touch& touch);

  // Press, Move, Release and Cancel update the event, and notify the objects concerned.
  void Press(PointerEvent& event);
  void Move(PointerEvent& event);
  void Release(PointerEvent& event);
  void Cancel(PointerEvent& event);  // releases it without a click
  bool IsAccidentalDoubleClick(const PointerEvent& event) const;

  std::vector<PointerEvent> pointers;  // fingers on the screen, or the pressed mouse
  PointerEvent lastPress;              // the previous press, to recognize double clicks
};

}  // namespace engine
