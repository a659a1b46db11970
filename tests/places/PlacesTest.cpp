// Snapshots of what a player sees and hears at places of the game. Each place has a text file here. Its first line says how to get
// there. The other lines list what is visible, with its position in percent of the screen, and the menu sounds since the last press.
//
// After changing a screen on purpose, write the files again and check the differences in the commit:
//   VEXA_ROAD_PLACES=keep build/test-places                              all of them
//   VEXA_ROAD_PLACES=keep build/test-places --gtest_filter='*/car_*'     some of them
//
// To add a place, create a file with only the first line, and write it as above. Its steps are separated by ">":
//   Name, Name~Text   presses the element with this name; Text chooses between several
//   pull Name         scrolls a list by half of its visible length
//   drive, win        starts a race; also wins it
//   wreck             starts a race and wrecks the car
//   upright           turns the device
// Conditions can stand before the steps:
//   VersusRace1=1     progress in the tutorials
//   days=3            days later
//   as=poor           the player of player.json with the changes in player-poor.json
// A * in a file stands for any text, and is kept when the file is written again.
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/core/Value.h"
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/Variables.h"
#include "tests/VisibleGraphics.h"
#include "tests/World.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/hud/PauseScreenModule.h"

using namespace engine;
namespace fs = std::filesystem;
using Lines = std::vector<std::string>;

namespace {

// ---- what is seen and heard

std::set<std::string> heard;  // menu sounds since the last press

// Adds the menu sounds that are playing to `heard`. isRelevant: selects them by their id
template <class F> void RecordSounds(const F& isRelevant) {
  const std::string& ignored = Data_Audio::sounds().UIGameSlowMotionLoop()->id;  // plays for as long as the race is paused
  for (const auto sound : Data_Audio::sounds())
    if (sound->id.starts_with("UI") && sound->id != ignored && sound->IsPlaying() && isRelevant(sound->id)) heard.insert(sound->id);
}

// Waits for the server while the game's clock stands still. Otherwise more game time would pass on a busy machine, which changes
// what cases contain.
void WaitForServer() {
  constexpr int timeout = 5000;  // ms
  for (int waited = 0; HttpRequest::IsAnyRunning() && waited < timeout; ++waited) {
    HttpRequest::Poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}
template <class F> bool Await(F condition, double seconds = 20) {
  return world::Await(
      [&] {
        WaitForServer();
        return condition();
      },
      seconds);
}

void Listen(int frames) {
  while (frames-- > 0) {
    WaitForServer();
    world::Frames(1, .05);
    RecordSounds([](auto&) { return true; });
  }
}

// Returns the text in one line and without running times: "12H 19M" becomes "*H *M".
std::string WithoutTimes(const std::string& text) {
  static const std::regex time("[0-9]+((</b>)?[DHMS]\\b)"), end("\n");
  return std::regex_replace(std::regex_replace(text, time, "*$1"), end, " / ");
}

std::string TextOf(Graphic& graphic) {  // returns "" for a plain shape
  if (auto* label = dynamic_cast<TextLabel*>(&graphic)) return label->Text().empty() ? "" : '"' + WithoutTimes(label->Text()) + '"';
  if (auto* image = dynamic_cast<Image*>(&graphic)) return image->Sprite().starts_with("shape/") ? "" : image->Sprite();
  auto* picture = dynamic_cast<RawImage*>(&graphic);
  if (!picture || !picture->GetTexture()) return "";
  const std::string& name = picture->GetTexture()->name;
  if (name.empty()) return "picture";                                           // usually the picture of a car
  return name.starts_with("http") ? name.substr(name.find('/', 8) + 1) : name;  // the server has another port each time
}

// Calls back with each visible graphic: of the topmost popup only, and in a paused race of its menu only, since the race behind it is
// never the same.
template <class F> void ForEachRelevant(const F& callback) {
  const Box screen{{0, 0}, {float(Screen::Width()), float(Screen::Height())}};
  const auto pause = SceneObject::FindInScenes<UI::PauseScreenModule>();
  if (pause && pause->IsVisible()) ForEachVisible(RectOf(*pause->object), screen, callback);
  else if (UIPopupManager::IsAnyPopupOpen())
    ForEachVisible(RectOf(*UIPopupManager::Instance()->CurrentPopup()->object), screen, callback);
  else ForEachVisible(callback);
}

Lines DescribePlace() {
  Lines lines;
  const Vector2 screen(Screen::Width(), Screen::Height());
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    const std::string content = TextOf(graphic);
    if (content.empty()) return;
    const Vector2 percent = visibleBox.Center() / screen * 100.f;
    char position[16];
    std::snprintf(position, sizeof position, "%3.0f %3.0f  ", percent.x, 100 - percent.y);
    lines.push_back(position + content + Tint(graphic.GetColor() * graphic.Multiplier()));
  });
  for (auto& sound : heard) lines.push_back("heard    " + sound);
  return lines;
}

// Reports buttons whose middle is covered by a neighbour, which a player would press instead.
std::string FindCoveredButtons() {
  std::string covered;
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    if (!graphic.object->Get<Selectable>()) return;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(visibleBox.Center());
    const Ref<Selectable> pressed = touched ? touched->Get<Selectable>(Scope::Ancestors) : nullptr;
    if (pressed && pressed->object != graphic.object && pressed->object->Parent() == graphic.object->Parent())
      covered += pressed->object->name + " covers " + graphic.object->name + "\n";
  });
  return covered;
}

// ---- comparison with the file

// pattern: * stands for any text
bool MatchesPattern(std::string_view text, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos || !text.starts_with(pattern.substr(0, star))) return text == pattern;
  for (size_t i = star; i <= text.size(); ++i)
    if (MatchesPattern(text.substr(i), pattern.substr(star + 1))) return true;
  return false;
}
// Compares a line with one of the file.
bool IsSame(const std::string& line, const std::string& expected) {
  constexpr int tolerance = 2;         // percent of the screen
  constexpr size_t positionWidth = 9;  // characters at the beginning of a line
  int x = 0, y = 0, expectedX = 0, expectedY = 0;
  if (line.starts_with("heard") || expected.starts_with("heard")) return MatchesPattern(line, expected);
  if (std::sscanf(line.c_str(), "%d %d", &x, &y) != 2) return false;
  if (std::sscanf(expected.c_str(), "%d %d", &expectedX, &expectedY) != 2) return false;
  if (std::abs(x - expectedX) > tolerance || std::abs(y - expectedY) > tolerance) return false;
  return MatchesPattern(std::string_view(line).substr(positionWidth), std::string_view(expected).substr(positionWidth));
}

// ---- the steps to a place

// Returns an element that can be touched; null if there is none. text: one that it contains; "" for any
Ref<SceneObject> FindTouchable(const std::string& name, const std::string& text) {
  Ref<SceneObject> found;
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::CanTouch(*rect->object)) {
      if (text.empty()) return rect->object;
      if (std::ranges::any_of(rect->object->All<TextLabel>(Scope::Descendants),
              [&](auto& label) { return label->Text().find(text) != std::string::npos; }))
        found = rect->object;  // the innermost one, since panels around it can have the same name
    }
  return found;
}

std::string ListTouchables() {
  std::set<std::string> names;
  for (auto& element : SceneObject::AllInScenes<Selectable>())
    if (PointerDispatcher::CanTouch(*element->object)) names.insert(element->object->name);
  std::string list;
  for (auto& name : names) list += " " + name;
  return list;
}

// Skips conversations and intros, and holds the pedal until the race starts.
void Drive() {
  const auto isAt = [](ENGINESTATE state) {
    return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == state;
  };
  ASSERT_TRUE(Await([&] { return isAt(ENGINESTATE::raceIntro) || isAt(ENGINESTATE::cinematic) || isAt(ENGINESTATE::running); }, 60))
      << "No race was loaded";
  world::Play(3);
  const auto touch = [&](ENGINESTATE until) {  // touches the screen for one second, then waits for another
    for (int frame = 0; frame < 100 && !isAt(until); ++frame) {
      if (frame == 0) Input::TouchDown(0, Vector2(Screen::Width(), Screen::Height()) * Vector2(.5f, .2f));
      if (frame == 50) Input::TouchUp(0);
      world::Frames();
    }
    Input::TouchUp(0);
  };
  for (int touches = 0; touches < 30 && !isAt(ENGINESTATE::running); ++touches) touch(ENGINESTATE::running);
  ASSERT_TRUE(isAt(ENGINESTATE::running)) << "The race doesn't start";
  touch(ENGINESTATE::wonLevel);             // drives for the same time in each run, since the reward depends on it
  GameEngine::PlayerCar()->AddHealth(100);  // a scratch may or may not be repaired before the snapshot
}
void WinRace() {  // the results follow
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  TriggerRaceEnd::FinishPlayer(1, true);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::wonLevel);
  ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }, 60)) << "The results don't appear";
  Listen(300);
}

void WreckCar() {  // an offer to continue follows
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  GameEngine::PlayerCar()->invincible = false;
  GameEngine::PlayerCar()->ApplyDamage(100);
  world::Frames(60, .05);
}

void ScrollList(const std::string& name) {
  ASSERT_TRUE(Await([&] { return FindTouchable(name, "") != nullptr; })) << "There is no list " << name;
  const RectTransform& rect = RectOf(*FindTouchable(name, ""));
  const Vector2 size = rect.ToScreen()(rect.Rect().max) - rect.ToScreen()(rect.Rect().min);
  const Ref<ScrollView> view = rect.object->Get<ScrollView>();
  const bool isHorizontal = view ? view->IsHorizontal() : size.x > size.y;
  const Vector2 halfDrag = isHorizontal ? Vector2(-size.x / 4, 0) : Vector2(0, size.y / 4);
  const Vector2 middle = rect.ToScreen()(rect.Rect().Center());
  Input::TouchDown(0, middle - halfDrag);
  for (int step = -9; step <= 10; ++step) {
    world::Frames();
    Input::TouchMove(0, middle + halfDrag * (float(step) / 10));
  }
  world::Frames(10);  // so that the list has no momentum
  Input::TouchUp(0);
  Listen(60);
}

// step: see the top of this file
void PerformStep(const std::string& step) {
  heard.clear();
  if (step.starts_with("pull ")) return ScrollList(step.substr(5));
  if (step == "drive") return Drive();
  if (step == "wreck") return WreckCar();
  if (step == "win") return WinRace();
  if (step == "upright") {
    Screen::SetDeviceSize(720, 1280);
    return Listen(60);
  }
  const size_t separator = std::min(step.find('~'), step.size());
  const std::string name = step.substr(0, separator), text = step.substr(std::min(separator + 1, step.size()));
  ASSERT_TRUE(Await([&] { return FindTouchable(name, text) != nullptr; }))
      << "There is no " << step << " to press. These elements can be pressed:" << ListTouchables();
  Input::TouchDown(0, PointerDispatcher::CentreOf(*FindTouchable(name, text)));
  world::Frames(3);
  Input::TouchUp(0);
  Listen(60);
}

std::string Folder() { return fs::path(AssetPath("fonts.txt")).parent_path().parent_path() / "tests/places/"; }

void Merge(Value& target, const Value& changes) {  // replaces only the keys that `changes` has
  if (!changes.IsMap()) {
    target = changes;
    return;
  }
  for (auto& [key, value] : changes.AsMap()) Merge(target.EditMap()[key], value);
}

// Starts the game as the player of player.json. conditions: see the top of this file
void Launch(const std::string& conditions) {
  constexpr int64_t day = 86400;  // s
  int64_t time = 1'894'193'700;   // a Wednesday in 2030, 12:55, so that everything that changes daily is the same
  Value players = ReadJson(Files::ReadAllText(Folder() + "player.json"));
  Value& player = players.EditMap()["accounts"].EditMap()["1"];
  std::istringstream conditionList(conditions);
  std::string tutorialProgress;
  for (std::string condition; conditionList >> condition;) {
    const std::string key = condition.substr(0, condition.find('=')), value = condition.substr(condition.find('=') + 1);
    if (key == "days") time += day * std::stoll(value);
    else if (key == "as") Merge(player, ReadJson(Files::ReadAllText(Folder() + "player-" + value + ".json")));
    else tutorialProgress = condition;
  }
  const int64_t yesterday = Clock::UnixEpoch + (time - day) * Clock::TicksPerSecond;  // no bonus for returning players
  player.EditMap()["data"].Set("stats", WriteJson(Value::Map{{"lastPlayed", yesterday}, {"lastVersion", "0.0"}}));
  const std::string hours = std::to_string((time - std::time(nullptr)) / 3600);
  const char* const arguments[] = {"test-places", "--later", hours.c_str()};
  Option::Parse(3, arguments);
  if (!tutorialProgress.empty()) Program::arguments = {"--tutorial", tutorialProgress};
  Files::WriteAllText(Files::DataFolder() + "/server.json", WriteJson(players));
  Screen::SetDeviceSize(1280, 720);
  Storage::User().TutorialData().AknowledgeLandscape();
  Scenes::Load("Splash");
  const auto hasStarted = [] {
    const UIScreenType screen = UIScreenManager::CurrentScreen();
    const bool isFirstScreen = screen == UIScreenType::Home || screen == UIScreenType::Training || screen == UIScreenType::Rewards;
    return isFirstScreen && !UIScreenManager::Transitioning();
  };
  ASSERT_TRUE(Await(hasStarted)) << "The game doesn't reach its first screen";
  heard.clear();
  Listen(60);
}

struct Snapshot {
  std::string path;        // the first line: conditions and steps
  std::string conditions;  // "" if there are none
  Lines steps;
  Lines lines;
};
Snapshot ReadSnapshot(const std::string& file) {
  Snapshot snapshot;
  std::ifstream stream(file);
  std::getline(stream, snapshot.path);
  for (std::string line; std::getline(stream, line);) snapshot.lines.push_back(line);
  std::istringstream parts(snapshot.path);
  for (std::string part; std::getline(parts >> std::ws, part, '>');) {
    part.resize(part.find_last_not_of(' ') + 1);
    const bool isFirst = snapshot.steps.empty() && snapshot.conditions.empty();
    if (isFirst && part.find('=') != part.npos) snapshot.conditions = part;
    else snapshot.steps.push_back(part);
  }
  return snapshot;
}

// Returns the text of the file for these lines. Lines that still match those of the file stay as they are there.
std::string Updated(const Snapshot& snapshot, const Lines& lines) {
  std::string text = snapshot.path + "\n";
  for (auto& line : lines) {
    auto found = std::ranges::find(snapshot.lines, line);
    if (found == snapshot.lines.end())
      found = std::ranges::find_if(snapshot.lines, [&](auto& expected) { return IsSame(line, expected); });
    text += (found == snapshot.lines.end() ? line : *found) + "\n";
  }
  return text;
}

void ReportDifferences(const Lines& lines, const Lines& expected) {
  for (auto& line : lines)
    if (std::ranges::none_of(expected, [&](auto& other) { return IsSame(line, other); })) ADD_FAILURE() << "New:  " << line;
  for (auto& line : expected)
    if (std::ranges::none_of(lines, [&](auto& other) { return IsSame(other, line); })) ADD_FAILURE() << "Gone: " << line;
}

struct Places : testing::TestWithParam<std::string> {
  world::CapturedLog logged;
};

TEST_P(Places, MatchTheirSnapshots) {
  const std::string file = Folder() + GetParam() + ".txt";
  const Snapshot snapshot = ReadSnapshot(file);
  Launch(snapshot.conditions);
  for (auto& step : snapshot.steps)
    if (!HasFatalFailure()) PerformStep(step);
  Lines lines;
  const auto isSame = [&] {
    // Some sounds start later.
    RecordSounds([&](auto& sound) { return std::ranges::count(snapshot.lines, "heard    " + sound) > 0; });
    lines = DescribePlace();
    return !lines.empty() && std::ranges::equal(lines, snapshot.lines, IsSame);
  };
  const bool hasMatched = Await(isSame, 4);
  EXPECT_EQ(logged.CallbackErrors(), "");
  EXPECT_EQ(FindCoveredButtons(), "");
  if (hasMatched || HasFatalFailure()) return;
  if (TextVariable("PLACES") == "keep") return Files::WriteAllText(file, Updated(snapshot, lines));
  ReportDifferences(lines, snapshot.lines);
  if (!HasFailure())
    ADD_FAILURE() << "The lines have another order, or another number of repetitions:\n" << Updated(snapshot, lines);
}

std::vector<std::string> All() {
  std::vector<std::string> names;
  for (auto& file : fs::directory_iterator(Folder()))
    if (file.path().extension() == ".txt") names.push_back(file.path().stem());
  std::ranges::sort(names);
  return names;
}
INSTANTIATE_TEST_SUITE_P(All, Places, testing::ValuesIn(All()), [](auto& info) { return info.param; });

}  // namespace
