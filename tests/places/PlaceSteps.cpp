#include "tests/places/PlaceSteps.h"
#include <filesystem>
#include <functional>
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
#include "tests/World.h"
#include "tests/places/PlaceDescription.h"
#include "toolkit/framework/UIScreenManager.h"

namespace places {

using namespace engine;

// Lets the game run, and records its sounds.
static void ListenFor(int seconds) {
  constexpr int framesPerSecond = 20;  // Listen has frames of .05 s
  Listen(seconds * framesPerSecond);
}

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

// ---- races

static bool IsRaceAt(ENGINESTATE state) { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == state; }

static void AwaitRace() {
  const auto hasBegun = [] {
    return IsRaceAt(ENGINESTATE::raceIntro) || IsRaceAt(ENGINESTATE::cinematic) || IsRaceAt(ENGINESTATE::running);
  };
  ASSERT_TRUE(AwaitWithServer(hasBegun, 60)) << "No race was loaded";
}

// Touches the screen for one second, then waits for another. Ends early when the condition is true.
static void TouchAndWait(const std::function<bool()>& isDone) {
  constexpr int framesPerSecond = 50;                                                    // of world::Frames
  const Vector2 pedal = Vector2(Screen::Width(), Screen::Height()) * Vector2(.5f, .2f);  // where touches accelerate at the start
  for (int frame = 0; frame < 2 * framesPerSecond && !isDone(); ++frame) {
    if (frame == 0) Input::TouchDown(0, pedal);
    if (frame == framesPerSecond) Input::TouchUp(0);
    world::Frames();
  }
  Input::TouchUp(0);  // ends the touch in case the loop has ended early
}

// Skips conversations and intros, and holds the pedal until the race starts.
static void SkipIntro() {
  const auto isRunning = [] { return IsRaceAt(ENGINESTATE::running); };
  for (int touches = 0; touches < 30 && !isRunning(); ++touches) TouchAndWait(isRunning);
  ASSERT_TRUE(isRunning()) << "The race doesn't start";
}

static void Drive() {
  AwaitRace();
  if (testing::Test::HasFatalFailure()) return;
  world::Play(3);  // s, in which intros can't be skipped
  SkipIntro();
  if (testing::Test::HasFatalFailure()) return;
  TouchAndWait([] { return false; });       // drives for the same time in each run, since the reward depends on it
  GameEngine::PlayerCar()->AddHealth(100);  // repairs scratches, which would otherwise appear in some snapshots only
}

// Wins the race and waits for the results.
static void WinRace() {
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  TriggerRaceEnd::FinishPlayer(/*placement=*/1, /*playVictorySequence=*/true);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::wonLevel);
  ASSERT_TRUE(AwaitWithServer([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }, 60))
      << "The results don't appear";
  ListenFor(15);
}

// Wrecks the car, so that the game offers to continue.
static void WreckCar() {
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  GameEngine::PlayerCar()->invincible = false;
  GameEngine::PlayerCar()->ApplyDamage(100);
  world::Frames(60, .05);
}

static void ScrollList(const std::string& name) {
  ASSERT_TRUE(AwaitWithServer([&] { return FindTouchable(name) != nullptr; })) << "There is no list " << name;
  const RectTransform& rect = RectOf(*FindTouchable(name));
  const Vector2 size = rect.ToScreen()(rect.Rect().max) - rect.ToScreen()(rect.Rect().min);
  const Ref<ScrollView> view = rect.object->Get<ScrollView>();
  const bool isHorizontal = view ? view->IsHorizontal() : size.x > size.y;
  const Vector2 halfDrag = isHorizontal ? Vector2(-size.x / 4, 0) : Vector2(0, size.y / 4);
  const Vector2 middle = rect.ToScreen()(rect.Rect().Center());
  // Drags from one quarter of the list to the other.
  constexpr int halfSteps = 10;
  Input::TouchDown(0, middle - halfDrag);
  for (int step = 1 - halfSteps; step <= halfSteps; ++step) {
    world::Frames();
    Input::TouchMove(0, middle + halfDrag * (float(step) / halfSteps));
  }
  world::Frames(10);  // so that the list has no momentum
  Input::TouchUp(0);
  ListenFor(3);
}

// Splits a text such as "name=value". The second part is "" if there is no separator.
static std::pair<std::string, std::string> Split(const std::string& text, char separator) {
  const size_t position = text.find(separator);
  if (position == text.npos) return {text, ""};
  return {text.substr(0, position), text.substr(position + 1)};
}

// PlacesTest.cpp describes the steps.
void PerformStep(const std::string& step) {
  ForgetSounds();
  if (step.starts_with("pull ")) return ScrollList(step.substr(5));
  if (step == "drive") return Drive();
  if (step == "wreck") return WreckCar();
  if (step == "win") return WinRace();
  if (step == "upright") {
    Screen::SetDeviceSize(720, 1280);
    return ListenFor(3);
  }
  const auto [name, text] = Split(step, '~');
  ASSERT_TRUE(AwaitWithServer([&] { return FindTouchable(name, text) != nullptr; }))
      << "There is no " << step << " to press. These elements can be pressed:" << ListTouchables();
  Input::TouchDown(0, PointerDispatcher::CenterOf(*FindTouchable(name, text)));
  world::Frames(3);
  Input::TouchUp(0);
  ListenFor(3);
}

std::string Folder() {  // tests/ lies beside assets/, which contains fonts.txt
  return std::filesystem::path(AssetPath("fonts.txt")).parent_path().parent_path() / "tests/places/";
}

static void Merge(Value& target, const Value& changes) {  // replaces only the keys that `changes` has
  if (!changes.IsMap()) {
    target = changes;
    return;
  }
  for (auto& [key, value] : changes.AsMap()) Merge(target.EditMap()[key], value);
}

static constexpr int64_t day = 86400;  // s

Conditions ParseConditions(const std::string& text) {
  Conditions conditions{.players = ReadJson(Files::ReadAllText(Folder() + "player.json"))};
  Value& player = conditions.players.EditMap()["accounts"].EditMap()["1"];
  std::istringstream list(text);
  for (std::string condition; list >> condition;) {
    const auto [key, value] = Split(condition, '=');
    if (key == "days") conditions.time += day * std::stoll(value);
    else if (key == "as") Merge(player, ReadJson(Files::ReadAllText(Folder() + "player-" + value + ".json")));
    else if (EnumNames<Tutorial>::Find(key)) conditions.tutorialProgress = condition;
    else throw std::invalid_argument("unknown condition: " + condition);
  }
  // The player played yesterday, and so gets no bonus for returning after some days.
  const int64_t yesterday = Clock::UnixEpoch + (conditions.time - day) * Clock::TicksPerSecond;
  player.EditMap()["data"].Set("stats", WriteJson(Value::Map{{"lastPlayed", yesterday}, {"lastVersion", "0.0"}}));
  return conditions;
}

void Launch(const Conditions& conditions) {
  // Sets the game's clock.
  const std::string hours = std::to_string((conditions.time - std::time(nullptr)) / 3600);
  const char* const arguments[] = {"test-places", "--later", hours.c_str()};
  Option::Parse(3, arguments);
  // Prepares the stored data: the progress in a tutorial, and the server's players.
  // The game's start reads the progress as if it came from the command line.
  if (!conditions.tutorialProgress.empty()) Program::arguments = {"--tutorial", conditions.tutorialProgress};
  Files::WriteAllText(Files::DataFolder() + "/server.json", WriteJson(conditions.players));

  Screen::SetDeviceSize(1280, 720);
  Storage::User().TutorialData().AknowledgeLandscape();  // otherwise the game would first ask the player to turn the device
  Scenes::Load("Splash");
  const auto hasStarted = [] {
    const UIScreenType screen = UIScreenManager::CurrentScreen();
    const bool isFirstScreen = screen == UIScreenType::Home || screen == UIScreenType::Training || screen == UIScreenType::Rewards;
    return isFirstScreen && !UIScreenManager::Transitioning();
  };
  ASSERT_TRUE(AwaitWithServer(hasStarted)) << "The game doesn't reach its first screen";
  ForgetSounds();
  ListenFor(3);
}

}  // namespace places
