#include "tests/player/NewPlayer.h"
#include <algorithm>
#include <filesystem>
#include <optional>
#include <random>
#include <sstream>
#include <thread>
#include "engine/core/Option.h"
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

void NewPlayer::CopyData(const std::string& folder) {
  constexpr auto options = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
  std::filesystem::copy(folder, Files::DataFolder(), options);
}
void NewPlayer::SetClockAhead(int days) {
  const std::string hours = std::to_string(24 * days);
  const char* const arguments[] = {"test-player", "--later", hours.c_str()};
  Option::Parse(3, arguments);
}
void NewPlayer::Launch() {
  setenv("LC_ALL", language, true);
  setenv("PATH", "", true);  // so that links don't open a browser
  Screen::SetDeviceSize(width, height);
  Scenes::Load("Splash");
}
void NewPlayer::Quit() {
  InvokeAll<&Component::AtQuit>();
  engine::Reset();  // destroys everything, as if the program had ended
  Program::isQuitting = false;
}

std::string NewPlayer::DescribeProgress(Cash shownCash) {
  UserData& user = Storage::User();
  std::ostringstream text;
  for (auto& tutorial : EnumNames<Tutorial>::All())
    if (tutorial.value >= 0 && tutorial.value < int(Tutorial::MAX))
      if (const int step = user.TutorialData().GetTutorialProgress(Tutorial(tutorial.value)))
        text << tutorial.name << " " << step << ", ";
  const auto versus = user.ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  text << user.GarageData().StoredCars().size() << " cars, level " << user.RawLevel() << ", ";
  if (shownCash == Cash::Show) text << user.Cash() << " cash, ";
  text << user.Gold() << " gold, " << user.Stars() << " stars, " << user.MissionsData().TotalMissionsCleared() << " missions, "
       << (versus ? versus->Score() : 0) << " points";
  return text.str();
}

// ---- what is on the screen

static bool IsOnScreen(Vector2 point) {
  return point.x >= 0 && point.y >= 0 && point.x < float(Screen::Width()) && point.y < float(Screen::Height());
}

// Returns the middle of the element, or another point that isn't covered; nullopt if all are covered or outside of the screen.
static std::optional<Vector2> FindTouchPoint(Selectable& element) {
  for (const Vector2& relativePoint : {Vector2(.5f, .5f), {.5f, .1f}, {.5f, .9f}, {.1f, .5f}, {.9f, .5f}, {.1f, .1f}, {.9f, .9f}}) {
    const Vector2 point = element.rect.ToScreen()(element.rect.Rect().At(relativePoint));
    if (!IsOnScreen(point)) continue;
    Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point);
    while (touched && !touched->Get<PointerDown>() && !touched->Get<PointerClick>()) touched = touched->Parent();
    if (touched == element.object) return point;
  }
  return std::nullopt;
}

// How attractive an element is before its first press. Buttons get up to 1 more for their size.
namespace appeals {
constexpr float pointedAt = 100, highlighted = 4, plain = 1, list = .5f;
}

static float Appeal(Selectable& element) {
  const Ref<SceneObject> pointingHand = SceneObject::Find("Hand");
  if (pointingHand && element.rect.Covers(Vector2(pointingHand->Transform()->Position()))) return appeals::pointedAt;
  const bool isHighlighted = std::ranges::any_of(
      element.object->All<Graphic>(Scope::Descendants), [](auto& part) { return part->GetColor() == colors::Accent; });
  const float pixelsPerUnit = element.rect.ToScreen().x.x;
  const Vector2 size = element.rect.Size() * pixelsPerUnit / Vector2(Screen::Width(), Screen::Height());
  return (isHighlighted ? appeals::highlighted : appeals::plain) + size.x * size.y;
}

void NewPlayer::AddControls(std::vector<Pressable>& elements) {
  for (auto& element : SceneObject::AllInScenes<Selectable>()) {
    if (element->object->Get<VersusLoadingModule>(Scope::Ancestors)) continue;  // the player waits while opponents are found
    const auto point = element->IsEnabled() && element->IsInteractable() ? FindTouchPoint(*element) : std::nullopt;
    if (!point) continue;
    const Ref<TextLabel> label = element->object->Get<TextLabel>(Scope::Descendants);
    elements.push_back({element->object->Path() + (label ? " \"" + label->Text() + "\"" : ""), *point, Appeal(*element)});
    constexpr float sliderDrag = -100;  // pixels, to the left
    if (element.As<Slider>()) elements.back().drag = {sliderDrag, 0};
  }
}

// Adds a drag for each visible list with hidden rows: a little further, or far back from the end.
void NewPlayer::AddLists(std::vector<Pressable>& elements) {
  const Vector2 screen(Screen::Width(), Screen::Height());
  for (auto& list : SceneObject::AllInScenes<ScrollView>()) {
    const Vector2 point = list->rect.ToScreen()(list->rect.Rect().Center());
    if (!list->IsEnabled() || !list->Content() || !IsOnScreen(point)) continue;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point);
    if (!touched || touched->Get<ScrollView>(Scope::Ancestors) != list) continue;
    constexpr float minOverflow = 10;  // units
    const Vector2 overflow = list->Content()->Size() - list->Viewport().Size();
    if ((list->IsVertical() ? overflow.y : overflow.x) <= minOverflow) continue;
    const Vector2 scrollPosition = list->NormalizedPosition();
    constexpr float further = .3f, back = .9f;  // distances to scroll, as fractions of the screen
    Vector2 drag{0};
    if (list->IsVertical()) drag.y = scrollPosition.y > .05f ? further : -back;
    else drag.x = scrollPosition.x < .95f ? -further : back;
    elements.push_back({list->object->Path() + " (further)", point, appeals::list, drag * screen});
  }
}

void NewPlayer::AddRaceGestures(std::vector<Pressable>& elements) {
  const Vector2 center = Vector2(Screen::Width(), Screen::Height()) / 2.f;
  constexpr float appeal = appeals::highlighted, swipe = 120;  // swipe: pixels
  elements.push_back({"a swipe aside", center, appeal, {swipe, 0}});
  elements.push_back({"a swipe down", center, appeal, {0, -swipe}});
  elements.push_back({"a swipe up", center, appeal, {0, swipe}});
  elements.push_back({"a touch", center, appeal});
}

std::vector<NewPlayer::Pressable> NewPlayer::FindPressables() const {
  std::vector<Pressable> elements;
  const auto dispatchers = SceneObject::AllInScenes<PointerDispatcher>();
  const bool isTouchLocked = std::ranges::none_of(dispatchers, [](auto& dispatcher) { return dispatcher->IsEnabled(); });
  if (isTouchLocked) return elements;
  AddControls(elements);
  if (preference) AddLists(elements);
  if (UIScreenManager::CurrentScreen() == UIScreenType::Game) AddRaceGestures(elements);
  return elements;
}

std::string NewPlayer::DescribeScreen() const {
  std::ostringstream text;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  text << "\nThe player is on the screen " << UIScreenManager::GetActiveScreen();
  if (race) text << ", in a race that is " << EnumNames<ENGINESTATE>::Of(race->EngineState());
  text << ", with " << DescribeProgress() << "\nTexts on the screen:";
  for (auto& label : SceneObject::AllInScenes<TextLabel>())
    if (label->IsEnabled() && label->Alpha() > 0 && IsOnScreen(label->rect.ToScreen()(label->rect.Rect().Center())))
      text << " | " << label->Text();
  text << "\nElements that can be pressed:";
  for (auto& element : FindPressables()) text << "\n  " << element.name;
  return text.str() + DescribePresses();
}

std::string NewPlayer::DescribePresses() const {
  std::ostringstream text;
  constexpr size_t maxShown = 25;
  // The first list ends with the last press that led to progress. Later presses, which led to no progress, are counted below.
  const size_t progressEnd = allPresses.size() - pressesSinceProgress.size();
  text << (pressesSinceProgress.empty() ? "\nThe last presses:" : "\nThe last presses that led on:");
  for (size_t i = progressEnd - std::min(progressEnd, maxShown); i < progressEnd; ++i) text << "\n  " << allPresses[i];
  text << "\nThe " << pressesSinceProgress.size() << " presses since then:";
  std::map<std::string, int> counts;
  for (auto& name : pressesSinceProgress) ++counts[name];
  for (auto& [name, times] : counts) text << "\n  " << times << " x " << name;
  return text.str();
}

// ---- pressing

void NewPlayer::RunFor(double seconds) const {
  const double frameTime = GameEngine::IsInstantiated() ? 1 / 60. : .05;  // s; in menus, longer frames are enough
  for (; seconds > 0; seconds -= frameTime) runFrame(frameTime);
}

bool NewPlayer::IsRaceWaiting(bool isRunning, double raceTime) const {
  if (isRunning) {
    constexpr double minRaceTime = .4;  // s; the race slows down or stops while it waits for a gesture
    constexpr size_t maxLooks = 200;    // the race may also wait without slowing down
    return raceTime < minRaceTime || looksWithoutElements > maxLooks;
  }
  constexpr size_t maxLooks = 8;  // before and after the race, a button may wait
  return UIPopupManager::IsAnyPopupOpen() || looksWithoutElements > maxLooks;
}

bool NewPlayer::LetCarDrive(double raceTime) const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || UIScreenManager::CurrentScreen() != UIScreenType::Game || race->EngineState() == ENGINESTATE::paused) return false;
  const bool isRunning = race->EngineState() == ENGINESTATE::running;
  const bool isWaiting = IsRaceWaiting(isRunning, raceTime);
  if (const auto car = GameEngine::PlayerCar(); car && isRunning && car->Navigator())
    car->Navigator()->SetHasControl(!isWaiting && !isDrivenByTest);  // the navigator is the computer's driver
  return !isWaiting;
}

std::vector<NewPlayer::Pressable> NewPlayer::LookForPressables(double seconds) {
  const double startTime = Clock::time;
  RunFor(seconds);
  const bool isDriving = LetCarDrive(Clock::time - startTime);
  std::vector<Pressable> elements;
  if (!isDriving) elements = FindPressables();
  looksWithoutElements = elements.empty() ? looksWithoutElements + 1 : 0;
  const bool isLoading = !isDriving && looksWithoutElements > 5;
  if (isLoading) std::this_thread::sleep_for(std::chrono::milliseconds(50));  // gives the server and other threads time
  return elements;
}

void NewPlayer::Press(const Pressable& element) const {
  if (beforePress) beforePress(element.name);
  Input::TouchDown(0, element.point);
  constexpr int steps = 6;
  for (int step = 1; step <= steps; ++step) {
    RunFor(.02);
    Input::TouchMove(0, element.point + element.drag * (float(step) / steps));
  }
  Input::TouchUp(0);
  RunFor(.5);
}

static std::string WithoutText(const std::string& name) { return name.substr(0, name.find(" \"")); }

float NewPlayer::Interest(const Pressable& element) const {
  const auto presses = [&](const std::string& name) {
    const auto found = pressCounts.find(name);
    return found == pressCounts.end() ? 0.f : float(found->second);
  };
  const std::string elementName = WithoutText(element.name);
  float boredom = 1 + presses(element.name);
  if (elementName != element.name) boredom += presses(elementName) / 4;
  return element.appeal * (preference ? preference(element.name) : 1) / boredom;
}

void NewPlayer::RememberPress(const Pressable& element) {
  ++pressCounts[element.name];
  const std::string elementName = WithoutText(element.name);
  if (elementName != element.name) ++pressCounts[elementName];
  allPresses.push_back(element.name);
}

void NewPlayer::HalveBoredom() {
  for (auto& [name, count] : pressCounts) count /= 2;
}

void NewPlayer::PressBack() const {
  Input::KeyDown(Key::Escape);
  RunFor(.1);
  Input::KeyUp(Key::Escape);
  RunFor(.5);
}

// Returns the popup to which an element belongs, "UI/Canvas/Popups/Garage_Car", or "" for other elements, which have tabs to
// leave them.
static std::string PopupOf(const std::string& name) {
  constexpr std::string_view popups = "UI/Canvas/Popups/";
  return name.starts_with(popups) ? name.substr(0, name.find('/', popups.size())) : "";
}

void NewPlayer::LeaveBoringPopup() {
  constexpr size_t maxPresses = 15;
  constexpr int maxBackPresses = 4;  // a popup may ask before it closes
  if (pressesSinceProgress.size() < maxPresses) return;
  const std::string popup = PopupOf(pressesSinceProgress.back());
  const auto isInPopup = [&](const std::string& name) { return PopupOf(name) == popup; };
  const bool isStuck = std::all_of(pressesSinceProgress.end() - maxPresses, pressesSinceProgress.end(), isInPopup);
  if (popup.empty() || !isStuck) return;
  // These presses also count for the button that opened the popup, which makes it less interesting.
  const auto opener = std::find_if_not(allPresses.rbegin(), allPresses.rend(), isInPopup);
  if (opener != allPresses.rend()) pressCounts[*opener] += int(maxPresses);
  for (int i = 0; i < maxBackPresses && UIPopupManager::IsAnyPopupOpen(); ++i) PressBack();
  pressesSinceProgress.push_back("the back key");
  allPresses.push_back("the back key");
}

bool NewPlayer::PlayUntil(const std::function<bool()>& isDone) {
  constexpr size_t maxAttempts = 300;  // presses, or seconds without anything to press
  std::string progress;
  pressesSinceProgress.clear();
  allPresses.clear();
  looksWithoutElements = 0;
  while (looksWithoutElements < maxAttempts && pressesSinceProgress.size() < maxAttempts) {
    if (isDone()) return true;
    if (const std::string newProgress = DescribeProgress(); newProgress != progress) {
      progress = newProgress;
      pressesSinceProgress.clear();
    }
    const std::vector<Pressable> elements = LookForPressables(1);
    if (elements.empty()) continue;
    const Pressable& chosen = *std::ranges::max_element(elements, {}, [&](const Pressable& element) { return Interest(element); });
    RememberPress(chosen);
    pressesSinceProgress.push_back(chosen.name);
    Press(chosen);
    LeaveBoringPopup();
  }
  return false;
}

// ---- random presses

void NewPlayer::TapRandomly(double seconds, uint32_t seed) {
  std::mt19937 random(seed);
  auto randomFraction = [&] { return float(random() % 1000) / 1000; };
  const double end = Clock::realTime + seconds;
  looksWithoutElements = 0;
  while (Clock::realTime < end) {
    if (Program::isQuitting) Restart();
    const double startTime = Clock::time;
    RunFor(randomFraction());
    if (LetCarDrive(Clock::time - startTime)) continue;
    const Vector2 size(Screen::Width(), Screen::Height());
    if (random() % 8 == 0) {
      PressBack();
      continue;
    }
    const float x = randomFraction(), y = randomFraction();
    const bool isDrag = random() % 4 == 0;
    const float dragX = isDrag ? randomFraction() - .5f : 0, dragY = isDrag ? randomFraction() - .5f : 0;
    Press({"", size * Vector2(x, y), 0, size * Vector2(dragX, dragY)});
  }
}

// Returns a hash of what a press can change: the screen, its texts, and the pressed element, where a switch changes its colour, and
// a slider its position. Digits don't count, since many of them change by themselves.
static size_t HashScreen(Vector2 point) {
  std::string state = UIScreenManager::GetActiveScreen();
  for (auto& label : SceneObject::AllInScenes<TextLabel>())
    for (char letter : label->Text())
      if (!isdigit(static_cast<unsigned char>(letter))) state += letter;
  state += std::to_string(SceneObject::AllInScenes<Graphic>().size());
  if (const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point))
    for (auto& graphic : touched->All<Graphic>(Scope::Descendants))
      state += std::to_string(graphic->GetColor().r + graphic->GetColor().a) + std::to_string(int(graphic->rect.Position().x));
  return std::hash<std::string>()(state);
}

void NewPlayer::RotateDevice() {
  std::swap(width, height);
  Screen::SetDeviceSize(width, height);
}

void NewPlayer::Restart() {
  Quit();
  Launch();
}

void NewPlayer::PressHastily(const Pressable& element, int times) const {
  for (; times > 0; --times) {
    Input::TouchDown(0, element.point);
    RunFor(.05);
    if (element.drag != Vector2(0)) {
      Input::TouchMove(0, element.point + element.drag);
      RunFor(.05);
    }
    Input::TouchUp(0);
    RunFor(.05);
  }
  RunFor(.5);
}

bool NewPlayer::PressRandomly(int presses, uint32_t seed) {
  constexpr size_t maxLooks = 300;  // number of looks in a row that find nothing to press
  std::mt19937 random(seed);
  const auto oneIn = [&](uint32_t times) { return random() % times == 0; };
  pressesSinceProgress.clear();
  allPresses.clear();
  looksWithoutElements = 0;
  while (presses > 0 && looksWithoutElements < maxLooks) {
    if (Program::isQuitting || oneIn(300)) {
      allPresses.push_back("the game is closed");
      Restart();
    }
    const std::vector<Pressable> elements = LookForPressables(oneIn(3) ? .1 : .8);
    if (elements.empty()) continue;
    if (oneIn(60)) {
      allPresses.push_back("the device is turned");
      RotateDevice();
    }
    // Interests are random, so each is calculated only once. The appeal is left out, since a random player isn't guided by looks.
    std::vector<float> interests;
    for (const Pressable& element : elements) interests.push_back(Interest(element) * float(1 + random() % 4) / element.appeal);
    const Pressable& chosen = elements[size_t(std::ranges::max_element(interests) - interests.begin())];
    RememberPress(chosen);
    const size_t previousHash = HashScreen(chosen.point);
    PressHastily(chosen, oneIn(4) ? 2 : 1);
    PressCount& count = randomPresses[WithoutText(chosen.name)];
    ++count.all;
    if (HashScreen(chosen.point) == previousHash) ++count.vain;
    if (oneIn(6)) {
      allPresses.push_back("the back key");
      PressBack();
    }
    --presses;
  }
  return presses == 0;
}
