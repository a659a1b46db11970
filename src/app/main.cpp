// Entry point: reads the command line, and runs the game's frames.
#include <unistd.h>
#include <charconv>
#include <chrono>
#include <csignal>
#include <thread>
#include "app/Costs.h"
#include "app/Race.h"
#include "app/Taps.h"
#include "app/Waits.h"
#include "app/demos/Demo.h"
#include "content/pictures/SpriteTexture.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/core/Log.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/WorkerPool.h"
#include "engine/interface/Template.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Display.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/storage/LogFile.h"
#include "engine/storage/Settings.h"
#include "engine/text/Fonts.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "game/boot/Version.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/UpdateOrder.h"
#include "tools/CrowdedTexts.h"
#include "tools/tester/EngineTestProfile.h"

using namespace engine;
using std::chrono::steady_clock, KovraEngine::EngineTestProfile;

static constexpr int framesPerSecond = 60;
static std::string picturePath;
static int filmStep = 0;            // number of frames between pictures; 0: only the last one is saved
static int filmStart = 1;           // first frame
static bool hasCustomSize = false;  // set by --size; without it, the window is full-screen if it was so when last closed
static constexpr const char* fullScreenKey = "WindowFillsScreen";  // in the settings

static int ParseNumber(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || number < 0)
    throw std::invalid_argument(std::string(text) + " is not a number");
  return number;
}

static const Option headless("headless", "", "runs without a window or sound device, as fast as possible",
    [](const std::string&) { Program::isHeadless = true; });
static const Option realTime(
    "real-time", "", "with --headless: runs at normal speed", [](const std::string&) { Clock::isRealTime = true; });
static const Option frames(
    "frames", "N", "ends after N frames", [](const std::string& count) { Program::frameLimit = ParseNumber(count); });
static const Option size("size", "WxH", "the size of the window or screenshot, such as 1280x720", [](const std::string& text) {
  const size_t x = text.find('x');
  if (x == text.npos) throw std::invalid_argument("invalid size (expected WIDTHxHEIGHT, such as 1280x720): " + text);
  Screen::SetDeviceSize(ParseNumber(text.substr(0, x)), ParseNumber(text.substr(x + 1)));
  hasCustomSize = true;
});
static const Option emulateGpu("card", "", "draws the effects that need a graphics card, even without one",
    [](const std::string&) { Display::emulatesGpu = true; });
static const Option picture(
    "picture", "FILE.png", "saves a screenshot at the end", [](const std::string& path) { picturePath = path; });
static const Option film("film", "N",
    "with --picture: also saves every Nth frame, as FILE-0120.png;\n"
    "1:900 saves every frame from frame 900 on",
    [](const std::string& text) {
      const size_t colon = text.find(':');
      filmStep = ParseNumber(text.substr(0, colon));
      if (colon != text.npos) filmStart = std::max(ParseNumber(text.substr(colon + 1)), 1);  // in frame 0, nothing is drawn yet
    });
static bool IsFilmed(int frame) { return filmStep > 0 && frame >= filmStart && frame % filmStep == 0; }

// If --picture is used without --frames, ends the program after this time. The picture is taken at the end, so each mode chooses a
// time at which there is much to see.
static void SetPictureTime(float seconds) {
  if (Program::frameLimit < 0 && !picturePath.empty()) Program::frameLimit = int(std::lround(seconds * framesPerSecond)) + 1;
}

// Race.cpp defines the options that can be combined with this one: --weather, --graphics and --watch.
static const Option race(
    "race", "NAME",
    "starts a race without the menus: rivals or another file in assets/races/,\n"
    "or the id of a race in the data sheets",
    [](const std::string& name) {
      BeginRace(MakeShared<EngineTestProfile>(EngineTestProfile::ForRace(name)));
      SetPictureTime(5);
    },
    Option::Mode);

static const Option demo(
    "demo", "NAME", "starts a demo instead of the game; --demo list lists them",
    [](const std::string& choice) {
      const std::string name = choice.substr(0, choice.find(':'));
      if (name == "list") {
        std::fputs(Demo::List().c_str(), stdout);
        return Program::Quit();
      }
      const Demo* demo = Demo::Find(name);
      if (!demo) throw std::invalid_argument("unknown demo: " + name + "; these exist:\n" + Demo::List());
      // Prepares colours and texts as at the game's start. A language can only be changed once one is set.
      ColorGradeManager::EnableGrading();
      DCopy::SetLanguage(DCopy::Language());
      Timers::Instance();  // without this component, effects and the interface stand still
      const std::string details = name.size() < choice.size() ? choice.substr(name.size() + 1) : "";  // what follows the colon
      SetPictureTime(demo->begin(details).seconds);
    },
    Option::Mode);

// Waits until it is time for the next frame, and returns the seconds since the last one.
static double NextFrameTime() {
  static steady_clock::time_point last = steady_clock::now(), next = last;
  if (!Clock::isRealTime) return 1. / framesPerSecond;  // simulated, however long the frames really take
  if (Program::frameRate > 0) {
    std::this_thread::sleep_until(next);
    const std::chrono::duration<double> frameTime(
        Window::FrameTime(Program::frameRate, Display::HasGpu() ? Window::RefreshRate() : 0));
    next = std::max(next + std::chrono::duration_cast<steady_clock::duration>(frameTime), steady_clock::now());
  }
  const auto now = steady_clock::now();
  const std::chrono::duration<double> elapsed = now - last;
  last = now;
  return elapsed.count();
}

// Returns false if the game was started from the desktop, where its output isn't visible.
static bool IsOutputVisible() { return Program::isHeadless || Program::frameLimit >= 0 || ::isatty(STDERR_FILENO); }

// Reports that the graphics card can't be used and the game runs slower. The message box only appears once.
static void ReportSoftwareRendering() {
  const std::string& reason = Window::SoftwareRenderingReason();
  if (reason.empty()) return;
  const std::string text =
      "The graphics card's driver can't run the game, so the processor draws it, which is slower. It often helps to restart the "
      "computer after an update, or to install the driver of the card's manufacturer.";
  LogWarning(text + " (" + reason + ")");
  constexpr const char* reportedKey = "ToldOfCard";
  if (IsOutputVisible() || Settings::GetInt(reportedKey)) return;
  Settings::SetInt(reportedKey, 1);
  Window::ShowMessage("Vexa Road", text);
}

// Pauses the game as if it lost the focus, and waits up to 2 s for the last requests to the server.
static void Shutdown() {
  Display::SetUnwatched(true);  // nobody will see the last frames, so they aren't drawn
  InvokeAll<&Component::AtFocus>(false);
  const auto deadline = steady_clock::now() + std::chrono::seconds(2);
  int idleFrames = 0;  // an answer may lead to another request, so a single frame without any isn't enough
  while (idleFrames < 5 && steady_clock::now() < deadline) {
    RunFrame(0);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    idleFrames = HttpRequest::IsAnyRunning() ? 0 : idleFrames + 1;
  }
  InvokeAll<&Component::AtQuit>();
}

static void SaveFilmFrame(int frame) {
  char number[16];
  std::snprintf(number, sizeof number, "%04d", frame);
  Display::SaveScreenshot(picturePath.substr(0, picturePath.rfind('.')) + "-" + number + ".png");
}

static void OpenDisplay() {
  if (!Program::isHeadless) {
    Display::Open(Display::Kind::Window, "Vexa Road");
    ReportSoftwareRendering();
    Display::SetIcon(*content::SpriteTextureNow("logo/sign", 64, 64));
    if (!hasCustomSize && Settings::GetInt(fullScreenKey)) Screen::SetFullScreen(true);
    ShaderWarmup::Begin();
  } else if (!picturePath.empty() || IsCostRequested()) Display::Open(Display::Kind::OffScreen);
}

// Without a window, only those frames are drawn that are saved or measured, and some frames before a picture, since some effects
// depend on them: four before the last picture, but only two before those of a film, which would otherwise take much longer.
static bool IsDrawn(int frame) {
  if (!Program::isHeadless) return !Display::IsMinimized();
  const bool isNearEnd = Program::frameLimit >= 0 && Program::frameLimit - frame <= 4;
  return IsCostMeasured(frame) || isNearEnd || IsFilmed(frame) || IsFilmed(frame + 1) || IsFilmed(frame + 2);
}

static void RunFrames() {
  for (int frame = 0; frame != Program::frameLimit && !Program::isQuitting && !Display::IsQuitRequested(); ++frame) {
    Display::SetUnwatched(!IsDrawn(frame));  // skips the drawing, but not the game's rules
    PlayTaps(frame);
    RunMeasured(frame, NextFrameTime());
    LogCrowdedTexts(frame);
    if (IsFilmed(frame) && !picturePath.empty()) SaveFilmFrame(frame);
  }
}

static void SavePicture() {
  if (Program::isQuitting) {  // the program ends before the frame limit, so this frame wasn't drawn
    Display::SetUnwatched(false);
    RunFrame(0);
  }
  Display::SaveScreenshot(picturePath);
}

static void Prepare(LogFile& log) {
  if (!Program::isHeadless) {
    ShaderWarmup::Fork();  // first, since it needs a program with a single thread
    // If a launcher that reads the game's output ends first, the game continues. The handler is an empty function instead of
    // SIG_IGN, because programs that the game starts would inherit SIG_IGN.
    std::signal(SIGPIPE, [](int) {});
  }
  Settings::Open();  // throws if another running game uses the settings
  log.Open();        // comes after opening the settings, so that a second game doesn't write to the log of the first one
  SetUpdateOrder();
  Clock::isRealTime |= !Program::isHeadless;
  if (Clock::isRealTime) RandomNorv::SeedForLaunch();
}

static void Finish() {
  PrintCosts();
  if (!picturePath.empty()) SavePicture();
  Shutdown();
  if (!Program::isHeadless && !hasCustomSize) Settings::SetInt(fullScreenKey, Screen::IsFullScreen());
  Reset();           // destroys all objects, while the display to which their textures belong still exists
  Settings::Save();  // comes after Reset, since objects may change settings when they are destroyed
  Display::Close();
}

static void Run(LogFile& log) {
  Prepare(log);
  // Loads what the first screens would wait for. It is a local variable, so that its thread ends before the static fonts and
  // templates are destroyed.
  WorkerPool preparation("Preparation", 1);
  preparation.Run([] {
    Fonts::Latin(eFont::Headline, /*bold=*/true);
    Templates::Prepare();
  });
  OpenDisplay();
  if (!Option::BeginMode()) Scenes::Load("Splash");
  // Without a screen, nobody could quit the game, so it quits by itself. It shuts down normally before the error is reported.
  const bool hasNoScreen = Program::frameLimit < 0 && !Program::isQuitting && Window::IsScreenMissing();
  if (hasNoScreen) Program::Quit();
  RunFrames();
  Finish();
  if (hasNoScreen) throw std::runtime_error("No display found. Use --headless to run the game without one.");
}

int main(int argc, char** argv) {
  static LogFile log(std::string("Vexa Road v") + Version::version);  // static: a crash that damages the stack leaves it intact
  try {
    Option::Parse(argc, argv);
    if (!Program::isQuitting) Run(log);
    return Program::exitCode;
  } catch (const std::exception& fault) {
    LogError(fault.what());
    if (!IsOutputVisible()) Window::ShowMessage("Vexa Road", fault.what());
    return 1;
  }
}
