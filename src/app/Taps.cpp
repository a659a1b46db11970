// ./play --headless --screen Home --tap "800:SettingsButton 900:back" --picture out.png: simulates a player's input.
#include "app/Taps.h"
#include <optional>
#include "app/RaceActions.h"
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "engine/core/Split.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/RectTransform.h"
#include "engine/window/Screen.h"

using namespace engine;

namespace {
enum class TapAction { Element, Point, Drag, SwipeLeft, SwipeRight, Back, TurnDevice, RaceAction };

struct ScheduledTap {
  TapAction action;
  std::string target;        // as in the option: "RaceButton", "540,1600", "540,1600>90,1600" or "win"
  std::optional<int> frame;  // in which the tap begins; empty until it is known
  int delay = 0;             // number of frames between the end of the previous tap and this one
};
}  // namespace
static constexpr int holdTime = 6;  // number of frames from the beginning of a tap to its end
static constexpr int finger = 0;    // the same finger or mouse for all taps
static std::vector<ScheduledTap> taps;

// ---- the option

static TapAction ActionOf(std::string_view target) {
  if (IsRaceAction(target)) return TapAction::RaceAction;
  if (target == "back") return TapAction::Back;
  if (target == "turn") return TapAction::TurnDevice;
  if (target == "left") return TapAction::SwipeLeft;
  if (target == "right") return TapAction::SwipeRight;
  if (target.find('>') != target.npos) return TapAction::Drag;
  if (target.find(',') != target.npos) return TapAction::Point;
  return TapAction::Element;
}

// Parses "120:RaceButton", which names the frame, or "+30:RaceButton", which names the delay.
static ScheduledTap ParseTap(const std::string& word) {
  const bool isRelative = word[0] == '+';
  const size_t start = isRelative ? 1 : 0, colon = word.find(':');
  int time = 0;
  if (colon == word.npos || !ReadNumber(word.substr(start, colon - start), time))
    throw std::invalid_argument("invalid tap (expected FRAME:WHAT, such as 800:SettingsButton): " + word);

  const std::string target = word.substr(colon + 1);
  ScheduledTap tap{.action = ActionOf(target), .target = target};
  if (isRelative) tap.delay = time;
  else tap.frame = time;
  return tap;
}

static const Option tapOption("tap", "\"FRAME:WHAT ...\"",
    "presses things at the given frames:\n"
    "120:RaceButton     an element, by its name in the template\n"
    "+30:Confirm        the same, 30 frames after the last press, once it can be reached\n"
    "120:540,1600       a point of the window; 540,1600>90,1600 drags\n"
    "120:back           the Escape key; left and right swipe, turn rotates the device\n"
    "120:win            wins the race; second ends it in second place, lose in the last\n"
    "120:wreck          wrecks the player's car; leave throws it off the road,\n"
    "                   line puts all cars shortly before the finish",
    [](const std::string& text) {
      for (const std::string& word : Split(text, ' '))
        if (!word.empty()) taps.push_back(ParseTap(word));
    });

// ---- input

// Returns the first object with this name that can be touched, since other pages may have the same names; null if there is none.
static Ref<SceneObject> FindTouchable(const std::string& name) {
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::CanTouch(*rect->object)) return rect->object;
  const Ref<SceneObject> object = SceneObject::Find(name);  // the name may be a path
  return object && PointerDispatcher::CanTouch(*object) ? object : nullptr;
}
static void TouchElement(const std::string& name) {
  if (const Ref<SceneObject> object = FindTouchable(name)) Input::TouchDown(finger, PointerDispatcher::CenterOf(*object));
  else LogError("There is no " + name + " to tap");
}

// Converts "540,1600", in pixels of the window from its top left, to pixels of the picture from its bottom left.
static Vector2 ParsePoint(const std::string& text) {
  const std::vector<std::string> coordinates = Split(text, ',');
  const Vector2 normalized = Vector2(std::stof(coordinates[0]), std::stof(coordinates[1])) / Screen::DeviceSize();
  return Vector2(Screen::Width(), Screen::Height()) * Vector2(normalized.x, 1 - normalized.y);
}

// In the following functions, tapFrame counts the frames since the beginning of the tap, from 0 to holdTime.

static void DragFinger(Vector2 from, Vector2 to, int tapFrame) {
  const Vector2 point = from + (to - from) * (float(tapFrame) / holdTime);
  if (tapFrame == 0) Input::TouchDown(finger, point);
  else if (tapFrame < holdTime) Input::TouchMove(finger, point);
  else Input::TouchUp(finger);
}
static void DragAlong(const std::string& path, int tapFrame) {  // path: "540,1600>90,1600"
  const std::vector<std::string> ends = Split(path, '>');
  DragFinger(ParsePoint(ends[0]), ParsePoint(ends[1]), tapFrame);
}
// Swipes over the middle half of the screen. direction: 1 for right, -1 for left
static void Swipe(float direction, int tapFrame) {
  const Vector2 size(Screen::Width(), Screen::Height());
  DragFinger(size * Vector2(.5f - direction * .25f, .5f), size * Vector2(.5f + direction * .25f, .5f), tapFrame);
}

static void TurnDevice() {
  const Vector2 size = Screen::DeviceSize();
  Screen::SetDeviceSize(int(size.y), int(size.x));
}

static void PlayTap(const ScheduledTap& tap, int tapFrame) {
  const bool isFirstFrame = tapFrame == 0, isLastFrame = tapFrame == holdTime;
  switch (tap.action) {
    case TapAction::Element:
      if (isFirstFrame) TouchElement(tap.target);
      if (isLastFrame) Input::TouchUp(finger);
      return;
    case TapAction::Point:
      if (isFirstFrame) Input::TouchDown(finger, ParsePoint(tap.target));
      if (isLastFrame) Input::TouchUp(finger);
      return;
    case TapAction::Drag: return DragAlong(tap.target, tapFrame);
    case TapAction::SwipeLeft: return Swipe(-1, tapFrame);
    case TapAction::SwipeRight: return Swipe(1, tapFrame);
    case TapAction::Back:
      if (isFirstFrame) Input::KeyDown(Key::Escape);
      if (isLastFrame) Input::KeyUp(Key::Escape);
      return;
    case TapAction::TurnDevice:
      if (isFirstFrame) TurnDevice();
      return;
    case TapAction::RaceAction:
      if (isFirstFrame) PerformRaceAction(tap.target);
      return;
  }
}

// ---- the schedule

static bool CanPlay(const ScheduledTap& tap) {
  if (tap.action == TapAction::RaceAction) return IsRacing();
  const Ref<PointerDispatcher> dispatcher = SceneObject::FindInScenes<PointerDispatcher>();
  if (!dispatcher || !dispatcher->IsEnabled()) return false;
  return tap.action != TapAction::Element || FindTouchable(tap.target);
}

// Sets the frame of each relative tap, as soon as the previous tap has ended and this one can be played.
static void ScheduleRelativeTaps(int frame) {
  int previousEnd = 0;  // frame
  for (ScheduledTap& tap : taps) {
    if (!tap.frame && frame >= previousEnd + tap.delay && CanPlay(tap)) tap.frame = frame;
    if (!tap.frame) return;
    previousEnd = *tap.frame + holdTime;
  }
}

void PlayTaps(int frame) {
  ScheduleRelativeTaps(frame);
  for (const ScheduledTap& tap : taps) {
    if (!tap.frame) return;  // the frame of this tap isn't known yet; later taps have to wait, too
    const int tapFrame = frame - *tap.frame;
    if (tapFrame >= 0 && tapFrame <= holdTime) PlayTap(tap, tapFrame);
  }
}
