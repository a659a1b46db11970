// Entry point: reads the command line, and runs the game's frames.
#include <unistd.h>
#include <chrono>
#include <csignal>
#include <thread>
#include "app/Costs.h"
#include "app/Pictures.h"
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

static constexpr int simulatedFrameRate = 60;  // frames per second

// ---- options for any run. Other files in this folder define further ones.

static const Option headless("headless", "", "runs without a window or sound device, as fast as possible",
    [](const std::string&) { Program::isHeadless = true; });
static const Option realTime(
    "real-time", "", "with --headless: runs at normal speed", [](const std::string&) { Clock::isRealTime = true; });
static const Option frames(
    "frames", "N", "ends after N frames", [](const std::string& count) { Program::frameLimit = Option::ParseNumber(count); });
static const Option emulateGpu("card", "", "draws the effects that need a graphics card, even without one",
    [](const std::string&) { Display::emulatesGpu = true; });

static bool hasCustomSize = false;  // true with --size; otherwise, the window is full-screen if it was full-screen when last closed
static const Option size("size", "WxH", "the size of the window or screenshot, such as 1280x720", [](const std::string& text) {
  const size_t x = text.find('x');
  if (x == text.npos) throw std::invalid_argument("invalid size (expected WIDTHxHEIGHT, such as 1280x720): " + text);
  Screen::SetDeviceSize(Option::ParseNumber(text.substr(0, x)), Option::ParseNumber(text.substr(x + 1)));
  hasCustomSize = true;
});

// ---- modes, which replace the game's first screen

// If --picture is used without --frames, ends the program after this time. The picture is taken at the end, so each mode chooses a
// time at which there is much to see.
static void SetPictureTime(float seconds) {
  if (Program::frameLimit >= 0 || !IsPictureRequested()) return;
  Program::frameLimit = int(std::lround(seconds * simulatedFrameRate)) + 1;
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

// choice: the demo's name, optionally followed by a colon and what the demo should show
static void BeginDemo(const std::string& choice) {
  const size_t colon = choice.find(':');
  const std::string name = choice.substr(0, colon);
  const std::string details = colon == choice.npos ? "" : choice.substr(colon + 1);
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
  SetPictureTime(demo->begin(details).seconds);
}
static const Option demo("demo", "NAME", "starts a demo instead of the game; --demo list lists them", &BeginDemo, Option::Mode);

// ---- the display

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

static constexpr const char* fullScreenKey = "WindowFillsScreen";  // in the settings

static void OpenDisplay() {
  if (Program::isHeadless) {
    if (IsPictureRequested() || IsCostRequested()) Display::Open(Display::Kind::OffScreen);
    return;
  }
  Display::Open(Display::Kind::Window, "Vexa Road");
  ReportSoftwareRendering();
  Display::SetIcon(*content::SpriteTextureNow("logo/sign", 64, 64));
  if (!hasCustomSize && Settings::GetInt(fullScreenKey)) Screen::SetFullScreen(true);
  ShaderWarmup::Begin();
}

// ---- frames

// Waits until it is time for the next frame, and returns the seconds since the last one.
static double WaitForNextFrame() {
  static steady_clock::time_point lastFrame = steady_clock::now();
  static steady_clock::time_point nextFrame = lastFrame;
  if (!Clock::isRealTime) return 1. / simulatedFrameRate;  // in simulated time, all frames are equally long

  if (Program::frameRate > 0) {
    std::this_thread::sleep_until(nextFrame);
    const int refreshRate = Display::HasGpu() ? Window::RefreshRate() : 0;  // software rendering doesn't wait for the screen
    const std::chrono::duration<double> frameTime(Window::FrameTime(Program::frameRate, refreshRate));
    nextFrame += std::chrono::duration_cast<steady_clock::duration>(frameTime);
    nextFrame = std::max(nextFrame, steady_clock::now());  // after a slow frame, doesn't shorten the next frames to catch up
  }
  const steady_clock::time_point now = steady_clock::now();
  const std::chrono::duration<double> elapsed = now - lastFrame;
  lastFrame = now;
  return elapsed.count();
}

// Without a window, only those frames are drawn that are measured or needed for a picture.
static bool IsDrawn(int frame) {
  return Program::isHeadless ? IsCostMeasured(frame) || IsNeededForPicture(frame) : !Display::IsMinimized();
}

static void RunFrames() {
  for (int frame = 0; frame != Program::frameLimit && !Program::isQuitting && !Display::IsQuitRequested(); ++frame) {
    Display::SetUnwatched(!IsDrawn(frame));  // skips the drawing, but not the game's rules
    PlayTaps(frame);
    RunMeasured(frame, WaitForNextFrame());
    LogCrowdedTexts(frame);
    SaveFilmFrame(frame);
  }
}

// ---- start and end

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

static void Finish() {
  PrintCosts();
  if (IsPictureRequested()) SaveLastPicture();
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
    Fonts::Latin({.family = eFont::Headline, .bold = true});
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
