#pragma once
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/interface/Geometry.h"

namespace engine {

// One finger or the mouse, from its press to its release. Handlers may change it.
struct PointerEvent {
  int id = 0;                                       // of the finger; the mouse is 0
  Vector2 position{0}, pressPosition{0}, delta{0};  // pixels from the bottom left; delta: since the last frame
  Vector2 scroll{0};                                // notches of the wheel, or two fingers' way; up and right are positive
  bool dragging = false;
  bool eligibleForClick = false;               // false: its release is no click
  bool useDragThreshold = true;                // false: the first movement is a drag
  Ref<SceneObject> hovered, pressed, dragged;  // who is under it, who took the press, who takes its drag
  double pressTime = 0;                        // real seconds

  // For what lies aside: a wheel turns up and down only, two fingers go along.
  float ScrollAside() const { return std::abs(scroll.y) > std::abs(scroll.x) ? scroll.y : -scroll.x; }
};

// What a component can take. An event goes to the nearest object, from the touched one upwards, that handles its kind; there
// to every component that does.
struct PointerDown {
  virtual void AtPointerDown(PointerEvent& event) = 0;

 protected:
  ~PointerDown() = default;
};
// Also when it is elsewhere by now
struct PointerUp {
  virtual void AtPointerUp(PointerEvent& event) = 0;

 protected:
  ~PointerUp() = default;
};
// Each object that it leaves
struct PointerExit {
  virtual void AtPointerExit(PointerEvent& event) = 0;

 protected:
  ~PointerExit() = default;
};
struct PointerClick {
  virtual void AtPointerClick(PointerEvent& event) = 0;

 protected:
  ~PointerClick() = default;
};
struct PointerScroll {
  virtual void AtPointerScroll(PointerEvent& event) = 0;

 protected:
  ~PointerScroll() = default;
};
struct PointerDrag {
  virtual void AtPotentialDrag(PointerEvent&) {}  // a press that may become a drag
  virtual void AtBeginDrag(PointerEvent&) {}
  virtual void AtDrag(PointerEvent& event) = 0;
  virtual void AtEndDrag(PointerEvent&) {}

 protected:
  ~PointerDrag() = default;
};

// Sends pointers to the interface while it is enabled. One in a scene is enough; disabling it lets go of all pointers.
class PointerDispatcher : public Component {
 public:
  // the topmost graphic there that takes pointers, else a thing in the scene behind; none
  static Ref<SceneObject> Touched(Vector2 pixel);
  static Vector2 MiddleOf(SceneObject& thing);           // of the interface, in pixels
  static bool Reaches(SceneObject& thing);               // a finger on its middle touches it, or a part of it
  int Pointers() const { return int(pointers.size()); }  // that are down
  void AtEnable() override;
  void AtDisable() override;
  void Dispatch();

 private:
  bool IsForWhatWentAway(const PointerEvent& event) const;
  void Press(PointerEvent& event);
  void Move(PointerEvent& event);
  void Release(PointerEvent& event, bool canceled);
  void Hover(PointerEvent& event, Ref<SceneObject> now);
  std::vector<PointerEvent> pointers;
  PointerEvent last;  // of the last press, for double clicks
};

}  // namespace engine
