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

template <class F> void Hear(const F& counts) {
  const std::string& unheard = Data_Audio::sounds().UIGameSlowMotionLoop()->id;  // plays for as long as the race is paused
  for (const auto sound : Data_Audio::sounds())
    if (sound->id.starts_with("UI") && sound->id != unheard && sound->IsPlaying() && counts(sound->id)) heard.insert(sound->id);
}

// Waits for the server while the game's clock stands still. Otherwise more game time would pass on a busy machine, which changes
// what cases contain.
void WaitForServer() {
  constexpr int tooLong = 5000;  // ms
  for (int waited = 0; HttpRequest::IsAnyRunning() && waited < tooLong; ++waited) {
    HttpRequest::Poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}
template <class F> bool Await(F holds, double seconds = 20) {
  return world::Await(
      [&] {
        WaitForServer();
        return holds();
      },
      seconds);
}

void Listen(int frames) {
  while (frames-- > 0) {
    WaitForServer();
    world::Frames(1, .05);
    Hear([](auto&) { return true; });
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

// Looks at the topmost popup only, and in a paused race at its menu only, since the race behind it is never the same.
template <class F> void LookAround(const F& look) {
  const Box screen{{0, 0}, {float(Screen::Width()), float(Screen::Height())}};
  const auto pause = SceneObject::FindInScenes<UI::PauseScreenModule>();
  if (pause && pause->IsVisible()) ForEachVisible(RectOf(*pause->object), screen, look);
  else if (UIPopupManager::IsAnyPopupOpen())
    ForEachVisible(RectOf(*UIPopupManager::Instance()->CurrentPopup()->object), screen, look);
  else ForEachVisible(look);
}

Lines WhatIsSeen() {
  Lines seen;
  const Vector2 screen(Screen::Width(), Screen::Height());
  LookAround([&](Graphic& graphic, const Box& shown) {
    const std::string says = TextOf(graphic);
    if (says.empty()) return;
    const Vector2 at = shown.Center() / screen * 100.f;
    char where[16];
    std::snprintf(where, sizeof where, "%3.0f %3.0f  ", at.x, 100 - at.y);
    seen.push_back(where + says + Tint(graphic.GetColor() * graphic.Multiplier()));
  });
  for (auto& sound : heard) seen.push_back("heard    " + sound);
  return seen;
}

// Reports buttons whose middle is covered by a neighbour, which a player would press instead.
std::string WhatIsCovered() {
  std::string all;
  LookAround([&](Graphic& graphic, const Box& shown) {
    if (!graphic.object->Get<Selectable>()) return;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(shown.Center());
    const Ref<Selectable> pressed = touched ? touched->Get<Selectable>(Scope::Ancestors) : nullptr;
    if (pressed && pressed->object != graphic.object && pressed->object->Parent() == graphic.object->Parent())
      all += pressed->object->name + " lies over " + graphic.object->name + "\n";
  });
  return all;
}

// ---- comparison with the file

bool Fits(std::string_view text, std::string_view kept) {
  const size_t star = kept.find('*');
  if (star == kept.npos || !text.starts_with(kept.substr(0, star))) return text == kept;
  for (size_t i = star; i <= text.size(); ++i)
    if (Fits(text.substr(i), kept.substr(star + 1))) return true;
  return false;
}
bool IsSame(const std::string& seen, const std::string& kept) {
  constexpr int near = 2;
  constexpr size_t words = 9;
  int x = 0, y = 0, keptX = 0, keptY = 0;
  if (seen.starts_with("heard") || kept.starts_with("heard")) return Fits(seen, kept);
  return std::sscanf(seen.c_str(), "%d %d", &x, &y) == 2 && std::sscanf(kept.c_str(), "%d %d", &keptX, &keptY) == 2 &&
      std::abs(x - keptX) <= near && std::abs(y - keptY) <= near &&
      Fits(std::string_view(seen).substr(words), std::string_view(kept).substr(words));
}

// ---- the way to a place

Ref<SceneObject> InReach(const std::string& name, const std::string& text) {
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

std::string WhatCanBePressed() {
  std::string all;
  for (auto& thing : SceneObject::AllInScenes<Selectable>())
    if (PointerDispatcher::CanTouch(*thing->object) && all.find(" " + thing->object->name + ",") == all.npos)
      all += " " + thing->object->name + ",";
  return all;
}

// Skips conversations and intros, and holds the pedal until the race starts.
void Drive() {
  const auto isAt = [](ENGINESTATE state) {
    return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == state;
  };
  ASSERT_TRUE(Await([&] { return isAt(ENGINESTATE::raceIntro) || isAt(ENGINESTATE::cinematic) || isAt(ENGINESTATE::running); }, 60))
      << "No race has come";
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
  ASSERT_TRUE(isAt(ENGINESTATE::running)) << "The race doesn't begin";
  touch(ENGINESTATE::wonLevel);             // drives for the same time in each run, since the reward depends on it
  GameEngine::PlayerCar()->AddHealth(100);  // a scratch may or may not be repaired before the snapshot
}
void WinRace() {  // the results follow
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  TriggerRaceEnd::FinishPlayer(1, true);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::wonLevel);
  ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::GameEnd; }, 60)) << "No results have come";
  Listen(300);
}

void WreckCar() {  // an offer to continue follows
  Drive();
  if (testing::Test::HasFatalFailure()) return;
  GameEngine::PlayerCar()->invincible = false;
  GameEngine::PlayerCar()->ApplyDamage(100);
  world::Frames(60, .05);
}

void Pull(const std::string& list) {
  ASSERT_TRUE(Await([&] { return InReach(list, "") != nullptr; })) << "There is no " << list << " to pull";
  const RectTransform& rect = RectOf(*InReach(list, ""));
  const Vector2 size = rect.ToScreen()(rect.Rect().max) - rect.ToScreen()(rect.Rect().min);
  const Ref<ScrollView> view = rect.object->Get<ScrollView>();
  const bool isAside = view ? view->IsHorizontal() : size.x > size.y;
  const Vector2 way = isAside ? Vector2(-size.x / 4, 0) : Vector2(0, size.y / 4), middle = rect.ToScreen()(rect.Rect().Center());
  Input::TouchDown(0, middle - way);
  for (int step = -9; step <= 10; ++step) {
    world::Frames();
    Input::TouchMove(0, middle + way * (float(step) / 10));
  }
  world::Frames(10);  // so that the list has no momentum
  Input::TouchUp(0);
  Listen(60);
}

void Press(const std::string& what) {
  heard.clear();
  if (what.starts_with("pull ")) return Pull(what.substr(5));
  if (what == "drive") return Drive();
  if (what == "wreck") return WreckCar();
  if (what == "win") return WinRace();
  if (what == "upright") {
    Screen::SetDeviceSize(720, 1280);
    return Listen(60);
  }
  const size_t mark = std::min(what.find('~'), what.size());
  const std::string name = what.substr(0, mark), text = what.substr(std::min(mark + 1, what.size()));
  ASSERT_TRUE(Await([&] { return InReach(name, text) != nullptr; }))
      << "There is no " << what << " to press, but" << WhatCanBePressed();
  Input::TouchDown(0, PointerDispatcher::CentreOf(*InReach(name, text)));
  world::Frames(3);
  Input::TouchUp(0);
  Listen(60);
}

std::string Folder() { return fs::path(AssetPath("fonts.txt")).parent_path().parent_path() / "tests/places/"; }

void Change(Value& what, const Value& to) {  // for maps, changes only the keys that `to` has
  if (!to.IsMap()) {
    what = to;
    return;
  }
  for (auto& [key, value] : to.AsMap()) Change(what.EditMap()[key], value);
}

void Launch(const std::string& otherwise) {
  int64_t then = 1'894'193'700;  // a Wednesday in 2030, 12:55, so that everything that changes daily is the same
  Value players = ReadJson(Files::ReadAllText(Folder() + "player.json"));
  std::istringstream all(otherwise);
  std::string lesson;
  for (std::string one; all >> one;) {
    const std::string what = one.substr(0, one.find('=')), value = one.substr(one.find('=') + 1);
    if (what == "days") then += 86400 * std::stoll(value);
    else if (what == "as")
      Change(players.EditMap()["accounts"].EditMap()["1"], ReadJson(Files::ReadAllText(Folder() + "player-" + value + ".json")));
    else lesson = one;
  }
  const int64_t yesterday = Clock::UnixEpoch + (then - 86400) * Clock::TicksPerSecond;  // no bonus for returning players
  players.EditMap()["accounts"].EditMap()["1"].EditMap()["data"].Set(
      "stats", WriteJson(Value::Map{{"lastPlayed", yesterday}, {"lastVersion", "0.0"}}));
  const std::string hours = std::to_string((then - std::time(nullptr)) / 3600);
  const char* const words[] = {"test-places", "--later", hours.c_str()};
  Option::Parse(3, words);
  if (!lesson.empty()) Program::arguments = {"--tutorial", lesson};
  Files::WriteAllText(Files::DataFolder() + "/server.json", WriteJson(players));
  Screen::SetDeviceSize(1280, 720);
  Storage::User().TutorialData().AknowledgeLandscape();
  Scenes::Load("Splash");
  const auto isIn = [] {
    const UIScreenType at = UIScreenManager::CurrentScreen();
    const bool isThere = at == UIScreenType::Home || at == UIScreenType::Training || at == UIScreenType::Rewards;
    return isThere && !UIScreenManager::Transitioning();
  };
  ASSERT_TRUE(Await(isIn));
  heard.clear();
  Listen(60);
}

struct Places : testing::TestWithParam<std::string> {
  world::CapturedLog logged;
};

TEST_P(Places, MatchTheirSnapshots) {
  const std::string file = Folder() + GetParam() + ".txt";
  std::ifstream in(file);
  std::string way, line;
  std::getline(in, way);
  Lines kept, seen;
  while (std::getline(in, line)) kept.push_back(line);
  const size_t end = std::min(way.find('>'), way.size());
  const bool isOtherwise = way.substr(0, end).find('=') != way.npos;
  Launch(isOtherwise ? way.substr(0, end) : "");
  std::istringstream steps(isOtherwise ? way.substr(std::min(end + 1, way.size())) : way);
  std::string step;
  while (!HasFatalFailure() && std::getline(steps >> std::ws, step, '>')) Press(step.substr(0, step.find_last_not_of(' ') + 1));
  const auto isThere = [&] {
    Hear([&](auto& sound) { return std::ranges::count(kept, "heard    " + sound) > 0; });  // some load later
    seen = WhatIsSeen();
    return !seen.empty() && std::ranges::equal(seen, kept, IsSame);
  };
  const bool isSame = Await(isThere, 4);
  EXPECT_EQ(logged.CallbackErrors(), "");
  EXPECT_EQ(WhatIsCovered(), "");
  if (isSame || HasFatalFailure()) return;
  std::string all = way + "\n";
  for (auto& now : seen) {
    auto before = std::ranges::find(kept, now);
    if (before == kept.end()) before = std::ranges::find_if(kept, [&](auto& line) { return IsSame(now, line); });
    all += (before == kept.end() ? now : *before) + "\n";
  }
  if (getenv("VEXA_ROAD_PLACES")) return Files::WriteAllText(file, all);
  for (auto& line : seen)
    if (std::ranges::none_of(kept, [&](auto& before) { return IsSame(line, before); })) ADD_FAILURE() << "New:  " << line;
  for (auto& line : kept)
    if (std::ranges::none_of(seen, [&](auto& now) { return IsSame(now, line); })) ADD_FAILURE() << "Gone: " << line;
  if (!HasFailure()) ADD_FAILURE() << "It stands in another order, or not as often:\n" << all;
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
