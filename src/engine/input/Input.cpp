#include "engine/input/Input.h"
#include <set>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"

namespace engine {

namespace {
struct RawEvent {
  enum Kind { Down, Move, Up, Cancel, Press, Release, Hover } kind;  // the first four kinds are for touches
  int source;  // of a touch: the finger, or 0 for the mouse; otherwise the key, or mouseButtonOffset + the mouse button
  Vector2 position{0};
  float pressure = 1;
  bool IsTouch() const { return kind < Press; }
};
constexpr int mouseButtonOffset = 1000;  // offset of mouse buttons among the key codes

struct State {
  // State in this frame
  std::vector<Touch> touches;
  std::set<int> held;     // keys, and mouse buttons other than the first
  std::set<int> pressed;  // keys and mouse buttons that went down in this frame
  std::set<int> released;
  Vector2 mouse{0};
  Vector2 scroll{0};
  std::string typed;

  // for the next frame
  std::vector<RawEvent> pending;
  Vector2 pendingScroll{0};
  std::string pendingTyped;

  bool multiTouch = true;
  bool hasLostFocus = false;
  std::optional<bool> usesKeyboard;  // true: the player used a key last; false: a finger; empty: no input so far
};
Static<State> state;

Touch* Find(int id) {
  for (Touch& t : state.touches)
    if (t.id == id) return &t;
  return nullptr;
}

bool HasEnded(const Touch& t) { return t.phase == TouchPhase::Ended || t.phase == TouchPhase::Canceled; }

// Applies an event of a key or mouse button. Returns false if it has to wait: see Apply.
bool ApplyKey(const RawEvent& event) {
  if (event.kind == RawEvent::Press) {
    // Any key shows that the player uses a keyboard, except Escape, since phones have a back key. The mouse shows nothing, since
    // players of both kinds use it.
    const bool isMouseButton = event.source >= mouseButtonOffset;
    if (!isMouseButton && Key(event.source) != Key::Escape) state.usesKeyboard = true;
    if (state.released.contains(event.source)) return false;
    const bool isNew = state.held.insert(event.source).second;
    if (isNew) state.pressed.insert(event.source);
    return true;
  }
  if (state.pressed.contains(event.source)) return false;
  if (state.held.erase(event.source)) state.released.insert(event.source);
  return true;
}

// Applies an event of a finger, or of the first mouse button. Returns false if it has to wait: see Apply.
bool ApplyTouch(const RawEvent& event) {
  Touch* touch = Find(event.source);
  if (event.kind == RawEvent::Down) {
    const bool isFinger = event.source > 0;  // 0 is the mouse
    if (isFinger) state.usesKeyboard = false;
    // A second press of the same finger is ignored. After its last touch has ended, the press has to wait, so that the end is
    // visible for a frame.
    if (touch) return !HasEnded(*touch);
    if (state.multiTouch || state.touches.empty())
      state.touches.push_back(
          {.id = event.source, .position = event.position, .pressure = event.pressure, .time = Clock::realTime});
    return true;
  }
  if (!touch) return true;
  if (touch->phase == TouchPhase::Began) return false;
  if (HasEnded(*touch)) return true;  // ignores movements of the mouse after its button was released
  if (event.kind == RawEvent::Move) {
    touch->delta += event.position - touch->position;
    touch->position = event.position;
    touch->pressure = event.pressure;
    if (touch->delta != Vector2(0)) touch->phase = TouchPhase::Moved;
  } else touch->phase = event.kind == RawEvent::Up ? TouchPhase::Ended : TouchPhase::Canceled;
  return true;
}

// Applies an event. Returns false if it has to wait for the next frame: each frame shows at most one change of a key or finger,
// either its press or its release.
bool Apply(const RawEvent& event) {
  if (event.IsTouch()) return ApplyTouch(event);
  if (event.kind != RawEvent::Hover) return ApplyKey(event);
  state.mouse = event.position;
  return true;
}

void Update() {
  Window::Poll();
  Screen::Update();
  std::erase_if(state.touches, HasEnded);
  for (Touch& t : state.touches) {
    t.phase = TouchPhase::Stationary;
    t.delta = Vector2(0);
  }
  state.pressed.clear();
  state.released.clear();
  state.scroll = std::exchange(state.pendingScroll, Vector2(0));
  state.typed = std::exchange(state.pendingTyped, "");

  // If an event has to wait, later events of the same finger or key wait, too, so that their order stays.
  std::vector<RawEvent> deferred;
  for (const RawEvent& event : std::exchange(state.pending, {})) {
    const auto hasSameSource = [&](const RawEvent& o) { return o.source == event.source && o.IsTouch() == event.IsTouch(); };
    if (std::ranges::any_of(deferred, hasSameSource) || !Apply(event)) deferred.push_back(event);
  }
  state.pending.insert(state.pending.begin(), deferred.begin(), deferred.end());
  if (!state.touches.empty()) state.mouse = state.touches.front().position;
  if (Input::dispatchToInterface) Input::dispatchToInterface();
}
const AtStartup registerStage([] { stages[int(Stage::Input)] = &Update; });
}  // namespace

const std::vector<Touch>& Input::Touches() { return state.touches; }
const Touch* Input::FindTouch(int id) { return Find(id); }
void Input::SetMultiTouch(bool on) { state.multiTouch = on; }

bool Input::IsHeld(Key key) { return state.held.contains(int(key)); }
bool Input::IsPressed(Key key) { return state.pressed.contains(int(key)); }
bool Input::IsReleased(Key key) { return state.released.contains(int(key)); }
bool Input::IsAnyPressed() {
  // Function keys and Alt control the window.
  const auto isWindowKey = [](int key) { return (key >= int(Key::F1) && key <= int(Key::F12)) || key == int(Key::Alt); };
  return IsMousePressed() || !std::ranges::all_of(state.pressed, isWindowKey);
}
bool Input::UsesKeyboard() { return state.usesKeyboard.value_or(Window::IsTouchscreenMissing()); }
bool Input::HasLostFocus() { return state.hasLostFocus; }

static bool FirstTouchIs(std::initializer_list<TouchPhase> phases) {
  return !state.touches.empty() && std::find(phases.begin(), phases.end(), state.touches.front().phase) != phases.end();
}
bool Input::IsMouseHeld(int button) {
  return button ? state.held.contains(mouseButtonOffset + button)
                : FirstTouchIs({TouchPhase::Began, TouchPhase::Moved, TouchPhase::Stationary});
}
bool Input::IsMousePressed(int button) {
  return button ? state.pressed.contains(mouseButtonOffset + button) : FirstTouchIs({TouchPhase::Began});
}
bool Input::IsMouseReleased(int button) {
  return button ? state.released.contains(mouseButtonOffset + button) : FirstTouchIs({TouchPhase::Ended, TouchPhase::Canceled});
}
Vector2 Input::MousePosition() { return state.mouse; }
Vector2 Input::Scroll() { return state.scroll; }
std::string_view Input::Typed() { return state.typed; }

void Input::TouchDown(int id, Vector2 position, float pressure) {
  state.pending.push_back({RawEvent::Down, id, position, pressure});
}
void Input::TouchMove(int id, Vector2 to, float pressure) { state.pending.push_back({RawEvent::Move, id, to, pressure}); }
void Input::TouchUp(int id) { state.pending.push_back({RawEvent::Up, id}); }
void Input::TouchCancel(int id) { state.pending.push_back({RawEvent::Cancel, id}); }
void Input::KeyDown(Key key) { state.pending.push_back({RawEvent::Press, int(key)}); }
void Input::KeyUp(Key key) { state.pending.push_back({RawEvent::Release, int(key)}); }
void Input::MouseDown(int button, Vector2 position) {
  if (button) state.pending.push_back({RawEvent::Press, mouseButtonOffset + button});
  else TouchDown(0, position);
}
void Input::MouseUp(int button) {
  if (button) state.pending.push_back({RawEvent::Release, mouseButtonOffset + button});
  else TouchUp(0);
}
void Input::MouseMove(Vector2 to) {
  constexpr int noKey = -1;  // -1 matches no key, so this event never waits for a key's event
  state.pending.push_back({RawEvent::Hover, noKey, to});
  TouchMove(0, to);
}
void Input::Wheel(Vector2 notches) { state.pendingScroll += notches; }
void Input::Type(std::string_view text) { state.pendingTyped += text; }

void Input::ReleaseAll() {
  for (int key : state.held) state.pending.push_back({RawEvent::Release, key});
  for (const Touch& touch : state.touches) TouchCancel(touch.id);
  // Keys and fingers that went down since the last frame aren't in the lists above yet.
  for (const RawEvent& event : std::vector(state.pending)) {
    if (event.kind == RawEvent::Press) state.pending.push_back({RawEvent::Release, event.source});
    if (event.kind == RawEvent::Down) TouchCancel(event.source);
  }
}
void Input::SetFocusLost(bool to) {
  const bool isNew = state.hasLostFocus != to;
  state.hasLostFocus = to;
  if (isNew && to) ReleaseAll();
}

}  // namespace engine
