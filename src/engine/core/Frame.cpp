#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/World.h"

namespace engine {

// All instances of EveryFrame, as a linked list that begins with the latest. Constant-initialized, since static objects register
// themselves in any order.
static constinit const EveryFrame* services = nullptr;
EveryFrame::EveryFrame(void (*call)()) : call(call), next(services) { services = this; }

void SetOrder(bool (*matches)(Component*), int frame, int step) { world.updateOrders.push_back({matches, frame, step}); }

// Runs one part of the frame. An exception ends only this part.
static void RunPart(void (*function)()) {
  try {
    function();
  } catch (...) {
    ReportException(nullptr);
  }
}

static void RunStage(Stage stage) {
  if (const StageFunction function = stages[int(stage)]) RunPart(function);
}

// Physics steps have a fixed length. As many are run as fit into the game time that has passed; the remainder is kept for the next
// frame.
static void RunSteps() {
  Clock::accumulator += Clock::delta;
  const auto isStepDue = [] {
    const bool isPaused = Clock::scale <= 0;
    return !isPaused && Clock::accumulator >= Clock::step;
  };
  if (!isStepDue()) return;

  RunStage(Stage::BeforeSteps);
  const float frameDelta = Clock::delta;
  Clock::isStep = true;
  while (isStepDue()) {
    Clock::delta = Clock::step;
    world.lists.InvokeEach<&Component::EachStep>(world.lists.eachStep);
    RunStage(Stage::Solve);
    RunStage(Stage::Contacts);
    Clock::accumulator -= Clock::delta;  // the length of this step: callbacks may have changed Clock::step
  }
  Clock::isStep = false;
  Clock::delta = frameDelta;
}

void RunFrame(double elapsed) {
  ++Clock::frame;
  Clock::realDelta = float(elapsed);
  Clock::realTime += elapsed;
  RunStage(Stage::Input);  // may pause game time
  Clock::delta = std::min(Clock::realDelta * Clock::scale, Clock::maxDelta);
  Clock::time += Clock::delta;

  UpdateLists& lists = world.lists;
  for (const EveryFrame* service = services; service; service = service->next) RunPart(service->call);
  lists.Start();

  RunSteps();
  RunStage(Stage::AfterSteps);

  lists.InvokeEach<&Component::EachFrame>(lists.eachFrame);
  RunRoutines();
  RunStage(Stage::Tweens);
  RunStage(Stage::Animation);

  lists.InvokeEach<&Component::AfterFrame>(lists.afterFrame);
  RunStage(Stage::Layout);
  RunStage(Stage::Drawing);

  RunRoutinesAtFrameEnd();
  EndFrame();
}

void Reset() {
  const size_t maxDestroyed = world.roots.size() + 1000;  // a limit, since callbacks may create further objects, even endlessly
  for (size_t i = 0; i < maxDestroyed && !world.roots.empty(); ++i) world.roots.back()->Destroy();
  world.roots.clear();  // removes the objects beyond the limit, without callbacks
  ResetStatics();
  EndFrame();
  world.lastScene = 1;  // as before the first load of a scene
  world.currentScene = world.lastScene;
  Clock::Reset();
}

}  // namespace engine
