// Presses of NewPlayer that have no goal. Afterwards, the game must still be playable.
#include <algorithm>
#include <random>
#include "engine/core/Program.h"
#include "engine/input/Input.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

// ---- random places

void NewPlayer::TapRandomly(double seconds, uint32_t seed) {
  std::mt19937 random(seed);
  const auto oneIn = [&](uint32_t times) { return random() % times == 0; };
  const auto randomFraction = [&] { return float(random() % 1000) / 1000; };
  double end = Clock::realTime + seconds;
  looksWithoutElements = 0;
  while (Clock::realTime < end) {
    if (Program::isQuitting) {
      end -= Clock::realTime;  // the restart sets the clock to 0
      Restart();
    }
    const double startTime = Clock::time;
    RunFor(randomFraction());
    if (LetCarDrive(Clock::time - startTime)) continue;
    if (oneIn(8)) {
      PressBack();
      continue;
    }
    const Vector2 screen(Screen::Width(), Screen::Height());
    const float x = randomFraction();
    const float y = randomFraction();
    Pressable place{.name = "", .point = screen * Vector2(x, y), .appeal = 0};
    if (oneIn(4)) {
      const float dragX = randomFraction() - .5f;
      const float dragY = randomFraction() - .5f;
      place.drag = screen * Vector2(dragX, dragY);
    }
    Press(place);
  }
}

// ---- random elements

// Returns a hash of what a press can change: the screen, its texts, and the pressed element, where a switch changes its colour, and
// a slider its position. Digits don't count, since many of them change by themselves.
static size_t HashScreen(Vector2 point) {
  std::string state = UIScreenManager::GetActiveScreen();
  for (auto& label : SceneObject::AllInScenes<TextLabel>())
    std::ranges::copy_if(label->Text(), std::back_inserter(state), [](char letter) { return letter < '0' || letter > '9'; });
  state += std::to_string(SceneObject::AllInScenes<Graphic>().size());
  if (const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(point))
    for (auto& graphic : touched->All<Graphic>(Scope::Descendants))
      state += std::to_string(graphic->GetColor().r + graphic->GetColor().a) + std::to_string(int(graphic->rect.Position().x));
  return std::hash<std::string>()(state);
}

void NewPlayer::RotateDevice() {
  history.AddEvent("the device is turned");
  std::swap(width, height);
  Screen::SetDeviceSize(width, height);
}

void NewPlayer::Restart() {
  history.AddEvent("the game is restarted");
  Quit();
  Launch();
}

void NewPlayer::PressHastily(const Pressable& element, int times) const {
  constexpr double pause = .05;  // s
  for (int i = 0; i < times; ++i) {
    Input::TouchDown(0, element.point);
    RunFor(pause);
    if (element.drag != Vector2(0)) {
      Input::TouchMove(0, element.point + element.drag);
      RunFor(pause);
    }
    Input::TouchUp(0);
    RunFor(pause);
  }
  RunFor(.5);
}

bool NewPlayer::PressRandomly(int presses, uint32_t seed) {
  constexpr size_t maxLooks = 300;  // number of looks in a row that find nothing to press
  std::mt19937 random(seed);
  const auto oneIn = [&](uint32_t times) { return random() % times == 0; };
  history.Clear();
  looksWithoutElements = 0;
  while (presses > 0 && looksWithoutElements < maxLooks) {
    if (Program::isQuitting || oneIn(300)) Restart();
    const bool isHasty = oneIn(3);
    const std::vector<Pressable> elements = LookForPressables(/*seconds=*/isHasty ? .1 : .8);
    if (elements.empty()) continue;
    if (oneIn(60)) RotateDevice();

    // Interests are random, so each is calculated only once. The appeal is left out, since a random player isn't guided by looks.
    std::vector<float> interests;
    for (const Pressable& element : elements) interests.push_back(Interest(element) * float(1 + random() % 4) / element.appeal);
    const Pressable& chosen = elements[size_t(std::ranges::max_element(interests) - interests.begin())];

    history.Add(chosen.name);
    const size_t previousHash = HashScreen(chosen.point);
    PressHastily(chosen, /*times=*/oneIn(4) ? 2 : 1);
    const bool hasEffect = HashScreen(chosen.point) != previousHash;
    PressCount& count = randomPresses[NameWithoutText(chosen.name)];
    ++count.all;
    if (!hasEffect) ++count.vain;

    if (oneIn(6)) {
      history.AddEvent("the back key");
      PressBack();
    }
    history.MarkProgress();  // random presses have no goal, so each of them counts as progress
    --presses;
  }
  return presses == 0;
}
