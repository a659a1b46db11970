// Puts the game together and runs its frames.
#include <unistd.h>
#include <charconv>
#include <chrono>
#include <csignal>
#include <thread>
#include "app/Race.h"
#include "app/Taps.h"
#include "app/Waits.h"
#include "app/demos/Demo.h"
#include "content/pictures/Painted.h"
#include "core/RandomNorv.h"
#include "engine/core/Core.h"
#include "engine/core/Log.h"
#include "engine/core/Program.h"
#include "engine/core/Workers.h"
#include "engine/interface/Template.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Display.h"
#include "engine/render/EarlyShaders.h"
#include "engine/storage/Settings.h"
#include "engine/text/Fonts.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/UpdateOrder.h"
#include "tools/CrowdedTexts.h"
#include "tools/tester/EngineTestProfile.h"

using namespace engine;
using std::chrono::steady_clock, KovraEngine::EngineTestProfile;

static std::string picture;
static int filmStep = 0;      // frames from one picture to the next; 0: only the last one
static int filmStart = 1;     // frame
static bool isSized = false;  // else the window fills the screen if it did when it was closed
static constexpr const char* fillsScreen = "WindowFillsScreen";

static int Number(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || number < 0)
    throw std::invalid_argument(std::string(text) + " is no number");
  return number;
}

static const Option headless(
    "headless", "", "without a window or sound device", [](const std::string&) { Program::isHeadless = true; });
static const Option pace(
    "real-time", "", "with --headless: no faster than in a window", [](const std::string&) { Clock::isMeasured = true; });
static const Option frames("frames", "N", "ends after N frames", [](const std::string& count) { Program::frames = Number(count); });
static const Option size("size", "WxH", "of the window or picture: 1280x720", [](const std::string& text) {
  const size_t x = std::min(text.size() - 1, text.find('x'));
  Screen::SetSize(Number(text.substr(0, x)), Number(text.substr(x + 1)));
  isSized = true;
});
static const Option card("card", "", "draws all that a graphics card would, also where there is none",
    [](const std::string&) { Display::isLikeCard = true; });
static const Option save(
    "picture", "FILE.png", "saves what is on the screen at the end", [](const std::string& path) { picture = path; });
static const Option film(
    "film", "N", "with --picture: also one every N frames, FILE-0120.png; 1:900 begins at frame 900", [](const std::string& text) {
      const size_t colon = std::min(text.size(), text.find(':'));
      filmStep = Number(std::string_view(text).substr(0, colon));
      if (colon < text.size()) filmStart = Number(std::string_view(text).substr(colon + 1));
    });
static bool IsFilmed(int frame) { return filmStep > 0 && frame >= std::max(filmStart, 1) && frame % filmStep == 0; }

// A picture without a count of frames is taken when there is the most to see.
static void TakePictureAfter(float seconds) {
  if (Program::frames < 0 && !picture.empty()) Program::frames = int(std::lround(seconds * 60)) + 1;
}

static const Option race(
    "race", "NAME", "a race without menus: rivals, trial, takedown or another of assets/races, or the id of any race in the sheets",
    [](const std::string& name) {
      BeginRace(MakeShared<EngineTestProfile>(EngineTestProfile::Of(name)));
      TakePictureAfter(5);
    },
    Option::Mode);

static const Option demo(
    "demo", "NAME", "shows something apart from the game; --demo list names all",
    [](const std::string& what) {
      const std::string name = what.substr(0, what.find(':'));
      if (name == "list") {
        std::fputs(Demo::List().c_str(), stdout);
        return Program::Quit();
      }
      const Demo* demo = Demo::Find(name);
      if (!demo) throw std::invalid_argument("there is no demo " + name + ", but\n" + Demo::List());
      // as the game does at its start; a language can only be changed once there is one
      ColorGradeManager::EnableGrading();
      DCopy::SetLanguage(DCopy::Language());
      TakePictureAfter(demo->begin(what.substr(std::min(what.size(), name.size() + 1))));
    },
    Option::Mode);

// Seconds since the last frame; waits until it is time for the next one.
static double NextFrameTime() {
  static steady_clock::time_point last = steady_clock::now(), next = last;
  if (!Clock::isMeasured) return 1 / 60.;
  if (Program::frameRate > 0) {
    std::this_thread::sleep_until(next);
    const std::chrono::duration<double> time(Window::FrameTime(Program::frameRate, Display::HasCard() ? Window::Refresh() : 0));
    next = std::max(next + std::chrono::duration_cast<steady_clock::duration>(time), steady_clock::now());
  }
  const auto now = steady_clock::now();
  return std::chrono::duration<double>(now - std::exchange(last, now)).count();
}

// Started from the desktop, nobody reads what the game prints.
static bool HasReader() { return Program::isHeadless || Program::frames >= 0 || ::isatty(STDERR_FILENO); }

// The game goes on without the card, slower. Whoever knows that needn't hear it at each start.
static void TellOfCard() {
  const std::string& fault = Window::CardFault();
  if (fault.empty()) return;
  const std::string text =
      "The driver of this computer's graphics card can't draw the game, so the processor does, which is slower. Often it helps to "
      "start the computer again after an update, or to install the card's own driver.";
  LogWarning(text + " (" + fault + ")");
  constexpr const char* told = "ToldOfCard";
  if (HasReader() || Settings::GetInt(told)) return;
  Settings::SetInt(told, 1);
  Window::Tell("Vexa Road", text);
}

// Closing the window is turning away from the game, too. What is told to the server then has a moment to get there.
static void Leave() {
  Display::SetUnwatched(true);
  TellAll<&Component::AtFocus>(false);
  const auto latest = steady_clock::now() + std::chrono::seconds(2);
  for (int quiet = 0; quiet < 5 && steady_clock::now() < latest; quiet = HttpRequest::IsAnyRunning() ? 0 : quiet + 1) {
    RunFrame(0);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  TellAll<&Component::AtQuit>();
}

static void Run() {
  if (!Program::isHeadless) {
    EarlyShaders::Fork();
    std::signal(SIGPIPE, [](int) {});  // a launcher that reads what the game says may end first
  }
  Settings::Open();  // or another game has them
  SetUpdateOrder();
  Clock::isMeasured |= !Program::isHeadless;
  if (Clock::isMeasured) RandomNorv::BeginAnew();
  Workers preparation("Preparation", 1);  // what the first screens would wait for; ends before what it uses
  preparation.Run([] {
    Fonts::First(eFont::Headline, true);
    Templates::Prepare();
  });
  if (!Program::isHeadless) {
    Display::Open(Display::Kind::Window, "Vexa Road");
    TellOfCard();
    Display::SetIcon(*content::PaintedNow("logo/sign", 64, 64));
    if (!isSized && Settings::GetInt(fillsScreen)) Screen::SetResolution(Screen::Width(), Screen::Height(), true);
    EarlyShaders::Begin();
  } else if (!picture.empty() || IsCostAsked()) Display::Open(Display::Kind::OffScreen);
  if (!Option::BeginMode()) Scenes::Load("Splash");
  const bool isInVain = Program::frames < 0 && !Program::isQuitting && Window::IsUnseen();
  if (isInVain) Program::Quit();

  for (int i = 0; i != Program::frames && !Program::isQuitting && !Display::IsQuitAsked(); ++i) {
    const bool isSeen = IsCostMeasured(i) || Program::frames - i <= 4 || IsFilmed(i) || IsFilmed(i + 1) ||
        IsFilmed(i + 2);  // only pictures are kept
    Display::SetUnwatched(Program::isHeadless ? !isSeen : Display::IsMinimized());
    PlayTaps(i);
    RunMeasured(i, NextFrameTime());
    TellCrowdedTexts(i);
    if (IsFilmed(i) && !picture.empty()) {
      const std::string number = std::to_string(i < 10000 ? 10000 + i : i).substr(i < 10000);
      Display::SavePicture(picture.substr(0, picture.rfind('.')) + "-" + number + ".png");
    }
  }
  TellCosts();
  if (!picture.empty()) {
    if (Program::isQuitting) {  // earlier than expected
      Display::SetUnwatched(false);
      RunFrame(0);
    }
    Display::SavePicture(picture);
  }
  Leave();
  if (!Program::isHeadless && !isSized) Settings::SetInt(fillsScreen, Screen::IsFullScreen());
  Reset();
  Settings::Save();
  Display::Close();
  if (isInVain) throw std::runtime_error("There is no screen to play on. --headless needs none.");
}

int main(int count, char** words) {
  try {
    Option::Read(count, words);
    if (!Program::isQuitting) Run();
    return Program::exitCode;
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s\n", fault.what());
    if (!HasReader()) Window::Tell("Vexa Road", fault.what());
    return 1;
  }
}
