#include "engine/input/Input.h"
#include <set>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"

namespace engine {

namespace {
struct Happening {
  enum Kind { Down, Move, Up, Cancel, Press, Release, Hover } kind;
  int who;  // finger, key or button
  Vector2 at{0};
  float pressure = 1;
  bool IsOfFinger() const { return kind < Press; }
};
constexpr int mouseButtons = 1000;  // added to a button, among the keys

struct State {
  std::vector<Happening> coming;
  std::vector<Touch> touches;
  std::set<int> held, pressed, released;  // keys, and buttons other than the first
  Vector2 mouse{0};
  Vector2 scroll{0}, comingScroll{0};
  std::string typed, comingTyped;
  bool multiTouch = true, isAway = false;
  std::optional<bool> withKeys;  // none: neither key nor finger was used yet
};
Static<State> state;

Touch* Find(int id) {
  for (Touch& t : state.touches)
    if (t.id == id) return &t;
  return nullptr;
}

bool HasEnded(const Touch& t) { return t.phase == TouchPhase::Ended || t.phase == TouchPhase::Canceled; }

// False: too early. What went down in this frame stays down until the next.
bool Take(const Happening& h) {
  if (!h.IsOfFinger()) {
    if (h.kind == Happening::Hover) {
      state.mouse = h.at;
      return true;
    }
    // a phone has a key that leads back, too; the mouse is for either
    if (h.kind == Happening::Press && h.who < mouseButtons && Key(h.who) != Key::Escape) state.withKeys = true;
    if (h.kind == Happening::Press)
      return !state.released.contains(h.who) && (!state.held.insert(h.who).second || state.pressed.insert(h.who).second);
    if (state.pressed.contains(h.who)) return false;
    if (state.held.erase(h.who)) state.released.insert(h.who);
    return true;
  }
  Touch* touch = Find(h.who);
  if (h.kind == Happening::Down) {
    if (h.who > 0) state.withKeys = false;
    // its last press has its frame first
    if (touch) return !HasEnded(*touch);
    if (state.multiTouch || state.touches.empty())
      state.touches.push_back({h.who, TouchPhase::Began, h.at, Vector2(0), h.pressure, 1, Clock::realTime});
  } else if (touch && touch->phase == TouchPhase::Began) return false;
  else if (touch && HasEnded(*touch)) return true;  // the mouse moves on without its button
  else if (touch && h.kind == Happening::Move) {
    touch->delta += h.at - touch->position;
    touch->position = h.at;
    touch->pressure = h.pressure;
    if (touch->delta != Vector2(0)) touch->phase = TouchPhase::Moved;
  } else if (touch) touch->phase = h.kind == Happening::Up ? TouchPhase::Ended : TouchPhase::Canceled;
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
  state.scroll = std::exchange(state.comingScroll, Vector2(0));
  state.typed = std::exchange(state.comingTyped, "");

  std::vector<Happening> later;
  for (const Happening& h : std::exchange(state.coming, {})) {
    auto isSame = [&](const Happening& o) { return o.who == h.who && o.IsOfFinger() == h.IsOfFinger(); };
    if (std::any_of(later.begin(), later.end(), isSame) || !Take(h)) later.push_back(h);
  }
  state.coming.insert(state.coming.begin(), later.begin(), later.end());
  if (!state.touches.empty()) state.mouse = state.touches.front().position;
  if (Input::toInterface) Input::toInterface();
}
const bool begun = (stages[int(Stage::Input)] = &Update, true);
}  // namespace

const std::vector<Touch>& Input::Touches() { return state.touches; }
const Touch* Input::FindTouch(int id) { return Find(id); }
void Input::SetMultiTouch(bool on) { state.multiTouch = on; }

bool Input::IsHeld(Key key) { return state.held.contains(int(key)); }
bool Input::IsPressed(Key key) { return state.pressed.contains(int(key)); }
bool Input::IsReleased(Key key) { return state.released.contains(int(key)); }
bool Input::IsAnyPressed() {
  const auto isOfWindow = [](int key) { return (key >= int(Key::F1) && key <= int(Key::F12)) || key == int(Key::Alt); };
  return IsMousePressed() || !std::ranges::all_of(state.pressed, isOfWindow);
}
bool Input::IsWithKeys() { return state.withKeys.value_or(Window::IsWithoutTouch()); }
bool Input::IsAway() { return state.isAway; }

static bool FirstTouchIs(std::initializer_list<TouchPhase> phases) {
  return !state.touches.empty() && std::find(phases.begin(), phases.end(), state.touches.front().phase) != phases.end();
}
bool Input::IsMouseHeld(int button) {
  return button ? state.held.contains(mouseButtons + button)
                : FirstTouchIs({TouchPhase::Began, TouchPhase::Moved, TouchPhase::Stationary});
}
bool Input::IsMousePressed(int button) {
  return button ? state.pressed.contains(mouseButtons + button) : FirstTouchIs({TouchPhase::Began});
}
bool Input::IsMouseReleased(int button) {
  return button ? state.released.contains(mouseButtons + button) : FirstTouchIs({TouchPhase::Ended, TouchPhase::Canceled});
}
Vector2 Input::MousePosition() { return state.mouse; }
Vector2 Input::Scroll() { return state.scroll; }
std::string_view Input::Typed() { return state.typed; }

void Input::TouchDown(int id, Vector2 at, float pressure) { state.coming.push_back({Happening::Down, id, at, pressure}); }
void Input::TouchMove(int id, Vector2 to, float pressure) { state.coming.push_back({Happening::Move, id, to, pressure}); }
void Input::TouchUp(int id, bool canceled) { state.coming.push_back({canceled ? Happening::Cancel : Happening::Up, id}); }
void Input::KeyDown(Key key) { state.coming.push_back({Happening::Press, int(key)}); }
void Input::KeyUp(Key key) { state.coming.push_back({Happening::Release, int(key)}); }
void Input::MouseDown(int button, Vector2 at) {
  if (button) state.coming.push_back({Happening::Press, mouseButtons + button});
  else TouchDown(0, at);
}
void Input::MouseUp(int button) {
  if (button) state.coming.push_back({Happening::Release, mouseButtons + button});
  else TouchUp(0);
}
void Input::MouseMove(Vector2 to) {
  state.coming.push_back({Happening::Hover, -1, to});
  TouchMove(0, to);
}
void Input::Wheel(Vector2 notches) { state.comingScroll += notches; }
void Input::Type(std::string_view text) { state.comingTyped += text; }

void Input::ReleaseAll() {
  for (int key : state.held) state.coming.push_back({Happening::Release, key});
  for (const Touch& touch : state.touches) TouchUp(touch.id, true);
}
void Input::SetAway(bool to) {
  if (std::exchange(state.isAway, to) != to && to) ReleaseAll();
}

}  // namespace engine
