#include "tests/player/NewPlayer.h"
#include <filesystem>
#include <random>
#include <sstream>
#include <thread>
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/input/Input.h"
#include "engine/interface/Controls.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

void NewPlayer::TakeData(const std::string& folder) {
  constexpr auto how = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
  std::filesystem::copy(folder, Files::DataFolder(), how);
}
void NewPlayer::Later(int days) {
  const std::string hours = std::to_string(24 * days);
  const char* const words[] = {"test-player", "--later", hours.c_str()};
  Option::Parse(3, words);
}
void NewPlayer::Launch() {
  setenv("LC_ALL", language, true);
  setenv("PATH", "", true);  // so that links don't open a browser
  Screen::SetSize(width, height);
  Scenes::Load("Splash");
}
void NewPlayer::Quit() {
  InvokeAll<&Component::AtQuit>();
  Reset();
  Program::isQuitting = false;
}

std::string NewPlayer::Reached() {
  UserData& user = Storage::User();
  std::ostringstream all;
  for (auto& tutorial : EnumNames<Tutorial>::All())
    if (tutorial.value >= 0 && tutorial.value < int(Tutorial::MAX))
      if (const int step = user.TutorialData().GetTutorialProgress(Tutorial(tutorial.value)))
        all << tutorial.name << " " << step << ", ";
  const auto versus = user.ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  all << user.GarageData().StoredCars().size() << " cars, level " << user.RawLevel() << ", " << user.Cash() << " cash, "
      << user.Gold() << " gold, " << user.Stars() << " stars, " << user.MissionsData().TotalMissionsCleared() << " missions, "
      << (versus ? versus->Score() : 0) << " points";
  return all.str();
}

// ---- what is on the screen

static bool IsOnScreen(Vector2 at) {
  return at.x >= 0 && at.y >= 0 && at.x < float(Screen::Width()) && at.y < float(Screen::Height());
}

// Returns the middle of the element, or another point that isn't covered.
static std::optional<Vector2> PlaceToTouch(Selectable& thing) {
  for (const Vector2& share : {Vector2(.5f, .5f), {.5f, .1f}, {.5f, .9f}, {.1f, .5f}, {.9f, .5f}, {.1f, .1f}, {.9f, .9f}}) {
    const Vector2 at = thing.rect.ToScreen()(thing.rect.Rect().At(share));
    if (!IsOnScreen(at)) continue;
    Ref<SceneObject> touched = PointerDispatcher::ObjectAt(at);
    while (touched && !touched->Get<PointerDown>() && !touched->Get<PointerClick>()) touched = touched->Parent();
    if (touched == thing.object) return at;
  }
  return std::nullopt;
}

static float Appeal(Selectable& thing) {
  const Ref<SceneObject> finger = SceneObject::Find("Hand");
  if (finger && thing.rect.Covers(Vector2(finger->Transform()->Position()))) return 100;
  const bool shines =
      std::ranges::any_of(thing.object->All<Graphic>(Reach::Below), [](auto& part) { return part->Color() == colours::Accent; });
  const Vector2 size = thing.rect.Size() * thing.rect.ToScreen().x.x / Vector2(Screen::Width(), Screen::Height());
  return (shines ? 4.f : 1.f) + size.x * size.y;
}

std::vector<NewPlayer::Thing> NewPlayer::Things() const {
  std::vector<Thing> things;
  const auto dispatchers = SceneObject::AllInScenes<PointerDispatcher>();
  // touches are locked
  if (std::ranges::none_of(dispatchers, [](auto& dispatcher) { return dispatcher->IsEnabled(); })) return things;
  for (auto& thing : SceneObject::AllInScenes<Selectable>()) {
    if (thing->object->Get<VersusLoadingModule>(Reach::Above)) continue;  // nobody turns back while opponents are being found
    const auto at = thing->IsEnabled() && thing->IsInteractable() ? PlaceToTouch(*thing) : std::nullopt;
    if (!at) continue;
    const Ref<TextLabel> label = thing->object->Get<TextLabel>(Reach::Below);
    things.push_back({thing->object->Path() + (label ? " \"" + label->Text() + "\"" : ""), *at, Appeal(*thing)});
    if (thing.As<Slider>()) things.back().drag = {-100, 0};
  }
  if (taste)
    for (auto& list : SceneObject::AllInScenes<ScrollView>()) {
      const Vector2 at = list->rect.ToScreen()(list->rect.Rect().Center());
      if (!list->IsEnabled() || !list->Content() || !IsOnScreen(at)) continue;
      const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(at);
      if (!touched || touched->Get<ScrollView>(Reach::Above) != list) continue;
      const Vector2 more = list->Content()->Size() - list->Viewport().Size(), where = list->NormalizedPosition();
      const Vector2 screen(Screen::Width(), Screen::Height());
      const Vector2 way = list->IsVertical() ? Vector2(0, where.y > .05f ? .3f : -.9f) : Vector2(where.x < .95f ? -.3f : .9f, 0);
      if ((list->IsVertical() ? more.y : more.x) > 10)
        things.push_back({list->object->Path() + " (further)", at, .5f, way * screen});
    }
  if (UIScreenManager::CurrentScreen() == UIScreenType::Game)
    for (auto& [name, way] : std::map<std::string, Vector2>{
             {"a touch", {0, 0}}, {"a swipe up", {0, 120}}, {"a swipe down", {0, -120}}, {"a swipe aside", {120, 0}}})
      things.push_back({name, Vector2(Screen::Width(), Screen::Height()) / 2.f, 4, way});
  return things;
}

std::string NewPlayer::Sees() const {
  std::ostringstream all;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  all << "\nIt stands on the screen " << UIScreenManager::GetActiveScreen();
  if (race) all << ", in a race that is " << EnumNames<ENGINESTATE>::Of(race->EngineState());
  all << ", with " << Reached() << "\nThere it says:";
  for (auto& label : SceneObject::AllInScenes<TextLabel>())
    if (label->IsEnabled() && label->Alpha() > 0 && IsOnScreen(label->rect.ToScreen()(label->rect.Rect().Center())))
      all << " | " << label->Text();
  all << "\nIt can press:";
  for (auto& thing : Things()) all << "\n  " << thing.name;
  all << "\nIt pressed, before it led nowhere:";
  for (size_t i = story.size() - tried.size(), from = i - std::min<size_t>(i, 25); from < i; ++from) all << "\n  " << story[from];
  all << "\nOf " << tried.size() << " presses, these led nowhere:";
  std::map<std::string, int> often;
  for (auto& name : tried) ++often[name];
  for (auto& [name, times] : often) all << "\n  " << times << " x " << name;
  return all.str();
}

// ---- pressing

static void Pass(double seconds) {
  const double frame = GameEngine::IsInstantiated() ? 1 / 60. : .05;  // s; in menus, longer frames are enough
  for (; seconds > 0; seconds -= frame) NewPlayer::run(frame);
}

// While the car drives, there is nothing to press. True unless the race waits for the player.
static bool IsDriving(double secondsOfRace, double idle) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || UIScreenManager::CurrentScreen() != UIScreenType::Game || race->EngineState() == ENGINESTATE::paused) return false;
  const bool runs = race->EngineState() == ENGINESTATE::running;
  const bool waits = runs ? secondsOfRace < .4 || idle > 200 : UIPopupManager::IsAnyPopupOpen() || idle > 8;
  if (const auto car = GameEngine::PlayerCar(); car && runs && car->Navigator())
    car->Navigator()->SetHasControl(!waits && !NewPlayer::drives);
  return !waits;
}

void NewPlayer::Press(const Thing& thing) {
  if (look) look(thing.name);
  Input::TouchDown(0, thing.at);
  for (int step = 1; step <= 6; ++step) {
    Pass(.02);
    Input::TouchMove(0, thing.at + thing.drag * (float(step) / 6));
  }
  Input::TouchUp(0);
  Pass(.5);
}

static std::string WithoutText(const std::string& name) { return name.substr(0, name.find(" \"")); }

float NewPlayer::Interest(const Thing& thing) const {
  const auto times = [&](const std::string& name) {
    const auto found = pressed.find(name);
    return found == pressed.end() ? 0.f : float(found->second);
  };
  const std::string place = WithoutText(thing.name);
  return thing.appeal * (taste ? taste(thing.name) : 1) / (1 + times(thing.name) + (place == thing.name ? 0 : times(place) / 4));
}

void NewPlayer::Rest() {
  for (auto& [name, times] : pressed) times /= 2;
}

static void PressBack() {
  Input::KeyDown(Key::Escape);
  Pass(.1);
  Input::KeyUp(Key::Escape);
  Pass(.5);
}

// Returns the popup to which an element belongs, "UI/Canvas/Popups/Garage_Car", or "" for other elements, which have tabs to
// leave them.
static std::string RoomOf(const std::string& name) {
  constexpr std::string_view rooms = "UI/Canvas/Popups/";
  return name.starts_with(rooms) ? name.substr(0, name.find('/', rooms.size())) : "";
}

void NewPlayer::LeaveWhatBores() {
  constexpr size_t attention = 15;  // presses
  const std::string room = tried.size() < attention ? "" : RoomOf(tried.back());
  if (room.empty() || !std::all_of(tried.end() - attention, tried.end(), [&](auto& name) { return RoomOf(name) == room; })) return;
  const auto door = std::find_if(story.rbegin(), story.rend(), [&](auto& name) { return RoomOf(name) != room; });
  if (door != story.rend()) pressed[*door] += int(attention);
  for (int times = 0; times < 4 && UIPopupManager::IsAnyPopupOpen(); ++times) PressBack();
  tried.push_back("the back key");
  story.push_back("the back key");
}

bool NewPlayer::PlayUntil(const std::function<bool()>& there) {
  constexpr size_t patience = 300;  // presses, or seconds without anything to press
  std::string reached;
  tried.clear();
  story.clear();
  for (size_t idle = 0; idle < patience && tried.size() < patience;) {
    if (there()) return true;
    if (const std::string now = Reached(); now != reached) {
      reached = now;
      tried.clear();
    }
    const double before = Clock::time;
    Pass(1);
    const bool isDriving = IsDriving(Clock::time - before, double(idle));
    std::vector<Thing> things;
    if (!isDriving) things = Things();
    if (things.empty()) {
      // wait for the server and for loading
      if (++idle > 5 && !isDriving) std::this_thread::sleep_for(std::chrono::milliseconds(50));
      continue;
    }
    const Thing& next = *std::ranges::max_element(things, {}, [&](const Thing& thing) { return Interest(thing); });
    if (const std::string place = WithoutText(next.name); place != next.name) ++pressed[place];
    ++pressed[next.name];
    tried.push_back(next.name);
    story.push_back(next.name);
    Press(next);
    idle = 0;
    LeaveWhatBores();
  }
  return false;
}

void NewPlayer::TapAround(double seconds, uint32_t seed) {
  std::mt19937 dice(seed);
  auto share = [&] { return float(dice() % 1000) / 1000; };
  for (const double end = Clock::realTime + seconds; Clock::realTime < end;) {
    if (Program::isQuitting) {
      Quit();
      Launch();
    }
    const double before = Clock::time;
    Pass(share());
    if (IsDriving(Clock::time - before, 0)) continue;
    const Vector2 size(Screen::Width(), Screen::Height());
    if (dice() % 8)
      Press({"", size * Vector2(share(), share()), 0, dice() % 4 ? Vector2(0) : size * Vector2(share() - .5f, share() - .5f)});
    else PressBack();
  }
}

// Returns a hash of what a press can change: the screen, its texts, and the pressed element.
static size_t LookOf(Vector2 at) {
  std::string all = UIScreenManager::GetActiveScreen();
  for (auto& label : SceneObject::AllInScenes<TextLabel>())
    for (char letter : label->Text())
      if (!isdigit(static_cast<unsigned char>(letter))) all += letter;
  all += std::to_string(SceneObject::AllInScenes<Graphic>().size());
  if (const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(at))
    for (auto& part : touched->All<Graphic>(Reach::Below))
      all += std::to_string(part->Color().r + part->Color().a) + std::to_string(int(part->rect.Position().x));
  return std::hash<std::string>()(all);
}

void NewPlayer::Turn() {
  std::swap(width, height);
  Screen::SetSize(width, height);
}

bool NewPlayer::Fidget(int presses, uint32_t seed) {
  constexpr size_t patience = 300;  // times without anything to press
  std::mt19937 dice(seed);
  const auto oneIn = [&](uint32_t times) { return dice() % times == 0; };
  tried.clear();
  story.clear();
  for (size_t idle = 0; presses > 0 && idle < patience;) {
    if (Program::isQuitting || oneIn(300)) {
      story.push_back("the game is closed");
      Quit();
      Launch();
    }
    const double before = Clock::time;
    Pass(oneIn(3) ? .1 : .8);
    std::vector<Thing> things;
    if (!IsDriving(Clock::time - before, double(idle))) things = Things();
    if (things.empty()) {
      Pass(.5);
      ++idle;
      std::this_thread::sleep_for(std::chrono::milliseconds(20));  // wait for the server and for loading
      continue;
    }
    if (oneIn(60)) {
      story.push_back("the device is turned");
      Turn();
    }
    const Thing next = *std::ranges::max_element(
        things, {}, [&](const Thing& thing) { return Interest(thing) * float(1 + dice() % 4) / thing.appeal; });
    ++pressed[next.name];
    ++pressed[WithoutText(next.name)];
    story.push_back(next.name);
    const size_t seen = LookOf(next.at);
    for (int times = oneIn(4) ? 2 : 1; times > 0; --times) {
      Input::TouchDown(0, next.at);
      Pass(.05);
      if (next.drag != Vector2(0)) {
        Input::TouchMove(0, next.at + next.drag);
        Pass(.05);
      }
      Input::TouchUp(0);
      Pass(.05);
    }
    Pass(.5);
    auto& [vain, all] = vainPresses[WithoutText(next.name)];
    ++all;
    vain += LookOf(next.at) == seen;
    if (oneIn(6)) {
      story.push_back("the back key");
      PressBack();
    }
    --presses;
    idle = 0;
  }
  return presses == 0;
}
