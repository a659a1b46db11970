#include "engine/core/Frame.h"
#include <chrono>
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

void ReportException(const Object* source) noexcept {
  try {
    throw;
  } catch (const std::exception& e) {
    LogError(e.what(), source);
  } catch (...) {
    LogError("unknown exception", source);
  }
}

// A destroyed object that a pending callback still references releases its children and unreferenced components. Otherwise a widget
// whose click handler references its screen would keep the screen alive, and the screen the widget: a reference cycle.
static void ReleaseChildren(SceneObject& object) {
  while (!object.Children().empty()) object.Children().back()->Destroy();
  std::vector<Component*> unreferenced;
  for (auto& c : object.Components())
    if (!c->IsRetained() && !dynamic_cast<Transform*>(c.get())) unreferenced.push_back(c.get());
  for (Component* c : unreferenced) c->Destroy();
}

void EndFrame() {
  for (size_t i = 0; i < world.frameEndCalls.size(); ++i) {  // a call may add further ones
    const std::function<void()> call = std::move(world.frameEndCalls[i]);
    call();
  }
  world.frameEndCalls.clear();
  world.lists.RemoveStopped();
  std::vector<Object*> destroyed = TakePendingDeletion();
  destroyed.insert(destroyed.end(), world.retained.begin(), world.retained.end());  // checked again each frame
  world.retained.clear();
  while (!destroyed.empty()) {
    UnwindRoutines();
    world.lists.RemoveStopped();
    for (Object* object : destroyed) {
      if (!object->IsRetained()) {
        delete object;
        continue;
      }
      world.retained.push_back(object);
      if (auto* sceneObject = dynamic_cast<SceneObject*>(object)) ReleaseChildren(*sceneObject);
    }
    destroyed = TakePendingDeletion();  // destructors may have destroyed further objects
  }
}

// Constant-initialised, since static objects register themselves in any order.
static constinit const EveryFrame* services = nullptr;
EveryFrame::EveryFrame(void (*call)()) : call(call), next(services) { services = this; }

static int64_t startUtcTicks = 0;  // UTC at realTime 0, in ticks; 0 uses the system clock
static int64_t RealTicks() { return std::llround(Clock::realTime * double(Clock::TicksPerSecond)); }
void Clock::SetUtcTicks(int64_t now) { startUtcTicks = now ? now - RealTicks() : 0; }
int64_t Clock::UtcTicks() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;
  if (startUtcTicks) return startUtcTicks + RealTicks();
  return UnixEpoch + std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}
int64_t Clock::LocalTicks() {
  const int64_t utc = UtcTicks();
  const time_t seconds = time_t((utc - UnixEpoch) / TicksPerSecond);
  tm local{};
  return localtime_r(&seconds, &local) ? utc + local.tm_gmtoff * TicksPerSecond : utc;
}

static void Run(void (*function)()) {  // an exception ends only this part of the frame
  if (function) {
    try {
      function();
    } catch (...) {
      ReportException(nullptr);
    }
  }
}
static void Run(Stage stage) { Run(stages[int(stage)]); }

void RunFrame(double elapsed) {
  UpdateLists& lists = world.lists;
  ++Clock::frame;
  Clock::realDelta = float(elapsed);
  Clock::realTime += elapsed;
  Run(Stage::Input);  // may pause game time
  const float delta = std::min(Clock::realDelta * Clock::scale, Clock::maxDelta);
  Clock::delta = delta;
  Clock::time += delta;
  for (const EveryFrame* service = services; service; service = service->next) Run(service->call);
  lists.Start();
  Clock::accumulator += delta;
  const auto isStepDue = [] { return Clock::scale > 0 && Clock::accumulator >= Clock::step; };  // no physics steps while paused
  if (isStepDue()) Run(Stage::BeforeSteps);
  while (isStepDue()) {
    Clock::delta = Clock::step;
    Clock::isStep = true;
    lists.InvokeEach<&Component::EachStep>(lists.eachStep);
    Run(Stage::Solve);
    Run(Stage::Contacts);
    Clock::accumulator -= Clock::delta;
  }
  Clock::delta = delta;
  Clock::isStep = false;
  Run(Stage::AfterSteps);
  lists.InvokeEach<&Component::EachFrame>(lists.eachFrame);
  RunRoutines();
  Run(Stage::Tweens);
  Run(Stage::Animation);
  lists.InvokeEach<&Component::AfterFrame>(lists.afterFrame);
  Run(Stage::Layout);
  Run(Stage::Drawing);
  RunRoutinesAtFrameEnd();
  EndFrame();
}

void ResetStatics() {
  for (auto* s = StaticBase::all; s; s = s->next) s->ResetValue();
}

void Reset() {
  const size_t limit = world.roots.size() + 1000;  // callbacks may create further roots, even endlessly
  for (size_t i = 0; i < limit && !world.roots.empty(); ++i) world.roots.back()->Destroy();
  world.roots.clear();
  ResetStatics();
  EndFrame();
  world.currentScene = world.lastScene = 1;
  Clock::frame = 0;
  Clock::accumulator = 0;
  startUtcTicks = 0;
  Clock::time = Clock::realTime = 0;
  Clock::sceneLoadTime = 0;
  Clock::scale = 1;
  Clock::step = 0.02f;
  Clock::maxDelta = 0.1f;
  Clock::tweenScale = 1;
}

}  // namespace engine
