#include "engine/interface/Pointer.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"

namespace engine {

REGISTER(PointerDispatcher);

static void DispatchPointers() {
  for (auto* dispatcher : std::vector(LiveInstances<PointerDispatcher>())) dispatcher->Dispatch();
}
static const AtStartup registerDispatchers([] { Input::dispatchToInterface = &DispatchPointers; });

// ---- handlers

// Returns the enabled components of an object that handle this kind of event. T: one of the interfaces in Pointer.h
template <class T> static std::vector<Ref<Component>> Handlers(SceneObject& object) {
  std::vector<Ref<Component>> handlers;
  for (auto& part : object.Components())
    if (part->IsEnabled() && dynamic_cast<T*>(part.get())) handlers.push_back(part.get());
  return handlers;
}

// Returns the nearest object with a handler, beginning with `from`.
template <class T> static Ref<SceneObject> HandlerAbove(Ref<SceneObject> from) {
  for (; from; from = from->Parent())
    if (!Handlers<T>(*from).empty()) return from;
  return nullptr;
}

// Passes the event to all handlers of an object: Send(&PointerDown::AtPointerDown, object, event).
template <class T> static void Send(void (T::*call)(PointerEvent&), Ref<SceneObject> to, PointerEvent& event) {
  if (!to || !to->IsActive()) return;
  for (auto& handler : Handlers<T>(*to)) {
    if (!handler) continue;  // an earlier handler has destroyed this one
    try {
      (dynamic_cast<T*>(handler.Get())->*call)(event);
    } catch (...) {
      ReportException(handler.Get());
    }
  }
}

// ---- finding the touched object

static constexpr float fingertipSize = 106;  // units: 7 mm on a phone, the smallest size that players hit reliably

enum class ButtonArea {
  Exact,     // a button is touched within its rectangle
  Fingertip  // small buttons count as large as a fingertip
};

// Returns true if the pixel is on the rectangle, which counts as large as a fingertip if it is smaller.
static bool IsWithinFingertip(const RectTransform& rect, Vector2 pixel) {
  const Vector2 distance = glm::abs(rect.FromScreen(pixel) - rect.Rect().Center());
  return distance.x <= std::max(rect.Width(), fingertipSize) / 2 && distance.y <= std::max(rect.Height(), fingertipSize) / 2;
}

// Returns the topmost touch target at the pixel, on this object or a descendant: later children are above earlier ones, and all are
// above their parent. layer: the canvas that is searched
static SceneObject* FindTouched(const Canvas& layer, RectTransform& rect, Vector2 pixel, ButtonArea buttonArea) {
  const auto& parts = rect.parts;
  if (parts.canvas && layer.Excludes(*parts.canvas)) return nullptr;
  if (parts.canvas && !parts.canvas->ReceivesTouches()) return nullptr;
  if (parts.group && parts.group->IsEnabled() && !parts.group->BlocksTouches()) return nullptr;
  if (parts.mask && parts.mask->IsEnabled() && !rect.Covers(pixel)) return nullptr;

  auto& children = rect.object->Children();
  for (size_t i = children.size(); i-- > 0;) {
    RectTransform* child = ShownRect(*children[i]);
    if (!child) continue;
    if (SceneObject* found = FindTouched(layer, *child, pixel, buttonArea)) return found;
  }

  if (!parts.graphic || !parts.graphic->IsEnabled() || !parts.graphic->IsTouchTarget()) return nullptr;
  const bool isEnlarged = buttonArea == ButtonArea::Fingertip && !Handlers<PointerClick>(*rect.object).empty();
  const bool isHit = isEnlarged ? IsWithinFingertip(rect, pixel) : rect.Covers(pixel);
  return isHit ? rect.object : nullptr;
}

static Ref<SceneObject> FindTouchedInInterface(Vector2 pixel, ButtonArea buttonArea) {
  for (Canvas* layer : Canvas::Layers())
    if (SceneObject* found = FindTouched(*layer, layer->rect, pixel, buttonArea)) return found;
  return nullptr;
}

// Returns the touched scene object behind the interface. It needs a collider, and a component that handles touches.
static Ref<SceneObject> FindTouchedInScene(Vector2 pixel) {
  const std::vector<Camera*> cameras = Camera::Running();
  for (size_t i = cameras.size(); i-- > 0;) {  // backwards, since the last camera draws over the others
    const bool isOnScreen = !cameras[i]->target;
    if (!isOnScreen) continue;
    const Camera::Ray ray = cameras[i]->ScreenRay(pixel);
    const Ref<SceneObject> hit =
        Physics::Raycast(ray.origin, ray.direction, cameras[i]->farPlane, cameras[i]->cullingMask).Object();
    if (hit && (HandlerAbove<PointerDown>(hit) || HandlerAbove<PointerClick>(hit) || HandlerAbove<PointerDrag>(hit))) return hit;
  }
  return nullptr;
}

Ref<SceneObject> PointerDispatcher::ObjectAt(Vector2 pixel) {
  const Ref<SceneObject> exact = FindTouchedInInterface(pixel, ButtonArea::Exact);
  if (HandlerAbove<PointerClick>(exact)) return exact;
  // A small button near the finger takes precedence over a background directly below the finger.
  const Ref<SceneObject> nearest = FindTouchedInInterface(pixel, ButtonArea::Fingertip);
  return nearest ? nearest : FindTouchedInScene(pixel);
}

Vector2 PointerDispatcher::CenterOf(SceneObject& object) { return RectOf(object).ToScreen()(RectOf(object).Rect().Center()); }

// Returns true if `object` is `outer` or one of its descendants.
static bool IsWithin(Ref<SceneObject> object, Ref<SceneObject> outer) {
  for (; object; object = object->Parent())
    if (object == outer) return true;
  return false;
}

bool PointerDispatcher::CanTouch(SceneObject& object) { return IsWithin(ObjectAt(CenterOf(object)), &object); }

// ---- from the input to events

void PointerDispatcher::AtEnable() { LiveInstances<PointerDispatcher>().push_back(this); }
void PointerDispatcher::AtDisable() {
  std::erase(LiveInstances<PointerDispatcher>(), this);
  for (PointerEvent& event : std::exchange(pointers, {})) Cancel(event);
}

void PointerDispatcher::Dispatch() {
  const auto isLocked = [this] { return !IsEnabled() || IsDestroyed(); };  // a handler may disable or destroy the dispatcher
  for (const Touch& touch : std::vector<Touch>(Input::Touches())) {
    if (isLocked()) return;
    Handle(touch);
  }
  if (isLocked() || Input::Scroll() == Vector2(0)) return;
  PointerEvent event;
  event.position = Input::MousePosition();
  event.scroll = Input::Scroll();
  Send(&PointerScroll::AtPointerScroll, HandlerAbove<PointerScroll>(ObjectAt(event.position)), event);
}

void PointerDispatcher::Handle(const Touch& touch) {
  const auto known = std::ranges::find(pointers, touch.id, &PointerEvent::id);
  if (known == pointers.end()) {
    if (touch.phase == TouchPhase::Began) Begin(touch);
    return;  // unknown touches that began earlier are ignored: the interface was locked then
  }

  PointerEvent event = *known;  // a copy, since handlers may change the list
  event.delta = touch.position - event.position;
  event.position = touch.position;
  if (touch.phase == TouchPhase::Canceled) {
    pointers.erase(known);
    Cancel(event);
  } else if (touch.phase == TouchPhase::Ended) {
    pointers.erase(known);
    if (event.delta != Vector2(0)) Move(event);  // at a low frame rate, a quick swipe may begin and end within one frame
    Release(event);
  } else {
    Move(event);
    for (PointerEvent& pointer : pointers)
      if (pointer.id == event.id) pointer = event;
  }
}

void PointerDispatcher::Begin(const Touch& touch) {
  PointerEvent event;
  event.id = touch.id;
  event.position = touch.position;
  event.pressPosition = touch.position;
  event.pressTime = Clock::realTime;
  Press(event);
  if (IsEnabled()) pointers.push_back(event);
  else Cancel(event);  // a handler has disabled the dispatcher
}

// ---- press

// Returns the control that a press belongs to: the nearest one that handles presses or, if there is none, clicks.
static Ref<SceneObject> PressedControl(Ref<SceneObject> touched) {
  const Ref<SceneObject> handler = HandlerAbove<PointerDown>(touched);
  return handler ? handler : HandlerAbove<PointerClick>(touched);
}

static float PixelsPerUnit(Ref<SceneObject> on) {
  const Ref<Canvas> canvas = on ? CanvasOf(*on) : nullptr;
  return canvas ? canvas->ScaleFactor() : 1;
}

void PointerDispatcher::Press(PointerEvent& event) {
  const Ref<SceneObject> touched = ObjectAt(event.position);
  event.hovered = touched;
  event.pressed = PressedControl(touched);
  event.dragged = HandlerAbove<PointerDrag>(touched);
  event.eligibleForClick = !IsAccidentalDoubleClick(event);
  lastPress = event;
  Send(&PointerDown::AtPointerDown, event.pressed, event);
  // A touch on any descendant stops a gliding list.
  for (Ref<SceneObject> handler = event.dragged; handler; handler = HandlerAbove<PointerDrag>(handler->Parent()))
    Send(&PointerDrag::AtPotentialDrag, handler, event);
}

// Returns true for the second click of a double click if the first one has uncovered or opened another control: the player didn't
// mean to click that control, and it may cost gold. If the first control is still there, the player has deliberately clicked its
// neighbour.
bool PointerDispatcher::IsAccidentalDoubleClick(const PointerEvent& event) const {
  constexpr double maxInterval = .5;  // s
  const float maxDistance = fingertipSize / 2 * PixelsPerUnit(event.hovered);
  const bool isDoubleClick =
      event.pressTime - lastPress.pressTime < maxInterval && Distance(event.position, lastPress.position) < maxDistance;
  const Identity firstPressed = lastPress.pressed.Id();
  if (!isDoubleClick || firstPressed == Identity() || event.pressed.Id() == firstPressed) return false;
  const bool isFirstGone = PressedControl(ObjectAt(lastPress.position)).Id() != firstPressed;
  return isFirstGone;
}

// ---- movement

// Returns the pointer's position as if the pressed control hadn't shrunk. Otherwise, a finger on the control's edge would be
// outside of the control once it shrinks.
static Vector2 UnscaledPosition(const PointerEvent& event) {
  const auto* rect = event.pressed ? dynamic_cast<const RectTransform*>(event.pressed->Transform().Get()) : nullptr;
  if (!rect || rect->LocalScale().x >= 1 || rect->LocalScale().x <= 0) return event.position;
  const Vector2 pivot = rect->ToScreen().origin;
  return pivot + (event.position - pivot) * rect->LocalScale().x;
}

// Sets the object under the pointer, and notifies the objects that the pointer has left, the innermost first.
static void SetHovered(PointerEvent& event, Ref<SceneObject> newHovered) {
  const Ref<SceneObject> oldHovered = std::exchange(event.hovered, newHovered);
  for (Ref<SceneObject> left = oldHovered; left && !IsWithin(newHovered, left); left = left->Parent())
    Send(&PointerExit::AtPointerExit, left, event);
}

static bool HasPassedDragThreshold(const PointerEvent& event) {
  constexpr float threshold = 12;  // units that a finger may move before its press becomes a drag
  const float moved = Distance(event.position, event.pressPosition);
  return !event.useDragThreshold || moved >= threshold * PixelsPerUnit(event.dragged);
}

void PointerDispatcher::Move(PointerEvent& event) {
  SetHovered(event, ObjectAt(UnscaledPosition(event)));
  if (!event.dragged || event.delta == Vector2(0)) return;
  if (!event.dragging) {
    if (!HasPassedDragThreshold(event)) return;
    event.dragging = true;
    Send(&PointerDrag::AtBeginDrag, event.dragged, event);
  }
  if (event.pressed && event.pressed != event.dragged) {  // a list around the button is dragged, so the button is released
    event.eligibleForClick = false;
    const Ref<SceneObject> released = std::exchange(event.pressed, nullptr);
    Send(&PointerUp::AtPointerUp, released, event);
  }
  Send(&PointerDrag::AtDrag, event.dragged, event);
}

// ---- release

// Clicks the pressed control if the pointer is still on it.
static void Click(PointerEvent& event) {
  const Ref<SceneObject> pressed = HandlerAbove<PointerClick>(event.pressed);
  const Ref<SceneObject> released = HandlerAbove<PointerClick>(PointerDispatcher::ObjectAt(UnscaledPosition(event)));
  if (pressed == released) Send(&PointerClick::AtPointerClick, pressed, event);
}

void PointerDispatcher::Release(PointerEvent& event) {
  Send(&PointerUp::AtPointerUp, event.pressed, event);
  if (event.eligibleForClick) Click(event);
  event.pressed = nullptr;

  if (event.dragging) Send(&PointerDrag::AtEndDrag, event.dragged, event);
  event.dragging = false;
  event.dragged = nullptr;
  SetHovered(event, nullptr);
}

void PointerDispatcher::Cancel(PointerEvent& event) {
  event.eligibleForClick = false;
  Release(event);
}

}  // namespace engine
