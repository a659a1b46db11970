// ./play --headless --screen Home --tap "800:SettingsButton 900:back" --picture out.png: a player who isn't there.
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

static constexpr int length = 6;  // frames
struct TapAt {
  int frame = -1;  // -1: not known yet
  std::string what;
  int after = 0;  // frames since the one before has ended
};
static std::vector<TapAt> taps;

static const Option tap("tap", "\"FRAME:WHAT …\"",
    "taps things by their names in the templates; or 540,1600; or 540,1600>90,1600: a finger that drags; or back, left, right: the "
    "key, a finger that swipes; or turn: the device; +30:WHAT comes 30 frames after the one before, once it is there; win, second "
    "or lose ends a race, wreck the player's car, leave throws it off the road, line sets all cars down shortly before the finish",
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

// Pixels of the window, from its top left. The game may draw fewer.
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
// Over half of the screen's width.
static void Swipe(float way, float share) {
  const Vector2 size(Screen::Width(), Screen::Height());
  Drag(size * Vector2(.5f - way * .25f, .5f), size * Vector2(.5f + way * .25f, .5f), share);
}

// Several may have that name, some of them on other pages: the first that a finger reaches; none.
static Ref<SceneObject> InReach(const std::string& name) {
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::Reaches(*rect->object)) return rect->object;
  const Ref<SceneObject> thing = SceneObject::Find(name);  // or it is a path
  return thing && PointerDispatcher::Reaches(*thing) ? thing : nullptr;
}

// Whoever wants to see what follows a race needn't drive it.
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
  const bool win = how != "lose" && place <= std::max(GameEngine::currentRace->requiredPlacement, 1);  // two win in versus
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

// Those that come after another learn their frame when their turn comes.
static void SetFrames(int frame) {
  int last = 0;  // when the one before has ended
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
    else if (const Ref<SceneObject> thing = InReach(now.what)) Input::TouchDown(0, PointerDispatcher::MiddleOf(*thing));
    else LogError("There is no " + now.what + " to tap");
  }
}
