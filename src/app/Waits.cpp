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

static constexpr double slowFrame = .05;  // s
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
bool IsCostAsked() { return costStep; }
bool IsCostMeasured(int frame) { return costStep && (!Program::isHeadless || frame % costStep == 0); }

// Returns the processing time of the main thread, which is what the player notices as a hitch, whatever else runs on this machine.
static double ProcessingTime(clockid_t by = CLOCK_THREAD_CPUTIME_ID) {
  timespec time{};
  clock_gettime(by, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// "Home > Loading, Garage_Car, raceIntro"
static std::string Situation() {
  std::string all = UIScreenManager::GetActiveScreen();
  if (UIScreenManager::Transitioning()) all += " > " + UIScreenManager::NextScreenName();
  if (const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault())
    for (auto& popup : popups->ActivePopups())
      if (popup)
        all += ", " + std::string(EnumNames<UIPopupType>::Of(popup->PopupType())) +
            (popup->IsOpening()          ? " opens"
                    : popup->IsClosing() ? " closes"
                                         : "");
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault())
    all += ", " + std::string(EnumNames<ENGINESTATE>::Of(race->EngineState()));
  if (UI::Spinner::IsVisible()) all += ", waits for the server";
  return all;
}

static void LogWaits(double work) {
  static std::string lastSituation;
  static double situationStart = 0, maxWork = 0, totalWork = 0;  // s; processing time
  static int frames = 0;
  maxWork = std::max(maxWork, work);
  totalWork += work;
  ++frames;
  const std::string now = Situation();
  if (now == lastSituation) return;
  char text[100];
  std::snprintf(text, sizeof text, "%7.2f s and %5.2f s of work, after %5.2f s in %4d frames of up to %3.0f ms: ", Clock::realTime,
      totalWork, Clock::realTime - situationStart, frames, maxWork * 1000);
  LogInfo(text + now);
  lastSituation = now;
  situationStart = Clock::realTime;
  maxWork = frames = 0;
}

// ---- costs

struct StageOfRace {
  // ms per frame: processing time of all threads, that of the main thread, and the interval between frames
  std::vector<float> all, main, interval;
};
static std::map<std::string_view, StageOfRace> stagesOfRace;

static void RecordCosts(double all, double main, double interval) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  StageOfRace& stage = stagesOfRace[race ? EnumNames<ENGINESTATE>::Of(race->EngineState()) : "no race"];
  stage.all.push_back(float(all * 1000));
  stage.main.push_back(float(main * 1000));
  stage.interval.push_back(float(interval * 1000));
}

static float MedianOf(std::vector<float> of) {
  std::ranges::nth_element(of, of.begin() + ptrdiff_t(of.size() / 2));
  return of[of.size() / 2];
}

void LogCosts() {
  for (auto& [name, stage] : stagesOfRace) {
    std::printf("%-12s %6zu frames of %6.2f ms of work, %6.2f of it in the main thread", std::string(name).c_str(),
        stage.all.size(), MedianOf(stage.all), MedianOf(stage.main));
    if (Clock::isRealTime) std::printf(", %5.1f a second", 1000 / MedianOf(stage.interval));
    std::printf("\n");
  }
}

void RunMeasured(int frame, double seconds) {
  const double before = ProcessingTime(), allBefore = costStep ? ProcessingTime(CLOCK_PROCESS_CPUTIME_ID) : 0;
  RunFrame(seconds);
  const double work = ProcessingTime() - before;
  if (logsSlowFrames && work > slowFrame)
    LogWarning("frame " + std::to_string(frame) + " took " + std::to_string(std::lround(work * 1000)) + " ms, at " + Situation());
  if (logsWaits) LogWaits(work);
  if (IsCostMeasured(frame)) RecordCosts(ProcessingTime(CLOCK_PROCESS_CPUTIME_ID) - allBefore, work, seconds);
}
