// ./play --headless --real-time --screen Home --tap "…" --waits: measures how long a player waits after pressing something.
// --slow-frames reports single frames that take long.
#include "app/Waits.h"
#include <ctime>
#include "app/Costs.h"
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

// ---- the options

static constexpr double slowFrameTime = .05;  // s
static bool reportsSlowFrames = false;
static const Option slowFramesOption(
    "slow-frames", "", "reports frames with more than 50 ms of work", [](const std::string&) { reportsSlowFrames = true; });

static bool reportsWaits = false;
static const Option waitsOption("waits", "",
    "reports when each screen, popup and stage of a race is reached;\n"
    "with --headless, add --real-time to measure it as a player would",
    [](const std::string&) { reportsWaits = true; });

// ---- what the game shows

static const char* AnimationOf(const UIPopupBase& popup) {
  if (popup.IsOpening()) return " opens";
  if (popup.IsClosing()) return " closes";
  return "";
}

// Returns the screen, the open popups and the state of the race, such as "Home > Loading, Garage_Car, raceIntro".
static std::string DescribeState() {
  std::string text = UIScreenManager::GetActiveScreen();
  if (UIScreenManager::Transitioning()) text += " > " + UIScreenManager::NextScreenName();
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault())
    for (auto& popup : popups->ActivePopups())
      if (popup) text += ", " + std::string(EnumNames<UIPopupType>::Of(popup->PopupType())) + AnimationOf(*popup);
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault())
    text += ", " + std::string(EnumNames<ENGINESTATE>::Of(race->EngineState()));
  if (UI::Spinner::IsVisible()) text += ", waits for the server";
  return text;
}

// ---- measurements. "Work" is processing time of the main thread: players notice a frame with much of it as a hitch.

// Returns the processing time of a thread or of the program in s. Unlike real time, it doesn't depend on other programs.
static double ProcessingTime(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
static double MainThreadTime() { return ProcessingTime(CLOCK_THREAD_CPUTIME_ID); }
static double AllThreadsTime() { return ProcessingTime(CLOCK_PROCESS_CPUTIME_ID); }

namespace {
// The time during which DescribeState returns the same text.
struct WaitStage {
  std::string state;
  double startTime = 0;  // real time in s
  double maxWork = 0;    // s in one frame
  int frames = 0;
};
}  // namespace

// Adds a frame to the current stage. If the frame has changed the state, logs the end of the stage, and begins the next one:
//   "  12.40 s and  3.21 s of work, after  1.53 s in   92 frames of up to  41 ms: Home > Loading"
// In this example, Home > Loading was reached 12.40 s after the start of the program. The stage before it took 1.53 s.
static void UpdateWaitStage(double work) {
  static WaitStage stage;
  static double totalWork = 0;  // s since the program's start
  totalWork += work;
  stage.maxWork = std::max(stage.maxWork, work);
  ++stage.frames;

  const std::string state = DescribeState();
  if (state == stage.state) return;
  char times[100];
  std::snprintf(times, sizeof times,
      "%7.2f s and %5.2f s of work, after %5.2f s in %4d frames of up to %3.0f ms: ", Clock::realTime, totalWork,
      Clock::realTime - stage.startTime, stage.frames, stage.maxWork * 1000);
  LogInfo(times + state);
  stage = {.state = state, .startTime = Clock::realTime};
}

static void ReportSlowFrame(int frame, double work) {
  const std::string milliseconds = std::to_string(std::lround(work * 1000));
  LogWarning("frame " + std::to_string(frame) + " took " + milliseconds + " ms, at " + DescribeState());
}

void RunMeasured(int frame, double frameTime) {
  const double mainThreadStart = MainThreadTime(), allThreadsStart = AllThreadsTime();
  RunFrame(frameTime);
  const double work = MainThreadTime() - mainThreadStart;

  if (reportsSlowFrames && work > slowFrameTime) ReportSlowFrame(frame, work);
  if (reportsWaits) UpdateWaitStage(work);
  if (IsCostMeasured(frame))
    RecordCosts({.allThreads = AllThreadsTime() - allThreadsStart, .mainThread = work, .interval = frameTime});
}
