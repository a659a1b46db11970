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

static constexpr int length = 6;  // frames for which a touch or key is held
struct TapAt {
  int frame = -1;  // -1: not yet known
  std::string what;
  int after = 0;  // frames to wait after the end of the previous tap
};
static std::vector<TapAt> taps;

static const Option tap("tap", "\"FRAME:WHAT ...\"",
    "presses things at the given frames:\n"
    "120:RaceButton     an element, by its name in the template\n"
    "+30:Confirm        the same, 30 frames after the last press, once it can be reached\n"
    "120:540,1600       a point of the window; 540,1600>90,1600 drags\n"
    "120:back           the Escape key; left and right swipe, turn rotates the device\n"
    "120:win            ends the race; so do second and lose\n"
    "120:wreck          wrecks the player's car; leave throws it off the road,\n"
    "                   line puts all cars shortly before the finish",
    [](const std::string& text) {
      for (const std::string& word : Norv::Extensions::Split(text, ' ')) {
        if (word.empty()) continue;
        TapAt& next = taps.emplace_back();
        const bool isRelative = word[0] == '+';
        const auto [end, error] =
            std::from_chars(word.data() + isRelative, word.data() + word.size(), isRelative ? next.after : next.frame);
        if (error != std::errc() || *end != ':') throw std::invalid_argument("a tap is written as 800:SettingsButton, not " + word);
        next.what = end + 1;
      }
    });

// Converts window pixels, from the top left, to the game's pixels, of which there may be fewer.
static Vector2 PointOf(const std::string& text) {
  const Vector2 drawn(Screen::Width(), Screen::Height());
  const Vector2 share = Vector2(std::stof(text), std::stof(text.substr(text.find(',') + 1))) / Screen::DeviceSize();
  return drawn * Vector2(share.x, 1 - share.y);
}

static void Drag(Vector2 from, Vector2 to, float share) {
  const Vector2 at = from + (to - from) * share;
  if (share == 0) Input::TouchDown(0, at);
  else if (share > 0 && share < 1) Input::TouchMove(0, at);
  else if (share == 1) Input::TouchUp(0);
}
// Swipes over half of the screen's width.
static void Swipe(float direction, float share) {
  const Vector2 size(Screen::Width(), Screen::Height());
  Drag(size * Vector2(.5f - direction * .25f, .5f), size * Vector2(.5f + direction * .25f, .5f), share);
}

// Returns the first object with this name that a finger can reach, since other pages may have the same names; null if there is
// none.
static Ref<SceneObject> InReach(const std::string& name) {
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::CanTouch(*rect->object)) return rect->object;
  const Ref<SceneObject> thing = SceneObject::Find(name);  // the name may be a path
  return thing && PointerDispatcher::CanTouch(*thing) ? thing : nullptr;
}

// Events that skip the race, to see what follows it.
static bool IsRaceEvent(const std::string& what) {
  return what == "win" || what == "second" || what == "lose" || what == "wreck" || what == "leave" || what == "line";
}
static bool IsRacing() { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running; }
static void PlayRaceEvent(const std::string& how) {
  if (!IsRacing()) return LogError("There is no race");
  if (how == "wreck") return GameEngine::PlayerCar()->Crash();
  if (how == "leave") return KovraEngine::LeaveRoad(*GameEngine::PlayerCar());
  if (how == "line") return BringToFinish();
  const int place = how == "win" ? 1 : how == "second" ? 2 : GameEngine::Instance()->CarManager()->HowManyCars();
  // In versus races, the first two win.
  const bool win = how != "lose" && place <= std::max(GameEngine::currentRace->requiredPlacement, 1);
  TriggerRaceEnd::FinishPlayer(place, true);
  GameEngine::PlayerCar()->FinishPosition = place - 1;  // from 0
  GameEngine::Instance()->SetEngineState(win ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}

static bool IsInReach(const std::string& what) {
  if (IsRaceEvent(what)) return IsRacing();
  const Ref<PointerDispatcher> dispatcher = SceneObject::FindInScenes<PointerDispatcher>();
  if (!dispatcher || !dispatcher->IsEnabled()) return false;
  return what == "back" || what == "turn" || what == "left" || what == "right" || what.find(',') != what.npos || InReach(what);
}

// Relative taps get their frame when the previous one has ended and their target can be reached.
static void SetFrames(int frame) {
  int last = 0;  // frame in which the previous tap ends
  for (TapAt& tap : taps) {
    if (tap.frame < 0 && frame >= last + tap.after && IsInReach(tap.what)) tap.frame = frame;
    if (tap.frame < 0) return;
    last = tap.frame + length;
  }
}

void PlayTaps(int frame) {
  SetFrames(frame);
  for (const TapAt& now : taps) {
    if (now.frame < 0) return;
    const bool begins = frame == now.frame, ends = frame == now.frame + length;
    const float share = float(frame - now.frame) / length;
    if (now.what == "left" || now.what == "right") Swipe(now.what == "left" ? -1.f : 1.f, share);
    else if (const size_t arrow = now.what.find('>'); arrow != now.what.npos)
      Drag(PointOf(now.what), PointOf(now.what.substr(arrow + 1)), share);
    else if (!begins && !ends) continue;
    else if (IsRaceEvent(now.what)) {
      if (begins) PlayRaceEvent(now.what);
    } else if (now.what == "back") {
      if (begins) Input::KeyDown(Key::Escape);
      else Input::KeyUp(Key::Escape);
    } else if (now.what == "turn") {
      if (const Vector2 size = Screen::DeviceSize(); begins) Screen::SetSize(int(size.y), int(size.x));
    } else if (ends) Input::TouchUp(0);
    else if (now.what.find(',') != now.what.npos) Input::TouchDown(0, PointOf(now.what));
    else if (const Ref<SceneObject> thing = InReach(now.what)) Input::TouchDown(0, PointerDispatcher::CentreOf(*thing));
    else LogError("There is no " + now.what + " to tap");
  }
}
