#include "engine/core/Frame.h"
#include <chrono>
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

void ReportException(const Object* where) noexcept {
  try {
    throw;
  } catch (const std::exception& e) {
    LogError(e.what(), where);
  } catch (...) {
    LogError("unknown exception", where);
  }
}

// A destroyed object that a pending callback still references releases its children and unreferenced components. Otherwise a widget
// whose click handler references its screen would keep the screen alive, and the screen the widget: a reference cycle.
static void ReleaseChildren(SceneObject& object) {
  while (!object.Children().empty()) object.Children().back()->Destroy();
  std::vector<Component*> unreferenced;
  for (auto& c : object.Components())
    if (!c->IsKept() && !dynamic_cast<Transform*>(c.get())) unreferenced.push_back(c.get());
  for (Component* c : unreferenced) c->Destroy();
}

void EndFrame() {
  for (size_t i = 0; i < world.last.size(); ++i) std::exchange(world.last[i], nullptr)();
  world.last.clear();
  world.lists.Tidy();
  std::vector<Object*> destroyed = TakePendingDeletion();
  destroyed.insert(destroyed.end(), world.kept.begin(), world.kept.end());  // checked again each frame
  world.kept.clear();
  for (; !destroyed.empty(); destroyed = TakePendingDeletion()) {  // destructors may destroy further objects
    UnwindRoutines();
    world.lists.Tidy();
    for (Object* object : destroyed)
      if (!object->IsKept()) delete object;
      else {
        world.kept.push_back(object);
        if (auto* whole = dynamic_cast<SceneObject*>(object)) ReleaseChildren(*whole);
      }
  }
}

// Constant-initialised, since static objects register themselves in any order.
static constinit const EveryFrame* services = nullptr;
EveryFrame::EveryFrame(void (*call)()) : call(call), next(std::exchange(services, this)) {}

static int64_t calendar = 0;  // UTC at realTime 0, in ticks; 0 uses the system clock
static int64_t RealTicks() { return std::llround(Clock::realTime * double(Clock::TicksPerSecond)); }
void Clock::SetUtcTicks(int64_t now) { calendar = now ? now - RealTicks() : 0; }
int64_t Clock::UtcTicks() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;
  if (calendar) return calendar + RealTicks();
  return UnixEpoch + std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}
int64_t Clock::LocalTicks() {
  const int64_t utc = UtcTicks();
  const time_t seconds = time_t((utc - UnixEpoch) / TicksPerSecond);
  tm local{};
  return localtime_r(&seconds, &local) ? utc + local.tm_gmtoff * TicksPerSecond : utc;
}

static void Run(void (*part)()) {  // an exception ends only this part of the frame
  if (part) {
    try {
      part();
    } catch (...) {
      ReportException(nullptr);
    }
  }
}
static void Run(Stage stage) { Run(stages[int(stage)]); }

void RunFrame(double elapsed) {
  Lists& lists = world.lists;
  ++Clock::frame;
  Clock::realDelta = float(elapsed);
  Clock::realTime += elapsed;
  Run(Stage::Input);  // may pause game time
  const float delta = Clock::delta = std::min(Clock::realDelta * Clock::scale, Clock::maxDelta);
  Clock::time += delta;
  for (const EveryFrame* service = services; service; service = service->next) Run(service->call);
  lists.Start();
  Clock::ahead += delta;
  const auto isStepDue = [] { return Clock::scale > 0 && Clock::ahead >= Clock::step; };  // no physics steps while paused
  if (isStepDue()) Run(Stage::BeforeSteps);
  for (; isStepDue(); Clock::ahead -= Clock::delta) {
    Clock::delta = Clock::step;
    Clock::isStep = true;
    lists.Call<&Component::EachStep>(lists.steps);
    Run(Stage::Solve);
    Run(Stage::Contacts);
  }
  Clock::delta = delta;
  Clock::isStep = false;
  Run(Stage::AfterSteps);
  lists.Call<&Component::EachFrame>(lists.frames);
  RunRoutines(false);
  Run(Stage::Tweens);
  Run(Stage::Animation);
  lists.Call<&Component::AfterFrame>(lists.afters);
  Run(Stage::Layout);
  Run(Stage::Drawing);
  RunRoutines(true);
  EndFrame();
}

void ResetStatics() {
  for (auto* s = StaticBase::all; s; s = s->next) s->ResetValue();
}

void Reset() {
  // Callbacks may create further roots; the limit prevents an endless loop.
  for (size_t count = world.roots.size() + 1000; count-- && !world.roots.empty();) world.roots.back()->Destroy();
  world.roots.clear();
  ResetStatics();
  EndFrame();
  world.scene = world.lastScene = 1;
  Clock::frame = 0;
  Clock::ahead = 0;
  calendar = 0;
  Clock::time = Clock::realTime = 0;
  Clock::sceneLoaded = 0;
  Clock::scale = 1;
  Clock::step = 0.02f;
  Clock::maxDelta = 0.1f;
  Clock::tweenScale = 1;
}

}  // namespace engine
