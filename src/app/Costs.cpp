#include "app/Costs.h"
#include <map>
#include "engine/core/Frame.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/core/Text.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

static int costStep = 0;  // without a window, every costStep-th frame is measured, otherwise each one; 0: none
static const Option costsOption("costs", "N",
    "reports the work of drawing a frame, for each stage of a race;\n"
    "with --headless, only every Nth frame is drawn",
    [](const std::string& step) {
      if (!ReadNumber(step, costStep) || costStep < 1) throw std::invalid_argument(step + " is not a number of frames");
    });
bool IsCostRequested() { return costStep > 0; }
bool IsCostMeasured(int frame) { return IsCostRequested() && (!Program::isHeadless || frame % costStep == 0); }

static std::map<std::string, std::vector<FrameCosts>> costsByRaceState;

void RecordCosts(const FrameCosts& costs) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  costsByRaceState[race ? std::string(EnumNames<ENGINESTATE>::Of(race->EngineState())) : "no race"].push_back(costs);
}

static double Median(std::vector<FrameCosts>& frames, double FrameCosts::*cost) {
  const auto middle = frames.begin() + ptrdiff_t(frames.size() / 2);
  std::ranges::nth_element(frames, middle, {}, cost);
  return (*middle).*cost;
}

// Prints the costs to the standard output, since the log has another format and may be switched off.
void PrintCosts() {
  for (auto& [state, frames] : costsByRaceState) {
    std::printf("%-12s %6zu frames of %6.2f ms of work, %6.2f of it in the main thread", state.c_str(), frames.size(),
        Median(frames, &FrameCosts::allThreads) * 1000, Median(frames, &FrameCosts::mainThread) * 1000);
    if (Clock::isRealTime) std::printf(", %5.1f a second", 1 / Median(frames, &FrameCosts::interval));
    std::printf("\n");
  }
}
