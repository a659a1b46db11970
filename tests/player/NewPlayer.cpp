#include "tests/player/NewPlayer.h"
#include <algorithm>
#include <sstream>
#include <thread>
#include "engine/core/Program.h"
#include "engine/core/Scenes.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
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

using namespace engine;

void NewPlayer::Launch() {
  setenv("LC_ALL", language, /*replace=*/true);
  setenv("PATH", "", /*replace=*/true);  // so that links don't open a browser
  Screen::SetDeviceSize(width, height);
  Scenes::Load("Splash");
}

void NewPlayer::Quit() {
  InvokeAll<&Component::AtQuit>();
  engine::Reset();  // destroys everything, as if the program had ended
  Program::isQuitting = false;
}

// ---- playing

bool NewPlayer::PlayUntil(const std::function<bool()>& isDone) {
  constexpr size_t maxAttempts = 300;  // presses, or seconds without anything to press
  std::string progress;
  history.Clear();
  looksWithoutElements = 0;
  while (looksWithoutElements < maxAttempts && history.CountSinceProgress() < maxAttempts) {
    if (isDone()) return true;
    const std::string previousProgress = std::exchange(progress, DescribeProgress());
    if (progress != previousProgress) history.MarkProgress();

    const std::vector<Pressable> elements = LookForPressables(/*seconds=*/1);
    if (elements.empty()) continue;
    const Pressable& chosen = *std::ranges::max_element(elements, {}, [&](const Pressable& element) { return Interest(element); });
    history.Add(chosen.name);
    Press(chosen);
    LeaveBoringPopup();
  }
  return false;
}

// ---- looking

void NewPlayer::RunFor(double seconds) const {
  const double frameTime = GameEngine::IsInstantiated() ? 1 / 60. : .05;  // s; in menus, longer frames are enough
  for (; seconds > 0; seconds -= frameTime) runFrame(frameTime);
}

std::vector<Pressable> NewPlayer::LookForPressables(double seconds) {
  const double startTime = Clock::time;
  RunFor(seconds);
  const bool isDriving = LetCarDrive(Clock::time - startTime);
  std::vector<Pressable> elements;
  if (!isDriving) elements = FindElements();
  looksWithoutElements = elements.empty() ? looksWithoutElements + 1 : 0;
  const bool isLoading = !isDriving && looksWithoutElements > 5;
  if (isLoading) std::this_thread::sleep_for(std::chrono::milliseconds(50));  // gives the server and other threads time
  return elements;
}

std::vector<Pressable> NewPlayer::FindElements() const { return FindPressables(preference ? Lists::Scroll : Lists::Ignore); }

float NewPlayer::Interest(const Pressable& element) const {
  const float liking = preference ? preference(element.name) : 1;
  return element.appeal * liking / history.Boredom(element.name);
}

// ---- races

// Returns whether a race seems to wait for the player. gameTime: see LetCarDrive
static bool IsRaceWaiting(ENGINESTATE state, double gameTime, size_t looksWithoutElements) {
  if (state == ENGINESTATE::running) {
    constexpr double minGameTime = .4;  // s; the race slows down or stops while it waits for a gesture
    constexpr size_t maxLooks = 200;    // the race may also wait without slowing down
    return gameTime < minGameTime || looksWithoutElements > maxLooks;
  }
  constexpr size_t maxLooks = 8;  // before and after the race, a button may wait
  return UIPopupManager::IsAnyPopupOpen() || looksWithoutElements > maxLooks;
}

bool NewPlayer::LetCarDrive(double gameTime) const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || UIScreenManager::CurrentScreen() != UIScreenType::Game) return false;
  const ENGINESTATE state = race->EngineState();
  if (state == ENGINESTATE::paused) return false;

  const bool isWaiting = IsRaceWaiting(state, gameTime, looksWithoutElements);
  const Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  if (state == ENGINESTATE::running && car && car->Navigator()) {
    const bool isDrivenByComputer = !isWaiting && !isDrivenByTest;
    car->Navigator()->SetHasControl(isDrivenByComputer);
  }
  return !isWaiting;
}

// ---- pressing

void NewPlayer::Press(const Pressable& element) const {
  constexpr int steps = 6;  // of the finger's movement
  if (beforePress) beforePress(element.name);
  Input::TouchDown(0, element.point);
  for (int step = 1; step <= steps; ++step) {
    RunFor(.02);
    Input::TouchMove(0, element.point + element.drag * (float(step) / steps));
  }
  Input::TouchUp(0);
  RunFor(.5);
}

void NewPlayer::PressBack() const {
  Input::KeyDown(Key::Escape);
  RunFor(.1);
  Input::KeyUp(Key::Escape);
  RunFor(.5);
}

void NewPlayer::LeaveBoringPopup() {
  constexpr int maxBackPresses = 4;  // a popup may ask before it closes
  const std::string popup = history.BoringPopup();
  if (popup.empty()) return;
  history.BlameOpenerOf(popup);
  for (int i = 0; i < maxBackPresses && UIPopupManager::IsAnyPopupOpen(); ++i) PressBack();
  history.AddEvent("the back key");
}

// ---- reports

std::string NewPlayer::DescribeProgress(Cash shownCash) {
  const UserData& user = Storage::User();
  std::ostringstream text;
  for (auto& tutorial : EnumNames<Tutorial>::All()) {
    if (tutorial.value < 0 || tutorial.value >= int(Tutorial::MAX)) continue;
    const int step = Tutorials().GetTutorialProgress(Tutorial(tutorial.value));
    if (step) text << tutorial.name << " " << step << ", ";
  }
  text << Garage().StoredCars().size() << " cars, level " << user.RawLevel() << ", ";
  if (shownCash == Cash::Show) text << user.Cash() << " cash, ";
  const auto versus = Progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  text << user.Gold() << " gold, " << user.Stars() << " stars, " << Missions().TotalMissionsCleared() << " missions, "
       << (versus ? versus->Score() : 0) << " points";
  return text.str();
}

std::string NewPlayer::DescribeScreen() const {
  std::ostringstream text;
  text << "\nThe player is on the screen " << UIScreenManager::GetActiveScreen();
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault())
    text << ", in a race that is " << EnumNames<ENGINESTATE>::Of(race->EngineState());
  text << ", with " << DescribeProgress();
  text << "\nTexts on the screen:" << VisibleTexts(SceneObject::AllInScenes<TextLabel>());
  text << "\nElements that can be pressed:";
  for (auto& element : FindElements()) text << "\n  " << element.name;
  return text.str() + history.Describe();
}
