#include "tests/places/PlaceSteps.h"
#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>
#include <utility>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/VisibleGraphics.h"
#include "tests/World.h"
#include "tests/places/PlaceDescription.h"
#include "toolkit/framework/UIScreenManager.h"

namespace places {

using namespace engine;

// Splits a text such as "name=value". The second part is "" if there is no separator.
static std::pair<std::string, std::string> Split(const std::string& text, char separator) {
  const size_t position = text.find(separator);
  if (position == text.npos) return {text, ""};
  return {text.substr(0, position), text.substr(position + 1)};
}

// ---- touches

static bool Contains(SceneObject& element, const std::string& text) {
  return std::ranges::any_of(
      element.All<TextLabel>(Scope::Descendants), [&](auto& label) { return label->Text().find(text) != std::string::npos; });
}

// Returns an element that can be touched; null if there is none. text: a text that the element must contain; "" for any
static Ref<SceneObject> FindTouchable(const std::string& name, const std::string& text = "") {
  Ref<SceneObject> found;
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>()) {
    if (rect->object->name != name || !PointerDispatcher::CanTouch(*rect->object)) continue;
    if (text.empty()) return rect->object;
    // Chooses the innermost element that contains the text, since panels around it can have the same name. Children come after
    // their parents, so the innermost element is the last match.
    if (Contains(*rect->object, text)) found = rect->object;
  }
  return found;
}

static std::string ListTouchables() {
  std::set<std::string> names;
  for (auto& element : SceneObject::AllInScenes<Selectable>())
    if (PointerDispatcher::CanTouch(*element->object)) names.insert(element->object->name);
  std::string list;
  for (auto& name : names) list += " " + name;
  return list;
}

// element: "Name", or "Name~Text" to choose between several
static void Press(const std::string& element) {
  const auto [name, text] = Split(element, '~');
  if (!AwaitWithServer([&] { return FindTouchable(name, text) != nullptr; }))
    throw std::runtime_error("There is no " + element + " to press. These elements can be pressed:" + ListTouchables());
  Input::TouchDown(0, PointerDispatcher::CenterOf(*FindTouchable(name, text)));
  world::Frames(3);
  Input::TouchUp(0);
  Listen(3);
}

static bool IsScrolledSideways(const RectTransform& list) {
  if (const Ref<ScrollView> view = list.object->Get<ScrollView>()) return view->IsHorizontal();
  return list.Width() > list.Height();  // a list of another class, such as an InfiniteSwipeScroller
}

// Drags the list's contents to the left, or upwards, by half of its visible length.
static void ScrollList(const std::string& name) {
  if (!AwaitWithServer([&] { return FindTouchable(name) != nullptr; })) throw std::runtime_error("There is no list " + name);
  RectTransform& list = RectOf(*FindTouchable(name));
  const Box box = BoxOnScreen(list);
  const Vector2 drag = IsScrolledSideways(list) ? Vector2(-box.Size().x / 2, 0) : Vector2(0, box.Size().y / 2);
  const Vector2 start = box.Center() - drag / 2.f;
  constexpr int moves = 20;
  Input::TouchDown(0, start);
  for (int move = 1; move <= moves; ++move) {
    world::Frames();
    Input::TouchMove(0, start + drag * (float(move) / moves));
  }
  world::Frames(10);  // so that the list has no momentum
  Input::TouchUp(0);
  Listen(3);
}

// ---- races

static bool IsRaceAt(ENGINESTATE state) { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == state; }
static bool IsRaceRunning() { return IsRaceAt(ENGINESTATE::running); }

static void AwaitRace() {
  const auto hasBegun = [] { return IsRaceAt(ENGINESTATE::raceIntro) || IsRaceAt(ENGINESTATE::cinematic) || IsRaceRunning(); };
  if (!AwaitWithServer(hasBegun, 60)) throw std::runtime_error("No race was loaded");
}

// Touches the place where the player accelerates at the start.
static void PressPedal() {
  const Vector2 screen(Screen::Width(), Screen::Height());
  Input::TouchDown(0, screen * Vector2(.5f, .2f));
}

// Plays for a second, or until the race starts.
static void PlaySecondOfIntro() {
  constexpr int framesPerSecond = 50;  // of world::Frames
  for (int frame = 0; frame < framesPerSecond && !IsRaceRunning(); ++frame) world::Frames();
}

// Presses the pedal again and again, which skips conversations and intros, until the race starts.
static void SkipIntro() {
  constexpr int maxPresses = 30;
  for (int presses = 0; presses < maxPresses && !IsRaceRunning(); ++presses) {
    PressPedal();
    PlaySecondOfIntro();
    Input::TouchUp(0);
    PlaySecondOfIntro();
  }
  if (!IsRaceRunning()) throw std::runtime_error("The race doesn't start");
}

// Starts the race, and drives for the same time in each run, since the reward depends on it.
static void Drive() {
  AwaitRace();
  world::Play(3);  // s, in which intros can't be skipped
  SkipIntro();
  PressPedal();
  world::Play(1);
  Input::TouchUp(0);
  world::Play(1);
  GameEngine::PlayerCar()->AddHealth(100);  // repairs scratches, which would otherwise appear in some snapshots only
}

// Wins the race and waits for the results.
static void WinRace() {
  Drive();
  TriggerRaceEnd::FinishPlayer(/*placement=*/1, /*playVictorySequence=*/true);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::wonLevel);
  const auto showsResults = [] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; };
  if (!AwaitWithServer(showsResults, 60)) throw std::runtime_error("The results don't appear");
  Listen(15);
}

// Wrecks the car, so that the game offers to continue.
static void WreckCar() {
  Drive();
  GameEngine::PlayerCar()->invincible = false;
  GameEngine::PlayerCar()->ApplyDamage(100);
  world::Frames(60, .05);
}

// ---- steps

static void TurnUpright() {
  Screen::SetDeviceSize(720, 1280);
  Listen(3);
}

// PlacesTest.cpp describes the steps.
void PerformStep(const std::string& step) {
  static const std::map<std::string, void (*)()> actions{
      {"drive", &Drive},
      {"win", &WinRace},
      {"wreck", &WreckCar},
      {"upright", &TurnUpright},
  };
  ForgetSounds();
  if (const auto action = actions.find(step); action != actions.end()) action->second();
  else if (step.starts_with("pull ")) ScrollList(step.substr(5));
  else Press(step);
}

// ---- conditions

static constexpr int64_t day = 86400;  // s

std::string Folder() {  // tests/ lies beside assets/, which contains fonts.txt
  return std::filesystem::path(AssetPath("fonts.txt")).parent_path().parent_path() / "tests/places/";
}

static Value ReadPlayer(const std::string& fileName) { return ReadJson(Files::ReadAllText(Folder() + fileName)); }

static void Merge(Value& target, const Value& changes) {  // replaces only the keys that `changes` has
  if (!changes.IsMap()) {
    target = changes;
    return;
  }
  for (auto& [key, value] : changes.AsMap()) Merge(target.EditMap()[key], value);
}

Conditions ParseConditions(const std::string& text) {
  Conditions conditions{.players = ReadPlayer("player.json")};
  Value& player = conditions.players.EditMap()["accounts"].EditMap()["1"];
  std::istringstream list(text);
  for (std::string condition; list >> condition;) {
    const auto [key, value] = Split(condition, '=');
    if (key == "days") conditions.time += day * std::stoll(value);
    else if (key == "as") Merge(player, ReadPlayer("player-" + value + ".json"));
    else if (EnumNames<Tutorial>::Find(key)) conditions.tutorialProgress = condition;
    else throw std::invalid_argument("unknown condition: " + condition);
  }
  // The player played yesterday, and so gets no bonus for returning after some days.
  const int64_t yesterday = Clock::UnixEpoch + (conditions.time - day) * Clock::TicksPerSecond;
  player.EditMap()["data"].Set("stats", WriteJson(Value::Map{{"lastPlayed", yesterday}, {"lastVersion", "0.0"}}));
  return conditions;
}

// ---- the start

// Sets the game's clock to this time, or up to an hour earlier, since it can only be set ahead by whole hours.
static void SetGameClock(int64_t time) {
  const std::string hours = std::to_string((time - std::time(nullptr)) / 3600);
  const char* const arguments[] = {"test-places", "--later", hours.c_str()};
  Option::Parse(int(std::size(arguments)), arguments);
}

static bool IsAtFirstScreen() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  const bool isFirstScreen = screen == UIScreenType::Home || screen == UIScreenType::Training || screen == UIScreenType::Rewards;
  return isFirstScreen && !UIScreenManager::Transitioning();
}

void Launch(const Conditions& conditions) {
  SetGameClock(conditions.time);
  Files::WriteAllText(Files::DataFolder() + "/server.json", WriteJson(conditions.players));
  // The game reads this option once the player is known.
  if (!conditions.tutorialProgress.empty()) Program::arguments = {"--tutorial", conditions.tutorialProgress};

  Screen::SetDeviceSize(1280, 720);
  Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the game would first ask the player to turn the device
  Scenes::Load("Splash");
  if (!AwaitWithServer(&IsAtFirstScreen)) throw std::runtime_error("The game doesn't reach its first screen");
  ForgetSounds();
  Listen(3);
}

}  // namespace places
