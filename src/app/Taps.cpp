// ./play --headless --screen Home --tap "800:SettingsButton 900:back" --picture out.png: simulates a player's input.
#include "app/Taps.h"
#include <optional>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/RectTransform.h"
#include "engine/window/Screen.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/BringToFinish.h"
#include "tools/LeaveRoad.h"

using namespace engine;

namespace {
enum class TapAction {
  // ---- race actions, which skip parts of a race. IsRaceAction expects them before all other actions.
  Win,
  Second,
  Lose,
  Wreck,
  LeaveRoad,
  NearFinish,
  // ---- input
  Back,
  TurnDevice,
  SwipeLeft,
  SwipeRight,
  Drag,
  Point,
  Element
};

struct ScheduledTap {
  TapAction action;
  std::string target;        // a name for Element, "540,1600" for Point, "540,1600>90,1600" for Drag
  std::optional<int> frame;  // empty until it is known
  int delay = 0;             // number of frames between the end of the previous tap and this one
};
}  // namespace
static constexpr int holdTime = 6;  // number of frames that a tap lasts
static std::vector<ScheduledTap> taps;

static TapAction ActionNamed(std::string_view text) {
  constexpr std::pair<std::string_view, TapAction> names[] = {
      {"win", TapAction::Win},
      {"second", TapAction::Second},
      {"lose", TapAction::Lose},
      {"wreck", TapAction::Wreck},
      {"leave", TapAction::LeaveRoad},
      {"line", TapAction::NearFinish},
      {"back", TapAction::Back},
      {"turn", TapAction::TurnDevice},
      {"left", TapAction::SwipeLeft},
      {"right", TapAction::SwipeRight},
  };
  for (auto& [name, action] : names)
    if (text == name) return action;
  if (text.find('>') != text.npos) return TapAction::Drag;
  return text.find(',') != text.npos ? TapAction::Point : TapAction::Element;
}

// Parses "120:RaceButton", which names the frame, or "+30:RaceButton", which names the delay.
static ScheduledTap ParseTap(const std::string& word) {
  const bool isRelative = word[0] == '+';
  const size_t start = isRelative ? 1 : 0, colon = word.find(':');
  int time = 0;
  if (colon == word.npos || !ReadNumber(word.substr(start, colon - start), time))
    throw std::invalid_argument("invalid tap (expected FRAME:WHAT, such as 800:SettingsButton): " + word);
  const std::string target = word.substr(colon + 1);
  ScheduledTap tap{.action = ActionNamed(target), .target = target};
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
      for (const std::string& word : Norv::Extensions::Split(text, ' '))
        if (!word.empty()) taps.push_back(ParseTap(word));
    });

// Converts window pixels, from the top left, to the game's pixels, which are fewer if the game is drawn in a lower resolution.
static Vector2 ParsePoint(const std::string& text) {
  const Vector2 resolution(Screen::Width(), Screen::Height());
  const Vector2 normalized = Vector2(std::stof(text), std::stof(text.substr(text.find(',') + 1))) / Screen::DeviceSize();
  return resolution * Vector2(normalized.x, 1 - normalized.y);
}

// Moves a finger over the screen. progress: 0 in the first frame of the movement, exactly 1 in its last one; does nothing before
// and after
static void Drag(Vector2 from, Vector2 to, float progress) {
  const Vector2 point = from + (to - from) * progress;
  if (progress == 0) Input::TouchDown(0, point);
  else if (progress > 0 && progress < 1) Input::TouchMove(0, point);
  else if (progress == 1) Input::TouchUp(0);
}
// Swipes over half of the screen's width.
static void Swipe(float direction, float progress) {
  const Vector2 size(Screen::Width(), Screen::Height());
  Drag(size * Vector2(.5f - direction * .25f, .5f), size * Vector2(.5f + direction * .25f, .5f), progress);
}

// Returns the first object with this name that can be touched, since other pages may have the same names; null if there is none.
static Ref<SceneObject> FindTouchable(const std::string& name) {
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::CanTouch(*rect->object)) return rect->object;
  const Ref<SceneObject> object = SceneObject::Find(name);  // the name may be a path
  return object && PointerDispatcher::CanTouch(*object) ? object : nullptr;
}

static bool IsRaceAction(TapAction action) { return action <= TapAction::NearFinish; }
static bool IsRacing() { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

static void EndRace(int place, bool isWon) {
  TriggerRaceEnd::FinishPlayer(place, /*playVictorySequence=*/true);
  GameEngine::PlayerCar()->FinishPosition = place - 1;  // from 0
  GameEngine::Instance()->SetEngineState(isWon ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}

static void PerformRaceAction(TapAction action) {
  if (!IsRacing()) return LogError("No race is running");
  const int lastPlace = GameEngine::Instance()->CarManager()->HowManyCars();
  switch (action) {
    case TapAction::Win: return EndRace(/*place=*/1, /*isWon=*/true);
    case TapAction::Second:
      // Some races count the second place as a victory.
      return EndRace(/*place=*/2, /*isWon=*/GameEngine::currentRace->requiredPlacement >= 2);
    case TapAction::Lose: return EndRace(lastPlace, /*isWon=*/false);
    case TapAction::Wreck: return GameEngine::PlayerCar()->Crash();
    case TapAction::LeaveRoad: return KovraEngine::LeaveRoad(*GameEngine::PlayerCar());
    case TapAction::NearFinish: return BringToFinish();
    default: return;  // not a race action
  }
}

static bool CanPerform(const ScheduledTap& tap) {
  if (IsRaceAction(tap.action)) return IsRacing();
  const Ref<PointerDispatcher> dispatcher = SceneObject::FindInScenes<PointerDispatcher>();
  if (!dispatcher || !dispatcher->IsEnabled()) return false;
  return tap.action != TapAction::Element || FindTouchable(tap.target);
}

// Sets the frame of each relative tap, as soon as the previous tap has ended and the action is possible. Until then, the tap delays
// all later taps, even those with a fixed frame.
static void ScheduleRelativeTaps(int frame) {
  int previousEnd = 0;  // frame
  for (ScheduledTap& tap : taps) {
    if (!tap.frame && frame >= previousEnd + tap.delay && CanPerform(tap)) tap.frame = frame;
    if (!tap.frame) return;
    previousEnd = *tap.frame + holdTime;
  }
}

static void TurnDevice() {
  const Vector2 size = Screen::DeviceSize();
  Screen::SetDeviceSize(int(size.y), int(size.x));
}
static void TouchElement(const std::string& name) {
  if (const Ref<SceneObject> object = FindTouchable(name)) Input::TouchDown(0, PointerDispatcher::CenterOf(*object));
  else LogError("There is no " + name + " to tap");
}

static void PlayTap(const ScheduledTap& tap, int framesSinceStart) {
  const float progress = float(framesSinceStart) / holdTime;
  const bool isFirstFrame = framesSinceStart == 0, isLastFrame = framesSinceStart == holdTime;
  switch (tap.action) {
    case TapAction::SwipeLeft: return Swipe(-1, progress);
    case TapAction::SwipeRight: return Swipe(1, progress);
    case TapAction::Drag: return Drag(ParsePoint(tap.target), ParsePoint(tap.target.substr(tap.target.find('>') + 1)), progress);
    case TapAction::Back:
      if (isFirstFrame) Input::KeyDown(Key::Escape);
      if (isLastFrame) Input::KeyUp(Key::Escape);
      return;
    case TapAction::Point:
      if (isFirstFrame) Input::TouchDown(0, ParsePoint(tap.target));
      if (isLastFrame) Input::TouchUp(0);
      return;
    case TapAction::Element:
      if (isFirstFrame) TouchElement(tap.target);
      if (isLastFrame) Input::TouchUp(0);
      return;
    case TapAction::TurnDevice:
      if (isFirstFrame) TurnDevice();
      return;
    default:  // race actions
      if (isFirstFrame) PerformRaceAction(tap.action);
  }
}

void PlayTaps(int frame) {
  ScheduleRelativeTaps(frame);
  for (const ScheduledTap& tap : taps) {
    if (!tap.frame) return;
    PlayTap(tap, frame - *tap.frame);
  }
}
