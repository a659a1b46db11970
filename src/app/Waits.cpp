// ./play --headless --real-time --screen Home --tap "…" --waits: measures how long a player waits after pressing something.
#include "app/Waits.h"
#include <ctime>
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

static constexpr double slowFrameTime = .05;  // s
static bool logsSlowFrames = false, logsWaits = false;
static int costStep = 0;  // in frames; 0: no costs are measured
static const Option slow(
    "slow-frames", "", "reports frames with more than 50 ms of work", [](const std::string&) { logsSlowFrames = true; });
static const Option waits("waits", "",
    "reports when each screen, popup and stage of a race is reached;\n"
    "with --headless, add --real-time to measure it as a player would",
    [](const std::string&) { logsWaits = true; });
static const Option costs("costs", "N",
    "reports the work of drawing a frame, for each stage of a race;\n"
    "with --headless, only every Nth frame is drawn",
    [](const std::string& step) { costStep = std::max(1, std::atoi(step.c_str())); });
bool IsCostRequested() { return costStep; }
bool IsCostMeasured(int frame) { return costStep && (!Program::isHeadless || frame % costStep == 0); }

// Returns the processing time of the main thread, which is what the player notices as a hitch, whatever else runs on this machine.
static double ProcessingTime(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

static const char* AnimationOf(const UIPopupBase& popup) {
  if (popup.IsOpening()) return " opens";
  if (popup.IsClosing()) return " closes";
  return "";
}

// "Home > Loading, Garage_Car, raceIntro"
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

static void LogWaits(double work) {
  static std::string lastState;
  static double stateStart = 0, maxWork = 0, totalWork = 0;  // stateStart: s of real time; maxWork, totalWork: s of processing time
  static int frames = 0;
  maxWork = std::max(maxWork, work);
  totalWork += work;
  ++frames;
  const std::string state = DescribeState();
  if (state == lastState) return;
  char text[100];
  std::snprintf(text, sizeof text, "%7.2f s and %5.2f s of work, after %5.2f s in %4d frames of up to %3.0f ms: ", Clock::realTime,
      totalWork, Clock::realTime - stateStart, frames, maxWork * 1000);
  LogInfo(text + state);
  lastState = state;
  stateStart = Clock::realTime;
  maxWork = 0;
  frames = 0;
}

// ---- costs

struct FrameCosts {
  // Times in ms, one for each frame.
  std::vector<float> allThreads;  // processing time of all threads
  std::vector<float> mainThread;  // processing time of the main thread
  std::vector<float> interval;    // time since the last frame
};
static std::map<std::string_view, FrameCosts> costsByRaceState;

static void RecordCosts(double allThreads, double mainThread, double interval) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  FrameCosts& samples = costsByRaceState[race ? EnumNames<ENGINESTATE>::Of(race->EngineState()) : "no race"];
  samples.allThreads.push_back(float(allThreads * 1000));
  samples.mainThread.push_back(float(mainThread * 1000));
  samples.interval.push_back(float(interval * 1000));
}

static float Median(std::vector<float> values) {
  std::ranges::nth_element(values, values.begin() + ptrdiff_t(values.size() / 2));
  return values[values.size() / 2];
}

void LogCosts() {
  for (auto& [state, samples] : costsByRaceState) {
    std::printf("%-12s %6zu frames of %6.2f ms of work, %6.2f of it in the main thread", std::string(state).c_str(),
        samples.allThreads.size(), Median(samples.allThreads), Median(samples.mainThread));
    if (Clock::isRealTime) std::printf(", %5.1f a second", 1000 / Median(samples.interval));
    std::printf("\n");
  }
}

void RunMeasured(int frame, double seconds) {
  const double start = ProcessingTime(), allThreadsStart = costStep ? ProcessingTime(CLOCK_PROCESS_CPUTIME_ID) : 0;
  RunFrame(seconds);
  const double work = ProcessingTime() - start;
  if (logsSlowFrames && work > slowFrameTime)
    LogWarning(
        "frame " + std::to_string(frame) + " took " + std::to_string(std::lround(work * 1000)) + " ms, at " + DescribeState());
  if (logsWaits) LogWaits(work);
  if (IsCostMeasured(frame)) RecordCosts(ProcessingTime(CLOCK_PROCESS_CPUTIME_ID) - allThreadsStart, work, seconds);
}
