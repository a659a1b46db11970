// ./play --headless --real-time --screen Home --tap "…" --waits: how long somebody waits who presses that.
#include "app/Waits.h"
#include <ctime>
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

static constexpr double longestWork = .05;  // s
static bool namesSlowFrames = false, tellsWaits = false;
static int costStep = 0;  // frames; 0: nobody asks
static const Option slow(
    "slow-frames", "", "names the frames that take more than 50 ms of work", [](const std::string&) { namesSlowFrames = true; });
static const Option waits("waits", "",
    "tells when each screen, popup and stage of a race was reached; with --real-time as a player would",
    [](const std::string&) { tellsWaits = true; });
static const Option costs("costs", "N",
    "tells at the end how much work it is to draw a frame, in each stage of a race; with --headless it draws one of N",
    [](const std::string& step) { costStep = std::max(1, std::atoi(step.c_str())); });
bool IsCostAsked() { return costStep; }
bool IsCostMeasured(int frame) { return costStep && (!Program::isHeadless || frame % costStep == 0); }

// What the player may feel as a halt: the main thread's own work, whatever else runs on this machine.
static double WorkDone(clockid_t by = CLOCK_THREAD_CPUTIME_ID) {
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

static void TellWaits(double work) {
  static std::string before;
  static double since = 0, most = 0, all = 0;  // s; the last two of work
  static int frames = 0;
  most = std::max(most, work);
  all += work;
  ++frames;
  const std::string now = Situation();
  if (now == before) return;
  char text[100];
  std::snprintf(text, sizeof text, "%7.2f s and %5.2f s of work, after %5.2f s in %4d frames of up to %3.0f ms: ", Clock::realTime,
      all, Clock::realTime - since, frames, most * 1000);
  LogInfo(text + now);
  before = now;
  since = Clock::realTime;
  most = frames = 0;
}

// ---- costs

struct StageOfRace {
  std::vector<float> all, main, pace;  // ms of each frame: work of all threads, and of the main one; from one to the next
};
static std::map<std::string_view, StageOfRace> stagesOfRace;

static void AddCosts(double all, double main, double pace) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  StageOfRace& stage = stagesOfRace[race ? EnumNames<ENGINESTATE>::Of(race->EngineState()) : "no race"];
  stage.all.push_back(float(all * 1000));
  stage.main.push_back(float(main * 1000));
  stage.pace.push_back(float(pace * 1000));
}

static float MedianOf(std::vector<float> of) {
  std::ranges::nth_element(of, of.begin() + ptrdiff_t(of.size() / 2));
  return of[of.size() / 2];
}

void TellCosts() {
  for (auto& [name, stage] : stagesOfRace) {
    std::printf("%-12s %6zu frames of %6.2f ms of work, %6.2f of it in the main thread", std::string(name).c_str(),
        stage.all.size(), MedianOf(stage.all), MedianOf(stage.main));
    if (Clock::isMeasured) std::printf(", %5.1f a second", 1000 / MedianOf(stage.pace));
    std::printf("\n");
  }
}

void RunMeasured(int frame, double seconds) {
  const double before = WorkDone(), allBefore = costStep ? WorkDone(CLOCK_PROCESS_CPUTIME_ID) : 0;
  RunFrame(seconds);
  const double work = WorkDone() - before;
  if (namesSlowFrames && work > longestWork)
    LogWarning("frame " + std::to_string(frame) + " took " + std::to_string(std::lround(work * 1000)) + " ms, at " + Situation());
  if (tellsWaits) TellWaits(work);
  if (IsCostMeasured(frame)) AddCosts(WorkDone(CLOCK_PROCESS_CPUTIME_ID) - allBefore, work, seconds);
}
