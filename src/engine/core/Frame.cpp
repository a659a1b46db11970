#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/core/World.h"

namespace engine {

// ---- lists of components

void UpdateLists::Add(Component* c) {
  if (c->listed) return;
  c->listed = true;
  if (c->kind->hasStep) eachStep[c->kind->stepOrder].push_back(c);
  if (c->kind->hasFrame) eachFrame[c->kind->frameOrder].push_back(c);
  if (c->kind->hasAfterFrame) afterFrame[c->kind->frameOrder].push_back(c);
}

void UpdateLists::RemoveStopped() {
  if (!hasStoppedComponents) return;
  hasStoppedComponents = false;
  for (List* list : {&eachStep, &eachFrame, &afterFrame}) {
    for (auto& [order, components] : *list) {
      std::erase_if(components, [](Component* c) {
        if (!c->running) c->listed = false;
        return !c->running;
      });
    }
  }
}

void UpdateLists::Start() {
  for (size_t i = 0; i < unstarted.size(); ++i) {  // callbacks may enable further components
    Component* c = unstarted[i].Get();
    if (!c || !c->running || c->started) continue;
    c->started = true;
    Add(c);
    Invoke<&Component::AtFirstFrame>(c);
  }
  unstarted.clear();
}

// ---- the end of a frame

// A destroyed object that a pending callback still references releases its children and unreferenced components. Otherwise a widget
// whose click handler references its screen would keep the screen alive, and the screen the widget: a reference cycle.
static void ReleaseChildren(SceneObject& object) {
  while (!object.Children().empty()) object.Children().back()->Destroy();
  std::vector<Component*> unreferenced;
  for (auto& c : object.Components())
    if (!c->IsRetained() && !dynamic_cast<Transform*>(c.get())) unreferenced.push_back(c.get());
  for (Component* c : unreferenced) c->Destroy();
}

static void MakeDeferredCalls() {
  for (size_t i = 0; i < world.frameEndCalls.size(); ++i) {  // a call may add further ones
    const std::function<void()> call = std::move(world.frameEndCalls[i]);
    try {
      call();
    } catch (...) {
      ReportException(nullptr);
    }
  }
  world.frameEndCalls.clear();
}

// Frees the objects that were destroyed, except those that a callback still references: see Callback.h. Referenced objects are kept
// in world.retained, and checked again in each frame.
static void FreeDestroyedObjects() {
  std::vector<Object*> destroyed = TakePendingDeletion();
  destroyed.insert(destroyed.end(), world.retained.begin(), world.retained.end());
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

void EndFrame() {
  MakeDeferredCalls();
  world.lists.RemoveStopped();
  FreeDestroyedObjects();
}

// ---- the frame

// All instances of EveryFrame, as a linked list that begins with the latest. Constant-initialized, since static objects register
// themselves in any order.
static constinit const EveryFrame* services = nullptr;
EveryFrame::EveryFrame(void (*call)()) : call(call), next(services) { services = this; }

// Runs one part of the frame. An exception ends only this part.
static void Run(void (*function)()) {
  if (!function) return;
  try {
    function();
  } catch (...) {
    ReportException(nullptr);
  }
}
static void RunStage(Stage stage) { Run(stages[int(stage)]); }

// Physics steps have a fixed length. As many are run as fit into the game time that has passed; the remainder is kept for the next
// frame. None are run while the game is paused.
static void RunSteps() {
  const auto isStepDue = [] { return Clock::scale > 0 && Clock::accumulator >= Clock::step; };
  const float frameDelta = Clock::delta;
  if (isStepDue()) RunStage(Stage::BeforeSteps);
  while (isStepDue()) {
    Clock::delta = Clock::step;
    Clock::isStep = true;
    world.lists.InvokeEach<&Component::EachStep>(world.lists.eachStep);
    RunStage(Stage::Solve);
    RunStage(Stage::Contacts);
    Clock::accumulator -= Clock::delta;  // the length of this step: callbacks may have changed Clock::step
  }
  Clock::isStep = false;
  Clock::delta = frameDelta;
}

void RunFrame(double elapsed) {
  UpdateLists& lists = world.lists;
  ++Clock::frame;
  Clock::realDelta = float(elapsed);
  Clock::realTime += elapsed;
  RunStage(Stage::Input);  // may pause game time
  Clock::delta = std::min(Clock::realDelta * Clock::scale, Clock::maxDelta);
  Clock::time += Clock::delta;
  for (const EveryFrame* service = services; service; service = service->next) Run(service->call);
  lists.Start();

  Clock::accumulator += Clock::delta;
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

void ResetStatics() {
  for (auto* s = StaticBase::all; s; s = s->next) s->ResetValue();
}

void Reset() {
  const size_t maxDestroyed = world.roots.size() + 1000;  // callbacks may create further roots, even endlessly
  for (size_t i = 0; i < maxDestroyed && !world.roots.empty(); ++i) world.roots.back()->Destroy();
  world.roots.clear();
  ResetStatics();
  EndFrame();
  world.currentScene = world.lastScene = 1;
  Clock::Reset();
}

}  // namespace engine
