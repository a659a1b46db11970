// ./play --headless --screen Home --tap "800:SettingsButton 900:back" --picture out.png: simulates a player's input.
#include "app/Taps.h"
#include <charconv>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/core/Program.h"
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

static constexpr int holdTime = 6;  // in frames
struct ScheduledTap {
  int frame = -1;  // -1: not yet known
  std::string action;
  int delay = 0;  // in frames, after the end of the previous tap
};
static std::vector<ScheduledTap> taps;

static const Option tap("tap", "\"FRAME:WHAT ...\"",
    "presses things at the given frames:\n"
    "120:RaceButton     an element, by its name in the template\n"
    "+30:Confirm        the same, 30 frames after the last press, once it can be reached\n"
    "120:540,1600       a point of the window; 540,1600>90,1600 drags\n"
    "120:back           the Escape key; left and right swipe, turn rotates the device\n"
    "120:win            wins the race; second ends it in second place, lose in the last\n"
    "120:wreck          wrecks the player's car; leave throws it off the road,\n"
    "                   line puts all cars shortly before the finish",
    [](const std::string& text) {
      for (const std::string& word : Norv::Extensions::Split(text, ' ')) {
        if (word.empty()) continue;
        ScheduledTap& newTap = taps.emplace_back();
        const bool isRelative = word[0] == '+';
        const char* const number = word.data() + (isRelative ? 1 : 0);
        int& time = isRelative ? newTap.delay : newTap.frame;
        const auto [end, error] = std::from_chars(number, word.data() + word.size(), time);
        if (error != std::errc() || *end != ':')
          throw std::invalid_argument("invalid tap (expected FRAME:WHAT, such as 800:SettingsButton): " + word);
        newTap.action = end + 1;
      }
    });

// Converts window pixels, from the top left, to the game's pixels, of which there may be fewer.
static Vector2 ParsePoint(const std::string& text) {
  const Vector2 resolution(Screen::Width(), Screen::Height());
  const Vector2 normalized = Vector2(std::stof(text), std::stof(text.substr(text.find(',') + 1))) / Screen::DeviceSize();
  return resolution * Vector2(normalized.x, 1 - normalized.y);
}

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

// Events that skip the race, to see what follows it.
static bool IsRaceEvent(const std::string& action) {
  return action == "win" || action == "second" || action == "lose" || action == "wreck" || action == "leave" || action == "line";
}
static bool IsRacing() { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running; }
static int PlaceAfter(const std::string& event) {
  if (event == "win") return 1;
  if (event == "second") return 2;
  return GameEngine::Instance()->CarManager()->HowManyCars();
}
static void PlayRaceEvent(const std::string& event) {
  if (!IsRacing()) return LogError("No race is running");
  if (event == "wreck") return GameEngine::PlayerCar()->Crash();
  if (event == "leave") return KovraEngine::LeaveRoad(*GameEngine::PlayerCar());
  if (event == "line") return BringToFinish();
  const int place = PlaceAfter(event);
  // In versus races, the first two win.
  const bool isWon = event != "lose" && place <= std::max(GameEngine::currentRace->requiredPlacement, 1);
  TriggerRaceEnd::FinishPlayer(place, /*playVictorySequence=*/true);
  GameEngine::PlayerCar()->FinishPosition = place - 1;  // from 0
  GameEngine::Instance()->SetEngineState(isWon ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}

static bool CanPerform(const std::string& action) {
  if (IsRaceEvent(action)) return IsRacing();
  const Ref<PointerDispatcher> dispatcher = SceneObject::FindInScenes<PointerDispatcher>();
  if (!dispatcher || !dispatcher->IsEnabled()) return false;
  return action == "back" || action == "turn" || action == "left" || action == "right" || action.find(',') != action.npos ||
      FindTouchable(action);
}

// Relative taps get their frame when the previous one has ended and their action is possible.
static void ScheduleRelativeTaps(int frame) {
  int previousEnd = 0;  // frame
  for (ScheduledTap& tap : taps) {
    if (tap.frame < 0 && frame >= previousEnd + tap.delay && CanPerform(tap.action)) tap.frame = frame;
    if (tap.frame < 0) return;
    previousEnd = tap.frame + holdTime;
  }
}

static void Press(const std::string& action) {
  if (IsRaceEvent(action)) PlayRaceEvent(action);
  else if (action == "back") Input::KeyDown(Key::Escape);
  else if (action == "turn") {
    const Vector2 size = Screen::DeviceSize();
    Screen::SetDeviceSize(int(size.y), int(size.x));
  } else if (action.find(',') != action.npos) Input::TouchDown(0, ParsePoint(action));
  else if (const Ref<SceneObject> object = FindTouchable(action)) Input::TouchDown(0, PointerDispatcher::CentreOf(*object));
  else LogError("There is no " + action + " to tap");
}
static void Release(const std::string& action) {
  if (action == "back") Input::KeyUp(Key::Escape);
  else if (!IsRaceEvent(action) && action != "turn") Input::TouchUp(0);
}

static void PlayTap(const std::string& action, int framesSinceStart) {
  const float progress = float(framesSinceStart) / holdTime;
  const size_t arrow = action.find('>');
  if (action == "left") Swipe(-1, progress);
  else if (action == "right") Swipe(1, progress);
  else if (arrow != action.npos) Drag(ParsePoint(action), ParsePoint(action.substr(arrow + 1)), progress);
  else if (framesSinceStart == 0) Press(action);
  else if (framesSinceStart == holdTime) Release(action);
}

void PlayTaps(int frame) {
  ScheduleRelativeTaps(frame);
  for (const ScheduledTap& tap : taps) {
    if (tap.frame < 0) return;
    PlayTap(tap.action, frame - tap.frame);
  }
}
