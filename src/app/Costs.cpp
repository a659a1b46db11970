#include "app/Costs.h"
#include <map>
#include <optional>
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Text.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

// ---- which frames are measured

static std::optional<int> headlessStep;  // without a window, every Nth frame is measured, and this is N; nullopt without --costs
static const Option costsOption("costs", "N",
    "reports the work of drawing a frame, for each stage of a race;\n"
    "with --headless, only every Nth frame is drawn",
    [](const std::string& text) {
      int step = 0;
      if (!ReadNumber(text, step) || step < 1) throw std::invalid_argument(text + " is not a number of frames");
      headlessStep = step;
    });

bool IsCostRequested() { return headlessStep.has_value(); }

bool IsCostMeasured(int frame) {
  if (!headlessStep) return false;
  return !Program::isHeadless || frame % *headlessStep == 0;
}

// ---- the result

static std::map<std::string, std::vector<FrameCosts>> costsByRaceState;

void RecordCosts(const FrameCosts& costs) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const std::string state = race ? std::string(EnumNames<ENGINESTATE>::Of(race->EngineState())) : "no race";
  costsByRaceState[state].push_back(costs);
}

// Returns the median of one kind of cost. Changes the order of the frames.
static double Median(std::vector<FrameCosts>& frames, double FrameCosts::*cost) {
  const auto middle = frames.begin() + ptrdiff_t(frames.size() / 2);
  std::ranges::nth_element(frames, middle, {}, cost);
  return (*middle).*cost;
}

// Uses the standard output, since the log has another format and may be switched off.
void PrintCosts() {
  for (auto& [state, frames] : costsByRaceState) {
    const double milliseconds = Median(frames, &FrameCosts::allThreads) * 1000;
    const double mainThreadMilliseconds = Median(frames, &FrameCosts::mainThread) * 1000;
    std::printf("%-12s %6zu frames of %6.2f ms of work, %6.2f of it in the main thread", state.c_str(), frames.size(), milliseconds,
        mainThreadMilliseconds);
    if (Clock::isRealTime) std::printf(", %5.1f a second", 1 / Median(frames, &FrameCosts::interval));
    std::printf("\n");
  }
}
